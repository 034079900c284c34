/*
 * Pins how formatCopy treats repeated, unknown, malformed and nested placeholders.
 */
import { formatCopy } from './formatCopy';

// The "$&" row guards against replacement patterns, "{toString}" against inherited keys.
test.each([
  ['Call {number}, {number}', { number: '1195' }, 'Call 1195, 1195'],
  ['{count} left', { number: '1195' }, '{count} left'],
  ['{} { number } {a-b}', { number: '1195' }, '{} { number } {a-b}'],
  ['{{number}}', { number: '1195' }, '{1195}'],
  ['{name} {number}', { name: '{number} $&', number: 1 }, '{number} $& 1'],
  ['{toString}', {}, '{toString}'],
])('%p with %p', (text, values, expected) => {
  expect(formatCopy(text, values)).toBe(expected);
});
