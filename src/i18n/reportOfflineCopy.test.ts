/*
 * Checks that only a finite number above zero yields a message, that exactly 1 takes the singular,
 * and that 2.7 shows as 2.
 */
import { formatUnreadableDraftsMessage } from './reportOfflineCopy';

test.each([
  [0, null],
  [-2, null],
  [Number.POSITIVE_INFINITY, null],
  [Number.NaN, null],
  ['3' as unknown as number, null],
  [1, '1 older draft could not be opened on this phone. New reports save normally.'],
  [2.7, '2 older drafts could not be opened on this phone. New reports save normally.'],
])('%p unreadable drafts', (count, message) => {
  expect(formatUnreadableDraftsMessage(count)).toBe(message);
});
