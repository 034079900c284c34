import type { ReferralChannel, ReportDraft } from './draftRecord';

/** How the provider of a referral is to be reached: as kept with the chosen listing, or else as chosen on the form. */
export function chosenChannel(
  draft: Pick<ReportDraft, 'referralSelection' | 'selectedChannel'>,
): ReferralChannel | undefined {
  return draft.referralSelection?.selectedChannel ?? draft.selectedChannel;
}

/** A referral that only a partner's sharing takes to its provider: without that it isn't sent at all. */
export function isReferralByPartner(
  draft: Pick<ReportDraft, 'selectedPathway' | 'referralSelection' | 'selectedChannel'>,
): boolean {
  return draft.selectedPathway === 'referral' && !chosenChannel(draft);
}
