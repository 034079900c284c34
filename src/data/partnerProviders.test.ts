/*
 * Feeds the parser input of the wrong form and expects it to drop what is unusable without
 * throwing.
 */
import { parsePartnerProviders } from './partnerProviders';

/**
 * The smallest valid entry; the rows spread it and spoil one field.
 */
const entry = { stableId: 'dorva', followUpVersion: 'v1' };

test.each([
  ['no list', { 0: entry }],
  ['no record', [null, 'dorva', 4]],
  ['no follow-up wording', [{ stableId: 'dorva' }, { ...entry, followUpVersion: '' }]],
  ['a follow-up wording that is too long', [{ ...entry, followUpVersion: 'v'.repeat(121) }]],
  [
    'ids of another form',
    ['Dorva', 'a--b', '-a', 'a-', 'a b', 'a\n', 'a'.repeat(81)].map((id) => ({ ...entry, stableId: id })),
  ],
])('%s gives no partner', (_, value) => {
  expect(parsePartnerProviders(value)).toEqual([]);
});

test('the first valid entry of an id stands, with what can be trusted of it', () => {
  // The first element lacks a wording and is dropped before its id counts, so the second one
  // stands for "dorva" and the third is a duplicate. The name of "b-2" is trimmed before it is
  // cut, which leaves 160 letters. An unknown pathway goes, a repeated one stays.
  const value = [
    { stableId: 'dorva' },
    { ...entry, displayName: '  ', callbackVersion: 'c'.repeat(121), pathways: 'referral' },
    { ...entry, displayName: 'Second' },
    {
      stableId: 'b-2',
      followUpVersion: 'v2',
      callbackVersion: 'c1',
      displayName: ` ${'n'.repeat(161)}`,
      pathways: ['escalate', 'call', 'referral', 'escalate'],
    },
  ];
  expect(parsePartnerProviders(value)).toEqual([
    { stableId: 'dorva', displayName: 'dorva', followUpVersion: 'v1', callbackVersion: null, pathways: [] },
    {
      stableId: 'b-2',
      displayName: 'n'.repeat(160),
      followUpVersion: 'v2',
      callbackVersion: 'c1',
      pathways: ['escalate', 'referral', 'escalate'],
    },
  ]);
});
