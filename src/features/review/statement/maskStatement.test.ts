import { cleanStatementFormat, maskStatement } from './maskStatement';

test.each([
  ['Jane Wanjiku Otieno', '*** Otieno'],
  ['on +254712345678 or 071234567', 'on +*** or ***'],
  ['12345678', '12345678'],
  ['the KDD 123A stopped', 'the *** stopped'],
  ['Pathway: Referral\n\nEscalation details:', 'Pathway: *** details:'],
])('"%s" shows as "%s"', (text, masked) => {
  expect(maskStatement(text)).toBe(masked);
});

test('a cleaned text has one line and whole sentences', () => {
  expect(cleanStatementFormat(' he came.then\n\nhe left!  why? E.g. so ')).toBe('he came. Then he left! Why? E. G. So');
  expect(cleanStatementFormat('to jane.doe@mail.co.ke. please')).toBe('to jane.doe@mail.co.ke. Please');
});
