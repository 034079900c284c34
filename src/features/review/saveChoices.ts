import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import type { PartnerSharing } from '~/features/drafts/record/partnerSharing';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { isSharingSettled } from './consent/consentSending';
import { refuseSharing } from './refuseSharing';
import { releaseReplacedConsents } from './releaseReplacedConsents';

/**
 * Stores what somebody chose at the end of a report; `null` when the report is gone, or nothing was chosen. The record of what a partner got stays
 * as it was sent: without it, sharing could not be stopped any more.
 */
export async function saveChoices(
  draftId: string,
  pathway: ReportPathway,
  choose: Partial<ReportDraft> | ((stored: ReportDraft) => Partial<ReportDraft> | null),
): Promise<ReportDraft | null> {
  let before: PartnerSharing | undefined;
  const saved = await draftStorage.updateExistingDraft(draftId, (stored) => {
    before = stored.partnerSharing;
    const choices = typeof choose === 'function' ? choose(stored) : choose;
    if (!choices) return null;
    const { partnerSharing, ...others } = choices;
    if (isSharingSettled(stored, pathway)) return others;
    return 'partnerSharing' in choices ? { ...others, partnerSharing: refuseSharing(stored, partnerSharing) } : others;
  });
  if (saved) releaseReplacedConsents(before, saved);
  return saved;
}
