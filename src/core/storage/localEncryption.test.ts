/*
 * Exercises sealing, opening and the handling of keys against a simulated phone whose stores can
 * be inspected, slowed down and made to fail. The usual course is to seal a text, call `restart`
 * to play a new start of the app, disturb the stores, and then open the text again. What opens
 * after a restart proves that the key was stored and not just held in memory. Each envelope names
 * its key, so the tests follow rotation, loss and destruction by comparing those names. The last
 * groups cover a phone and a web page without a keystore, and which storage keys count as
 * protected.
 */
import { phone } from 'tests/phone';
import { acceptAnyKey } from 'tests/phone/storedKeys';
import { device } from '~/phone/device';
import { secureStore } from '~/phone/secureStore';
import {
  __resetEncryptedKeyValueStoreForTests,
  assertDeviceBoundLocalEncryptionAvailable,
  DEVICE_BOUND_LOCAL_ENCRYPTION_KEY_NAME,
  destroyDeviceBoundLocalEncryptionKey,
  getActiveLocalEncryptionKeyName,
  LOCAL_ENCRYPTION_KEY_GENERATION_POINTER_KEY,
  LocalEncryptionKeyMissingError,
  LocalEncryptionKeyUnavailableError,
  rotateLocalEncryptionKey,
  WEB_FALLBACK_LOCAL_ENCRYPTION_KEY_NAME,
} from './localDataKey';
import {
  decryptLocalDataString,
  encryptLocalDataString,
  getEnvelopeKeyName,
  isEncryptedActivePersistenceKey,
} from './localEncryption';

/**
 * The name of the first generation. Later ones add a suffix, such as `_g1` after one rotation.
 */
const KEY = DEVICE_BOUND_LOCAL_ENCRYPTION_KEY_NAME;
const restart = __resetEncryptedKeyValueStoreForTests;
/**
 * Secure items are listed as `service/name`, so the slash and the exact ending leave out names
 * like `_g1`. A key held in two services gives two entries here.
 */
const firstKeys = () => [...phone.secureItems].filter(([item]) => item.endsWith(`/${KEY}`)).map(([, text]) => text);

// Without this a key remembered from the test before could hide that the stores hold none.
beforeEach(restart);
beforeEach(acceptAnyKey);

describe('a sealed text', () => {
  test('opens only under the context it was sealed for', async () => {
    const sealed = await encryptLocalDataString('incident_drafts', 'Matatu 🚌');
    expect(sealed).not.toContain('Matatu');
    expect(await decryptLocalDataString('incident_drafts', sealed)).toBe('Matatu 🚌');
    // `boundTo` ties the sealed data to its context, so the right key alone is not enough: a value
    // copied under another storage key must fail to open, not give its text.
    await expect(decryptLocalDataString('@sync_queue', sealed)).rejects.toThrow();
  });

  test('has the form that every version reads', async () => {
    const sealed = await encryptLocalDataString('k', 'text');
    // These two differ from run to run and are checked by themselves below; the rest must match
    // exactly.
    const { data, createdAt, ...rest } = JSON.parse(sealed);
    expect(Object.keys(JSON.parse(sealed))).toEqual([
      '__koraluneEncrypted',
      'version',
      'algorithm',
      'keyName',
      'data',
      'createdAt',
    ]);
    expect(rest).toEqual({ __koraluneEncrypted: true, version: 1, algorithm: 'AES-256-GCM', keyName: KEY });
    // The data holds the nonce, the ciphertext and the GCM tag in one piece. GCM adds no padding,
    // so four letters give 12 + 4 + 16 = 32 bytes.
    expect(Buffer.from(data, 'base64')).toHaveLength(12 + 'text'.length + 16);
    expect(new Date(createdAt).toISOString()).toBe(createdAt);
  });

  test('of an earlier version still opens', async () => {
    // Both the key and the sealed text are fixed. Texts sealed and opened by the same code would
    // still agree after a change to the context label or the layout of the data; this one would
    // not open any more.
    phone.secureItems.set(`default/${KEY}`, 'AAECAwQFBgcICQoLDA0ODxAREhMUFRYXGBkaGxwdHh8=');
    const data = 'ZGVmZ2hpamtsbW5vAHq8BwuAdm6h7sZkvMWmpNmR9CoYFLYC1zLD';
    // `createdAt` is left out: the schema doesn't ask for it, so an envelope opens without it.
    const sealed = { __koraluneEncrypted: true, version: 1, algorithm: 'AES-256-GCM', keyName: KEY, data };
    expect(await decryptLocalDataString('incident_drafts', JSON.stringify(sealed))).toBe('Habari 🌙');
  });

  test('never repeats a nonce', async () => {
    // Key, context and text are the same for both, so only a different nonce can make the data
    // differ. Reusing a nonce under one key would break the protection that GCM gives.
    const [first, second] = await Promise.all([
      encryptLocalDataString('k', 'text'),
      encryptLocalDataString('k', 'text'),
    ]);
    expect(JSON.parse(first).data).not.toBe(JSON.parse(second).data);
  });

  test('is told from everything that only looks like one', async () => {
    const envelope = JSON.parse(await encryptLocalDataString('k', 'text'));
    // Each change spoils a single field of an otherwise valid envelope. The key names show the
    // bounds of the pattern: generations count from 1, have no leading zero, and nothing may
    // follow the number, not even a space.
    const others = [
      { __koraluneEncrypted: 'true' },
      { version: '1' },
      { algorithm: 'aes-256-gcm' },
      { data: null },
      { keyName: `${KEY}_g0` },
      { keyName: `${KEY}_g01` },
      { keyName: `${KEY}_g1 ` },
    ].map((change) => JSON.stringify({ ...envelope, ...change }));
    // `plain` and the empty text are not JSON at all, while `null` and `[]` parse but don't fit
    // the schema. Both ways end in `null` from `parseStored`, and decrypting then hands the text
    // back unchanged.
    for (const text of [...others, 'plain', '', 'null', '[]']) {
      expect(getEnvelopeKeyName(text)).toBeNull();
      expect(await decryptLocalDataString('k', text)).toBe(text);
    }
    // An envelope counts only as text; the parsed object is refused.
    expect(getEnvelopeKeyName(envelope)).toBeNull();
    // A field that the schema doesn't know is ignored, and a zero after the first digit is
    // allowed, as in 20.
    expect(getEnvelopeKeyName(JSON.stringify({ ...envelope, keyName: `${KEY}_g20`, later: 1 }))).toBe(`${KEY}_g20`);
  });
});

describe('the key', () => {
  test('is made once, however many seals meet on a slow keystore', async () => {
    // The delays keep the lookup and the storing of the key open long enough for all ten seals to
    // overlap.
    phone.delay('secureStore.get', 2);
    phone.delay('secureStore.set', 2);
    const sealed = await Promise.all(Array.from({ length: 10 }, (_, index) => encryptLocalDataString('k', `${index}`)));
    // The key may lie in more than one service, so different texts are counted, not entries.
    expect(new Set(firstKeys()).size).toBe(1);
    // From here the key comes from the store. Had two seals made keys of their own, the texts
    // under the overwritten one would no longer open.
    restart();
    const opened = await Promise.all(sealed.map((text) => decryptLocalDataString('k', text)));
    expect(opened).toEqual(['0', '1', '2', '3', '4', '5', '6', '7', '8', '9']);
  });

  // The last column is the `invalidated` flag that the error must carry. It depends on the kind of
  // trouble, which may be told by an error's name or by a bare string.
  test.each([
    ['for now', new Error('keystore busy'), false],
    ['ever again', Object.assign(new Error('no'), { name: 'KeyPermanentlyInvalidatedException' }), true],
    ['ever again, told as text', 'AEADBadTagException', true],
  ])('is not replaced when it cannot be read %s', async (_, trouble, invalidated) => {
    const sealed = await encryptLocalDataString('k', 'text');
    restart();
    phone.fail('secureStore.get', trouble);
    const failure = expect.objectContaining({ keyName: KEY, invalidated });
    await expect(encryptLocalDataString('k', 'next')).rejects.toEqual(failure);
    await expect(decryptLocalDataString('k', sealed)).rejects.toBeInstanceOf(LocalEncryptionKeyUnavailableError);
    // That the old text opens again shows that the failed seal in between did not write a new key
    // over the one it couldn't read.
    phone.heal();
    expect(await decryptLocalDataString('k', sealed)).toBe('text');
  });

  test('is looked up once in a run of the app', async () => {
    const sealed = await encryptLocalDataString('k', 'text');
    restart();
    phone.delay('secureStore.get', 2);
    // The count includes the calls made while sealing above, so only the difference matters.
    const before = phone.calls('secureStore.get').length;
    await Promise.all(Array.from({ length: 50 }, () => decryptLocalDataString('k', sealed)));
    await encryptLocalDataString('k', 'next');
    // Fifty openings and one seal share a single lookup, which costs two reads of the secure
    // store.
    expect(phone.calls('secureStore.get').length - before).toBe(2);
  });

  test('that the phone lost is told as missing, and reading never makes one', async () => {
    const sealed = await encryptLocalDataString('k', 'text');
    phone.secureItems.clear();
    restart();
    // Missing is told apart from unavailable, because callers such as `readSpareCopy` give up a
    // value only when its key is gone for good.
    await expect(decryptLocalDataString('k', sealed)).rejects.toBeInstanceOf(LocalEncryptionKeyMissingError);
    // A new key could not open the old text, so making one while reading would only take the name
    // of the lost key.
    expect(firstKeys()).toEqual([]);
  });

  test('that the phone lost gives its name to no other: it may come back', async () => {
    const sealed = await encryptLocalDataString('k', 'text');
    // A copy, since the map itself is emptied on the next line.
    const items = [...phone.secureItems];
    phone.secureItems.clear();
    restart();
    const [next, another] = await Promise.all([encryptLocalDataString('k', 'next'), encryptLocalDataString('k', '')]);
    // Both seals skip the first name and agree on the next one. A new key under the lost name
    // would stand in the way of the old key when it returns, and envelopes of both would name the
    // same key.
    expect([next, another].map(getEnvelopeKeyName)).toEqual([`${KEY}_g1`, `${KEY}_g1`]);
    for (const [item, text] of items) phone.secureItems.set(item, text);
    restart();
    expect([await decryptLocalDataString('k', sealed), await decryptLocalDataString('k', next)]).toEqual([
      'text',
      'next',
    ]);
  });

  describe('outlives a keystore that does not answer for a moment', () => {
    const OUTAGES = ['keystore.find', 'keystore.use'];

    test.each(OUTAGES)('%s, while the app starts', async (outage) => {
      const sealed = await encryptLocalDataString('k', 'text');
      restart();
      // Outages of one to seven failing calls let the trouble end at a different step of the
      // lookup each time.
      for (let length = 1; length < 8; length += 1) {
        phone.fail(outage, new Error('busy'), { times: length });
        // This ends because the outage is limited: each failed attempt uses up some of its
        // failures. Until then every attempt must say unavailable, never missing, and must not
        // give a wrong text.
        while (true) {
          const opened = await decryptLocalDataString('k', sealed).catch((error) => error);
          if (opened === 'text') break;
          expect(opened).toBeInstanceOf(LocalEncryptionKeyUnavailableError);
          // A failed lookup is remembered for the rest of the run, so only a new start looks
          // again.
          restart();
        }
        restart();
      }
    });

    test.each(OUTAGES)('%s, while something else is stored', async (outage) => {
      const sealed = await encryptLocalDataString('k', 'text');
      phone.fail(outage, new Error('busy'));
      // Storing an unrelated item during the outage must not cost the key, neither the one in
      // memory nor, after the restart below, the stored one.
      await secureStore.set('session', 'next');
      phone.heal();
      expect(await decryptLocalDataString('k', sealed)).toBe('text');
      restart();
      expect(await decryptLocalDataString('k', sealed)).toBe('text');
    });

    test('also for a key that an older version has made', async () => {
      // The key lies in the default service alone here. Sealing with it adds a second copy, and
      // that copy opens the text once the first is deleted.
      phone.secureItems.set(`default/${KEY}`, 'AAECAwQFBgcICQoLDA0ODxAREhMUFRYXGBkaGxwdHh8=');
      const sealed = await encryptLocalDataString('k', 'text');
      phone.secureItems.delete(`default/${KEY}`);
      restart();
      expect(await decryptLocalDataString('k', sealed)).toBe('text');
      // Opening has also put the missing copy back, so there are two again.
      expect(firstKeys()).toHaveLength(2);
    });
  });

  test('seals nothing before it has reached the disk', async () => {
    phone.fail('secureStore.commit', new Error('disk full'));
    await expect(encryptLocalDataString('k', 'text')).rejects.toThrow('disk');
    // The second attempt must fail as well: a key left in memory by the first would seal texts
    // that nothing could open after a restart.
    await expect(encryptLocalDataString('k', 'text')).rejects.toThrow('disk');
    phone.heal();
    const sealed = await encryptLocalDataString('k', 'text');
    restart();
    expect(await decryptLocalDataString('k', sealed)).toBe('text');
  });

  test('that could not be stored seals nothing', async () => {
    phone.fail('secureStore.set', new Error('disk full'));
    await expect(encryptLocalDataString('k', 'text')).rejects.toThrow('disk full');
    phone.heal();
    const sealed = await encryptLocalDataString('k', 'text');
    expect(await decryptLocalDataString('k', sealed)).toBe('text');
  });

  test('can be followed by a new one, while older values stay readable', async () => {
    const before = await encryptLocalDataString('k', 'before');
    expect(await rotateLocalEncryptionKey()).toBe(`${KEY}_g1`);
    // The new generation has to be found in the stores, not in what `rotateLocalEncryptionKey`
    // left in memory.
    restart();
    const after = await encryptLocalDataString('k', 'after');
    expect([before, after].map(getEnvelopeKeyName)).toEqual([KEY, `${KEY}_g1`]);
    expect(await decryptLocalDataString('k', before)).toBe('before');
    expect(await decryptLocalDataString('k', after)).toBe('after');
  });

  // Text that gives no number above zero means the first key. Leading digits are enough, so `12nd`
  // gives generation 12.
  test.each([
    ['', KEY],
    ['0', KEY],
    ['-3', KEY],
    ['two', KEY],
    ['2', `${KEY}_g2`],
    ['12nd', `${KEY}_g12`],
  ])('of the generation "%s" is %s', async (pointer, name) => {
    phone.keyValues.set(LOCAL_ENCRYPTION_KEY_GENERATION_POINTER_KEY, pointer);
    expect(await getActiveLocalEncryptionKeyName()).toBe(name);
  });
});

describe('destroying the keys', () => {
  // Leaves texts under the first key, `_g1` and `_g2`, in this order, since each rotation comes
  // before the seal that uses it.
  async function sealUnderThreeGenerations() {
    const sealed = [await encryptLocalDataString('k', 'text')];
    for (let generation = 1; generation < 3; generation++) {
      await rotateLocalEncryptionKey();
      sealed.push(await encryptLocalDataString('k', 'text'));
    }
    return sealed;
  }

  test('makes every older value unreadable and starts anew', async () => {
    const sealed = await sealUnderThreeGenerations();
    // Two calls at once must both report the full result; neither may fail because the other has
    // already removed something.
    const both = await Promise.all([destroyDeviceBoundLocalEncryptionKey(), destroyDeviceBoundLocalEncryptionKey()]);
    const done = { deviceBoundKeyDeleted: true, webFallbackKeyDeleted: true };
    expect(both).toEqual([done, done]);
    // The generation pointer has to go too. With it gone the next seal starts at the first name
    // again, unlike after a lost key, whose name is kept free.
    expect(phone.secureItems.size + phone.keyValues.size).toBe(0);
    for (const text of sealed) {
      await expect(decryptLocalDataString('k', text)).rejects.toBeInstanceOf(LocalEncryptionKeyMissingError);
    }
    expect(getEnvelopeKeyName(await encryptLocalDataString('k', 'new'))).toBe(KEY);
  });

  test.each([[KEY], [`${KEY}_g1`], [`${KEY}_g2`]])(
    'that failed at %s leaves nothing behind when tried again',
    async (name) => {
      await sealUnderThreeGenerations();
      // Only the removal of the named key fails, and only once, so each run stops the destruction
      // at another generation.
      phone.fail('secureStore.remove', new Error('keystore busy'), { times: 1, when: (key) => key === name });
      await expect(destroyDeviceBoundLocalEncryptionKey()).rejects.toThrow('keystore busy');
      // The second attempt can learn only from the stores which generations are left, so the
      // failed one must not have lost track of them.
      restart();
      await destroyDeviceBoundLocalEncryptionKey();
      expect(phone.secureItems.size).toBe(0);
    },
  );

  test('is not believed when a key can still be read', async () => {
    await encryptLocalDataString('k', 'text');
    // The removal claims success but deletes nothing, so the key must be looked for afterwards for
    // this to be noticed.
    const remove = jest.spyOn(secureStore, 'remove').mockResolvedValue();
    await expect(destroyDeviceBoundLocalEncryptionKey()).rejects.toThrow(
      'Device-bound encryption key deletion could not be verified.',
    );
    remove.mockRestore();
  });

  test('holds a seal that comes meanwhile, which then uses a new first key', async () => {
    await sealUnderThreeGenerations();
    phone.delay('secureStore.remove', 1);
    // Not awaited, so that the seal below arrives while keys are still being removed. Sealed under
    // one of those, its text would be lost at once.
    const destroyed = destroyDeviceBoundLocalEncryptionKey();
    const sealed = await encryptLocalDataString('k', 'text');
    await destroyed;
    expect(getEnvelopeKeyName(sealed)).toBe(KEY);
    expect(firstKeys()).toHaveLength(2);
    expect(await decryptLocalDataString('k', sealed)).toBe('text');
  });
});

describe('without a keystore', () => {
  test('a phone seals nothing', async () => {
    // `isAvailable` is optional in the store's type, and `spyOn` accepts only a method that is
    // surely there.
    const isAvailable = jest.spyOn(secureStore as Required<typeof secureStore>, 'isAvailable').mockResolvedValue(false);
    const message = 'SecureStore is not available for encrypted local persistence.';
    await expect(encryptLocalDataString('k', 'text')).rejects.toThrow(message);
    await expect(assertDeviceBoundLocalEncryptionAvailable()).rejects.toThrow(message);
    isAvailable.mockRestore();
  });

  test('a web page keeps the key beside the values, and is not trusted with protected ones', async () => {
    device.setBrowserRuntime(true);
    phone.fail('secureStore.isAvailable', new Error('no keystore'));
    const sealed = await encryptLocalDataString('k', 'text');
    // Sealing returns its text without storing it, so the key is the only entry.
    expect([...phone.keyValues.keys()]).toEqual([WEB_FALLBACK_LOCAL_ENCRYPTION_KEY_NAME]);
    expect(await decryptLocalDataString('k', sealed)).toBe('text');
    await expect(assertDeviceBoundLocalEncryptionAvailable()).rejects.toThrow(
      'Device-bound encrypted local persistence is unavailable on web.',
    );
    expect(await destroyDeviceBoundLocalEncryptionKey()).toEqual({
      deviceBoundKeyDeleted: false,
      webFallbackKeyDeleted: true,
    });
    expect(phone.keyValues.size).toBe(0);
  });
});

test.each([
  ['incident_drafts', true],
  ['@offline_', true],
  ['@offline_case-1', true],
  ['chat_messages', true],
  ['chat_messages:session', true],
  ['chat_local_sessions', false],
  ['NAVIGATION_STATE', false],
  ['Incident_Drafts', false],
])('%s is a protected key: %s', (key, isProtected) => {
  expect(isEncryptedActivePersistenceKey(key)).toBe(isProtected);
});
