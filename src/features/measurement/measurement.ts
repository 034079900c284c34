// Moderated usability tests are off in this build: nothing is measured and nothing is stored.
export type MeasurementEventInput = {
  name: string;
  screenId: string;
  taskId: string;
  outcome: string;
  errorCode?: string;
  assistance?: string;
};

export function getMeasurementModeDecision(): { enabled: boolean } {
  return { enabled: false };
}

/** Returns at once and never throws, whoever calls it. */
export function captureMeasurementEvent(_event: MeasurementEventInput): void {}
