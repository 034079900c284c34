/*
 * Measures the wording for the age of a save against a fixed noon, with rows on both sides of a
 * limit: 59,999 ms is still just now, 60,000 ms is the first full minute.
 */
import { formatClock } from './formatClock';
import { formatSavedAt } from './formatSavedAt';

/**
 * Noon keeps an hour either way on the same day, while 13 hours back is 23:00 on the day before
 * and so gives a date.
 */
const now = new Date(2026, 2, 5, 12, 0);
const ago = (ms: number) => new Date(now.getTime() - ms);
const HOUR = 3_600_000;
const day = (date: Date) => date.toLocaleDateString(undefined, { month: 'short', day: 'numeric' });

test.each<[string, Date | undefined, string]>([
  ['never', undefined, 'Saved locally'],
  ['at no valid time', new Date(Number.NaN), 'Saved locally'],
  ['59 seconds ago', ago(59_999), 'Saved just now'],
  ['a minute ago', ago(60_000), 'Saved 1 min ago'],
  ['nearly an hour ago', ago(HOUR - 1), 'Saved 59 min ago'],
  ['an hour ago', ago(HOUR), `Saved ${formatClock(ago(HOUR))}`],
  ['yesterday', ago(13 * HOUR), `Saved ${day(ago(13 * HOUR))}`],
  ['on a clock that ran ahead', ago(-HOUR), `Saved ${formatClock(ago(-HOUR))}`],
])('saved %s', (_, at, text) => {
  expect(formatSavedAt(at, now)).toBe(text);
});
