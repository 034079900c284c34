// Somebody has to hide the app at a random moment while its stores are slow: as it starts, while a backup is restored, while
// everything is deleted, or while they sign out. From the moment they feel the swipe, whoever looks on sees a calculator until
// the PIN is typed, also when the phone closes the app meanwhile. The same seed always lives the same life.
import { phone } from 'tests/phone';
import { pretendLinks } from 'tests/phone/links';
import {
  app,
  appears,
  calculatorAppears,
  close,
  load,
  ONLY_CALCULATOR,
  open,
  openApp,
  press,
  restart,
  setUpPhone,
  typePin,
  wait,
  watch,
  words,
} from 'tests/wholeApp';
import { failIfUnhandled, type Random, randomFrom } from './life';

const first = Number(process.env.FIRST_LIFE ?? 1);
const lives = Number(process.env.LIVES ?? 4);
const passphrase = 'seven quiet lamps';
/** Swipes come before one of so many operations of the phone. */
const MOMENTS = 120;
const SLOW = [
  ...['keyValueStore', 'secureStore'].flatMap((store) => ['get', 'set', 'remove'].map((name) => `${store}.${name}`)),
  ...['keyValueStore.keys', 'keyValueStore.removeMany', 'database.run', 'database.all', 'crypto.open', 'crypto.seal'],
  ...['files.info', 'files.write', 'files.makeFolder', 'files.remove'],
];

type Scene = { begin(): Promise<unknown> };

/** Each is prepared on a quick phone; what `begin` starts is what the swipe interrupts. */
const SCENES: Record<string, () => Promise<Scene>> = {
  async start() {
    await load();
    return { begin: open };
  },
  async restore() {
    const { createLocalEncryptedBackup } =
      require('~/features/privacy/createLocalEncryptedBackup') as typeof import('~/features/privacy/createLocalEncryptedBackup');
    const { restoreLocalEncryptedBackupFromString } =
      require('~/features/privacy/restoreLocalEncryptedBackup') as typeof import('~/features/privacy/restoreLocalEncryptedBackup');
    // Deriving a real key takes longer than a whole life.
    const { crypto } = require('../phone/crypto') as typeof import('../phone/crypto');
    const derive = crypto.pbkdf2Sha256;
    crypto.pbkdf2Sha256 = async (password, salt, iterations, length) =>
      iterations > 5000 ? new Uint8Array(length).fill(password.length) : derive(password, salt, iterations, length);
    const { filePath } = await createLocalEncryptedBackup({ passphrase });
    const text = new TextDecoder().decode(phone.files.get(filePath));
    return { begin: () => restoreLocalEncryptedBackupFromString(text, { passphrase, conflictPolicy: 'replace' }) };
  },
  deletion: async () => ({ begin: () => app.deleteAndTell() }),
  async signOut() {
    await app.act(() => pretendLinks.arrive('koralune://settings'));
    await appears('Sign out');
    await press('Sign out');
    await appears('Sign out and remove');
    return { begin: async () => press('Sign out and remove') };
  },
};

afterEach(close);

async function live(random: Random): Promise<string> {
  phone.reset();
  await setUpPhone();
  await app.quickExit.setEnabled(true);
  await app.persistLocalGuestSession();
  await openApp();
  const name = random.pick(Object.keys(SCENES));
  const scene = await SCENES[name]?.();
  for (const operation of SLOW) if (random.chance(3)) phone.delay(operation, 20 + random.number(150));

  const felt = Promise.withResolvers<void>();
  const before = phone.calls('haptics.impact').length;
  let left = random.number(MOMENTS);
  const swipe = () => {
    left -= 1;
    if (left >= 0 || phone.calls('haptics.impact').length > before) return;
    app.touches.move({ fingers: 2, dx: 0, dy: 120 });
    if (phone.calls('haptics.impact').length > before) felt.resolve();
  };
  app.phone.watch(swipe);
  await app.act(async () => {
    scene?.begin().catch(() => undefined);
    // Whoever feels nothing swipes again.
    const again = setInterval(() => {
      swipe();
      // Everything has gone before, and the PIN with it.
      if (app.pin.lastPinStatus() === 'none') felt.resolve();
    }, 50);
    await felt.promise;
    clearInterval(again);
  });
  if (phone.calls('haptics.impact').length === before) return name;
  const seen = await watch(async () => {
    await calculatorAppears();
    await wait(500);
  });
  expect([name, seen]).toEqual([name, expect.stringMatching(ONLY_CALCULATOR)]);

  const isClosed = random.chance(2);
  if (isClosed) expect([name, await restart()]).toEqual([name, expect.stringMatching(ONLY_CALCULATOR)]);
  for (const operation of SLOW) phone.delay(operation, 0);
  await typePin();
  await app.waitFor(() => expect(words().join(' ')).toMatch(/[a-z]{3}/i));
  return name;
}

test(
  `${lives} times somebody hides the app at a random moment`,
  async () => {
    for (let seed = first; seed < first + lives; seed += 1) {
      const life = live(randomFrom(seed)).finally(close).then(failIfUnhandled);
      await life.catch((error) => {
        const told = error instanceof Error ? error.stack : error;
        throw new Error(`Life ${seed}: ${told}\n\nRepeat it: npm run soak -- --hidden --seed=${seed}`);
      });
    }
  },
  40_000 * lives,
);
