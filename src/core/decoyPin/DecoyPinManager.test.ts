/*
 * Runs the PIN manager on a fake phone whose stores can be filled, slowed down or made to fail,
 * and checks both its answers and what it leaves stored. Time has two clocks: wait moves Date.now
 * and performance.now together, while setBy moves Date.now alone. The tests share one manager, so
 * the verifier it remembers from its last read can answer later calls without the keystore, and
 * several expectations rest on that. Five wrong PINs start a lockout, and the tests then step
 * through time to find its end.
 */
import { phone } from 'tests/phone';
import { pretendOwnerAuthentication } from 'tests/phone/ownerAuthentication';
import { DECOY_PIN_ATTEMPTS_STORE_KEY, DECOY_PIN_SPARE_KEY, DECOY_PIN_STORE_KEY } from '../storage/storageKeys';
import { DecoyPinManager } from './DecoyPinManager';
import { decoyPinUtils, parseConfig } from './decoyPinVerifier';
import { checkSettingsPin, resetSettingsPinAttempts } from './settingsPin';

const PIN = '0482';
const VERIFIER = `default/${DECOY_PIN_STORE_KEY}`;
const ATTEMPTS = `default/${DECOY_PIN_ATTEMPTS_STORE_KEY}`;
const manager = DecoyPinManager.getInstance();

/**
 * Is not set back between tests, so time only moves forward from one to the next.
 */
let now = Date.parse('2026-03-01T20:00:00Z');
/** By how much somebody has set the phone's clock. */
let setBy = 0;
beforeEach(() => {
  setBy = 0;
  jest.spyOn(Date, 'now').mockImplementation(() => now + setBy);
  jest.spyOn(performance, 'now').mockImplementation(() => now);
});
afterEach(() => jest.restoreAllMocks());
const wait = (ms: number) => {
  now += ms;
};

/** Another manager on the same phone, which has seen nothing of the first. */
function afterClosingTheApp() {
  let next = manager;
  // A fresh module registry gives the manager new module state as well: no remembered verifier, no
  // unstored count of failures. Only what the phone has stored carries over.
  jest.isolateModules(() => {
    next = (require('./DecoyPinManager') as typeof import('./DecoyPinManager')).DecoyPinManager.getInstance();
  });
  return next;
}
const stored = () => parseConfig(phone.secureItems.get(VERIFIER) ?? null);
/**
 * A missing record counts as no failures, because the manager deletes the record after a right
 * PIN.
 */
const failures = () => JSON.parse(phone.secureItems.get(ATTEMPTS) ?? '{"failedAttempts":0}').failedAttempts;
const derivations = () => phone.calls('crypto.pbkdf2Sha256').length;

/** How earlier versions kept a PIN. */
const LEGACY = { hashedPin: 'of no PIN', requireToExit: false, salt: 'abc', createdAt: 17 };
function legacyHash() {
  // Takes Node's own hash, so that the expected value does not come from the code under test. The
  // old form is one SHA-256 round over the PIN followed by the salt.
  const { createHash } = jest.requireActual<typeof import('node:crypto')>('node:crypto');
  return createHash('sha256').update(`${PIN}abc`).digest('hex');
}

test('the phone keeps a verifier that others can check, and never the PIN', async () => {
  await manager.setPinConfig(PIN, false);
  const text = phone.secureItems.get(VERIFIER) ?? '';
  expect(Object.keys(JSON.parse(text))).toEqual([
    'requireToExit',
    'salt',
    'createdAt',
    'kdf',
    'iterations',
    'hashedPin',
  ]);
  const { salt = '', hashedPin } = stored() ?? {};
  const { pbkdf2Sync } = jest.requireActual<typeof import('node:crypto')>('node:crypto');
  // Derives the key again with Node: 5000 rounds and 32 bytes. The salt goes in as its hexadecimal
  // text, not as the bytes which that text stands for.
  expect(hashedPin).toBe(pbkdf2Sync(PIN, salt, 5000, 32, 'sha256').toString('hex'));
  expect(salt).toMatch(/^[0-9a-f]{32}$/);
});

test.each([
  ['a name of another hash', { kdf: 'scrypt', iterations: 5000 }],
  ['too few rounds', { kdf: 'pbkdf2-sha256', iterations: 999 }],
  ['too many rounds', { kdf: 'pbkdf2-sha256', iterations: 1_000_001 }],
  ['half a round', { kdf: 'pbkdf2-sha256', iterations: 5000.5 }],
  ['no salt', { salt: undefined }],
])('a verifier with %s is none', async (_name, change) => {
  // A verifier that parseConfig turns down counts as absent. As there is no spare and no old copy
  // either, the status is a certain "none".
  phone.secureItems.set(VERIFIER, JSON.stringify({ ...LEGACY, ...change }));
  expect(await manager.readPinStatus()).toBe('none');
  expect(await manager.verifyPin(PIN)).toBe(false);
});

describe('whoever guesses', () => {
  beforeEach(() => manager.setPinConfig(PIN, false));

  test('waits longer and longer, and the owner only as long as that', async () => {
    for (let tries = 1; tries <= 5; tries += 1) expect(await manager.verifyPin('9999')).toBe(false);
    expect(failures()).toBe(5);
    wait(10_000);
    // Even the right PIN is refused during the lockout, and the refusal is not counted, so asking
    // early does not make the wait longer.
    expect(await manager.verifyPin(PIN)).toBe(false);
    expect(failures()).toBe(5);
    wait(6_000);
    // 16 seconds have passed, so this guess is compared again. As the sixth failure it starts a
    // wait of 30 seconds, and the seventh below starts one of 60, each tested to the millisecond.
    expect(await manager.verifyPin('9999')).toBe(false);
    wait(29_999);
    expect(await manager.verifyPin(PIN)).toBe(false);
    wait(1);
    expect(await manager.verifyPin('9999')).toBe(false);
    wait(59_999);
    expect(await manager.verifyPin(PIN)).toBe(false);
    wait(1);
    expect(await manager.verifyPin(PIN)).toBe(true);
    expect(phone.secureItems.has(ATTEMPTS)).toBe(false);
  });

  test('cannot tell by the time it takes whether an entry was wrong, locked out or right', async () => {
    const cost = async (entry: string) => {
      const before = derivations();
      // Counts key derivations instead of measuring time, as they are the slow part of a check.
      await manager.verifyPin(entry);
      return derivations() - before;
    };
    expect([await cost(PIN), await cost('9999')]).toEqual([1, 1]);
    expect(failures()).toBe(1);
    for (let tries = 2; tries <= 5; tries += 1) await cost('9999');
    // Five failures are on record now, so neither entry is compared. The one derivation comes from
    // runEqualizer.
    expect([await cost(PIN), await cost('9999')]).toEqual([1, 1]);
  });

  test('gets no extra guess by asking many times at once', async () => {
    // Slow reads make the eight checks overlap. Without the queue they could all read the same old
    // count; in turn, five are counted, and the last two guesses and the right PIN meet the
    // lockout.
    phone.delay('secureStore.get', 5);
    const answers = await Promise.all([...Array(7).fill('9999'), PIN].map((entry) => manager.verifyPin(entry)));
    expect(answers).not.toContain(true);
    expect(failures()).toBe(5);
  });

  test('gains nothing by filling up the phone', async () => {
    // The count can't be stored, so the manager keeps it in memory, and the lockout holds all the
    // same.
    phone.fail('secureStore.set', new Error('disk full'));
    for (let guess = 0; guess < 5; guess += 1) await manager.verifyPin(`999${guess}`);
    expect(await manager.verifyPin(PIN)).toBe(false);
    wait(15_000);
    expect(await manager.verifyPin(PIN)).toBe(true);
  });

  test('gains nothing by setting the clock, and old failures are forgotten after an hour', async () => {
    for (let tries = 1; tries <= 5; tries += 1) await manager.verifyPin('9999');
    // The loop assigns the outer setBy: a day ahead, a day back, then 15 seconds ahead. Since
    // performance.now stands still, none of these ends the lockout.
    for (setBy of [86_400_000, -86_400_000, 15_000]) expect(await manager.verifyPin(PIN)).toBe(false);
    wait(15_000);
    expect(await manager.verifyPin('9999')).toBe(false);
    expect(failures()).toBe(6);
    // Just over an hour after the sixth failure the record is dropped, so the next wrong PIN is
    // number 1 and not 7.
    wait(3_600_001);
    expect(await manager.verifyPin('9999')).toBe(false);
    expect(failures()).toBe(1);
  });

  test('gains nothing by closing the app first; once the phone was switched off, only its clock can tell', async () => {
    for (let tries = 1; tries <= 5; tries += 1) await manager.verifyPin('9999');
    const next = afterClosingTheApp();
    // The new manager knows the lockout only from the stored record, and a clock set ahead by over
    // an hour neither ends it nor makes it forgotten.
    setBy = 3_600_001;
    expect(await next.verifyPin('9999')).toBe(false);
    expect(failures()).toBe(5);
    wait(15_000);
    expect(await next.verifyPin('9999')).toBe(false);
    expect(failures()).toBe(6);
    // The phone was switched off and on.
    jest.mocked(performance.now).mockImplementation(() => 20_000);
    // performance.now has started again from a low value and can't be compared with the record. So
    // the 30 seconds after the sixth failure are taken from Date.now.
    setBy += 30_000;
    expect(await next.verifyPin(PIN)).toBe(true);
  });
});

test('the right PIN is right while the plain store can’t be read', async () => {
  await manager.setPinConfig(PIN, false);
  // The check for a missing spare copy reads this store after the PIN has matched. Its failure
  // must not turn a right answer into "unreadable".
  phone.fail('keyValueStore.get', new Error('database is locked'));
  expect(await manager.checkPin(PIN)).toBe('right');
});

test('the first right PIN makes an old verifier as strong as a new one', async () => {
  const hashedPin = legacyHash();
  phone.secureItems.set(VERIFIER, JSON.stringify({ ...LEGACY, hashedPin, requireToExit: 1 }));
  // Only a right PIN can upgrade, because the new verifier is derived from the PIN itself. A wrong
  // one leaves the old form in place.
  expect(await manager.verifyPin('9999')).toBe(false);
  expect(stored()?.kdf).toBeUndefined();

  // The first upgrade fails to write, which is only logged. The old verifier still matches, and
  // the next right PIN tries again.
  phone.fail('secureStore.set', new Error('busy'), { times: 1, when: (key) => key === DECOY_PIN_STORE_KEY });
  expect(await manager.verifyPin(PIN)).toBe(true);
  expect(await manager.verifyPin(PIN)).toBe(true);
  // The upgrade keeps createdAt, and the stored 1 of requireToExit has become a real boolean.
  expect(stored()).toMatchObject({ kdf: 'pbkdf2-sha256', iterations: 5000, createdAt: 17, requireToExit: true });
  expect(await manager.verifyPin(PIN)).toBe(true);
});

describe('a keystore that cannot be read', () => {
  beforeEach(async () => {
    await manager.setPinConfig(PIN, false);
    phone.fail('secureStore.get', new Error('keystore busy'));
  });

  test('is not a phone without PIN', async () => {
    expect(await manager.readPinStatus()).toBe('unreadable');
    expect(await manager.hasPinConfigured()).toBe(true);
    expect(await manager.canUnlockCalculator()).toBe(true);
    // checkPin would fall back on the remembered verifier here, but the settings check refuses
    // even the right PIN until the keystore can be read.
    expect(await checkSettingsPin(PIN)).toBe('wrong');
    phone.heal();
    expect(await manager.readPinStatus()).toBe('usable');
    expect(await checkSettingsPin(PIN)).toBe('ok');
  });
});

test('an older plain copy opens the calculator on a full phone, and moves into the keystore once there is room', async () => {
  const copy = JSON.stringify({ ...LEGACY, hashedPin: legacyHash() });
  phone.keyValues.set(DECOY_PIN_STORE_KEY, copy);
  phone.fail('secureStore.set', new Error('disk full'));
  expect(await manager.readPinStatus()).toBe('usable');
  expect(await manager.checkPin(PIN)).toBe('right');
  // The plain copy is removed only after the keystore has taken it, so a failed write loses
  // nothing.
  expect(phone.keyValues.get(DECOY_PIN_STORE_KEY)).toBe(copy);
  phone.heal();
  expect(await manager.readPinStatus()).toBe('usable');
  expect(phone.keyValues.has(DECOY_PIN_STORE_KEY)).toBe(false);
  // Moving the copy does not upgrade it: the hash is still the old one until a right PIN is
  // entered.
  expect(stored()).toMatchObject({ ...LEGACY, hashedPin: legacyHash() });
});

test('a PIN that is removed while its old copy moves does not come back', async () => {
  phone.keyValues.set(DECOY_PIN_STORE_KEY, JSON.stringify(LEGACY));
  phone.delay('secureStore.set', 20);
  const moving = manager.getPinConfig();
  // Lets the move get as far as its slow write, so that the removal begins in the middle of it.
  // The removal then waits for the move in besideOldCopy and deletes what it wrote.
  while (phone.calls('secureStore.set').length === 0) await Promise.resolve();
  await manager.clearPinConfig();
  await moving;
  expect(await manager.readPinStatus()).toBe('none');
});

test('a PIN is gone once it was removed, or the caller hears that it still works', async () => {
  await manager.setPinConfig(PIN, false);
  phone.fail('secureStore.remove', new Error('keystore busy'), { times: 1 });
  await expect(manager.clearPinConfig()).rejects.toThrow('keystore busy');
  // The plain copies are already gone, but the keystore still has the verifier. The rejection is
  // how the caller learns this.
  expect(await manager.verifyPin(PIN)).toBe(true);
  await manager.clearPinConfig();
  expect(await manager.readPinStatus()).toBe('none');
});

test('a new PIN is in force exactly when it is called saved, whatever is left of older ones', async () => {
  await manager.setPinConfig(PIN, false);
  const failToRemove = (key: string) =>
    phone.fail('keyValueStore.remove', new Error('database is locked'), { when: (removed) => removed === key });
  // The old spare is removed before the new verifier is written. If that fails, nothing has been
  // written and the old PIN stays in force.
  failToRemove(DECOY_PIN_SPARE_KEY);
  await expect(manager.setPinConfig('7391', false)).rejects.toThrow('Could not save');
  expect(await manager.verifyPin(PIN)).toBe(true);
  phone.heal();
  phone.keyValues.set(DECOY_PIN_STORE_KEY, JSON.stringify({ ...LEGACY, hashedPin: legacyHash() }));
  // This removal comes after the new PIN is stored, so its failure is only logged and the old copy
  // stays behind.
  failToRemove(DECOY_PIN_STORE_KEY);
  await manager.setPinConfig('7391', false);
  // The keystore loses it.
  phone.secureItems.delete(VERIFIER);
  // With the keystore item gone, the spare copy is read before the old plain one. The spare holds
  // 7391, so the old PIN does not come back.
  expect([await manager.verifyPin(PIN), await manager.verifyPin('7391')]).toEqual([false, true]);
});

test('leaving in a hurry never waits for the keystore', async () => {
  await manager.setPinConfig(PIN, false);
  phone.delay('secureStore.get', 600);
  const began = performance.now();
  expect(await manager.canUnlockCalculator()).toBe(true);
  expect(performance.now() - began).toBeLessThan(500);
  phone.delay('secureStore.get', 0);
  await manager.readPinStatus();
  expect(await manager.canUnlockCalculator()).toBe(true);
  // The remembered verifier answers, so the failing keystore is not asked.
  phone.fail('secureStore.get', new Error('keystore busy'));
  expect(await manager.canUnlockCalculator()).toBe(true);
  phone.heal();
  // Removing the PIN also clears what the manager remembers, so the next answer comes from a new
  // read.
  await manager.clearPinConfig();
  expect(await manager.canUnlockCalculator()).toBe(false);
});

test('a PIN that asks for the phone’s owner needs a phone that can', async () => {
  await manager.setPinConfig(PIN, true);
  expect(await manager.canUnlockCalculator()).toBe(true);
  pretendOwnerAuthentication.withoutLock();
  // The verifier is still stored, but without a screen lock nobody could leave the calculator, and
  // that is what "none" means.
  expect(await manager.readPinStatus()).toBe('none');
  // The phone is checked before the format, so "abc" gets the message about device authentication.
  await expect(manager.setPinConfig('abc', true)).rejects.toThrow('Device authentication is unavailable');
  await expect(manager.setPinConfig('048a', false)).rejects.toThrow('Decoy PIN must be 4 to 8 digits.');
  // A failed question is not a no: the status becomes "unreadable" instead of "none".
  phone.fail('ownerAuthentication.isEnrolled', new Error('service died'));
  expect(await manager.readPinStatus()).toBe('unreadable');
});

test.each([
  ['0000', false],
  ['1234', false],
  ['1111', false],
  ['00000', true],
  ['0482', true],
  ['048', false],
  ['123456789', false],
  ['٠٤٨٢', false],
])('%s may be chosen: %s', (pin, isValid) => {
  // Digits of other scripts are refused, though the last entry also reads 0482. The length must be
  // 4 to 8, and some four-digit PINs that are easy to guess are refused.
  expect(decoyPinUtils.isValidPin(pin)).toBe(isValid);
});

test('a PIN that the phone makes up has six digits', () => {
  // The first digit is never 0, so the range is 100000 to 999999.
  expect(decoyPinUtils.generateSecurePin()).toMatch(/^[1-9]\d{5}$/);
  expect(decoyPinUtils.formatPinDisplay('0482')).toBe('••••');
});

describe('the check before the settings change a PIN', () => {
  test('needs no PIN where there is none', async () => {
    expect(await checkSettingsPin('9999')).toBe('no-pin');
  });

  test('tells the fifth wrong PIN that it is locked, and never forgets by itself', async () => {
    await manager.setPinConfig(PIN, false);
    const answers = [];
    // "12" counts as a failure here, whereas checkPin turns down an entry of the wrong format
    // without counting it.
    for (const entry of ['9999', '12', '9999', '9999']) answers.push(await checkSettingsPin(entry));
    expect(answers).toEqual(['wrong', 'wrong', 'wrong', 'wrong']);
    wait(86_400_000);
    // A day has passed and the four failures still count, unlike in verifyPin, which forgets after
    // an hour.
    expect(await checkSettingsPin('9999')).toBe('locked');
    wait(10_000);
    for (setBy of [3_600_000, -3_600_000]) expect(await checkSettingsPin(PIN)).toBe('locked');
    wait(15_000);
    expect(await checkSettingsPin(PIN)).toBe('ok');
    // The right PIN has cleared the count, so this is a first failure again and not a sixth.
    expect(await checkSettingsPin('9999')).toBe('wrong');
    await resetSettingsPinAttempts();
  });
});
