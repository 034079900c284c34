import { resolveAnonymousAggregateConsent } from '../../consents/consentLedger';
import type { ReportDraft } from '../../drafts/draftRecord';
import { draftStorage } from '../../drafts/draftStorage';
import { submitApprovedAnonymousSignals } from '../../support/anonymousSignals';
import { getMobileRsiSignalDecision } from '../../support/signalDecision';

/** Gives how many the server accepted; `null`: the person has gone, and none were sent. */
export async function shareMapSignals(draft: ReportDraft, isHere: () => boolean): Promise<number | null> {
  const version = getMobileRsiSignalDecision().config.consentVersion;
  if (!version) throw new Error('Anonymous aggregate consent version is unavailable.');
  const aggregateConsent = await resolveAnonymousAggregateConsent({
    checkpoint: draft.anonymousAggregateConsent,
    version,
  });
  // Stored first: another try goes on with the same name for the signals.
  await draftStorage.saveExistingDraft({ id: draft.id, anonymousAggregateConsent: aggregateConsent });
  if (!isHere()) return null;
  return (await submitApprovedAnonymousSignals({ draft, aggregateConsent })).count;
}
