/*
 * Plays slow, failing and empty reads against `resolveInitialAuthState` on a mocked clock. Each
 * row sets both reads and whether a session is stored, then gives the second at which the decision
 * falls, whom it names and who follows late. Decision and late answer are compared together once
 * the clock has passed the slowest read.
 */
import { resolveInitialAuthState } from './resolveInitialAuthState';

const session = { access_token: 'a' } as never;
const guest = { startedAt: '2026-01-01' } as never;
const after = <T>(seconds: number, value: T) =>
  new Promise<T>((resolve, reject) =>
    setTimeout(() => (value instanceof Error ? reject(value) : resolve(value)), seconds * 1000),
  );

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

type Read<T> = [seconds: number, answer: T | null | Error];

// In the row 'a guest, while a session is looked for' nothing is stored, so the session gets only
// its 0.9 seconds. The guest is then found at once, and the session of second 3 arrives as `late`.
test.each<[string, Read<typeof session>, boolean, Read<typeof guest>, number, unknown, unknown]>([
  ['a quick session', [0.5, session], true, [0, null], 0.5, 'session', null],
  ['a slow session', [3, session], true, [0, null], 3, 'session', null],
  ['a session that takes too long', [12, session], true, [0, null], 10, 'undetermined', 'session'],
  ['a stored session that ends too late', [12, null], true, [0, guest], 10, 'undetermined', 'guest'],
  ['a guest', [0, null], false, [0.1, guest], 0.1, 'guest', null],
  ['a guest, while a session is looked for', [3, session], false, [0, guest], 0.9, 'guest', 'session'],
  ['nobody', [0, null], false, [0, null], 0, 'nobody', null],
  ['a session that can’t be read', [0, new Error('busy')], true, [0, null], 10, 'undetermined', 'session'],
  ['a guest whose mark can’t be read', [0, null], false, [0, new Error('busy')], 10, 'undetermined', 'guest'],
  ['a guest whose mark takes too long', [0, null], false, [15, guest], 10, 'undetermined', 'guest'],
])('%s', async (_, sessionRead, hasStored, guestRead, seconds, initially, late) => {
  const began = Date.now();
  /** What fails is there after fifteen seconds. */
  const onceHealed = <T>(read: Read<T>, there: T): Read<T> =>
    read[1] instanceof Error && Date.now() - began > 15_000 ? [0, there] : read;
  const resolution = resolveInitialAuthState({
    getSession: () => after(...onceHealed(sessionRead, session)) as Promise<typeof session>,
    readLocalGuestSession: () => after(...onceHealed(guestRead, guest)) as Promise<typeof guest>,
    hasStoredSession: async () => hasStored,
  }).then((found) => ({ ...found, tookSeconds: (Date.now() - began) / 1000 }));
  // Goes beyond the slowest read, 15 seconds, and beyond the moment when failing reads heal: the
  // clock stands still while `late` is awaited below.
  await jest.advanceTimersByTimeAsync(20_000);
  const found = await resolution;
  // `null` passes through unchanged, so that no late answer at all differs from a late 'nobody'.
  const name = (who: { session: unknown; guest: unknown } | null | string) =>
    typeof who === 'object' && who ? (who.session ? 'session' : who.guest ? 'guest' : 'nobody') : who;
  expect([found.tookSeconds, name(found.initial), name(await found.late)]).toEqual([seconds, initially, late]);
});
