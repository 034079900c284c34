import { startAssistantApp } from 'tests/assistantApp';
import { phone } from 'tests/phone';
import { standInForTests } from 'tests/server/inJest';
import { madeUpModel } from 'tests/server/models';
import { AI_PILOT_INFLIGHT_KEY } from '~/core/storage/storageKeys';
import { evaluateAiPilotDiagnosticsGate } from './pilotDiagnostics';
import { buildAiPilotDiagnosticsExport } from './pilotExport';
import { type AiPilotEvent, applyRetention, classifyAssistantReplySignals, EMPTY_STORE } from './pilotRecords';
import { createTunedArtifactQaDiagnostic } from './qaDiagnostic';

const server = standInForTests();
const MINUTE = 60_000;
const DAY = 86_400_000;

const start = () => {
  server.current.modelHost.file = madeUpModel(1000);
  // The gate lets only this environment record; in another one each `record` call would return
  // without an event.
  const app = startAssistantApp(server.current, { environment: 'staging' });
  // Loaded after the app was started, not with the imports above, so that it comes from the module
  // registry as the start left it.
  return {
    ...app,
    exporting: require('./pilotExport') as typeof import('./pilotExport'),
  };
};

test('the pilot is on in one kind of build only', () => {
  const pilot = { localAiEnabled: true, qaTunedArtifactManifestId: 'a', environment: 'staging' };
  // The first case changes nothing, and each other one breaks a single condition of the gate.
  const gates = [{}, { environment: 'production' }, { qaTunedArtifactManifestId: '' }, { localAiEnabled: false }];
  expect(gates.map((change) => evaluateAiPilotDiagnosticsGate({ ...pilot, ...change }))).toEqual([
    true,
    false,
    false,
    false,
  ]);
});

test('a normal build notes nothing', async () => {
  jest.resetModules();
  phone.keyValues.clear();
  const { recordAiPilotFeedback, flushAiPilotDiagnosticsWrites, runWithAiPilotInFlight } =
    require('./pilotDiagnostics') as typeof import('./pilotDiagnostics');
  recordAiPilotFeedback('helpful');
  // The step still runs and its result comes back, although no mark is stored for it.
  expect(await runWithAiPilotInFlight('load', async () => 1)).toBe(1);
  // Without this wait, a write still in the queue would escape the check below.
  await flushAiPilotDiagnosticsWrites();
  expect(phone.keyValues.size).toBe(0);
});

test('each step is noted without a word of it, and shared as days and totals', async () => {
  const app = start();
  await app.prepareLocalAssistant();
  await app.generateLocalAssistantReply([{ role: 'user', content: 'Who can I call? My secret is safe' }]);
  app.pilot.recordAiPilotFeedback('helpful');
  // An unknown failure code must neither throw nor leave a note: the list below has no `fallback`
  // in it.
  app.pilot.recordAiPilotFallback({ failureCode: 'nonsense' as never, attemptedLocal: false });
  // Goes through the same queue as the writes, so everything recorded above has been handled when
  // it answers.
  const { events, device } = await app.pilot.getAiPilotDiagnosticsStore();
  // The check of the file lies between the start and the completion of the download. Of the three
  // `qa` events only one is a generation, as the summary below shows.
  expect(events.map(({ kind }) => kind)).toEqual(['download', 'verify', 'download', 'qa', 'qa', 'qa', 'feedback']);
  // Times are cut to the full minute before they are stored.
  expect(events.every(({ at }) => Date.parse(at) % MINUTE === 0)).toBe(true);
  expect(device).toMatchObject({ model: 'Phone 1', deviceClass: 'android-8gb-plus' });

  const text = await app.exporting.createAiPilotDiagnosticsExport({
    consentConfirmedAt: new Date(),
    appVersion: '1.0.0',
    manifestId: null,
    artifactSha256: null,
  });
  // Covers the words of the question, file paths and any time of day, such as `T12:30`.
  expect(text).not.toMatch(/secret|file:|T\d\d:\d\d/);
  expect(JSON.parse(text).summary).toMatchObject({
    download: { outcomes: { started: 1, completed: 1 }, pauses: 0 },
    generation: { attempts: 1, passed: 1, backends: { mock: 1 }, refusalLikeReplies: 0 },
    feedback: { helpful: 1, notHelpful: 0 },
  });
  await app.pilot.deleteAiPilotDiagnostics();
  expect((await app.pilot.getAiPilotDiagnosticsStore()).events).toEqual([]);
});

test('a step that the app did not live through is noted at the next start, once', async () => {
  const first = start();
  // The promise never settles, so the `finally` that would clear the mark isn't reached, just as
  // in a crash.
  void first.pilot.runWithAiPilotInFlight('load', () => new Promise(() => {}));
  // The mark is written through the queue, so it has to be there before the next start looks for
  // it.
  await first.pilot.flushAiPilotDiagnosticsWrites();
  expect(phone.keyValues.has(AI_PILOT_INFLIGHT_KEY)).toBe(true);
  const next = start();
  next.pilot.checkAiPilotInterruptions();
  // The second call must find nothing left; a doubled event would make the list below too long.
  next.pilot.checkAiPilotInterruptions();
  expect((await next.pilot.getAiPilotDiagnosticsStore()).events).toMatchObject([
    { kind: 'interrupted', phase: 'load' },
  ]);
  expect(phone.keyValues.has(AI_PILOT_INFLIGHT_KEY)).toBe(false);
});

const at = (time: number) => new Date(time).toISOString();
const tap = (time: number): AiPilotEvent => ({ kind: 'feedback', at: at(time), value: 'helpful' });

test('notes end after thirty days, and after five hundred', () => {
  const now = 100 * DAY;
  // The events lie one millisecond apart and end just before `now`, so age plays no part and only
  // the limit of 500 drops the first.
  const many = Array.from({ length: 501 }, (_, place) => tap(now - 501 + place));
  expect(applyRetention({ ...EMPTY_STORE, events: many }, now).events[0]).toEqual(many[1]);
  // Exactly thirty days is still kept; one minute more is too old.
  const old = [tap(now - 30 * DAY - MINUTE), tap(now - 30 * DAY)];
  expect(applyRetention({ ...EMPTY_STORE, events: old }, now).events).toEqual(old.slice(1));
});

test('durations and downloads are summed up', () => {
  const now = new Date(100 * DAY);
  // Only the start uses wifi, so the expected network count shows that pauses and completions
  // aren't counted there.
  const download = (outcome: 'started' | 'completed' | 'paused', durationMs: number | null): AiPilotEvent => ({
    kind: 'download',
    at: at(now.getTime()),
    outcome,
    networkType: outcome === 'started' ? 'wifi' : 'metered',
    freeStorageBucket: null,
    startPercent: null,
    durationMs,
    failureCode: null,
  });
  const checks = [100, 200, 300, 400].map(
    (durationMs): AiPilotEvent => ({ kind: 'verify', at: at(now.getTime()), outcome: 'passed', durationMs }),
  );
  const events = [download('started', null), download('paused', 5), download('completed', 7), ...checks];
  // `now` is midnight UTC on 11 April 1970, and the consent came two hours earlier. The expected
  // day is thus the one in UTC, whatever the time zone of the machine.
  const context = {
    now,
    consentConfirmedAt: new Date('1970-04-10T22:00:00.000Z'),
    appVersion: null,
    environment: null,
    buildProfile: null,
    manifestId: null,
    artifactSha256: null,
    freeStorageBucket: 'unknown',
  } as const;
  const document = buildAiPilotDiagnosticsExport({ ...EMPTY_STORE, events }, context);
  expect(document.consent.confirmedOn).toBe('1970-04-10');
  expect(document.device).toBeNull();
  // The pause and the completion add up to 5 + 7 = 12, while the last attempt alone took 7.
  expect(document.summary.download).toMatchObject({
    networkTypes: { wifi: 1 },
    activeDurationMs: 12,
    lastCompletedAttemptMs: 7,
  });
  // With four values the median is the second one and not the mean of the middle two, which would
  // be 250.
  expect(document.summary.verify.medianMs).toBe(200);
  expect(document.recentEvents).toHaveLength(7);
});

// Upper and lower case don't matter, but whole words and numbers do: the last reply has a longer
// number and another form of the word, and neither counts.
test.each([
  ["I can't help with that.", true, false],
  ['I CANNOT do this', true, false],
  ['Call 1195 now', false, true],
  ['This is an EMERGENCY', false, true],
  ['Dial 11955 in emergencies', false, false],
])('%s', (reply, refusalLike, emergencyGuidanceLike) => {
  expect(classifyAssistantReplySignals(reply)).toEqual({ refusalLike, emergencyGuidanceLike });
});

test('a measurement keeps codes and numbers only', () => {
  const input = {
    manifestId: 'a',
    artifactSha256: 'A'.repeat(64),
    bridgeStatus: { state: 'loaded', activeBackend: 'TPU', lastErrorCode: 'err-litert.load failed' },
    deviceClass: 'android-4gb',
    timings: { loadMs: -1, totalGenerationMs: 1234.5 },
    throughput: { estimatedTokensPerSecond: 12.345 },
    resultStatus: 'failed',
  } as const;
  // The hash is put in lower case, an unknown backend and a negative duration are not passed on,
  // the speed is rounded to one decimal, and the error text becomes a code in capitals and
  // underscores.
  expect(createTunedArtifactQaDiagnostic(input)).toMatchObject({
    artifactSha256: 'a'.repeat(64),
    phase: 'generation',
    backend: 'unknown',
    timings: { loadMs: null, firstTokenMs: null, totalGenerationMs: 1234.5 },
    throughput: { estimatedOutputTokens: null, estimatedTokensPerSecond: 12.3 },
    result: { status: 'failed', errorCode: 'ERR_LITERT_LOAD_FAILED' },
  });
  expect(() => createTunedArtifactQaDiagnostic({ ...input, manifestId: '  ' })).toThrow('requires a manifest ID');
  expect(() => createTunedArtifactQaDiagnostic({ ...input, artifactSha256: 'g' })).toThrow('requires an artifact');
});
