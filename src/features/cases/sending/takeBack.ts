import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';

/** Notes on the report that its person has withdrawn the consent to send it, so that every screen can say so. */
export async function noteTakenBack(consentId: string): Promise<void> {
  const isMeant = ({ pathwayConsent }: ReportDraft) => pathwayConsent?.recordId === consentId;
  const draft = (await draftStorage.getAllDrafts()).find(isMeant);
  if (!draft) return;
  await draftStorage.updateExistingDraft(draft.id, (stored) =>
    stored.pathwayConsent && isMeant(stored) && !stored.pathwayConsent.withdrawnAt
      ? { pathwayConsent: { ...stored.pathwayConsent, withdrawnAt: new Date().toISOString() } }
      : null,
  );
}
