/*
 * Checks the dial links and the composed help texts against literal results, so a changed number
 * or line break shows up here.
 */
import { getDialUrl, KENYA_IMMEDIATE_HELP_TEXT, KENYA_SUPPORT_RESOURCES, OFFLINE_CHAT_RESPONSES } from './helpLines';

test('every help line dials a number that exists, each on its own', () => {
  const links = Object.values(KENYA_SUPPORT_RESOURCES).flatMap((contact) =>
    contact.phoneNumbers.map((number) => getDialUrl(number, 'android')),
  );
  // The order follows the catalogue's entries, and 999 and 112 must come out as two links.
  expect(links).toEqual(['tel:1195', 'tel:999', 'tel:112', 'tel:116']);
});

// A leading plus survives while spaces, dashes and brackets go; text without digits leaves only
// the scheme.
test.each([
  [' 11-95 ', 'android', 'tel:1195'],
  ['+254 (0) 1', 'android', 'tel:+25401'],
  ['1195', 'ios', 'tel://1195'],
  ['none', 'android', 'tel:'],
])('%p on %p dials %p', (number, platform, link) => {
  expect(getDialUrl(number, platform)).toBe(link);
});

test('the composed texts read as the person sees them', () => {
  expect(KENYA_IMMEDIATE_HELP_TEXT).toBe(
    '- GBV support/referrals: Call 1195 (24/7).\n' +
      '- Police/emergency services: Call 999 / 112.\n' +
      '- Medical care: Go to the nearest public health facility or hospital and ask about urgent care options.',
  );
  // Blank lines part the blocks, single breaks the bullets.
  expect(OFFLINE_CHAT_RESPONSES.support).toBe(
    'Kenya support contacts:\n\n' +
      '- National GBV Toll-Free Helpline: 1195 (24/7)\n' +
      '- Police and emergency services: 999 / 112\n' +
      '- Medical care: nearest public health facility or hospital\n\n' +
      'Your message is saved on this phone.',
  );
});
