import { resolveAnonymousAggregateConsent } from '~/features/consents/consentLedger';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { submitApprovedAnonymousSignals } from '~/features/support/packet/anonymousSignals';
import { getMobileRsiSignalDecision } from '~/features/support/packet/signalDecision';

/** Returns how many signals the server accepted, or `null` if the person left and none were sent. */
export async function shareMapSignals(draft: ReportDraft, isHere: () => boolean): Promise<number | null> {
  const version = getMobileRsiSignalDecision().config.consentVersion;
  if (!version) throw new Error('Anonymous aggregate consent version is unavailable.');
  const aggregateConsent = await resolveAnonymousAggregateConsent({
    checkpoint: draft.anonymousAggregateConsent,
    version,
  });
  // Stored first, so that another try sends the signals under the same id.
  await draftStorage.saveExistingDraft({ id: draft.id, anonymousAggregateConsent: aggregateConsent });
  if (!isHere()) return null;
  return (await submitApprovedAnonymousSignals({ draft, aggregateConsent })).count;
}
