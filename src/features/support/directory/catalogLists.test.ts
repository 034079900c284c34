import { phone } from 'tests/phone';
import { getBundledTips, getCatalogInfo, getTips, refreshLegalTags, refreshTips } from './catalogLists';

const TIPS = '@catalog_tips';
const seed = { source: 'seed', lastUpdated: null, updated: false };

test('without a signal there are 32 tips and 15 kinds of wrong', async () => {
  const tips = await getTips();
  expect(new Set(tips.map(({ id }) => id)).size).toBe(32);
  expect(tips[0]?.updated).toBe('19 Oct 2025');
  expect(tips.every(({ hasCopySteps, copySteps }) => hasCopySteps === (copySteps !== undefined))).toBe(true);
  const { items, ...info } = await refreshLegalTags();
  expect(items).toHaveLength(15);
  expect(info).toEqual(seed);
  expect(await refreshTips()).toEqual({ items: tips, ...seed });
});

test('every source opens a page, the privacy notice the one of this build', () => {
  const addresses = getBundledTips().flatMap(({ sources = [] }) => sources.map(({ url }) => url));
  expect(addresses.every((url) => url && URL.canParse(url))).toBe(true);
  expect(addresses.filter((url) => url?.endsWith('/privacy'))).toHaveLength(1);
});

test('a saved list counts before the built-in one, unless it is empty or damaged', async () => {
  const lastUpdated = '2026-12-01T00:00:00.000Z';
  const save = (record: unknown) => phone.keyValues.set(TIPS, JSON.stringify(record));
  save({ items: [{ id: 'new' }], lastUpdated });
  expect(await refreshTips()).toEqual({ items: [{ id: 'new' }], source: 'cache', lastUpdated, updated: false });
  save({ items: [], lastUpdated });
  expect(await getTips()).toHaveLength(32);
  expect(await getCatalogInfo()).toEqual({
    providersLastUpdated: '2026-11-11T00:00:00.000Z',
    tipsLastUpdated: lastUpdated,
    legalTagsLastUpdated: null,
  });
  phone.keyValues.set(TIPS, '{');
  expect(await getTips()).toHaveLength(32);
  phone.fail('keyValueStore.get', new Error('out of reach'));
  expect(await getTips()).toHaveLength(32);
});
