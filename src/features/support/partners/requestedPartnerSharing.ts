import { getPartnerConsentEntry } from '~/data/partnerConsents';
import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { isSharingWanted, type PartnerSharing } from '~/features/drafts/record/partnerSharing';
import { getCaseIdFor } from '~/features/drafts/record/reportCases';

type Draft = Pick<
  ReportDraft,
  'partnerSharing' | 'referralSelection' | 'selectedProvider' | 'caseId' | 'casePathway' | 'earlierCases'
>;

const chosenProvider = ({ referralSelection, selectedProvider }: Draft) =>
  referralSelection?.providerId ?? selectedProvider;

/** Whether a report that goes this way can be shared with a partner at all. */
export function isPartnerSharingApplicable(draft: Draft, pathway: ReportPathway | undefined): boolean {
  if (pathway === 'escalate') return true;
  return pathway === 'referral' && getPartnerConsentEntry(chosenProvider(draft)) !== null;
}

/** What the person asked to share and has not taken back; a referral goes only to the partner that was picked. */
export function getRequestedPartnerSharing(draft: Draft, pathway: ReportPathway | undefined): PartnerSharing | null {
  const sharing = draft.partnerSharing;
  if (!sharing || !isSharingWanted(sharing)) return null;
  if (!pathway || !isPartnerSharingApplicable(draft, pathway)) return null;
  // A partner has it already, with the case of another next step. That is stopped there, and not asked for twice.
  if (sharing.outcome?.status === 'routed' && !getCaseIdFor(draft, pathway)) return null;
  return pathway === 'escalate' || chosenProvider(draft) === sharing.partnerStableId ? sharing : null;
}
