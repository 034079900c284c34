import { redactEscalationText } from './redaction';

test.each([
  ['light', 'Alpha Beta called from +12 345 678 901.', '[redacted name] called from +[redacted contact].'],
  ['light', 'call+12345678901 now', 'call[redacted contact] now'],
  ['light', 'I wrote to (jane.doe@mail.co.ke), twice', 'I wrote to ([redacted contact]), twice'],
  ['light', 'It was Peter Ng’ang’a again', 'It was [redacted name] again'],
  ['light', 'The conductor of KBZ 123A shouted', null],
  ['light', 'On 12345678 in Nairobi', null],
  ['light', 'Date/time: 2024-03-05 18:05', null],
  ['light', 'On 123456789 in Nairobi', 'On [redacted contact] in Nairobi'],
  ['heavy', 'The conductor of KBZ 123A shouted', 'The conductor of [redacted vehicle plate] shouted'],
  ['heavy', 'the conductor of kbz 123a shouted', 'the conductor of [redacted vehicle plate] shouted'],
  ['heavy', 'I saw KMFB-123A twice', 'I saw [redacted vehicle plate] twice'],
  ['heavy', 'I paid 100 for bus 46 in 2024', null],
  ['none', 'Jane Doe, jane@mail.org, 0712 345 678', null],
] as const)('at "%s", %p', (level, text, expected) => {
  expect(redactEscalationText(text, level)).toBe(expected ?? text);
});
