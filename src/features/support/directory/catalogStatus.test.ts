/*
 * Pins down the sentence for a single list, the title and colour of the message after a refresh,
 * and the line about saved dates. The tables change one default entry a little at a time, so each
 * row shows which field decides the outcome.
 */
import {
  buildCatalogFreshnessSummary,
  buildCatalogRefreshSummary,
  buildCatalogStatusLine,
  type CatalogStatusEntry,
} from './catalogStatus';

const AT = '2026-12-22T10:00:00.000Z';
/**
 * Formatted as the code does it, so the expected sentences hold in whatever region and time zone
 * the tests run.
 */
const LOCAL = new Date(AT).toLocaleString();
const entry = (changes: Partial<CatalogStatusEntry> = {}): CatalogStatusEntry => ({
  label: 'Tips',
  source: 'seed',
  itemCount: 5,
  ...changes,
});
const error = new Error();

// The rows also fix what wins: a count of zero outweighs the source, and a saved list that failed
// to update is still described as saved, without a word about the error.
test.each<[Partial<CatalogStatusEntry>, string]>([
  [{ label: '  ' }, 'Catalog: showing bundled entries until an online refresh succeeds.'],
  [{ itemCount: 0, error }, 'Tips: unavailable; no saved or bundled entries loaded.'],
  [{ itemCount: 0 }, 'Tips: no entries available.'],
  [{ source: 'remote', lastUpdated: AT }, `Tips: refreshed ${LOCAL}.`],
  [{ source: 'remote' }, 'Tips: refreshed from the service.'],
  [{ source: 'rollback', lastUpdated: AT, error }, `Tips: showing saved entries from ${LOCAL}.`],
  [{ source: 'cache' }, 'Tips: showing saved entries.'],
  [{ error }, 'Tips: update failed; bundled entries are shown.'],
])('a list with %j', (changes, sentence) => {
  expect(buildCatalogStatusLine(entry(changes))).toBe(sentence);
});

const remote = entry({ source: 'remote' });
// The last two rows differ from the ones before by where the filled lists come from: with an
// error, one list that is not built in is enough for "Saved catalogs shown".
test.each<[string, CatalogStatusEntry[], string, string]>([
  ['nothing to tell of', [], 'Catalog status unavailable', 'error'],
  ['only empty lists', [entry({ source: 'remote', itemCount: 0 })], 'Catalogs unavailable', 'error'],
  ['all from the server', [remote, remote], 'Catalogs refreshed', 'success'],
  ['some built in', [remote, entry()], 'Catalog status updated', 'warning'],
  ['some saved', [remote, entry({ source: 'cache' })], 'Catalog status updated', 'info'],
  ['one that failed', [remote, entry({ source: 'cache', error })], 'Saved catalogs shown', 'warning'],
  ['one that failed and others fetched', [entry({ error }), remote], 'Saved catalogs shown', 'warning'],
  ['one that failed and none saved', [entry(), entry({ error })], 'Catalogs not refreshed', 'warning'],
])('a refresh with %s', (_, entries, title, variant) => {
  // The message is left unchecked here, as it is just the status lines joined together.
  expect(buildCatalogRefreshSummary(entries)).toMatchObject({ title, variant });
});

test('the dates are named for what was saved', () => {
  const none = { providersLastUpdated: null, tipsLastUpdated: null, legalTagsLastUpdated: null };
  expect(buildCatalogFreshnessSummary(none)).toMatch(/^Using bundled/);
  // Lists without a date are left out of the sentence instead of being named as unknown.
  expect(buildCatalogFreshnessSummary({ ...none, tipsLastUpdated: AT })).toBe(
    `Saved catalog timestamps: tips ${LOCAL}. Bundled entries are used where no saved update exists.`,
  );
});
