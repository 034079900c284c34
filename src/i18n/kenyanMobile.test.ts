/*
 * Checks which typed forms become +254 and nine digits, which give null, and how the result is
 * shown.
 */
import { formatKenyanMobileForDisplay, normalizeKenyanMobile } from './kenyanMobile';

test.each(['0712345678', ' 0712 345 678 ', '(0712) 345-678', '0712.345.678', '254712345678', '+254 712 345 678'])(
  '%p is a mobile number',
  (typed) => {
    expect(normalizeKenyanMobile(typed)).toBe('+254712345678');
  },
);

// The entry with fifteen spaces has 25 characters, one over the limit, so it fails before the
// spaces are stripped.
test.each([
  '',
  '0123456789',
  '+254012345678',
  '+255712345678',
  '00254712345678',
  '071234567',
  '07123456789',
  '0712345678x',
  `${' '.repeat(15)}0712345678`,
  712345678,
  null,
])('%p is none', (typed) => {
  expect(normalizeKenyanMobile(typed)).toBeNull();
});

test('a number is shown as people write it at home', () => {
  expect(formatKenyanMobileForDisplay(normalizeKenyanMobile('0112345678') ?? '')).toBe('0112 345 678');
  expect(formatKenyanMobileForDisplay('+255712345678')).toBe('+255712345678');
});
