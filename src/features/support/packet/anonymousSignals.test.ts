import { restart } from 'tests/restart';
import { standInForTests } from 'tests/server/inJest';
import builtInControls from '~/data/rsiPrivacyControls.json';
import { authClient } from '~/features/session/authClient';
import {
  buildAnonymousSignals,
  getAnonymousSignalForbiddenPaths,
  type SignalDraft,
  submitApprovedAnonymousSignals,
} from './anonymousSignals';
import { type AnonymousSignalConfig, getMobileRsiSignalDecision } from './signalDecision';

const server = standInForTests();
/**
 * The approval below ends one second after this moment, so the decision has to be asked with this
 * time and not with that of the clock.
 */
const NOW = new Date('2026-12-22T10:00:00Z');
/**
 * Starts from the shipped controls and replaces only what an approval would fill in: the switch,
 * the approval itself, the areas, the grid and the consent wording.
 */
const approved = {
  ...builtInControls,
  activation: { signalIngestion: { status: 'enabled', reason: null } },
  approval: { status: 'approved', approvalId: 'a-1', expiresAt: '2026-12-22T10:00:01Z' },
  fixedBuckets: {
    ...builtInControls.fixedBuckets,
    areaDefinitionVersion: 'areas.1',
    allowedAreaIds: ['cell-1774-4336', 'corridor-thika-road'],
  },
  spatialTransform: { ...builtInControls.spatialTransform, status: 'approved', coarseCellSizeDegrees: 0.05 },
  consent: { requiredPurpose: 'anonymous_aggregate', requiredVersion: 'map.1' },
};
/**
 * With cells of 0.05 degrees the position falls into cell-1774-4336: (-1.29 + 90) / 0.05 is about
 * 1774.2 and (36.82 + 180) / 0.05 about 4336.4, both rounded down. "harassment" stands in both
 * lists on purpose, to show that it gives one signal.
 */
const draft: SignalDraft = {
  location: { address: 'Kencom', coordinates: { latitude: -1.29, longitude: 36.82 } },
  datetime: { date: '2024-03-05', time: '14:45', accuracy: 'exact' },
  patterns: ['harassment', 'stalking'],
  selectedTags: ['other', 'harassment'],
};

const aggregateConsent = {
  recordId: 'c',
  purpose: 'anonymous_aggregate',
  version: 'map.1',
  grantedAt: '',
  ingestionId: 'i',
} as const;

test('as shipped, no signal leaves', async () => {
  expect(getMobileRsiSignalDecision()).toMatchObject({
    enabled: false,
    reason: 'pending_privacy_mentor_and_legal_approval',
    config: { configVersion: 'rsi-privacy-controls.2026-07-30.1', allowedAreaIds: [], allowedCategories: [] },
  });
  // The refusal comes before any request, so the server must have seen nothing at all, not even a
  // sign-in.
  await expect(submitApprovedAnonymousSignals({ draft, aggregateConsent })).rejects.toThrow('is unavailable: pending_');
  expect(server.current.seen).toEqual([]);
});

// The last column is the expected reason; undefined stands for controls that are accepted. An
// approval whose end equals the present moment already counts as ended.
test.each<[string, object, string | undefined]>([
  ['approved in all parts', {}, undefined],
  ['no controls', { consent: undefined }, 'rsi_mobile_controls_invalid'],
  [
    'raw places',
    { spatialTransform: { ...approved.spatialTransform, rawCoordinatesTransmitted: true } },
    'rsi_mobile_controls_invalid',
  ],
  [
    'an approval that just ended',
    { approval: { ...approved.approval, expiresAt: NOW.toISOString() } },
    'rsi_mobile_approval_missing_or_expired',
  ],
  [
    'no consent wording',
    { consent: { ...approved.consent, requiredVersion: null } },
    'rsi_mobile_approval_missing_or_expired',
  ],
  [
    'only corridors',
    { fixedBuckets: { ...approved.fixedBuckets, allowedAreaIds: ['corridor-thika-road'] } },
    'rsi_mobile_coarse_area_allowlist_empty',
  ],
])('controls with %s', (_, changes, reason) => {
  // The changes replace whole top-level parts, which is why the rows above spread the approved
  // part before they alter one field of it.
  const decision = getMobileRsiSignalDecision(NOW, { ...approved, ...changes });
  expect(decision.reason).toBe(reason);
  expect(decision.enabled).toBe(!reason);
});

const { config } = getMobileRsiSignalDecision(NOW, approved);

test('a signal holds a square, an hour and a kind, and nothing else of the report', () => {
  const signal = {
    schemaVersion: '1.0',
    configVersion: approved.controlVersion,
    policyVersion: approved.controlVersion,
    consentVersion: 'map.1',
    area: { type: 'coarse_cell', id: 'cell-1774-4336' },
    timeBucket: '2024-03-05T14:00:00.000Z',
  };
  // The kinds keep the order in which the draft names them, patterns before tags. "stalking" is
  // missing because the allowed categories don't hold it.
  expect(buildAnonymousSignals(draft, config)).toEqual([
    { ...signal, category: 'harassment' },
    { ...signal, category: 'other' },
  ]);
});

// "9:30" has no leading zero and so isn't read as a clock time; like "--:--" it falls back to the
// start of the day.
test.each([
  ['14:45', 30, '14:30'],
  ['9:30', 60, '00:00'],
  ['--:--', 60, '00:00'],
])('a time of %s in buckets of %p minutes', (time, timeBucketMinutes, start) => {
  const at = { ...draft, datetime: { date: '2024-03-05', time, accuracy: 'exact' as const } };
  const [signal] = buildAnonymousSignals(at, { ...config, timeBucketMinutes });
  expect(signal?.timeBucket).toBe(`2024-03-05T${start}:00.000Z`);
});

// All nine kinds are both told and allowed, so only the upper limit can drop the ninth.
test('at most eight kinds are told', () => {
  const allowedCategories = Array.from({ length: 9 }, (_, index) => `kind_${index}`);
  const signals = buildAnonymousSignals({ ...draft, patterns: allowedCategories }, { ...config, allowedCategories });
  expect(signals.map(({ category }) => category)).toEqual(allowedCategories.slice(0, 8));
});

// Each row spoils one thing in a draft and config that otherwise pass, so the message shows which
// check stopped it. Buckets of 50 minutes fail because 1440 / 50 leaves a rest of 40.
test.each<[string, Partial<SignalDraft>, Partial<AnonymousSignalConfig>, string]>([
  ['areas that nobody defined', {}, { areaDefinitionVersion: 'pending-privacy-review' }, 'disabled pending'],
  ['two policies', {}, { policyVersion: 'other' }, 'missing or inconsistent'],
  ['no position', { location: { address: 'Kencom' } }, {}, 'requires a location'],
  ['no date', { datetime: undefined }, {}, 'requires an incident date'],
  [
    'a position off the globe',
    { location: { coordinates: { latitude: 91, longitude: 0 } } },
    {},
    'coordinates are invalid',
  ],
  ['too fine a grid', {}, { cellSizeDegrees: 0.001 }, 'cell size is not privacy-safe'],
  ['another town', { location: { coordinates: { latitude: -4, longitude: 39.6 } } }, {}, 'outside the approved'],
  ['nothing to tell', { patterns: [], selectedTags: [] }, {}, 'no approved category'],
  ['hours that don’t fill a day', {}, { timeBucketMinutes: 50 }, 'time bucket is not privacy-safe'],
  ['no real date', { datetime: { date: 'May', time: '', accuracy: 'exact' } }, {}, 'time is invalid'],
])('%s gives no signal', (_, changes, configChanges, message) => {
  expect(() => buildAnonymousSignals({ ...draft, ...changes }, { ...config, ...configChanges })).toThrow(message);
});

test('signals go once, under the consent to this very wording', async () => {
  restart();
  const submit = (changes = {}) =>
    submitApprovedAnonymousSignals(
      { draft, aggregateConsent: { ...aggregateConsent, ...changes } },
      { enabled: true, config },
    );
  // The signals are built before the token is asked for, so this error also shows that the draft
  // and the consent passed.
  await expect(submit()).rejects.toThrow('User is not authenticated');
  await authClient.signInAnonymously();
  await expect(submit({ version: 'map.0' })).rejects.toThrow('Explicit anonymous aggregate consent');
  expect(await submit()).toEqual({ accepted: true, count: 2 });
  // The same ingestionId goes out again, and the server still holds two signals afterwards, not
  // four.
  await submit();
  expect(server.current.signals).toHaveLength(2);
  // Two signals are sent but one is confirmed: a partial acceptance has to count as a failure.
  server.current.disturb({ path: '/api/rsi', status: 200, body: { accepted: true, count: 1 }, times: 1 });
  await expect(submit()).rejects.toThrow('invalid acknowledgement');
});

test('fields that must not leave are found wherever they stand', () => {
  // "phone" occurs once as a key and once as a value; only the key may be reported. A forbidden
  // key is listed before those found inside it.
  const value = { signals: [{ area: { latitude: 1 } }], draftId: { phone: '0712' }, category: 'phone' };
  expect(getAnonymousSignalForbiddenPaths(value)).toEqual([
    '$.signals[0].area.latitude',
    '$.draftId',
    '$.draftId.phone',
  ]);
  expect(getAnonymousSignalForbiddenPaths('draftId')).toEqual([]);
});
