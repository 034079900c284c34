/*
 * Follows a pack from its canonical text through verification and assessment to the two questions
 * that depend on them: may this install ask for a pack, and may a listing be contacted. The
 * helpers build a pack with a manifest and controls that fit it, and a case then departs from that
 * in one respect, so that the result can be traced to it. Assessments get a fixed time instead of
 * the clock. The built-in documents are tested too, and are expected to be intact but not
 * approved.
 */
import { approving, listingRecord, RELEASE_DAY, releasedPack } from 'tests/releasedPack';
import {
  assessProviderPack,
  getBundledProviderPack,
  getProviderPackRolloutControls,
  inspectProviderPack,
  isProviderPackRemoteRefreshEligible,
  isProviderRecordActionable,
  parseProviderPackRolloutControls,
} from './assessProviderPack';
import { canonicalProviderPackJson } from './canonicalProviderPackJson';
import builtIn from './pack.json';
import { verifyProviderPack } from './verifyProviderPack';

test('one content has one text', () => {
  // "aZ" comes before "a_" because names are ordered by character code, not by the rules of a
  // language. Negative zero becomes 0, and half of a surrogate pair is written as an escape while
  // U+2028 stays as it is.
  const value = { b: [1, -0, 1e21, 1e-7, null], a_: 'é"\\/\n\u0001\u2028\ud800', aZ: { y: true, x: 0.5 } };
  const text = '{"aZ":{"x":0.5,"y":true},"a_":"é\\"\\\\/\\n\\u0001\u2028\\ud800","b":[1,0,1e+21,1e-7,null]}';
  expect(canonicalProviderPackJson(value)).toBe(text);
  expect(() => canonicalProviderPackJson([Number.NaN])).toThrow('non-finite');
  // `JSON.stringify` would leave such a member out silently; here it is an error.
  expect(() => canonicalProviderPackJson({ a: undefined })).toThrow('unsupported');
});

test('the built-in pack is vouched for (else run: npm run provider-pack), and waits for review', () => {
  // Counts back from the expiry in the pack itself, so the test gives the same result on any day
  // and after a renewal.
  const before = (ms: number) => getBundledProviderPack(new Date(Date.parse(builtIn.expiresAt) - ms));
  const WEEK = 7 * 24 * 3_600_000;
  // One millisecond decides: a week and 1 ms is current, a week exactly is stale.
  expect(before(WEEK + 1)).toMatchObject({
    freshness: 'current',
    trust: 'pending',
    contactActionsAllowed: false,
  });
  expect(before(WEEK)?.freshness).toBe('stale');
  expect(before(0)?.freshness).toBe('expired');
});

test('no built-in listing was forgotten when the pack was renewed', () => {
  // Times written in one form sort as text just as they do in time. A listing that ends before its
  // pack shows up here.
  expect(builtIn.providers.filter(({ expiresAt }) => expiresAt < builtIn.expiresAt)).toEqual([]);
});

/**
 * Shared by the tests below, which spread these objects instead of changing them.
 */
const { pack, manifest } = releasedPack();
/**
 * Built by the helper so that the manifest fits: the refusal has to come from the repeated id, not
 * from the digest.
 */
const twins = releasedPack({ providers: [listingRecord(), listingRecord()] });
const [page] = listingRecord().sources;
/**
 * The only source gets another id, while the rest of the listing still refers to the old one.
 */
const stranger = releasedPack({
  providers: [listingRecord({ sources: page ? [{ ...page, sourceId: 'another' }] : [] })],
});

// The codes also show the order of the checks. An extra member would spoil the digest too, yet
// "invalid-shape" is expected, so the form is judged first. Expiry dates are compared as text: the
// same moment written differently is a mismatch.
test.each<[string, unknown, unknown, string]>([
  ['one changed letter', { ...pack, providers: [listingRecord({ name: 'Help Center' })] }, manifest, 'hash-mismatch'],
  ['a manifest of somebody else', pack, { ...manifest, packId: 'ug-support-directory' }, 'identity-mismatch'],
  ['the same expiry written otherwise', pack, { ...manifest, expiresAt: '2026-12-01T00:00:00Z' }, 'identity-mismatch'],
  ['a member too many', { ...pack, extra: 1 }, manifest, 'invalid-shape'],
  ['a version as text', { ...pack, schemaVersion: '1' }, manifest, 'invalid-shape'],
  ['a day that never was', { ...pack, updatedAt: '2026-02-30T00:00:00Z' }, manifest, 'invalid-shape'],
  ['a time without seconds', { ...pack, updatedAt: '2026-02-20T00:00Z' }, manifest, 'invalid-shape'],
  ['no manifest', pack, undefined, 'invalid-shape'],
  ['two listings of one name', twins.pack, twins.manifest, 'invalid-references'],
  ['a listing that names no source of its own', stranger.pack, stranger.manifest, 'invalid-references'],
])('a pack with %s is refused', (_, document, itsManifest, code) => {
  expect(verifyProviderPack(document, itsManifest)).toEqual({ ok: false, code });
});

test('the order of members does not matter', () => {
  // Only the outermost members change places; the digest is taken of the sorted text.
  const reordered = Object.fromEntries(Object.entries(pack).reverse());
  expect(verifyProviderPack(reordered, manifest).ok).toBe(true);
});

const controls = approving({ pack, manifest });
type Release = ReturnType<typeof releasedPack>;

// The last four rows get controls made for their own release, so the flaw in the release is all
// that can stand in the way. An end equal to the time of the assessment is already over.
test.each<[string, Release, object | null, string]>([
  ['approved by all', { pack, manifest }, controls, 'approved'],
  ['without controls', { pack, manifest }, null, 'pending'],
  [
    'under controls that begin later',
    { pack, manifest },
    { ...controls, validFrom: '2026-06-01T00:00:00.001Z' },
    'pending',
  ],
  [
    'under controls that just ended',
    { pack, manifest },
    { ...controls, validUntil: RELEASE_DAY.toISOString() },
    'pending',
  ],
  ['of another revision', { pack, manifest }, { ...controls, immutableRevision: 'c'.repeat(40) }, 'pending'],
  ['that the controls don’t name', { pack, manifest }, { ...controls, approvedPackVersion: '3.0.0' }, 'pending'],
  ...(
    [
      ['revoked', releasedPack({ status: 'revoked' }), 'revoked'],
      ['only a candidate', releasedPack({ status: 'candidate' }), 'pending'],
      ['too old', releasedPack({ expiresAt: RELEASE_DAY.toISOString() }), 'pending'],
      [
        'that no partner answers for',
        releasedPack({}, { partnerValidation: { ...manifest.partnerValidation, partnerId: null } }),
        'pending',
      ],
    ] as const
  ).map(([what, release, trust]): [string, Release, object, string] => [what, release, approving(release), trust]),
])('a pack %s is %s', (_, release, itsControls, trust) => {
  const assessment = inspectProviderPack(release.pack, release.manifest, itsControls, RELEASE_DAY);
  expect(assessment).toMatchObject({ trust, contactActionsAllowed: trust === 'approved', approvedAsRollback: false });
});

test('an older pack stays approved to fall back to, for a while', () => {
  const verified = verifyProviderPack(pack, manifest);
  // Narrows the type, and shows the refusal code should the pack fail.
  if (!verified.ok) throw new Error(verified.code);
  // These controls approve 3.0.0 directly and this pack only as one to fall back to.
  const newer = approving(releasedPack({ version: '3.0.0' }), { pack, manifest });
  expect(assessProviderPack(verified.value, newer, RELEASE_DAY).approvedAsRollback).toBe(true);
  // Ends the fallback at the very moment of the assessment; the controls themselves stay in force.
  const ended = newer.rollbackApprovedPacks.map((entry) => ({ ...entry, validUntil: RELEASE_DAY.toISOString() }));
  expect(assessProviderPack(verified.value, { ...newer, rollbackApprovedPacks: ended }, RELEASE_DAY).trust).toBe(
    'pending',
  );
});

test('controls that are off must approve nothing', () => {
  const builtIn = getProviderPackRolloutControls();
  // The built-in controls must also parse: a `null` would fail here.
  expect(builtIn?.activation.status).toBe('disabled');
  // A single date or a single percent makes the whole document invalid, not just that field.
  expect(parseProviderPackRolloutControls({ ...builtIn, validFrom: RELEASE_DAY.toISOString() })).toBeNull();
  expect(parseProviderPackRolloutControls({ ...builtIn, rolloutPercent: 1 })).toBeNull();
});

test('a release reaches the installs bucket by bucket', () => {
  const isEligible = (bucket: number, rolloutPercent: number) =>
    isProviderPackRemoteRefreshEligible(bucket, RELEASE_DAY, { ...controls, rolloutPercent });
  expect([isEligible(0, 1), isEligible(1, 1), isEligible(99, 100), isEligible(0, 0)]).toEqual([
    true,
    false,
    true,
    false,
  ]);
  // The built-in controls apply here, and being disabled they keep out even the first bucket.
  expect(isProviderPackRemoteRefreshEligible(0, RELEASE_DAY)).toBe(false);
});

test('a listing can be contacted while it is active, valid and verified', () => {
  const assessment = inspectProviderPack(pack, manifest, controls, RELEASE_DAY);
  if (!assessment) throw new Error('not verified');
  const { hours } = listingRecord();
  const unverified = { ...hours, verification: { ...hours.verification, status: 'pending' as const } };
  // Takes changes to the listing and to the assessment separately; each refused case has just one
  // of them.
  const isActionable = (changes = {}, pending = {}) =>
    isProviderRecordActionable(listingRecord(changes), { ...assessment, ...pending }, RELEASE_DAY);
  expect(isActionable()).toBe(true);
  expect(isActionable({ status: 'suspended' })).toBe(false);
  expect(isActionable({ expiresAt: RELEASE_DAY.toISOString() })).toBe(false);
  expect(isActionable({ hours: unverified })).toBe(false);
  expect(isActionable({}, { contactActionsAllowed: false })).toBe(false);
});
