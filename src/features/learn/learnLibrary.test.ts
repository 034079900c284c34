/*
 * Checks how learning entries are listed, filtered, described and opened. Some tests run on the
 * bundled data and so also guard its content: links, unique ids and enough featured entries. The
 * others build small entries with a helper and look at one rule at a time, mostly at its borders.
 */
import {
  COMMUNITY_LEARNING_ENTRIES,
  decideLearnOpen,
  getLearnThumbnailUrl,
  isLongVideo,
  isYouTubeUrl,
  type LearningEntry,
  normalizeLearnDescription,
  pickResources,
  readNetworkSnapshot,
} from './learningEntries';
import { filterLearnEntries, formatLearnDuration, LEARN_SOURCE_OPTIONS, LEARNING_ENTRIES } from './learnLibrary';

/**
 * Has neither a link nor a video id unless a test passes one, and is a Guide, so a test about
 * videos must set the format.
 */
const entry = (fields: Partial<LearningEntry>): LearningEntry => ({
  id: 'a',
  title: 'Title',
  description: 'Description',
  category: 'Training',
  format: 'Guide',
  source: 'Somebody',
  tags: [],
  ...fields,
});
const NO_FILTER = { source: 'community', query: '', topic: null, type: null } as const;

test('every entry that people can reach has a link, and no two share an id', () => {
  const reachable = LEARN_SOURCE_OPTIONS.flatMap(({ value }) => LEARNING_ENTRIES[value]);
  // Without a snapshot nothing counts as offline, so "unavailable" can only mean a missing link.
  expect(reachable.filter((one) => decideLearnOpen(one, null).kind === 'unavailable')).toEqual([]);
  expect(new Set(reachable.map(({ id }) => id)).size).toBe(reachable.length);
});

// The rows cover the order of the checks too: a missing link wins over being offline, and being
// offline wins over asking about YouTube. Only an explicit false counts as offline.
test.each([
  ['a video of the service', { youtubeId: 'abc', url: 'https://example.org' }, null, 'confirm-youtube'],
  ['a page on a subdomain of the service', { url: 'https://m.YouTube.com/x' }, null, 'confirm-youtube'],
  ['a host that only ends in its letters', { url: 'https://notyoutube.com/x' }, null, 'open'],
  ['an empty video id beside a link', { youtubeId: '', url: 'https://example.org' }, null, 'open'],
  ['no link, even offline', { url: '' }, { isConnected: false }, 'unavailable'],
  ['a connection without internet', { youtubeId: 'abc' }, { isConnected: true, isInternetReachable: false }, 'offline'],
  ['a connection that nobody can judge', { url: 'https://example.org' }, { isConnected: true }, 'open'],
])('opening %s', (_, fields, snapshot, kind) => {
  expect(decideLearnOpen(entry(fields), snapshot).kind).toBe(kind);
});

test('a network that cannot be read keeps nobody from opening', async () => {
  expect(await readNetworkSnapshot(() => Promise.reject(new Error('no')))).toBeNull();
  expect(isYouTubeUrl('no address')).toBe(false);
});

test('descriptions are tidied and cut after 240 characters', () => {
  expect(normalizeLearnDescription(' a \n\t b ')).toBe('a b');
  expect(normalizeLearnDescription('  ')).toBe('Description coming soon.');
  expect(normalizeLearnDescription('x'.repeat(240))).toHaveLength(240);
  // The first 240 characters end in the space, which is trimmed off before the dots: 239 letters
  // and "...".
  expect(normalizeLearnDescription(`${'x'.repeat(239)} yy`)).toBe(`${'x'.repeat(239)}...`);
});

test('a pick without a resource is left out, the others get their pictures', () => {
  // The result follows the order of the ids, not that of the resources.
  const picked = pickResources([entry({ id: 'a' }), entry({ id: 'b' })], ['b', 'gone', 'a'], { b: 'https://p/b.jpg' });
  expect(picked.map((one) => [one.id, getLearnThumbnailUrl(one)])).toEqual([
    ['b', 'https://p/b.jpg'],
    ['a', null],
  ]);
});

test('the strip takes eight featured entries from the list, until somebody filters', () => {
  const all = COMMUNITY_LEARNING_ENTRIES.length;
  // A query of spaces is no filter, so the strip stays. The match count includes the eight entries
  // in the strip.
  const open = filterLearnEntries({ ...NO_FILTER, query: '   ' });
  expect([open.isFiltering, open.featured.length, open.shown.length, open.matchCount]).toEqual([
    false,
    8,
    all - 8,
    all,
  ]);

  const typed = filterLearnEntries({ ...NO_FILTER, query: '  TRANSPORT ' });
  expect(typed.featured).toEqual([]);
  // The space after "TRANSPORT" asks for the end of a word, the plain query does not. Both agree
  // as long as no entry has "transport" merely at the start of a longer word.
  expect(typed.shown).toEqual(filterLearnEntries({ ...NO_FILTER, query: 'transport' }).shown);
  expect(typed.shown.length).toBeGreaterThan(0);

  const services = filterLearnEntries({ ...NO_FILTER, type: 'Service', topic: 'Kenya Support' }).shown;
  expect(services.length).toBeGreaterThan(0);
  expect(services.every((one) => one.format === 'Service' && one.category === 'Kenya Support')).toBe(true);
});

test.each([
  [45, '45s'],
  [60, '1 min'],
  [3600, '1h'],
  [3661, '1h 1m'],
])('%i seconds read "%s"', (seconds, text) => {
  expect(formatLearnDuration(seconds)).toBe(text);
});

test('only videos of more than 15 minutes are long', () => {
  expect(isLongVideo(entry({ format: 'Video', durationSeconds: 900 }))).toBe(false);
  // The limit of 900 seconds itself is not long yet, and the 2000 seconds below don't count
  // because that entry is a Guide.
  expect(isLongVideo(entry({ format: 'Video', durationSeconds: 901 }))).toBe(true);
  expect(isLongVideo(entry({ durationSeconds: 2000 }))).toBe(false);
});
