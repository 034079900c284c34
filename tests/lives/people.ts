// What the app promises about people on a shared phone: nobody sees the reports of another, and nobody loses their own.
import type { Area, Random } from './life';
import type { reports } from './reports';

const loadPeople = () => ({
  ...(require('~/features/session/identityKeeper') as typeof import('~/features/session/identityKeeper')),
  ...(require('~/features/session/accountActions') as typeof import('~/features/session/accountActions')),
  ...(require('~/features/session/authClient') as typeof import('~/features/session/authClient')),
  ...(require('~/features/cases/offlineSyncManager') as typeof import('~/features/cases/offlineSyncManager')),
});

const loadChats = () =>
  require('~/features/chat/storage/chatOwners') as typeof import('~/features/chat/storage/chatOwners');

const NAMES = ['amina', 'wanjiru'];

type Belongings = { letGo(): void; share(from: string, to: string): void };

/** A server that knows everybody, and answers at once. */
async function answer(request?: RequestInit): Promise<Response> {
  const { data, email = data?.provider } = JSON.parse(String(request?.body ?? '{}'));
  const user = { id: email, email, app_metadata: { is_anonymous: email === 'anonymous' } };
  const session = { access_token: email, refresh_token: 'token', expires_in: 10_000_000, user };
  return { ok: true, status: 200, statusText: '', text: async () => JSON.stringify(email ? session : {}) } as Response;
}

/** `serve` answers what has nothing to do with accounts. */
export function people(serve: (url: string, request?: RequestInit) => Promise<Response>) {
  let app: ReturnType<typeof open> | undefined;
  let written: ReturnType<typeof reports> | undefined;
  /** What belongs to people. */
  let belongings: readonly Belongings[] = [];
  let mayRemove = true;
  /** Also when a start in trouble shows nobody. */
  let lastHere: string | null = null;
  /** The app was closed while somebody came in: it may be them, or still the last person. */
  let isUnsure = false;

  function open() {
    const { createIdentityKeeper, createAccountActions, authClient, offlineSyncManager } = loadPeople();
    globalThis.fetch = (url, request) =>
      String(url).includes('/auth') ? answer(request) : serve(String(url), request);
    const ask = async () => (mayRemove ? 'remove-and-continue' : 'keep');
    const keeper = createIdentityKeeper({
      ask,
      resetOfflineData: async () => {
        await Promise.all([offlineSyncManager.reset({ throwOnFailure: true }), loadChats().removeAllChats()]);
      },
      hasChatWords: async () => loadChats().hasChatWords(),
      deleteLocalReports: async () => ({ failures: [] }),
    });
    return { keeper, authClient, ...createAccountActions(keeper, { ask, sendWithdrawals: async () => {} }) };
  }

  function whoIsHere(): string | null {
    if (!app) return null;
    const { session, isLocalGuest } = app.keeper.getState();
    const isGuest = isLocalGuest || session?.user.id === 'anonymous';
    const person = isGuest ? 'guest' : (session?.user.id ?? null);
    if (person) {
      lastHere = person;
      isUnsure = false;
    }
    return person;
  }

  const letGo = () => {
    for (const each of belongings) each.letGo();
  };

  async function enter(name: string, random: Random, come: () => Promise<unknown> | undefined) {
    mayRemove = !random.chance(3);
    const wasGuest = (whoIsHere() ?? lastHere) === 'guest';
    if (wasGuest) for (const each of belongings) each.share('guest', name);
    if (mayRemove && (!wasGuest || isUnsure)) letGo();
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
    startAnonymously: (random) => enter('guest', random, () => app?.signInAnonymously()),
    /** The server has ended it. */
    loseSession: async () => app?.authClient.signOut(),
    async signOut() {
      if (whoIsHere() === null) return;
      letGo();
      await app?.signOut();
      lastHere = null;
    },
  };

  return {
    whoIsHere,
    /** None for a guest without a connection. */
    account: () => app?.keeper.getState().session?.user.id,
    /** Deleting everything signs out, too. */
    leaveAll() {
      letGo();
      lastHere = null;
    },
    follow(reportsOfAll: ReturnType<typeof reports>, ...others: Belongings[]) {
      written = reportsOfAll;
      belongings = [reportsOfAll, ...others];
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
