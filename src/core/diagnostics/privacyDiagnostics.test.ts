/*
 * Pins down what may be told of a failure or a logged value: its kind, a numeric status, or text
 * with the telling parts replaced. The tables pair inputs with exact outputs, so a changed pattern
 * or placeholder shows up here.
 */
import { getPrivacySafeErrorReason, getPrivacySafeHttpStatus, sanitizeConsoleArg } from './privacyDiagnostics';

test('a failure is named by its kind, never by its words', () => {
  const unreadable = Object.assign(new Error('he hit me'), { name: 'DraftUnreadableError' });
  const nameless = Object.assign(new Error('he hit me'), { name: '' });
  expect([unreadable, nameless, 'he hit me', null, undefined, 4, {}].map(getPrivacySafeErrorReason)).toEqual([
    'DraftUnreadableError',
    'Error',
    'Error',
    'unknown',
    'unknown',
    'number',
    'object',
  ]);
});

test('only a numeric status counts as one', () => {
  expect([{ status: 503 }, { status: '503' }, null, 'x', {}].map(getPrivacySafeHttpStatus)).toEqual([
    503,
    undefined,
    undefined,
    undefined,
    undefined,
  ]);
});

// Covers the placeholders and the length limit. The 200 characters of repeated "x " are cut to 93,
// which is 46 pairs and one more x, and the three dots bring the result to the limit of 96.
test.each([
  ['sent Bearer abc.DEF-12== to https://api.example/x?y=1 now', 'sent [redacted-token] to [redacted-url] now'],
  ['basic  dXNlcg== and content://media/7', '[redacted-token] and [redacted-url]'],
  ['amina.k+1@mail.co.ke wrote', '[redacted-email] wrote'],
  ['case 3F2504E0-4F89-41D3-9A0C-0305E82C3301.', 'case [redacted-id].'],
  [`digest ${'aB3'.repeat(14)}`, 'digest [redacted-hash]'],
  ['x '.repeat(100), `${'x '.repeat(46)}x...`],
  [new TypeError('he hit me'), { error: 'TypeError' }],
  [['a', 'b'], '[redacted-array:2]'],
  [new Map(), '[redacted-Map]'],
  [Object.create(null), '[redacted-Object]'],
  [7, 7],
  [null, null],
])('%p is cleaned', (value, expected) => {
  expect(sanitizeConsoleArg(value)).toEqual(expected);
});
