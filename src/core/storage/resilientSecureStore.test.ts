/*
 * Checks how secure items are spread over a default and a fallback service of the simulated
 * phone's keystore. Reads prefer the fallback copy, and writes move there once the default service
 * has shown a keystore error. The tests put copies into either service, let calls to one of them
 * fail, and look at which text wins. The last group checks the two stores built for sign-in.
 */
import { phone } from 'tests/phone';
import { acceptAnyKey } from 'tests/phone/storedKeys';
import {
  __resetResilientSecureStoreForTests,
  deleteEverywhere,
  existsAnywhere,
  resilientGetItem,
  resilientSetItem,
} from './resilientSecureStore';
import { secureMarkerStore } from './secureMarkerStore';
import { secureStoreAdapter } from './secureStoreAdapter';

const FALLBACK = 'koralune.v2';
/**
 * The service is recognised by its name among the arguments of a call; a call without that name
 * goes to the default one.
 */
const inFallback = { when: (...args: unknown[]) => args.includes(FALLBACK) };
const inDefault = { when: (...args: unknown[]) => !args.includes(FALLBACK) };
/**
 * Its message counts as keystore trouble and causes the switch, which `disk full` does not.
 */
const keystoreTrouble = new Error('Could not encrypt the value');

beforeEach(acceptAnyKey);
beforeEach(() => __resetResilientSecureStoreForTests());

test('items stay in the default service of a healthy phone', async () => {
  expect(await resilientSetItem('pin', '1')).toBe('default');
  expect(await resilientSetItem('pin', '2')).toBe('default');
  expect(await resilientGetItem('pin')).toBe('2');
  expect([...phone.secureItems]).toEqual([['default/pin', '2']]);
});

test('a copy in the fallback service is the one that is read and kept current', async () => {
  phone.secureItems.set('default/pin', 'old').set(`${FALLBACK}/pin`, 'newer');
  expect(await resilientGetItem('pin')).toBe('newer');
  // The write follows the existing copy although the default service works. Written to the default
  // one, `newest` would stay hidden behind `newer`.
  expect(await resilientSetItem('pin', 'newest')).toBe('fallback');
  expect(await resilientGetItem('pin')).toBe('newest');
});

test.each([
  ['message', new Error('Writing to KeyStore failed')],
  ['name', Object.assign(new Error('no'), { name: 'InvalidKeyException' })],
  ['code', Object.assign(new Error('no'), { code: 'ERR_CIPHER' })],
  ['plain text', 'KeyPermanentlyInvalidatedException'],
])('a keystore write error told by its %s moves every later write, even after a restart', async (_, error) => {
  await resilientSetItem('other', 'written before');
  // Only one write fails. The default service works again afterwards, so later writes in the
  // fallback come from the remembered switch, not from a new error.
  phone.fail('secureStore.set', error, { ...inDefault, times: 1 });

  expect(await resilientSetItem('pin', '1')).toBe('fallback');
  // Forgets the switch in memory, so it must be read back from where it was noted.
  __resetResilientSecureStoreForTests();
  expect(await resilientSetItem('other', 'written after')).toBe('fallback');

  expect(await resilientGetItem('pin')).toBe('1');
  // The default service still holds `written before`; the fallback copy has to win over it.
  expect(await resilientGetItem('other')).toBe('written after');
});

test('the switch holds for this run when it cannot be noted', async () => {
  // The note can't be stored, so memory alone carries the switch to the second write.
  phone.fail('keyValueStore.set', new Error('disk full'));
  phone.fail('secureStore.set', keystoreTrouble, { ...inDefault, times: 1 });
  expect(await resilientSetItem('pin', '1')).toBe('fallback');
  expect(await resilientSetItem('other', '1')).toBe('fallback');
});

test('any other write error reaches the caller and switches nothing', async () => {
  phone.fail('secureStore.set', new Error('disk full'), { times: 1 });
  await expect(resilientSetItem('pin', '1')).rejects.toThrow('disk full');
  expect(await resilientSetItem('pin', '2')).toBe('default');
});

describe('while the fallback service cannot be read', () => {
  beforeEach(() => phone.fail('secureStore.get', new Error('keystore busy'), inFallback));

  test('an item of the default service is still read', async () => {
    phone.secureItems.set('default/pin', '1');
    expect(await resilientGetItem('pin')).toBe('1');
  });

  test('nothing in the default service does not mean that there is nothing', async () => {
    // The fallback may hold a copy that can't be seen now, so answering `null` would be a guess.
    await expect(resilientGetItem('pin')).rejects.toThrow('keystore busy');
  });

  test('a copy in a broken default service is too old to be trusted', async () => {
    phone.secureItems.set('default/pin', 'old');
    phone.fail('secureStore.set', keystoreTrouble, inDefault);
    // This write moves to the fallback and leaves `old` behind. After the switch, a failed
    // fallback read must reject and not give that outdated text.
    await resilientSetItem('pin', 'new');
    await expect(resilientGetItem('pin')).rejects.toThrow('keystore busy');
    phone.heal('secureStore.get');
    expect(await resilientGetItem('pin')).toBe('new');
  });

  // The write can't see that the fallback holds `old`. Since reads prefer the fallback, that copy
  // would come back after the outage if the write left it there, whether or not removing it works.
  test.each([['can'], ['cannot']])('a write wins over a hidden older copy that %s be removed', async (can) => {
    phone.secureItems.set(`${FALLBACK}/pin`, 'old');
    if (can === 'cannot') phone.fail('secureStore.remove', new Error('keystore busy'), inFallback);
    await resilientSetItem('pin', 'new');
    phone.heal();
    expect(await resilientGetItem('pin')).toBe('new');
  });
});

test('deleting tries both services and then tells the first trouble', async () => {
  phone.secureItems.set('default/pin', '1').set(`${FALLBACK}/pin`, '1');
  phone.fail('secureStore.remove', new Error('keystore busy'), inDefault);
  await expect(deleteEverywhere('pin')).rejects.toThrow('keystore busy');
  // The failure in the default service came first, yet the fallback copy is gone: the error is
  // held back until both were tried.
  expect([...phone.secureItems.keys()]).toEqual(['default/pin']);
  expect(await existsAnywhere('pin')).toBe(true);

  phone.heal();
  await deleteEverywhere('pin');
  expect(await existsAnywhere('pin')).toBe(false);
});

test('an item exists when either service gives some text', async () => {
  // An empty text counts as no item, and a failing service doesn't hide what the other one holds.
  phone.secureItems.set('default/empty', '').set(`${FALLBACK}/pin`, '1');
  phone.fail('secureStore.get', new Error('keystore busy'), inDefault);
  expect(await existsAnywhere('pin')).toBe(true);
  phone.heal();
  expect(await existsAnywhere('empty')).toBe(false);
});

describe('the stores of who is signed in', () => {
  test('marks never depend on the default service; the session does until it breaks', async () => {
    await secureMarkerStore.setItem('guest', 'yes');
    await secureStoreAdapter.setItem('session', 'token');
    // Both stores put their own prefix before the name; only the service differs.
    expect([...phone.secureItems.keys()]).toEqual([`${FALLBACK}/koralune_auth_guest`, 'default/koralune_auth_session']);
    expect(await secureMarkerStore.getItem('guest')).toBe('yes');
  });

  test('an unreadable item counts as absent, but a lost write is told', async () => {
    await secureStoreAdapter.setItem('session', 'token');
    phone.fail('secureStore.get', new Error('keystore busy'));
    phone.fail('secureStore.set', new Error('disk full'));
    // `getItem` turns the failure into `null`, whereas `readItem` rejects and lets a caller tell
    // trouble from absence.
    expect(await secureStoreAdapter.getItem('session')).toBeNull();
    await expect(secureStoreAdapter.setItem('session', 'next')).rejects.toThrow('disk full');
  });

  test('signing out survives one failed delete, and tells of two', async () => {
    await secureStoreAdapter.setItem('session', 'token');
    // A single failure is made good by another try, so the item is really gone. Two failures in a
    // row use up the tries and reach the caller.
    phone.fail('secureStore.remove', new Error('keystore busy'), { ...inDefault, times: 1 });
    await secureStoreAdapter.removeItem('session');
    expect(phone.secureItems.size).toBe(0);

    phone.fail('secureStore.remove', new Error('keystore busy'), { ...inDefault, times: 2 });
    await expect(secureStoreAdapter.removeItem('session')).rejects.toThrow('keystore busy');
  });
});
