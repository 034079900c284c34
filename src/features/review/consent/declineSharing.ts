import { stopPartnerSharing } from '~/features/consents/partnerConsents';
import { RemoteConsentWithdrawalPendingError } from '~/features/consents/withdrawal';
import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { mayBeWithPartner, type PartnerSharing } from '~/features/drafts/record/partnerSharing';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { confirmAgainIfAsked } from '../refuseSharing';
import { releaseReplacedConsents } from '../releaseReplacedConsents';
import { isSharingSettled } from './consentSending';

/**
 * Stores a "no" to the partner. "asked": the partner has the report, or may have it, and can read it until the server knows.
 * Rejects when the phone could not store it.
 */
export async function declineSharing(draft: ReportDraft, pathway: ReportPathway): Promise<'off' | 'stopped' | 'asked'> {
  if (!draft.partnerSharing) return 'off';
  const { partnerStableId } = draft.partnerSharing;
  let before: PartnerSharing | undefined;
  const saved = await draftStorage.updateExistingDraft(draft.id, (stored) => {
    before = stored.partnerSharing;
    if (isSharingSettled(stored, pathway) || mayBeWithPartner(stored)) return null;
    return { partnerSharing: { partnerStableId, requested: false }, ...confirmAgainIfAsked(stored) };
  });
  if (saved) {
    releaseReplacedConsents(before, saved);
    return 'off';
  }
  // It was sent, perhaps while the person was reading.
  try {
    await stopPartnerSharing((await draftStorage.getDraft(draft.id)) ?? draft);
    return 'stopped';
  } catch (error) {
    if (error instanceof RemoteConsentWithdrawalPendingError) return 'asked';
    throw error;
  }
}
