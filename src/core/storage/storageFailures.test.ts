/*
 * Plays random scenes against the encrypted key-value store on a pretend phone: changes, reads,
 * key rotation, restarts and the loss of the keystore, while single operations of the phone fail
 * by chance. A map beside it holds what each key should give back, and follows a change once that
 * has succeeded. Reads within a moment are compared with the map as it was before; after the phone
 * is healed, each key is read once more and the disk is searched for clear text.
 */
import fc from 'fast-check';
import { phone } from 'tests/phone';
import { encryptedKeyValueStore } from './encryptedKeyValueStore';
import { __resetEncryptedKeyValueStoreForTests, rotateLocalEncryptionKey } from './localDataKey';
import { isEncryptedKeyValueStoreEnvelope } from './localEncryption';
import { __resetResilientSecureStoreForTests } from './resilientSecureStore';
import { SAVED_TIPS_KEY, SYNC_QUEUE_KEY } from './storageKeys';

// Whoever tries again doesn't keep the test waiting.
jest.mock('~/core/startupTiming', () => ({ wait: async () => {} }));

const KEYS = [SYNC_QUEUE_KEY, SAVED_TIPS_KEY, '@offline_case'];
const LOST = Symbol('sealed under a key that the phone has lost');
const FAILED = Symbol('failed');

const OPERATIONS = [
  ...['secureStore.isAvailable', 'secureStore.get', 'secureStore.set', 'secureStore.remove'],
  ...['keyValueStore.get', 'keyValueStore.set', 'keyValueStore.remove', 'crypto.seal', 'crypto.open'],
];

const text = fc.string({ unit: 'binary', maxLength: 9 }).map((end) => `secret ${end}`);

/** What happens at the same time. A null text removes the value; `lag` lets a change meet any step of a read. */
const moment = fc.record({
  changes: fc.uniqueArray(fc.record({ key: fc.constantFrom(...KEYS), text: fc.option(text), lag: fc.nat(40) }), {
    // One change per key and moment: with two, neither what a read may see nor what is left at the
    // end would be certain.
    selector: (change) => change.key,
  }),
  reads: fc.array(fc.constantFrom(...KEYS), { maxLength: 4 }),
  rotates: fc.boolean(),
  restarts: fc.boolean(),
  losesKeys: fc.nat(9).map((dice) => dice === 0),
});

const scene = fc.record({
  plainOfOlderVersion: fc.dictionary(fc.constantFrom(...KEYS), text),
  moments: fc.array(moment),
  defaultServiceBreaks: fc.boolean(),
  dice: fc.infiniteStream(fc.nat(7)),
});

function restart() {
  __resetEncryptedKeyValueStoreForTests();
  __resetResilientSecureStoreForTests();
}

test('whatever fails, no readable value is ever gone and none stays on the disk in the clear', async () => {
  const property = fc.asyncProperty(scene, async ({ plainOfOlderVersion, moments, defaultServiceBreaks, dice }) => {
    phone.reset();
    restart();
    const expected = new Map<string, string | null | typeof LOST>(KEYS.map((key) => [key, null]));
    for (const [key, value] of Object.entries(plainOfOlderVersion)) {
      expected.set(key, value);
      phone.keyValues.set(key, value);
    }
    // All operations draw from one stream of 0 to 7, and a call fails when it draws 0.
    for (const name of OPERATIONS) phone.fail(name, new Error('busy'), { when: () => dice.next().value === 0 });
    if (defaultServiceBreaks) {
      const isDefault = (...args: unknown[]) => !args.includes('koralune.v2');
      phone.fail('secureStore.set', new Error('Could not encrypt the value'), { when: isDefault });
    }

    for (const { changes, reads, rotates, restarts, losesKeys } of moments) {
      const before = new Map(expected);
      const change = async ({ key, text, lag }: (typeof changes)[number]) => {
        for (let step = 0; step < lag; step++) await null;
        await (text === null ? encryptedKeyValueStore.removeItem(key) : encryptedKeyValueStore.setItem(key, text));
        // Reached only when the change resolved, so after a rejected one the former value must
        // still be readable.
        expected.set(key, text);
      };
      const read = async (key: string) => {
        const value = await encryptedKeyValueStore.getItem(key).catch(() => FAILED);
        const changed = changes.find((candidate) => candidate.key === key)?.text;
        // A read may fail openly, but null counts as a lost value unless the key was empty before
        // or is being removed.
        expect([FAILED, before.get(key), changed]).toContain(value);
      };
      await Promise.all([
        ...changes.map((one) => change(one).catch(() => undefined)),
        ...reads.map(read),
        rotates && rotateLocalEncryptionKey().catch(() => undefined),
      ]);
      if (restarts || losesKeys) restart();
      if (losesKeys) {
        phone.secureItems.clear();
        // Values that are absent or still in the clear don't need the lost keys, so their
        // expectation stays.
        const sealed = KEYS.filter((key) => isEncryptedKeyValueStoreEnvelope(phone.keyValues.get(key)));
        for (const key of sealed) expected.set(key, LOST);
      }
    }

    phone.heal();
    restart();
    for (const [key, value] of expected) {
      // A value whose key is gone has to reject; null would look as if nothing had been saved.
      if (value === LOST) await expect(encryptedKeyValueStore.getItem(key)).rejects.toThrow();
      else expect(await encryptedKeyValueStore.getItem(key)).toBe(value);
    }
    // Comes after the reads: in a scene without moments, they and the restart are all that has met
    // an older version's plain text.
    expect([...phone.keyValues.values()].filter((value) => value.includes('secret'))).toEqual([]);
  });
  await fc.assert(property, { numRuns: 300 });
});
