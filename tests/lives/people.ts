// What the app promises about people on a shared phone: nobody sees the reports of another, and nobody loses their own.
import type { Area, Random } from './life';
import type { reports } from './reports';

const loadPeople = () => ({
  ...(require('../../src/features/session/identityKeeper') as typeof import('../../src/features/session/identityKeeper')),
  ...(require('../../src/features/session/accountActions') as typeof import('../../src/features/session/accountActions')),
});

const NAMES = ['amina', 'wanjiru'];

/** A server that knows everybody, and answers at once. */
async function answer(_url: unknown, request?: RequestInit): Promise<Response> {
  const { email } = JSON.parse(String(request?.body ?? '{}'));
  const user = { id: email, email, app_metadata: {} };
  const session = { access_token: 'token', refresh_token: 'token', expires_in: 10_000_000, user };
  return { ok: true, status: 200, statusText: '', text: async () => JSON.stringify(email ? session : {}) } as Response;
}

export function people() {
  let app: ReturnType<typeof open> | undefined;
  let written: ReturnType<typeof reports> | undefined;
  let mayRemove = true;
  /** Also when a start in trouble shows nobody. */
  let lastHere: string | null = null;
  /** The app was closed while somebody came in: it may be them, or still the last person. */
  let isUnsure = false;

  function open() {
    const { createIdentityKeeper, createAccountActions } = loadPeople();
    globalThis.fetch = answer as typeof fetch;
    const ask = async () => (mayRemove ? 'remove-and-continue' : 'keep');
    const resetOfflineData = async () => {};
    const keeper = createIdentityKeeper({ ask, resetOfflineData, deleteLocalReports: async () => ({ failures: [] }) });
    return { keeper, ...createAccountActions(keeper, ask) };
  }

  function whoIsHere(): string | null {
    if (!app) return null;
    const { session, isLocalGuest } = app.keeper.getState();
    const person = session?.user.id ?? (isLocalGuest ? 'guest' : null);
    if (person) {
      lastHere = person;
      isUnsure = false;
    }
    return person;
  }

  async function enter(name: string, random: Random, come: () => Promise<unknown> | undefined) {
    mayRemove = !random.chance(3);
    const wasGuest = (whoIsHere() ?? lastHere) === 'guest';
    if (wasGuest) written?.share('guest', name);
    if (mayRemove && (!wasGuest || isUnsure)) written?.letGo();
    isUnsure = true;
    await come();
    whoIsHere();
  }

  const operations: Area['operations'] = {
    signIn(random) {
      const email = random.pick(NAMES);
      return enter(email, random, () => app?.signInWithPassword({ email, password: 'seven quiet lamps' }));
    },
    startAsGuest: (random) => enter('guest', random, () => app?.startLocalGuestOnly()),
    async signOut() {
      if (whoIsHere() === null) return;
      written?.letGo();
      await app?.signOut();
      lastHere = null;
    },
  };

  return {
    whoIsHere,
    follow(reportsOfAll: ReturnType<typeof reports>) {
      written = reportsOfAll;
    },
    operations,
    async start() {
      app = open();
      app.keeper.start();
      while (!app.keeper.getState().isHydrated) await new Promise((resolve) => setTimeout(resolve, 10));
    },
    async check() {
      const person = whoIsHere();
      if (person) await written?.assertMayBeSeenBy(person);
    },
  };
}
