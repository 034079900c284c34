// The totals of a moderated test that the moderator takes along. They hold no time of day, no person and no text.
import { type MeasurementEvent, type MeasurementIssueReport, toBucketText } from './measurementRecords';

/**
 * Taken from what the function returns, so a field added to or removed from the result changes
 * this type too.
 */
export type MeasurementAggregateReport = ReturnType<typeof buildContentFreeAggregateReport>;

export function buildContentFreeAggregateReport(
  events: readonly MeasurementEvent[],
  issues: readonly MeasurementIssueReport[],
  now = new Date(),
) {
  // Every call walks the whole list and keeps its order.
  const named = (name: MeasurementEvent['name']) => events.filter((event) => event.name === name);
  const completions = named('report_complete');
  const starts = named('report_start').length;
  const unassisted = completions.filter((event) => event.assistance === 'none').length;
  // Without a start there is no rate, so the result is null and not the NaN or Infinity of a
  // division by zero. It isn't capped at 1: two completions over one start give 2.
  const ofStarts = (count: number) => (starts === 0 ? null : count / starts);
  return {
    schemaVersion: 'measurement-aggregate.v1',
    generatedAtBucket: toBucketText(now),
    contentFree: true,
    eventCount: events.length,
    issueCount: issues.length,
    reportStarts: starts,
    reportCompletions: completions.length,
    unassistedReportCompletions: unassisted,
    unassistedCompletionRate: ofStarts(unassisted),
    reportDropOffs: Math.max(0, starts - completions.length),
    completionRate: ofStarts(completions.length),
    medianTimeToReportMsBucket: median(reportDurations(events)),
    retries: events.filter((event) => event.outcome === 'retry').length,
    eventsByName: tally(events.map((event) => event.name)),
    stepCompletionsByScreen: tally(named('step_complete').map((event) => event.screenId)),
    errorsByCode: tally(events.flatMap((event) => event.errorCode ?? [])),
    issuesByCategory: tally(issues.map((issue) => issue.category)),
    issuesBySeverity: tally(issues.map((issue) => issue.severity)),
  };
}

/** Counted from the latest start in the same session to each completion. */
function reportDurations(events: readonly MeasurementEvent[]): number[] {
  const startedAt = new Map<string, number>();
  return events.flatMap(({ name, sessionId, elapsedMsBucket }) => {
    // A later start in the same session overwrites the earlier one, so the events have to come in
    // the order they happened.
    if (name === 'report_start') startedAt.set(sessionId, elapsedMsBucket);
    if (name !== 'report_complete') return [];
    // With no start this becomes minus infinity, which the next line drops together with
    // completions that lie before their start. A duration of 0 is kept.
    const duration = elapsedMsBucket - (startedAt.get(sessionId) ?? Number.POSITIVE_INFINITY);
    return duration >= 0 ? [duration] : [];
  });
}

function median(values: number[]): number | null {
  // Sorts in place, which is harmless for the fresh array from reportDurations. The comparison is
  // needed because the default sort orders numbers as text.
  const sorted = values.sort((a, b) => a - b);
  // Takes one value from an odd count and two from an even one: for 3 values slice(1, 2), for 4
  // values slice(1, 3).
  const middle = sorted.slice(Math.ceil(sorted.length / 2) - 1, Math.floor(sorted.length / 2) + 1);
  return sorted.length === 0 ? null : Math.round(middle.reduce((sum, value) => sum + value, 0) / middle.length);
}

function tally(values: readonly string[]): Record<string, number> {
  const counts: Record<string, number> = {};
  // Just the values that occur get a key, so an absent one is missing from the result and not 0.
  for (const value of values) counts[value] = (counts[value] ?? 0) + 1;
  return counts;
}
