/*
 * Checks two halves of a change of person: the pure decisions about what is reset, asked or
 * applied, and the stored marks by which a named account is recognised later. The decisions are
 * given plain identities and need no storage. The marks are written and read through the simulated
 * phone, whose storage can be made to fail at a chosen operation. What comparing the marks yields,
 * 'none', 'same' or 'different', is what the first table feeds into the decisions.
 */
import { phone } from 'tests/phone';
import {
  changeIdentityMarks,
  compareWithNamedIdentity,
  markNamedIdentity,
  persistLocalGuestSession,
  readIdentityMarks,
  readLocalGuestSession,
} from './identityMarkers';
import {
  decideLocalGuestStartReset,
  type NamedIdentityComparison,
  planLateResolution,
  planSessionChange,
  type SessionIdentity,
} from './sessionChange';

const named = (userId: string): SessionIdentity => ({ kind: 'account', userId, anonymous: false });
const anonymous = (userId: string): SessionIdentity => ({ kind: 'account', userId, anonymous: true });
const guest: SessionIdentity = { kind: 'local-guest' };

// Columns: who was in, who comes, the comparison with the remembered account, the reset, and
// whether to ask about reports. 'different' decides before the previous person is looked at, so
// anonymous 'a' followed by named 'b' is a 'user-switch' with it, but keeps the data and asks
// without it. Where anonymous 'a' becomes named 'a', the account is the same and there is nothing
// to ask.
test.each<[string, SessionIdentity, SessionIdentity, NamedIdentityComparison, string | null, boolean]>([
  ['nobody stays nobody', null, null, 'none', null, false],
  ['the phone’s own person comes', null, named('a'), 'same', null, false],
  ['somebody else comes', null, named('b'), 'different', 'user-switch', false],
  ['somebody without a name comes after one with', null, anonymous('b'), 'different', 'user-switch', false],
  ['somebody leaves', named('a'), null, 'none', 'sign-out', false],
  ['somebody changes the password', named('a'), named('a'), 'same', null, false],
  ['one account follows another', named('a'), named('b'), 'none', 'user-switch', false],
  ['a name is given up', named('a'), anonymous('b'), 'none', 'user-switch', false],
  ['an anonymous account gets a name', anonymous('a'), named('a'), 'none', null, false],
  ['an anonymous person signs in', anonymous('a'), named('b'), 'none', null, true],
  ['an anonymous person signs in where another was', anonymous('a'), named('b'), 'different', 'user-switch', false],
  ['an anonymous account follows another', anonymous('a'), anonymous('b'), 'none', null, false],
  ['a guest signs in', guest, named('a'), 'none', null, true],
  ['a guest connects', guest, anonymous('a'), 'none', null, false],
  ['a guest leaves', guest, null, 'none', 'sign-out', false],
])('%s', (_, previous, next, comparison, reset, promptKeepReports) => {
  expect(planSessionChange(previous, next, comparison)).toEqual({ reset, promptKeepReports });
});

// The second argument tells whether a named account is still remembered. It matters only if nobody
// named is in at the moment, and it is false when left out.
test('a guest starts on a clean phone', () => {
  expect(decideLocalGuestStartReset(named('a'))).toBe('user-switch');
  expect(decideLocalGuestStartReset(null, true)).toBe('sign-out');
  expect(decideLocalGuestStartReset(null)).toBeNull();
});

test('a late answer never overrules the person', () => {
  // `app_metadata` has to be there, because the anonymous flag is read from it without a check.
  // Empty, it makes 'a' a named account.
  const session = { user: { id: 'a', app_metadata: {} } } as never;
  const late = { session, hasGuest: true };
  expect(planLateResolution(null, late)).toBe('apply-session');
  expect(planLateResolution(null, { session: null, hasGuest: true })).toBe('adopt-guest');
  // The same late session is thrown away for a guest, applied if it is the guest's own, and
  // ignored if it is the account already in. For the named 'b' it is another account, yet the plan
  // is 'nothing': only somebody without a name gets 'discard-session'.
  expect(planLateResolution(guest, late)).toBe('discard-session');
  expect(planLateResolution(guest, { ...late, isOfGuest: true })).toBe('apply-session');
  expect(planLateResolution(anonymous('b'), late)).toBe('discard-session');
  expect(planLateResolution(anonymous('a'), late)).toBe('nothing');
  expect(planLateResolution(named('b'), late)).toBe('nothing');
  expect(planLateResolution(guest, { session: null, hasGuest: true })).toBe('nothing');
});

describe('the marks of who uses the phone', () => {
  const compare = async (userId: string) => compareWithNamedIdentity(await readIdentityMarks(), userId);

  test('recognise a named account, but do not tell who it is', async () => {
    expect(await compare('user-1')).toBe('none');
    await changeIdentityMarks(() => markNamedIdentity('user-1'));
    // Takes both stores together, so that neither can hold the plain id unnoticed.
    const first = JSON.stringify([...phone.keyValues, ...phone.secureItems]);
    await changeIdentityMarks(() => markNamedIdentity('user-1'));
    // Marking the same id twice must leave different contents: equal marks would show that the
    // same account came back.
    expect(JSON.stringify([...phone.keyValues, ...phone.secureItems])).not.toBe(first);
    expect(first).not.toContain('user-1');
    // Once a mark exists, even an empty id is 'different'; 'none' is kept for a phone without a
    // mark.
    expect([await compare('user-1'), await compare('')]).toEqual(['same', 'different']);
  });

  test.each([
    ['the keystore keeps a removed mark', 'secureStore.remove'],
    ['the keystore does not answer', 'keystore.find'],
    ['the keystore fails', 'secureStore.get'],
  ])('hold when %s', async (_, operation) => {
    await changeIdentityMarks(() => markNamedIdentity('user-1'));
    // The fault begins after the mark was stored. The mark must still be recognised, and after the
    // removal it must not come back from the keystore.
    phone.fail(operation, new Error('keystore busy'));
    expect(await compare('user-1')).toBe('same');
    await changeIdentityMarks(() => ({}));
    expect(await compare('user-1')).toBe('none');
  });

  test('are taken over from older versions, who kept them in the keystore', async () => {
    await changeIdentityMarks(() => markNamedIdentity('user-1'));
    // Leaves the mark in the keystore alone, as an older version would have.
    phone.keyValues.clear();
    expect(await compare('user-1')).toBe('same');
    phone.fail('keystore.use', new Error('keystore busy'));
    // An unreadable mark has to reject. Taken for 'none', it would let named 'b' come in after
    // nobody without a reset, where 'different' gives 'user-switch'.
    await expect(compare('user-1')).rejects.toThrow('could not make room for you');
  });

  test('are told when they cannot be read or stored', async () => {
    // Two failed reads are got over without the caller noticing; the fault set further down
    // without a count reaches the caller.
    phone.fail('keyValueStore.get', new Error('disk busy'), { times: 2 });
    await persistLocalGuestSession();
    expect(await readLocalGuestSession()).not.toBeNull();
    phone.fail('keyValueStore.set', new Error('disk full'));
    await expect(persistLocalGuestSession()).rejects.toThrow('This phone is full');
    phone.fail('keyValueStore.get', new Error('disk busy'));
    // Rejects instead of answering `null`, which would mean that there is no guest.
    await expect(readLocalGuestSession()).rejects.toThrow('could not make room for you');
  });
});
