/*
 * Checks the totals buildContentFreeAggregateReport draws from hand-made events and issues. The
 * helpers fill in the fields a case doesn't care about, so each test names just what affects its
 * numbers. The cases cover empty input, a session with two reports, medians of odd and even
 * counts, and a completion without a start.
 */
import { buildContentFreeAggregateReport } from './aggregateReport';
import type { MeasurementEvent, MeasurementIssueReport } from './measurementRecords';

/**
 * The cast lets a test leave out fields such as name, which a real event must have.
 */
const event = (fields: Partial<MeasurementEvent>) =>
  ({ sessionId: 'a', outcome: 'completed', screenId: 'home', elapsedMsBucket: 0, ...fields }) as MeasurementEvent;
/**
 * Each duration gets a session of its own that starts at 0, so the completion's elapsed time is
 * the duration itself.
 */
const run = (...durations: number[]) =>
  durations.flatMap((elapsedMsBucket, index) => [
    event({ name: 'report_start', sessionId: `${index}` }),
    event({ name: 'report_complete', sessionId: `${index}`, elapsedMsBucket, assistance: 'none' }),
  ]);
const aggregate = (events: MeasurementEvent[]) => buildContentFreeAggregateReport(events, []);

test('nothing measured', () => {
  expect(buildContentFreeAggregateReport([], [], new Date('2026-12-23T10:00:14.9Z'))).toMatchObject({
    generatedAtBucket: '2026-12-23T10:00:00.000Z',
    contentFree: true,
    eventCount: 0,
    completionRate: null,
    unassistedCompletionRate: null,
    medianTimeToReportMsBucket: null,
    eventsByName: {},
  });
});

test('two reports of one session', () => {
  // The second start replaces the first one for this session: 90_000 - 0 and 300_000 - 120_000
  // give 90_000 and 180_000, whose median is 135_000.
  const events = [
    event({ name: 'report_start', outcome: 'started' }),
    event({ name: 'step_complete', screenId: 'where-when' }),
    event({ name: 'report_complete', elapsedMsBucket: 90_000, assistance: 'none' }),
    event({ name: 'report_start', elapsedMsBucket: 120_000, outcome: 'retry' }),
    event({ name: 'report_complete', elapsedMsBucket: 300_000, assistance: 'not_recorded' }),
  ];
  const issues = [{ category: 'performance', severity: 'low' }] as MeasurementIssueReport[];
  expect(buildContentFreeAggregateReport(events, issues)).toMatchObject({
    reportStarts: 2,
    reportCompletions: 2,
    unassistedReportCompletions: 1,
    unassistedCompletionRate: 0.5,
    completionRate: 1,
    reportDropOffs: 0,
    medianTimeToReportMsBucket: 135_000,
    retries: 1,
    stepCompletionsByScreen: { 'where-when': 1 },
    issuesByCategory: { performance: 1 },
  });
});

test('the median of odd and even counts, and completions without a start', () => {
  expect(aggregate(run(45_000, 15_000, 30_000)).medianTimeToReportMsBucket).toBe(30_000);
  expect(aggregate(run(15_000, 30_000)).medianTimeToReportMsBucket).toBe(22_500);
  // The completion in 'other' has no start, so it adds no duration but still counts: 2 completions
  // over 1 start give a rate of 2.
  const orphans = aggregate([...run(15_000), event({ name: 'report_complete', sessionId: 'other' })]);
  expect(orphans).toMatchObject({ medianTimeToReportMsBucket: 15_000, completionRate: 2, reportDropOffs: 0 });
});
