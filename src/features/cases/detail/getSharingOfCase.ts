import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import type { PartnerSharing } from '~/features/drafts/record/partnerSharing';
import { getCaseIdFor, hasCase } from '~/features/drafts/record/reportCases';

/**
 * What a report says of its partner, unless that was agreed for another of its cases. `id` is the case's, or the report's own as
 * long as its next step has no case.
 */
export function getSharingOfCase(draft: ReportDraft | null, id: string | undefined): PartnerSharing | undefined {
  if (!draft || !id) return undefined;
  const { partnerSharing, selectedPathway = 'escalate', casePathway = selectedPathway } = draft;
  // It ends as `getPartnerFollowUpTextIds` writes it, whichever version of the text was agreed to.
  const textId = partnerSharing?.followUpConsent?.textId ?? '';
  const agreedFor = textId.endsWith('.referral') ? 'referral' : textId.endsWith('.escalation') ? 'escalate' : null;
  const idFor = (pathway: ReportPathway) => getCaseIdFor(draft, pathway) ?? draft.id;
  const asked = hasCase(draft, id) ? id : idFor(selectedPathway);
  const { requested, outcome } = partnerSharing ?? {};
  // Without an agreement it is a wish for the next step, or what became of the last case.
  const isWish = requested && (!outcome || outcome.status === 'needs_confirmation');
  return idFor(agreedFor ?? (isWish ? selectedPathway : casePathway)) === asked ? partnerSharing : undefined;
}
