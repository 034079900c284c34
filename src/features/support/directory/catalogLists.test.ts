/*
 * Exercises the tips and legal tags end to end: what a refresh fetches, what it saves on the
 * phone, and what is read back when the server or the saved record is of no use. The test server
 * supplies the answers and can be told to drop requests, while saved records are put straight into
 * the phone's key-value store. Expected values come from the built-in data files, so editing a tip
 * there does not break these tests.
 */
import { phone } from 'tests/phone';
import { standInForTests } from 'tests/server/inJest';
import builtInTags from '~/data/legalTags.json';
import directory from '~/data/providerPack/pack.json';
import builtInTips from '~/data/tips.json';
import {
  getBundledTips,
  getCatalogInfo,
  getTips,
  getTipsWithInfo,
  refreshLegalTags,
  refreshTips,
} from './catalogLists';

/**
 * Must be the key that the tips are read under, since the tests save records without going through
 * the module.
 */
const TIPS = '@catalog_tips';
/**
 * The boundary in milliseconds between an outdated saved list and a usable one; the tests below
 * stand one millisecond before it and exactly on it.
 */
const newestTip = Math.max(...builtInTips.map(({ updated }) => Date.parse(updated)));
/**
 * What a failed refresh tells besides the items when nothing was saved before.
 */
const seed = { source: 'seed', lastUpdated: null, updated: false, error: expect.anything() };
const server = standInForTests();

test('a refresh brings the list of the server, which then stays without a signal', async () => {
  const tip = { id: 'new', title: 'Title', body: 'Body', updated_label: ' ', updated_at: '2026-12-20 09:00:00+00' };
  const sources = [
    { title: 'Safe', url: 'https://example.org' },
    { title: 'Unsafe', url: 'http://example.org' },
  ];
  // The first tip has a blank label, so its date is made from `updated_at`, and its one copy step
  // stands in for the absent `has_copy_steps`. The second brings its own label and flag, which win
  // over derived ones.
  server.current.library.tips = [
    { ...tip, copy_steps: ['One'], sources },
    { ...tip, id: 'other', updated_label: 'Last week', category: 'Rights', tags: ['rights'], has_copy_steps: false },
  ];
  // Description and category are left out on purpose: they must arrive as empty strings.
  server.current.library.tags = [{ id: '1', tag: 'groping' }];
  const shown = { title: 'Title', body: 'Body' };
  const tips = [
    {
      ...shown,
      id: 'new',
      updated: '20 Dec 2026',
      category: 'General',
      tags: [],
      hasCopySteps: true,
      copySteps: ['One'],
      sources: [{ title: 'Safe', url: 'https://example.org' }, { title: 'Unsafe' }],
    },
    { ...shown, id: 'other', updated: 'Last week', category: 'Rights', tags: ['rights'], hasCopySteps: false },
  ];
  const refreshed = await refreshTips();
  expect(refreshed).toEqual({ items: tips, source: 'remote', lastUpdated: expect.any(String), updated: true });
  const items = [{ id: '1', tag: 'groping', description: '', category: '' }];
  expect(await refreshLegalTags()).toMatchObject({ items, source: 'remote', updated: true });

  // From here requests fail, so a refresh has to return what the first one saved, with the time of
  // that first one.
  server.current.disturb({ path: '/api', drop: true });
  const { lastUpdated } = refreshed;
  const kept = { items: tips, source: 'cache', lastUpdated, updated: false, error: expect.anything() };
  expect(await refreshTips()).toEqual(kept);
  expect(await getCatalogInfo()).toMatchObject({ tipsLastUpdated: lastUpdated });
  server.current.calm();
  // In turn: an empty list, one bad row beside a good one, a blank body, an id that comes twice,
  // and no list at all. One wrong row rejects the whole answer, and the saved list must survive
  // each of them.
  for (const wrong of [[], [tip, { ...tip, id: 'b', body: null }], [{ ...tip, body: ' ' }], [tip, tip], 'none']) {
    server.current.library.tips = wrong as unknown[];
    expect(await refreshTips()).toEqual(kept);
  }
  expect(await getTips()).toEqual(tips);
});

test('newer tips that came with the app are shown instead of a saved list', async () => {
  // One millisecond too old is enough to drop the saved list together with its date.
  const lastUpdated = new Date(newestTip - 1).toISOString();
  phone.keyValues.set(TIPS, JSON.stringify({ items: [{ id: 'old' }], lastUpdated }));
  expect(await getTips()).toEqual(getBundledTips());
  expect(await getCatalogInfo()).toMatchObject({ tipsLastUpdated: null });
});

test('without a signal there are the tips and kinds of wrong that came with the app', async () => {
  const tips = await getTips();
  expect(new Set(tips.map(({ id }) => id)).size).toBe(builtInTips.length);
  // A text such as "19 Oct 2025" is read back as midnight UTC and must give the day in the data
  // file, which shows that formatting did not shift it by a day.
  const days = tips.map(({ updated }) => Date.parse(`${updated} UTC`));
  expect(days).toEqual(builtInTips.map(({ updated }) => Date.parse(updated)));
  expect(tips.every(({ hasCopySteps, copySteps }) => hasCopySteps === (copySteps !== undefined))).toBe(true);
  server.current.disturb({ path: '/api', drop: true });
  const { items, ...info } = await refreshLegalTags();
  expect(items).toEqual(builtInTags);
  expect(info).toEqual(seed);
  expect(await refreshTips()).toEqual({ items: tips, ...seed });
});

test('every source opens a page, the privacy notice the one of this build', () => {
  // A source without an address yields `undefined` here and fails the next check, so a privacy
  // link that the build lacks is noticed.
  const addresses = getBundledTips().flatMap(({ sources = [] }) => sources.map(({ url }) => url));
  expect(addresses.every((url) => url && URL.canParse(url))).toBe(true);
  expect(addresses.filter((url) => url?.endsWith('/privacy'))).toHaveLength(1);
});

test('a saved list counts before the built-in one, unless it is empty or damaged', async () => {
  // Exactly as old as the newest built-in tip: the comparison is strict, so this list still
  // counts.
  const lastUpdated = new Date(newestTip).toISOString();
  const save = (record: unknown) => phone.keyValues.set(TIPS, JSON.stringify(record));
  save({ items: [{ id: 'new' }], lastUpdated });
  expect(await getTipsWithInfo()).toEqual({ items: [{ id: 'new' }], source: 'cache', lastUpdated });
  save({ items: [], lastUpdated });
  expect(await getTips()).toEqual(getBundledTips());
  expect(await getCatalogInfo()).toEqual({
    providersLastUpdated: directory.updatedAt,
    tipsLastUpdated: lastUpdated,
    legalTagsLastUpdated: null,
  });
  // Text that is no JSON, and then a store that fails on reading, both count as no saved list
  // instead of reaching the caller as an error.
  phone.keyValues.set(TIPS, '{');
  expect(await getTips()).toEqual(getBundledTips());
  phone.fail('keyValueStore.get', new Error('out of reach'));
  expect(await getTips()).toEqual(getBundledTips());
});
