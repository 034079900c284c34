/*
 * Builds sets of areas that know each other and lives through a row of seeds with them. Each set
 * is made anew for every life, so no promise passes from one to the next, and its areas share one
 * answer to who is here. The order of a set is the order in which `live` starts and checks it.
 */
import { runInThisContext } from 'node:vm';
import { calculator } from './calculator';
import { chats } from './chats';
import { evidence } from './evidence';
import { live } from './life';
import { caseNotes } from './notes';
import { people } from './people';
import { privacy } from './privacy';
import { reports } from './reports';
import { sending } from './sending';

/** Other areas join here. They start, and are checked, in this order. */
function everyArea() {
  // `sending` and `people` need each other, so these callbacks name `person` and `written` before
  // they exist. They may be called only once both are made; earlier, reading the constants would
  // throw.
  const sent = sending({
    account: () => person.accountOnline(),
    signIn: async (random) => person.operations.signIn?.(random),
    pickReport: (random) => written.pick(random),
    async beginReport(random) {
      await written.operations.begin?.(random);
      if (random.chance(2)) await written.operations.addPhoto?.(random);
    },
  });
  const person = people(sent.serve);
  const written = reports(person.whoIsHere);
  const chat = chats(person.whoIsHere, person.account);
  const taken = evidence(person.whoIsHere, written);
  const notes = caseNotes(person.whoIsHere);
  person.follow(written, chat, taken, notes);
  const noteRestore = (drafts: ReadonlySet<string>) => {
    chat.forget();
    taken.noteRestore(drafts);
  };
  return [
    privacy(written, notes, person.leaveAll, noteRestore),
    taken,
    written,
    person,
    notes,
    sent,
    chat,
    calculator(),
  ];
}

/** With everything else in a life, too little would happen to its evidence. */
function onlyEvidence() {
  const whoIsHere = () => 'guest';
  const written = reports(whoIsHere);
  return [evidence(whoIsHere, written), written];
}

/** People who come and go, and talk. */
function onlyChats() {
  // The server answers every request with 404.
  const person = people(async () => new Response('', { status: 404 }));
  const written = reports(person.whoIsHere);
  const chat = chats(person.whoIsHere, person.account);
  person.follow(written, chat);
  return [written, person, chat];
}

const first = Number(process.env.FIRST_LIFE ?? 1);
const lives = Number(process.env.LIVES ?? 12);

beforeAll(() => {
  jest.useFakeTimers({ now: Date.UTC(2026, 2, 1), doNotFake: ['nextTick', 'queueMicrotask', 'setImmediate'] });
  Object.assign(globalThis, runInThisContext('({ Headers, Request, Response })'));
  // Their code never changes, and loading it for every start would take most of the time.
  const heavy = { zod: require('zod'), 'react-native': require('react-native') };
  // These mocks outlast `jest.resetModules`, so each start gets the one copy loaded above.
  for (const [name, library] of Object.entries(heavy)) jest.doMock(name, () => library);
});
afterAll(() => jest.useRealTimers());

test.each([
  ['of the app keep what people were promised', everyArea],
  ['of its chats lose no word and show none to the next person', onlyChats],
  ['of its evidence lose nothing that the shutter took', onlyEvidence],
])(
  `${lives} random lives %s`,
  async (_, makeAreas) => {
    // One after another, as lives share Jest's clock and modules. `FIRST_LIFE=5` with `LIVES=3`
    // runs the seeds 5, 6 and 7.
    for (let seed = first; seed < first + lives; seed += 1) await live(seed, makeAreas);
  },
  60_000 * lives,
);
