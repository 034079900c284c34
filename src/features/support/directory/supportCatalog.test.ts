import { phone } from 'tests/phone';
import { approving, listingRecord, RELEASE_DAY, releasedPack } from 'tests/releasedPack';
import { standInForTests } from 'tests/server/inJest';
import { listing } from 'tests/supportListing';
import builtIn from '~/data/providerPack/pack.json';
import type { ProviderPackRolloutControls } from '~/data/providerPack/providerPackSchemas';
import { filterReferralProviders } from './filterReferralProviders';
import { getProvidersWithInfo, refreshProviders } from './supportCatalog';

const server = standInForTests();
/**
 * The keys are spelled out instead of imported, so changing one in the app makes these tests fail.
 * Packs already saved on a phone would no longer be found under a new key.
 */
const CURRENT = '@catalog_provider_pack_current_v1';
const PREVIOUS = '@catalog_provider_pack_previous_v1';
const BUCKET = '@catalog_provider_pack_rollout_bucket_v1';

type Release = ReturnType<typeof releasedPack>;
const old = releasedPack({ version: '1.0.0', updatedAt: '2026-04-01T00:00:00.000Z' });
const next = releasedPack();
/**
 * Approves both releases. A pack that these controls don't cover is refused even if it is intact.
 */
const both = approving(next, old);
/**
 * Writes a record directly, without the checks made on activation, so that bad records can be
 * stored as well. The changes come last and can therefore replace any field, such as the storage
 * version.
 */
const store = (key: string, release: Release, changes = {}) =>
  phone.keyValues.set(key, JSON.stringify({ storageVersion: 1, ...release, activatedAt: 'then', ...changes }));
/**
 * The pack is altered but its manifest is kept, so the two no longer belong together.
 */
const damaged = { ...next, pack: { ...next.pack, providers: [listingRecord({ name: 'Help Center' })] } };
const read = () => getProvidersWithInfo(RELEASE_DAY, both);
const refresh = (controls = both) => refreshProviders(RELEASE_DAY, controls);

beforeEach(() => {
  // Each test starts with the newer release on the server; those that need another one replace it.
  server.current.directory.served = next;
});

test('a phone that was never online lists the providers of its release, and why none can be called yet', async () => {
  // The day of the built-in release is used as the present, so that its listings count as current
  // whenever the test runs.
  const { items, ...info } = await getProvidersWithInfo(new Date(builtIn.updatedAt));
  expect(items.map(({ id }) => id)).toEqual(builtIn.providers.map(({ stableId }) => stableId));
  for (const { contactStatus, channels, phone: number, isOpen, metadata } of items) {
    // An undefined value is ignored by toEqual, so a listing passes only if its number is
    // undefined.
    expect({ contactStatus, channels, number, isOpen }).toEqual({
      contactStatus: 'pending',
      channels: {},
      isOpen: false,
    });
    expect(metadata.reviewStatus).toBe('Contact and eligibility review pending; contact actions are unavailable');
  }
  // There is no error here: using the built-in pack is normal when nothing was ever stored.
  expect(info).toEqual({
    source: 'seed',
    lastUpdated: builtIn.updatedAt,
    providerPack: {
      version: builtIn.version,
      integrity: 'verified',
      freshness: 'current',
      trust: 'pending',
      expiresAt: builtIn.expiresAt,
      rollbackUsed: false,
    },
  });
});

const PLAIN_WORDS = ['raped', 'nimebakwa', 'doctor', 'daktari', 'mimba', 'polisi', 'Mombasa', 'Kiswahili'];
/**
 * Variants in case, spacing, apostrophe and hyphen must all lead to a county's listings.
 */
const COUNTIES = ['Kisumu', 'kisumu county ', "Murang'a", 'Murang’a', 'muranga', 'Tharaka-Nithi', 'Homabay'];

test.each([...PLAIN_WORDS, ...COUNTIES, 'Elgeyo/Marakwet', 'Nairobi City', 'nairobi hospital'])(
  'the plain word %p finds built-in listings, and not just any',
  async (word) => {
    const { items } = await getProvidersWithInfo(new Date(builtIn.updatedAt));
    // This listing should match none of the words. It exposes a search that ignores the word and
    // returns everything, which the check for a non-empty result would let through.
    const unfit = listing({ id: 'unfit', languages: ['FR'] });
    const found = filterReferralProviders([...items, unfit], word, []);
    expect(found).not.toHaveLength(0);
    expect(found).not.toContain(unfit);
  },
);

// The code tells whether a stored record failed, not whether a fallback was used. With only the
// previous pack present nothing has failed, so a rollback carries no code. A broken previous
// record with no current one does set the code, and the built-in pack is used.
test.each<[string, () => void, string, string | undefined]>([
  ['a good pack', () => store(CURRENT, next), 'cache', undefined],
  [
    'one changed letter, and a good pack before it',
    () => {
      store(CURRENT, damaged);
      store(PREVIOUS, old);
    },
    'rollback',
    'cached-pack-invalid',
  ],
  ['only the pack before it', () => store(PREVIOUS, old), 'rollback', undefined],
  [
    'a pack that nobody approved',
    () => store(CURRENT, releasedPack({ version: '9.0.0' })),
    'seed',
    'cached-pack-invalid',
  ],
  ['another form of record', () => store(CURRENT, next, { storageVersion: 2 }), 'seed', 'cached-pack-invalid'],
  ['no JSON', () => phone.keyValues.set(PREVIOUS, '{'), 'seed', 'cached-pack-invalid'],
])('with %s the phone names what it uses instead', async (_, prepare, source, code) => {
  prepare();
  const result = await read();
  expect(result).toMatchObject({ source, providerPack: { rollbackUsed: source === 'rollback' } });
  expect(result.error?.code).toBe(code);
  expect(result.items).not.toHaveLength(0);
});

test('a verified listing shows only the numbers that somebody checked, each for its own way', async () => {
  const { contacts, sources } = listingRecord();
  const [call] = contacts;
  if (!call) throw new Error('no contact');
  // Without a review date the first call number must be passed over, and the second one, which was
  // reviewed, is shown instead.
  const unchecked = { ...call.verification, reviewedAt: null };
  const release = releasedPack({
    providers: [
      listingRecord({
        contacts: [
          { ...call, value: '0700 000 000', verification: unchecked },
          call,
          { ...call, channel: 'whatsapp', value: '0733 000 000' },
          { ...call, channel: 'sms', value: 'ask us' },
        ],
      }),
      listingRecord({ stableId: 'gone', status: 'removed' }),
      listingRecord({
        stableId: 'paused',
        status: 'suspended',
        sources: sources.map((page) => ({ ...page, url: 'https://page.invalid/' })),
      }),
    ],
  });
  store(CURRENT, release);
  const { items } = await getProvidersWithInfo(RELEASE_DAY, approving(release));
  // Of the three records the removed one disappears, while the suspended one stays visible without
  // any way to contact it.
  expect(items).toHaveLength(2);
  expect(items[0]).toMatchObject({ contactStatus: 'verified', isOpen: true, phone: '0712 345 678', languages: ['EN'] });
  // There is no SMS entry, because 'ask us' is not a number even though it was reviewed.
  expect(items[0]?.channels).toEqual({ call: '0712 345 678', whatsapp: '0733 000 000' });
  expect(items[1]).toMatchObject({ contactStatus: 'revoked', channels: {} });
  expect(items.map(({ metadata }) => metadata.sources)).toEqual([
    [{ title: 'Page', url: 'https://example.org/' }],
    [{ title: 'Page' }], // Its address is not known yet.
  ]);
});

// The controls in the app are not enabled, so the refresh stops before it draws a bucket or sends
// a request. That is why no bucket is stored either.
test('as shipped, a refresh asks nobody', async () => {
  const result = await refreshProviders(RELEASE_DAY);
  expect(result).toMatchObject({ updated: false, source: 'seed', error: { code: 'rollout-disabled' } });
  expect(server.current.seen).toEqual([]);
  expect(phone.keyValues.has(BUCKET)).toBe(false);
});

test('a newer pack takes over, and the one before it is kept', async () => {
  server.current.directory.served = old;
  expect(await refresh()).toMatchObject({ updated: true, source: 'remote', providerPack: { version: '1.0.0' } });
  // Keeps the exact stored text, since the record is moved to the previous place unchanged and not
  // written anew.
  const before = phone.keyValues.get(CURRENT);
  server.current.directory.served = next;
  expect(await refresh()).toMatchObject({ updated: true, source: 'remote', providerPack: { version: '2.0.0' } });
  expect(phone.keyValues.get(PREVIOUS)).toBe(before);
  expect(await read()).toMatchObject({ source: 'cache', providerPack: { version: '2.0.0' } });

  // The same pack is accepted again, but it must not push itself into the previous place, or the
  // real fallback would be lost.
  await refresh();
  expect(phone.keyValues.get(PREVIOUS)).toBe(before);
  // Now the older release is refused: it is approved, but its date is earlier and the active pack
  // doesn't name it as its fallback.
  server.current.directory.served = old;
  expect(await refresh()).toMatchObject({ updated: false, error: { code: 'remote-pack-rejected' }, source: 'cache' });
});

test('a newer pack may name the older one to go back to', async () => {
  const { packSha256 } = old.manifest;
  // Both the version and the hash have to match the older pack; the version alone wouldn't let it
  // replace a newer one.
  const rollback = { ...next.manifest.rollback, previousPackVersion: '1.0.0', previousPackSha256: packSha256 };
  const withdrawing = releasedPack({}, { rollback });
  store(CURRENT, withdrawing);
  server.current.directory.served = old;
  expect(await refresh(approving(withdrawing, old))).toMatchObject({ updated: true, source: 'remote' });
});

/**
 * Has the version of the built-in pack but other content. The built-in pack is still pending, so
 * the candidate passes the promotion check and is stopped by the comparison of hashes after it.
 * Against an approved pack it would already be turned away as rejected.
 */
const builtInVersion = releasedPack({ version: builtIn.version });
test.each<[string, () => unknown, string, ProviderPackRolloutControls | undefined]>([
  ['a damaged pack', () => (server.current.directory.served = damaged), 'remote-pack-rejected', undefined],
  [
    'another pack under the version in use',
    () => (server.current.directory.served = builtInVersion),
    'version-conflict',
    approving(builtInVersion),
  ],
  [
    'plain text',
    () => server.current.disturb({ path: '/api/provider-pack', status: 503 }),
    'remote-unavailable',
    undefined,
  ],
  [
    'nothing',
    () => server.current.disturb({ path: '/api/provider-pack', drop: true }),
    'remote-unavailable',
    undefined,
  ],
  ['a full phone', () => phone.fail('keyValueStore.setMany', new Error('full')), 'remote-unavailable', undefined],
  [
    'no place for its bucket',
    () => phone.fail('keyValueStore.set', new Error('full')),
    'remote-unavailable',
    undefined,
  ],
  [
    'a release that has not come this far',
    () => phone.keyValues.set(BUCKET, '99'),
    'rollout-disabled',
    { ...both, rolloutPercent: 99 },
  ],
])('a refresh that meets %s keeps the listings and says so', async (_, prepare, code, controls) => {
  prepare();
  // Rows with undefined controls get the default, which approves both releases. In the last row
  // bucket 99 meets a rollout of 99 percent: buckets 0 to 98 are in, so this phone is the one left
  // out.
  const result = await refresh(controls);
  expect(result).toMatchObject({ updated: false, source: 'seed', error: { code } });
  // The count shows that a failed refresh leaves the built-in listings complete. Failures of the
  // phone's own store come out as 'remote-unavailable' too, because one catch covers every step
  // after the controls are checked.
  expect(result.items).toHaveLength(builtIn.providers.length);
});

test('the bucket is drawn once', async () => {
  // A leading zero doesn't fit the stored form, so '07' is not read as 7 but replaced by a new
  // draw. The second refresh must then leave that value alone.
  phone.keyValues.set(BUCKET, '07');
  await refresh();
  const drawn = phone.keyValues.get(BUCKET);
  expect(drawn).toMatch(/^(\d|[1-9]\d)$/);
  await refresh();
  expect(phone.keyValues.get(BUCKET)).toBe(drawn);
});
