/*
 * Checks that the partner texts name a phone number only when the build has a usable one, and that
 * one partner's texts never name another. The number is worked into the default partner's texts
 * while the module loads, so tests that need a certain number load it afresh through
 * `dorvaWithPhone`. The texts imported here serve the other checks, as those of OMVERA and the
 * neutral partner carry no number in any build.
 */
import { getPartnerProviderCopy, NEUTRAL_PARTNER_COPY, PARTNER_SHARING_COPY, withPartnerName } from './partnerCopy';

const omvera = getPartnerProviderCopy('omvera');

/**
 * The order matters: the module registry is emptied first, then the number is set, and only then
 * is `partnerCopy` required, because it reads the number once on loading.
 */
function dorvaWithPhone(number: string) {
  jest.resetModules();
  const { phone } = jest.requireActual<typeof import('tests/phone')>('tests/phone');
  phone.buildSettings.partner = { phone: number };
  return jest.requireActual<typeof import('./partnerCopy')>('./partnerCopy').PARTNER_SHARING_COPY;
}

test('the sentences that name the partner’s number show the one of the build', () => {
  const copy = dorvaWithPhone('0700000000');
  expect(copy.timeline.callHint).toBe('To talk to DORVA, call 0700 000 000 and quote your reference.');
  const texts = JSON.stringify(copy);
  // Counts every place that shows the number, so a new sentence with it changes the six.
  expect(texts.match(/0700 000 000/g)).toHaveLength(6);
});

test.each(['', 'replace-me', '+1 555 0100'])('no number is shown when the build has %p', (number) => {
  const copy = dorvaWithPhone(number);
  expect(copy.partnerPhone).toBe('');
  expect(copy.confirmation.referenceHint).toBe('To talk to DORVA about this report, quote this reference.');
  for (const each of [copy, omvera, NEUTRAL_PARTNER_COPY]) {
    // The first alternative finds a placeholder that was left unfilled, the others an instruction
    // to call that was not cut out.
    expect(JSON.stringify(each)).not.toMatch(
      /partnerPhone}|call (DORVA|OMVERA|this partner) yourself|Call (DORVA|OMVERA|this)/,
    );
  }
  expect(copy.callback.toggleHint).toBe('Off unless you turn it on.');
});

test('another partner never reads DORVA, and every block can stand in for another', () => {
  for (const copy of [omvera, NEUTRAL_PARTNER_COPY]) {
    expect(JSON.stringify({ ...copy, reviewNote: '' })).not.toMatch(/dorva/i);
    // Compares the order of the keys too, not just their names.
    expect(keysOf(copy)).toEqual(keysOf(PARTNER_SHARING_COPY));
  }
  expect(getPartnerProviderCopy('unknown')).toBeNull();
  // Every plain object inherits `constructor`, so a lookup without the own-key check would return
  // a function here.
  expect(getPartnerProviderCopy('constructor')).toBeNull();
});

/** What the timeline drops when there is no reference. */
test.each([omvera, NEUTRAL_PARTNER_COPY, PARTNER_SHARING_COPY])('the reference has a sentence of its own', (copy) => {
  expect(copy?.timeline.routedBody).toMatch(/\. Your reference is \{reference\}\.$/);
});

test('a text about the default partner can name another', () => {
  const text = 'A DORVA caseworker has it. DORVA may call: ask a DORVA lawyer.';
  expect(withPartnerName(text, 'OMVERA')).toBe('An OMVERA caseworker has it. OMVERA may call: ask an OMVERA lawyer.');
  // "Rose House" starts with a consonant, so the articles stay and a plain replacement gives the
  // same result.
  expect(withPartnerName(text, 'Rose House')).toBe(text.replaceAll('DORVA', 'Rose House'));
});

/**
 * Lists keys as "timeline.callHint". Texts that stand directly at the top level are skipped, and
 * null gives an empty list.
 */
function keysOf(copy: object | null): string[] {
  return Object.entries(copy ?? {}).flatMap(([name, section]) =>
    typeof section === 'object' ? Object.keys(section).map((key) => `${name}.${key}`) : [],
  );
}
