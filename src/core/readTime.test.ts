/*
 * Feeds readTime texts, numbers, dates and junk, then repeats some texts under an engine that
 * parses a single strict form.
 */
import { readTime } from './readTime';

// In the row with "+03", the fraction is cut to 123 and the zone filled up to +03:00, so 18:00
// becomes 15:00 UTC.
test.each([
  ['2026-12-23T18:00:00.000Z', '2026-12-23T18:00:00.000Z'],
  ['2026-12-23 18:00:00+00', '2026-12-23T18:00:00.000Z'],
  ['2026-12-23 18:00:00.123456+03', '2026-12-23T15:00:00.123Z'],
  ['2026-12-23T18:00:00.5+0530', '2026-12-23T12:30:00.500Z'],
  ['2026-12-23 18:00', '2026-12-23T18:00:00.000Z'],
  ['2026-12-23', '2026-12-23T00:00:00.000Z'],
  [1_766_512_800_000, '2025-12-23T18:00:00.000Z'],
  [new Date('2026-12-23T18:00:00Z'), '2026-12-23T18:00:00.000Z'],
  ['Wed, 23 Dec 2026 18:00:00 GMT', '2026-12-23T18:00:00.000Z'],
  ['soon', undefined],
  ['2026-13-40 18:00:00+00', undefined],
  [Number.NaN, undefined],
  [null, undefined],
  [{}, undefined],
])('%j is %s', (value, time) => expect(readTime(value)?.toISOString()).toBe(time));

/** An engine that reads only the one form that every engine has to read. */
class StrictDate extends Date {
  constructor(text: string) {
    // NaN makes an invalid date, so a text that was not normalised first ends as undefined.
    super(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}(Z|[+-]\d\d:\d\d)$/.test(text) ? text : Number.NaN);
  }
}

test('the forms that databases write need no engine that guesses', () => {
  const { Date: own } = globalThis;
  globalThis.Date = StrictDate as DateConstructor;
  try {
    const read = ['2026-12-23 18:00:00+00', '2026-12-23 18:00:00.12', '2026-12-23T21:00+0300', '2026-12-23'];
    expect(read.map((text) => readTime(text)?.getUTCHours())).toEqual([18, 18, 18, 0]);
  } finally {
    // Restored even on failure, or later code would get the strict class.
    globalThis.Date = own;
  }
});
