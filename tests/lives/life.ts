// A random life of the app: it is started, used, troubled and killed again and again on one pretended phone, and checked
// after each start. The same seed always lives the same life.
import { runInThisContext } from 'node:vm';
import type { phone as Phone } from '../phone';

/** What lives know how to do with one area of the app. It remembers what the person was promised. */
export type Area = {
  /** Loads its modules anew, as each start of the app does. */
  start(): Promise<void> | void;
  /** By name, how it is done. A rejection is fine: the phone is troubled. */
  operations: Record<string, (random: Random) => Promise<unknown>>;
  /** On a healthy phone, after a start: throws for a promise that was broken. */
  check(): Promise<void>;
};

export type Random = {
  /** From 0 to below `count`. */
  number(count: number): number;
  pick<Item>(items: readonly Item[]): Item;
  chance(oneIn: number): boolean;
};

const STARTS = 8;
const STEPS = 6;

const TROUBLES = [
  ...['keyValueStore', 'secureStore'].flatMap((store) => ['get', 'set', 'remove'].map((name) => `${store}.${name}`)),
  ...['keyValueStore.keys', 'keyValueStore.removeMany', 'crypto.seal', 'crypto.open'],
  ...['open', 'exec', 'run', 'first', 'all', 'transaction'].map((name) => `database.${name}`),
  ...['copy', 'move', 'write', 'remove', 'info', 'list', 'sha256', 'makeFolder'].map((name) => `files.${name}`),
  ...['keystore.find', 'keystore.use'],
];
/** A full disk takes nothing, whoever asks. */
const FULL_DISK = [
  'keyValueStore.set',
  'database.run',
  'database.transaction',
  'secureStore.commit',
  'files.copy',
  'files.write',
];

const unhandled: unknown[] = [];
(runInThisContext('process') as NodeJS.Process).on('unhandledRejection', (error) => unhandled.push(error));

/** A rejection that nobody handled fails the test all the same, but Jest couldn't tell in which life it happened. */
export function failIfUnhandled() {
  if (unhandled.length > 0) throw unhandled.splice(0)[0];
}

export function randomFrom(seed: number): Random {
  let state = seed * 2_654_435_761;
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296;
  };
  const number = (count: number) => Math.floor(next() * count);
  return { number, pick: (items) => items[number(items.length)] as never, chance: (oneIn) => number(oneIn) === 0 };
}

/** Ends with an error that tells the whole life when a promise was broken. */
export async function live(seed: number, makeAreas: () => readonly Area[]): Promise<void> {
  const random = randomFrom(seed);
  const story: string[] = [];
  loadPhone().reset();
  const areas = makeAreas();
  const all = areas.flatMap((area) => Object.entries(area.operations));
  // Each life has its own habits: with everything in it, few things would happen together often enough.
  const operations = [random.pick(all), ...all.filter(() => random.chance(2))];
  try {
    for (let start = 1; start <= STARTS; start += 1) {
      const phone = loadPhone();
      // Some starts are in trouble themselves; what they did is checked by a later one.
      const isHealthy = start === STARTS || random.chance(2);
      story.push(`start ${start}${isHealthy ? ', checked' : ''}`);
      phone.heal();
      if (isHealthy) {
        for (const area of areas) await until(Promise.resolve(area.start()), () => false, true);
        for (const area of areas) await until(area.check(), () => false, true);
      }
      if (start === STARTS) {
        phone.closeApp();
        break;
      }
      const isClosed = killSometime(phone, random, story);
      if (!isHealthy) {
        trouble(phone, random, story);
        for (const area of areas) await until(Promise.resolve(area.start()), isClosed);
      }
      for (let step = 0; step < STEPS && !isClosed(); step += 1) {
        if (random.chance(4)) trouble(phone, random, story);
        if (random.chance(4)) phone.heal();
        const [name, run] = random.pick(operations);
        story.push(name);
        const outcome = await until(run(random), isClosed);
        story.push(`  ${outcome}`);
      }
      phone.closeApp();
    }
  } catch (error) {
    loadPhone().reset();
    const told = error instanceof Error ? (error.stack ?? error.message) : String(error);
    throw new Error(`Life ${seed}: ${told}\n\n${story.join('\n')}\n\nRepeat it: npm run soak -- --seed=${seed}`);
  }
}

/** The app's modules are loaded anew with it; what is on the phone stays. */
function loadPhone(): typeof Phone {
  // Otherwise the app that was closed would go on asking the server. Clearing its timers turns the clock back to its beginning.
  const now = Date.now();
  jest.clearAllTimers();
  jest.setSystemTime(now);
  jest.resetModules();
  // It is reset with the rest only when it is there.
  require('../phone/database');
  return require('../phone').phone;
}

function killSometime(phone: typeof Phone, random: Random, story: string[]): () => boolean {
  let left = random.chance(2) ? random.number(250) : Number.POSITIVE_INFINITY;
  let isClosed = false;
  phone.watch((name) => {
    left -= 1;
    if (left >= 0 || isClosed) return;
    isClosed = true;
    story.push(`killed at ${name}`);
    phone.closeApp();
  });
  return () => isClosed;
}

/** It lasts for some operations, then the phone is itself again. */
function trouble(phone: typeof Phone, random: Random, story: string[]) {
  const times = 1 + random.number(8);
  const isFull = random.chance(5);
  const names = isFull ? FULL_DISK : [random.pick(TROUBLES)];
  story.push(`trouble: ${isFull ? 'full disk' : names[0]}, ${times} times`);
  phone.heal();
  for (const name of names) phone.fail(name, new Error('phone busy'), { times });
}

/** Lets time pass until the work is done or the app is killed, and tells how it ended. */
async function until(work: Promise<unknown>, isClosed: () => boolean, mustSucceed = false): Promise<string> {
  let outcome: string | undefined;
  let failure: unknown;
  work.then(
    () => {
      outcome = 'done';
    },
    (error) => {
      outcome = `failed: ${error instanceof Error ? error.message : error}`;
      failure = error;
    },
  );
  for (let turn = 0; outcome === undefined && !isClosed(); turn += 1) {
    await new Promise((resolve) => setImmediate(resolve));
    if (turn > 3) jest.advanceTimersByTime(100);
    if (turn > 2000) throw new Error('It never ended.');
  }
  failIfUnhandled();
  if (mustSucceed && failure) throw failure;
  return outcome ?? 'never known';
}
