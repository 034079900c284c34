/*
 * Both words need four letters, so "and/or" stays whole; the address has no matching word after a
 * space.
 */
import { breakAtSlash } from './breakAtSlash';

test.each([
  ['Police/emergency services: Call 999 / 112.', 'Police/\u200bemergency services: Call 999 / 112.'],
  ['app document/cache storage', 'app document/\u200bcache storage'],
  ['and/or', 'and/or'],
  ['https://example.org/some/page', 'https://example.org/some/page'],
])('%s', (text, broken) => {
  expect(breakAtSlash(text)).toBe(broken);
});
