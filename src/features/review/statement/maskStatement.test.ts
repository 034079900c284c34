/*
 * Checks what the two text helpers change and, just as much, what they leave alone, such as dates
 * and short numbers.
 */
import { cleanStatementFormat, maskStatement } from './maskStatement';

// Numbers are masked from nine digits on, so `071234567` goes and `12345678` stays. The last row
// shows the reach of the name pattern: `Referral` and `Escalation` count as a pair across the
// blank line.
test.each([
  ['Jane Wanjiku Otieno', '*** Otieno'],
  ['on +254712345678 or 071234567', 'on +*** or ***'],
  ['on 0722 111 222, 0722-111.222 or +254 722 111 222', 'on ***, *** or +***'],
  ['12345678', '12345678'],
  ['12 345 678', '12 345 678'],
  ['Date/time: 2026-12-24 23:16 (exact); Ongoing: no', 'Date/time: 2026-12-24 23:16 (exact); Ongoing: no'],
  ['2026-12-24 0722 111 222', '***'],
  ['the KDD 123A stopped', 'the *** stopped'],
  ['the kda 123a, kmfb-123a and KDA 123 A for kes 500', 'the ***, *** and *** for kes 500'],
  ['kmfb 123 a for ksh 200k, kama 100m or KES 500', '*** for ksh 200k, kama 100m or ***'],
  ['Pathway: Referral\n\nEscalation details:', 'Pathway: *** details:'],
])('"%s" shows as "%s"', (text, masked) => {
  expect(maskStatement(text)).toBe(masked);
});

test('a cleaned text has one line and whole sentences', () => {
  expect(cleanStatementFormat(' he came.then\n\nhe left!  why? E.g. so ')).toBe('he came. Then he left! Why? E. G. So');
  expect(cleanStatementFormat('to jane.doe@mail.co.ke. please')).toBe('to jane.doe@mail.co.ke. Please');
});
