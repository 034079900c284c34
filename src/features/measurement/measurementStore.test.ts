/*
 * Follows the measurement store from consent through recording to expiry and deletion, and looks
 * at phone.keyValues to see what was kept. Most tests pass in a decision that allows measurement,
 * because the app's own controls refuse it. They also pass in the time, so that buckets and expiry
 * give exact numbers. The table at the end skips the store and tests the rules of
 * createMeasurementEvent directly.
 */
import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { MEASUREMENT_EVENTS_KEY } from '~/core/storage/storageKeys';
import { captureMeasurementEvent, captureReportCompletion } from './measurement';
import { MODERATED_TEST_CONTROLS as built, type MeasurementModeDecision } from './measurementMode';
import { buildReviewableDiagnostics, createMeasurementEvent, type MeasurementEventInput } from './measurementRecords';
import * as store from './measurementStore';

/**
 * The limit of three events is small so that a fourth one shows which is given up. Retention is a
 * day, which DAY repeats in seconds.
 */
const decision: MeasurementModeDecision = {
  enabled: true,
  controls: {
    ...built,
    consent: { ...built.consent, requiredVersion: 'c1' },
    retention: { hours: 24, maxEvents: 3, maxIssueReports: 250 },
  },
};
/**
 * Months count from 0, so this is midnight UTC on 2 August. It lies on a bucket boundary, so
 * at(15) and at(30) do too.
 */
const START = Date.UTC(2026, 7, 2);
const at = (seconds: number) => new Date(START + seconds * 1000);
const DAY = 86_400;
const started: MeasurementEventInput = {
  name: 'report_start',
  screenId: 'home',
  taskId: 'report-flow',
  outcome: 'started',
};
const issue = {
  category: 'navigation',
  screenId: 'home',
  taskId: 'report-flow',
  severity: 'low',
  expectedBehavior: 'screen_changes',
  actualBehavior: 'wrong_screen',
} as const;
/**
 * Takes seconds after START and goes through the store with the allowing decision, so a refusal
 * comes from the consent or the stored data.
 */
const record = (seconds: number, input = started) =>
  store.recordMeasurementEvent(input, { decision, now: at(seconds) });

beforeEach(restart);

test('in this build nothing touches the phone', async () => {
  captureMeasurementEvent(started);
  captureReportCompletion();
  // Without a decision passed in, the app's own controls apply. Recording answers with a reason,
  // while granting consent and saving an issue throw.
  expect(await store.recordMeasurementEvent(started)).toEqual({
    recorded: false,
    reason: 'measurement_capability_disabled',
  });
  const refusal = 'Moderated-test measurement is unavailable: measurement_capability_disabled.';
  await expect(store.grantMeasurementConsent()).rejects.toThrow(refusal);
  await expect(store.saveIssueReport(issue)).rejects.toThrow(refusal);
  expect(phone.keyValues.size).toBe(0);
  // Nothing is even read: the refusal has to come before the first access to storage.
  expect(phone.calls('keyValueStore.get')).toEqual([]);
});

test('events need a consent, carry only coarse times, and the oldest go first', async () => {
  expect(await record(0)).toMatchObject({ reason: 'measurement_consent_missing_or_stale' });
  // Deliberately not awaited before the event is recorded. The event must still find the consent,
  // so the store has to carry out calls in the order they were made.
  const granted = store.grantMeasurementConsent({ decision, now: at(0) });
  // 44 seconds fall into the bucket that starts at 30, and the expiry is a day after that bucket,
  // not after second 44.
  const first = await record(44);
  await granted;
  expect(first).toMatchObject({
    event: {
      elapsedMsBucket: 30_000,
      recordedAtBucket: at(30).toISOString(),
      expiresAtBucket: at(30 + DAY).toISOString(),
      assistance: null,
    },
  });
  // Together with the first event these make four, so the one at 30 s has to go.
  for (const seconds of [60, 75, 90]) await record(seconds);
  const times = async (now: Date) =>
    (await store.listMeasurementEvents(now)).map(({ elapsedMsBucket }) => elapsedMsBucket / 1000);
  expect(await times(at(100))).toEqual([60, 75, 90]);
  // Again one too many, so the event at 60 s goes. The list is then read with the earlier clock,
  // at which none of the remaining three has expired.
  await record(75 + DAY);
  expect(await times(at(100))).toEqual([75, 90, 75 + DAY]);
  // By now the newest event has expired too. The next line expects the stored key to be gone as
  // well, not an empty list left behind.
  expect(await times(at(3 * DAY))).toEqual([]);
  expect(phone.keyValues.has(MEASUREMENT_EVENTS_KEY)).toBe(false);
});

test('a changed wording ends the consent; withdrawing takes the session and its events', async () => {
  await store.grantMeasurementConsent({ decision });
  await store.setMeasurementSessionAssistance('moderator', { decision });
  expect(await store.getMeasurementSession()).toMatchObject({ assistance: 'moderator' });
  const { controls } = decision;
  // Just the required version differs, so the refusal must come from comparing it with the version
  // that was agreed to.
  const reworded = { ...decision, controls: { ...controls, consent: { ...controls.consent, requiredVersion: 'c2' } } };
  expect(await store.recordMeasurementEvent(started, { decision: reworded })).toMatchObject({ recorded: false });
  await record(0);
  expect(await store.withdrawMeasurementConsent()).toMatchObject({ status: 'withdrawn' });
  expect([await store.getMeasurementSession(), await store.listMeasurementEvents(at(0))]).toEqual([null, []]);
  // Issue reports need a consent as well, although they carry no session id.
  await expect(store.saveIssueReport(issue, { decision })).rejects.toThrow('No current consented');
});

test('issue reports stay a day', async () => {
  await store.grantMeasurementConsent({ decision });
  for (const seconds of [0, 15]) await store.saveIssueReport(issue, { decision, now: at(seconds) });
  // The first report is still listed 14 seconds after its day is over and gone at 15, when the
  // next bucket begins. The second one, made a bucket later, is then still there.
  expect(await store.listIssueReports(at(14 + DAY))).toHaveLength(2);
  expect(await store.listIssueReports(at(15 + DAY))).toHaveLength(1);
  await store.deleteAllLocalTestData();
  // Looks for any key with measurement in its name, so consent and session must be gone along with
  // the lists.
  expect([...phone.keyValues.keys()].filter((key) => key.includes('measurement'))).toEqual([]);
});

test('a broken list is told until it is deleted', async () => {
  await store.grantMeasurementConsent({ decision });
  // Valid JSON, but not a list.
  await encryptedKeyValueStore.setItem(MEASUREMENT_EVENTS_KEY, '{}');
  await expect(record(0)).rejects.toThrow('Local measurement event storage is corrupt.');
  // A list this time, with an entry that is no event. Reading must fail and not quietly skip it.
  await encryptedKeyValueStore.setItem(MEASUREMENT_EVENTS_KEY, '[{"note":"her words"}]');
  await expect(store.listMeasurementEvents()).rejects.toThrow();
  // Deleting has to work without being able to read the list. The consent survives it, as the next
  // event is recorded without a new one.
  await store.deleteMeasurementEvents();
  expect(await record(0)).toMatchObject({ recorded: true });
});

const failed = { ...started, name: 'error_outcome', outcome: 'failed', errorCode: 'submit_failed' } as const;
/**
 * Built once while the file loads, before any restart. The repeated flag is there for the last
 * check of each case.
 */
const diagnostics = buildReviewableDiagnostics({ featureFlags: ['offline', 'offline'] });

// The last column is a part of the expected error message, or null where the event must be
// accepted.
test.each<[string, object, string | null]>([
  ['a failure with its code', failed, null],
  ['a failure without code', { ...failed, errorCode: null }, 'Error outcomes require'],
  ['a failure that completed', { ...failed, outcome: 'completed' }, 'Error outcomes require'],
  ['a code without failure', { ...started, errorCode: 'submit_failed' }, 'Error codes are allowed only'],
  ['help on any event', { ...started, assistance: 'none' }, 'Report completion events require'],
  ['a completed report', { ...started, name: 'report_complete', assistance: 'none' }, null],
  ['a completed report without help', { ...started, name: 'report_complete' }, 'Report completion events require'],
  ['reviewed diagnostics', { ...started, diagnostics, diagnosticsReviewed: true }, null],
  ['diagnostics nobody saw', { ...started, diagnostics }, 'explicit user review'],
  ['somebody’s words', { ...started, note: 'x' }, 'note'],
])('%s', (_, input, refusal) => {
  // One UUID serves for both ids, since the stored schema asks for that form but not for two
  // different values.
  const id = crypto.randomUUID();
  const create = () =>
    createMeasurementEvent({
      input: input as MeasurementEventInput,
      eventId: id,
      sessionId: id,
      sessionStartedAtBucketMs: START,
      controlVersion: 'v',
      consentVersion: 'c',
      retentionHours: 24,
    });
  // For the extra key 'note' the message comes from zod, which names the key it doesn't recognise.
  if (refusal) expect(create).toThrow(refusal);
  else expect(create()).toMatchObject({ eventId: id });
  expect(diagnostics.featureFlags).toEqual(['offline']);
});
