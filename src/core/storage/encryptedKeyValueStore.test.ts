/*
 * Runs the encrypted store against a simulated phone whose plain values and keystore items can be
 * inspected, changed or made to fail. The tests cover sealing, lost keys, a failing keystore and
 * the sealing of old plain values while other changes arrive. Module state outlives a test, so it
 * is reset before each one.
 */
import { phone } from 'tests/phone';
import { acceptAnyKey } from 'tests/phone/storedKeys';
import { encryptedKeyValueStore as store } from './encryptedKeyValueStore';
import {
  __resetEncryptedKeyValueStoreForTests,
  LocalEncryptionKeyMissingError,
  rotateLocalEncryptionKey,
} from './localDataKey';
import { isEncryptedKeyValueStoreEnvelope } from './localEncryption';
import { __resetResilientSecureStoreForTests } from './resilientSecureStore';
import { SAVED_TIPS_KEY, SYNC_QUEUE_KEY } from './storageKeys';

/**
 * Drops the keys held in memory but leaves the phone's contents, so the next read has to look in
 * the keystore again.
 */
function restart() {
  __resetEncryptedKeyValueStoreForTests();
  __resetResilientSecureStoreForTests();
}

beforeEach(restart);
beforeEach(acceptAnyKey);

test('gives back what was stored, and nothing for nothing', async () => {
  await store.setItem(SYNC_QUEUE_KEY, '["report"]');
  await store.setItem('empty', '');
  phone.keyValues.set('plain and empty', '');
  expect(await store.multiGet([SYNC_QUEUE_KEY, 'empty', 'plain and empty', 'missing'])).toEqual([
    [SYNC_QUEUE_KEY, '["report"]'],
    ['empty', ''],
    ['plain and empty', null],
    ['missing', null],
  ]);
  expect(phone.keyValues.get(SYNC_QUEUE_KEY)).not.toContain('report');
  expect(await store.getAllKeys()).toEqual(expect.arrayContaining([SYNC_QUEUE_KEY, 'plain and empty']));
});

test('a value does not open under another key', async () => {
  await store.setItem('a', 'text');
  // The sealed text is copied unchanged, so only the name it is read under differs.
  phone.keyValues.set('b', phone.keyValues.get('a') ?? '');
  await expect(store.getItem('b')).rejects.toThrow();
});

test('one value whose key is gone fails the reading of all', async () => {
  await store.setItem('a', 'text');
  await rotateLocalEncryptionKey();
  await store.setItem('b', 'text');
  // Value "a" was sealed under generation 0 and "b" under generation 1, whose key name ends in
  // _g1. Only the latter key survives, so "b" could still be opened, yet multiGet rejects as a
  // whole instead of reporting "a" as absent.
  for (const item of [...phone.secureItems.keys()]) if (!item.endsWith('_g1')) phone.secureItems.delete(item);
  restart();
  await expect(store.multiGet(['b', 'a'])).rejects.toBeInstanceOf(LocalEncryptionKeyMissingError);
});

test('a protected value waits for the keystore, but can always be removed', async () => {
  await store.setItem(SAVED_TIPS_KEY, '["a"]');
  // From here assertUsable rejects before anything is read or sealed; removals never call it.
  phone.fail('secureStore.isAvailable', new Error('keystore busy'));
  await expect(store.getItem(SAVED_TIPS_KEY)).rejects.toThrow('keystore busy');
  await expect(store.setItem(SAVED_TIPS_KEY, '["b"]')).rejects.toThrow('keystore busy');
  await store.removeItem(SAVED_TIPS_KEY);
  await store.multiRemove([SYNC_QUEUE_KEY]);
  expect([SAVED_TIPS_KEY, SYNC_QUEUE_KEY].filter((key) => phone.keyValues.has(key))).toEqual([]);
});

describe('a plain value of an older version', () => {
  beforeEach(() => phone.keyValues.set(SYNC_QUEUE_KEY, '["old"]'));

  test('is sealed when it is read', async () => {
    // Both reads may find the plain text. One that sees it replaced before its own write starts
    // over and opens the sealed value.
    expect(await Promise.all([store.getItem(SYNC_QUEUE_KEY), store.getItem(SYNC_QUEUE_KEY)])).toEqual([
      '["old"]',
      '["old"]',
    ]);
    expect(isEncryptedKeyValueStoreEnvelope(phone.keyValues.get(SYNC_QUEUE_KEY))).toBe(true);
    expect(await store.getItem(SYNC_QUEUE_KEY)).toBe('["old"]');
  });

  test('is neither given out nor lost while it cannot be sealed', async () => {
    // Without a stored data key, sealing stops before its write, so the plain text stays in place
    // for the next read.
    phone.fail('secureStore.set', new Error('disk full'));
    await expect(store.getItem(SYNC_QUEUE_KEY)).rejects.toThrow('disk full');
    phone.heal();
    expect(await store.getItem(SYNC_QUEUE_KEY)).toBe('["old"]');
  });

  test.each([
    ['write', () => store.setItem(SYNC_QUEUE_KEY, '["new"]'), '["new"]'],
    ['removal', () => store.removeItem(SYNC_QUEUE_KEY), null],
  ])('never undoes a %s, whenever it comes', async (_, change, expected) => {
    // The change begins one step later each time, so that it meets every step of the sealing.
    for (let steps = 0; steps < 60; steps++) {
      phone.keyValues.set(SYNC_QUEUE_KEY, '["old"]');
      // This read may reject: a removal between the sealed write and its verification leaves no
      // envelope to find. Only the final state counts.
      const reading = store.getItem(SYNC_QUEUE_KEY).catch(() => null);
      // Each await lets one round of pending microtasks run, moving the change slightly later into
      // the read.
      for (let step = 0; step < steps; step++) await null;
      await change();
      await reading;
      expect(await store.getItem(SYNC_QUEUE_KEY)).toBe(expected);
    }
  });
});
