// What the app promises about people on a shared phone: nobody sees the reports of another, and nobody loses their own.
import type { ConfirmOptions } from '~/core/dialogs/confirmOptions';
import { accountServer } from './accountServer';
import type { Area, Random } from './life';
import type { reports } from './reports';

const loadPeople = () => ({
  ...(require('~/features/session/identityKeeper') as typeof import('~/features/session/identityKeeper')),
  ...(require('~/features/session/accountActions') as typeof import('~/features/session/accountActions')),
  ...(require('~/features/session/authClient') as typeof import('~/features/session/authClient')),
  ...(require('~/features/cases/countSentCases') as typeof import('~/features/cases/countSentCases')),
  ...(require('~/features/cases/offlineSyncManager') as typeof import('~/features/cases/offlineSyncManager')),
});

const loadChats = () =>
  require('~/features/chat/storage/chatOwners') as typeof import('~/features/chat/storage/chatOwners');

const NAMES = ['amina', 'wanjiru'];

/** What the phone still holds of somebody who has left. */
function listLeftThings(): string[] {
  const { phone } = require('../phone') as typeof import('../phone');
  const { isPersonal } = require('~/core/storage/storageKeys') as typeof import('~/core/storage/storageKeys');
  // A backup may have been made since, and says nothing without its passphrase.
  const files = [...phone.files.keys()].filter((uri) => !/\/in-front\/|\.klbackup$/.test(uri));
  return [...[...phone.keyValues.keys()].filter(isPersonal), ...files];
}

type Belongings = {
  letGo(): void;
  share(from: string, to: string): void;
  /** When the last person's things are cleared away. */
  closeScreens?(): void;
};

/** `serve` answers what has nothing to do with accounts. */
export function people(serve: (url: string, request?: RequestInit) => Promise<Response>) {
  const server = accountServer(NAMES);
  let app: ReturnType<typeof open> | undefined;
  let written: ReturnType<typeof reports> | undefined;
  /** What belongs to people. */
  let belongings: readonly Belongings[] = [];
  let mayRemove = true;
  /** Also when a start in trouble shows nobody. */
  let lastHere: string | null = null;
  /** The app was closed while somebody came in: it may be them, or still the last person. */
  let isUnsure = false;
  /** Signed out, and nobody has tried to come in since. */
  let isLeft = false;
  /** What went wrong while people came and went. */
  const faults: string[] = [];

  function open() {
    const { createIdentityKeeper, createAccountActions, authClient, offlineSyncManager } = loadPeople();
    globalThis.fetch = async (url, request = {}) => {
      if (String(url).includes('/auth')) return server.answer(String(url), request);
      const headers = { Authorization: `Bearer ${server.ownerOf(request)}` };
      // The address of an upload is its own permission, and anybody may ask whether reports are taken.
      if (/\/storage\/|\/runtime-config/.test(String(url))) return serve(String(url), request);
      return server.ownerOf(request) ? serve(String(url), { ...request, headers }) : new Response('', { status: 401 });
    };
    const ask = async ({ actions }: ConfirmOptions) => {
      const goOn = actions.find(({ id }) => id === 'leave-cases')?.id ?? 'remove-and-continue';
      return mayRemove ? goOn : 'keep';
    };
    const keeper = createIdentityKeeper({
      ask,
      resetOfflineData: async () => {
        await Promise.all([offlineSyncManager.reset({ throwOnFailure: true }), loadChats().removeAllChats()]);
      },
      hasChatWords: async () => loadChats().hasChatWords(),
      countSentCases: async () => loadPeople().countSentCases(),
      sendWithdrawals: async () => 0,
      deleteLocalReports: async () => ({ failures: [] }),
      holdSending: () => offlineSyncManager.holdForQuestion(),
    });
    let { person } = keeper.getState();
    keeper.subscribe(() => {
      if (person !== keeper.getState().person) for (const each of belongings) each.closeScreens?.();
      person = keeper.getState().person;
    });
    return { keeper, authClient, ...createAccountActions(keeper, ask) };
  }

  function whoIsHere(): string | null {
    if (!app) return null;
    const { session, isLocalGuest } = app.keeper.getState();
    const isGuest = isLocalGuest || session?.user.app_metadata.is_anonymous === true;
    const person = isGuest ? 'guest' : (session?.user.email ?? null);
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
    expectToCome(name);
    await come();
    whoIsHere();
  }

  function expectToCome(name: string) {
    isLeft = false;
    const wasGuest = (whoIsHere() ?? lastHere) === 'guest';
    if (wasGuest) for (const each of belongings) each.share('guest', name);
    if (mayRemove && (!wasGuest || isUnsure)) letGo();
    isUnsure = true;
  }

  const password = 'seven quiet lamps';
  const signIn = (email: string) => app?.signInWithPassword({ email, password });

  async function leave(go: () => Promise<unknown> | undefined) {
    if (whoIsHere() === null) return;
    letGo();
    await go();
    lastHere = null;
    isLeft = true;
  }

  const operations: Area['operations'] = {
    signIn(random) {
      const email = random.pick(NAMES);
      return enter(email, random, () => signIn(email));
    },
    signUp(random) {
      const email = server.newAddress();
      return enter(email, random, () => app?.signUpWithPassword({ email, password }));
    },
    async changePassword() {
      if (app?.keeper.getState().session) await app.changePassword(password, 'other brave birds');
    },
    /** The first answer comes when the next person has long acted. */
    async actWhileAnswerIsLate(random) {
      const [first, last] = [random.pick(NAMES), random.pick([...NAMES, 'guest', null])];
      mayRemove = true;
      for (const name of [first, last]) if (name) expectToCome(name);
      const run = app;
      server.delayNext();
      const overtaken = signIn(first)?.catch(() => {});
      await new Promise((resolve) => setTimeout(resolve, 1000));
      // The phone may have closed the app meanwhile.
      if (app !== run) return;
      if (last === null) letGo();
      await (last === null ? app?.signOut() : last === 'guest' ? app?.startLocalGuestOnly() : signIn(last));
      await overtaken;
      if (app === run && whoIsHere() !== last) faults.push(`${last} acted last, and ${whoIsHere()} is in`);
    },
    async troubleLine(random) {
      server.trouble(random);
    },
    async changeClock(random) {
      const by = random.pick([-2, 2]) * 3_600_000;
      jest.setSystemTime(Date.now() + by);
      server.phoneClockChanged(by);
    },
    startAsGuest: (random) => enter('guest', random, () => app?.startLocalGuestOnly()),
    startAnonymously: (random) => enter('guest', random, () => app?.signInAnonymously()),
    /** The server has ended it. */
    loseSession: async () => app?.authClient.signOut(),
    signOut: () => leave(() => app?.signOut()),
    signOutEverywhere: () => leave(() => app?.signOutEverywhere()),
  };

  return {
    whoIsHere,
    /** None for a guest without a connection. */
    account: () => app?.keeper.getState().session?.user.id,
    /** The same, while the server knows their session. */
    accountOnline() {
      const session = app?.keeper.getState().session;
      return server.isOpen(session?.access_token) ? session?.user.id : undefined;
    },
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
      server.calm();
      app = open();
      app.keeper.start();
      while (!app.keeper.getState().isHydrated) await new Promise((resolve) => setTimeout(resolve, 10));
      // A guest's account may have got its name without the phone knowing: both are the same person.
      const id = app.keeper.getState().session?.user.id;
      const name = server.nameOf(id);
      if (!name || name === id) return;
      for (const each of belongings) {
        each.share(name, 'guest');
        each.share('guest', name);
      }
    },
    async check() {
      const person = whoIsHere();
      if (isLeft && person) faults.push(`${person} had signed out, and is in again`);
      expect(faults).toEqual([]);
      if (isLeft) expect(listLeftThings()).toEqual([]);
      if (person) await written?.assertMayBeSeenBy(person);
    },
  };
}
