import { phone } from 'tests/phone';
import {
  compareWithRememberedNamedIdentity,
  forgetNamedIdentity,
  hasRememberedNamedIdentity,
  persistLocalGuestSession,
  readLocalGuestSession,
  rememberNamedIdentity,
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

test('a guest starts on a clean phone', () => {
  expect(decideLocalGuestStartReset(named('a'))).toBe('user-switch');
  expect(decideLocalGuestStartReset(null, true)).toBe('sign-out');
  expect(decideLocalGuestStartReset(null)).toBeNull();
});

test('a late answer never overrules the person', () => {
  const session = { user: { id: 'a', app_metadata: {} } } as never;
  const late = { session, hasGuest: true };
  expect(planLateResolution(null, late)).toBe('apply-session');
  expect(planLateResolution(null, { session: null, hasGuest: true })).toBe('adopt-guest');
  expect(planLateResolution(guest, late)).toBe('discard-session');
  expect(planLateResolution(anonymous('b'), late)).toBe('discard-session');
  expect(planLateResolution(anonymous('a'), late)).toBe('nothing');
  expect(planLateResolution(named('b'), late)).toBe('nothing');
  expect(planLateResolution(guest, { session: null, hasGuest: true })).toBe('nothing');
});

test('a named account is recognised, but cannot be read from the phone', async () => {
  expect(await compareWithRememberedNamedIdentity('user-1')).toBe('none');
  await rememberNamedIdentity('user-1');
  const first = [...phone.secureItems.values()].join();
  await rememberNamedIdentity('user-1');
  expect([...phone.secureItems.values()].join()).not.toBe(first);
  expect(first).not.toContain('user-1');
  expect(await compareWithRememberedNamedIdentity('user-1')).toBe('same');
  expect(await compareWithRememberedNamedIdentity('')).toBe('different');
  await forgetNamedIdentity();
  expect(await hasRememberedNamedIdentity()).toBe(false);
});

test.each(['not JSON', '{"provider":"local-guest","version":2,"startedAt":"2026-01-01"}'])(
  'a guest’s mark that reads %s is removed',
  async (text) => {
    await persistLocalGuestSession();
    expect(await readLocalGuestSession()).not.toBeNull();
    for (const name of phone.secureItems.keys()) phone.secureItems.set(name, text);
    expect(await readLocalGuestSession()).toBeNull();
    expect(phone.secureItems.size).toBe(0);
  },
);
