/*
 * Checks the text redaction from two sides: what identifies someone must go, and what only tells a
 * time, a price or a route must stay. Tables hold single cases for each level, a generated test
 * mixes numbers with dates, and one test limits the running time. The last table covers positions,
 * which have a function of their own.
 */
import fc from 'fast-check';
import { redactEscalationText, withoutPosition } from './redaction';

const PLATE = '[redacted vehicle plate]';

// An expected value of null means that the text must come back unchanged. Many rows are pairs on
// either side of a limit: "12345678" stays with its eight digits, while "123456789" is long enough
// to count as a contact.
test.each([
  ['light', 'Alpha Beta called from +12 345 678 901.', '[redacted name] called from +[redacted contact].'],
  ['light', 'call+12345678901 now', 'call[redacted contact] now'],
  ['light', 'I wrote to (jane.doe@mail.co.ke), twice', 'I wrote to ([redacted contact]), twice'],
  ['light', 'It was Peter Ng’ang’a again', 'It was [redacted name] again'],
  ['light', 'It was Wanjikũ Mũthoni, and José Kamau', 'It was [redacted name], and [redacted name]'],
  ['light', 'It was Peter K. Kamau, or Mary W N Otieno', 'It was [redacted name], or [redacted name]'],
  ['light', 'call 0712-34-56-78 or 2547-12-34 567', 'call [redacted contact] or [redacted contact]'],
  ['light', 'The conductor of KBZ 123A shouted', null],
  ['light', 'On 12345678 in Nairobi', null],
  ['light', 'Date/time: 2024-03-05 18:05', null],
  ['light', 'On 123456789 in Nairobi', 'On [redacted contact] in Nairobi'],
  ['light', 'On 24-12-2026, 24.12.2026. or (1-12-2026 18.05)', null],
  ['light', 'On 24/12/2026 10.30pm, 24-12-2026 10:30 and 2026-12-24 10.30', null],
  ['light', 'At 2.30-3.30, on 24/12/2026 - 26/12/2026 and all of 2024 - 2026', null],
  ['light', 'Call 067-52032 or 0712 34 56', 'Call [redacted contact] or [redacted contact]'],
  ['light', 'ID 23 456 789', 'ID [redacted contact]'],
  ['light', 'On 24-12-2026 0712 345 678', 'On [redacted contact]'],
  ['light', 'On 32-12-2026 or 24-13-2026', 'On [redacted contact] or [redacted contact]'],
  ['light', 'At 24.30-25.30, or 07-12-34 10.30', 'At [redacted contact], or [redacted contact]'],
  ['light', '0712/2026 10.30 or 24-12-2026 07/12345678', '0712/[redacted contact] or [redacted contact]/12345678'],
  ['light', 'Passport BK140 2012 10.30', 'Passport BK140 [redacted contact]'],
  ['light', 'On 24 December 2026 10.30', null],
  ['light', 'Route 23 24/12/2026 10.30', null],
  ['light', 'call+24-12-2026', 'call[redacted contact]'],
  ['heavy', 'The conductor of KBZ 123A shouted', 'The conductor of [redacted vehicle plate] shouted'],
  ['heavy', 'the conductor of kbz 123a shouted', 'the conductor of [redacted vehicle plate] shouted'],
  ['heavy', 'ON 24-12-2026 I SAW GK 1985', 'ON 24-12-2026 I SAW [redacted vehicle plate]'],
  ['heavy', 'AT 9.30 ON 24-12-2026', null],
  ['heavy', 'I saw KMFB-123A twice', 'I saw [redacted vehicle plate] twice'],
  ['heavy', 'I paid 100 for bus 46 in 2024', null],
  ['heavy', 'kda 123 a, KDA 123 A and Kmfb 123 a', `${PLATE}, ${PLATE} and ${PLATE}`],
  ['heavy', 'ktwa 123a or khma 123 b', `${PLATE} or ${PLATE}`],
  ['heavy', 'ksh 200k, kama 100m, kes 500 a day, KES 500, KSHS 500, KSH200K or KES 12 500', null],
  ['heavy', 'KES 0712 345 678 or KSM 500', `KES [redacted contact] or ${PLATE}`],
  ['none', 'Jane Doe, jane@mail.org, 0712 345 678', null],
] as const)('at "%s", %p', (level, text, expected) => {
  expect(redactEscalationText(text, level)).toBe(expected ?? text);
});

/**
 * Each # is filled with a random digit. The other characters are fixed, such as the country code
 * or the leading 0.
 */
const PHONES = ['#### ### ###', '####-###-###', '### ### ###', '254 ### ### ###', '254.###.######', '(0##) ### ####'];
const OTHERS = ['0##-#####', '## ### ###', '##.###.###', '#-###-###', '#########', '##-##-##-##', '#### #### ####'];

test('a long text full of days is ready in a moment', () => {
  // The 20 characters are repeated 20,000 times, which makes 400,000 characters with a possible
  // contact in each repetition. Looking at the whole text around each match would make the time
  // grow with the square of the length.
  const text = 'on 24-12-2026 10.30 '.repeat(20_000);
  const start = performance.now();
  expect(redactEscalationText(text, 'light')).toBe(text);
  expect(performance.now() - start).toBeLessThan(5000);
});

test('no phone, ID or account number passes for a day or an hour', () => {
  const form = fc.constantFrom(...PHONES, ...OTHERS);
  // Twelve digits are enough for the longest form, "#### #### ####". In a shorter form the surplus
  // digits find no # and change nothing.
  const anyDigits = fc.array(fc.nat({ max: 9 }), { minLength: 12, maxLength: 12 });
  const time = fc.constantFrom('', '24-12-2026', '2.30-3.30', '2024 - 2026', '24.12.2026 10.30');
  const property = fc.property(form, anyDigits, time, (written, digits, beside) => {
    const number = digits.reduce<string>((text, digit) => text.replace('#', String(digit)), written);
    // The time stands right beside the number, so one match takes in both, and the date must go
    // with the number. That is why no digit at all may be left, not even one of the day.
    expect(redactEscalationText(`${beside} ${number}, ${number} ${beside}`, 'light')).not.toMatch(/\d/);
  });
  fc.assert(property, { numRuns: 5000 });
});

// null again means unchanged: the word "Coordinates:" without a digit after it is ordinary text. A
// line with nothing but a position disappears, while a line with other words keeps them and its
// own full stop.
test.each([
  ['Coordinates: I do not know them, he took my phone.', null],
  ['Kencom | Coordinates: -1.5, 36.25; Impact: fear', 'Kencom; Impact: fear'],
  ["He wrote Coordinates: 1° 17' S, 36° 49' E | then left", 'He wrote | then left'],
  ['We met at coordinates: -1.28, 36.81. He ran.', 'We met at. He ran.'],
  ['I ran.\nCoordinates: -1.5, 36.25. \n\nHe too.', 'I ran.\n\nHe too.'],
  ['Coordinates: lat -1.5 lon 36.25', ''],
  ['I was at Coordinates: 1.286389S, 36.817223E then', 'I was at then'],
  ['I was at Coordinates: S1.286389, E36.817223 then', 'I was at then'],
  ['see https://maps.example/?q=-1.28638%2C36.81722', 'see https://maps.example/?q=[redacted location]'],
])('no position is left in %p', (text, expected) => {
  expect(withoutPosition(text)).toBe(expected ?? text);
});
