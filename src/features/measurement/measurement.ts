// How screens tell a moderated test what happened. Both calls return at once and never fail, and while no test is allowed,
// as in this build, they do nothing at all.
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { device } from '~/phone/device';
import { getMeasurementModeDecision } from './measurementMode';
import type { MeasurementEventInput } from './measurementRecords';

export { getMeasurementModeDecision, type MeasurementEventInput };

/** Nearly every build has tests switched off. Checking its other settings to learn that would slow the start. */
export function isMeasurementEnabled(): boolean {
  const { moderatedTestMode } = Object(device.buildSettings().measurement);
  return moderatedTestMode === true && getMeasurementModeDecision().enabled;
}

type Store = typeof import('./measurementStore');

export function captureMeasurementEvent(event: MeasurementEventInput): void {
  withStore(({ recordMeasurementEvent }) => recordMeasurementEvent(event));
}

/** Says whether a moderator helped, as far as the test's session knows. */
export function captureReportCompletion(): void {
  withStore(async ({ getMeasurementSession, recordMeasurementEvent }) =>
    recordMeasurementEvent({
      name: 'report_complete',
      screenId: 'consent-gate',
      taskId: 'report-flow',
      outcome: 'completed',
      assistance: (await getMeasurementSession())?.assistance ?? 'not_recorded',
    }),
  );
}

function withStore(work: (store: Store) => Promise<unknown>): void {
  if (!isMeasurementEnabled()) return;
  import('./measurementStore').then(work).catch((error) => warnOfFailure('measurement event could not be kept', error));
}
