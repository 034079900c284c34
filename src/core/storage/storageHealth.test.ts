/*
 * Tests the storage check from its probes up to its dialog. Failures are planted in single
 * operations of a pretend phone, and the expected code shows at which step a probe stopped. For
 * the dialog, an attached host records what is open, so that a test can read it and press its
 * buttons.
 */
import { phone } from 'tests/phone';
import { clipboard } from '~/phone/clipboard';
import { keyValueStore } from '~/phone/keyValueStore';
import { type ActiveDialog, confirmCenter } from '../dialogs/confirmCenter';
import { checkStorageHealth, describeStorageError, runStorageCheckWithPrompt } from './storageHealth';

const error = (message: string, extra = {}) => Object.assign(new Error(message), extra);

test('a healthy phone says so, is left as it was, and tells whether the app has saved anything yet', async () => {
  expect(await checkStorageHealth()).toMatchObject({
    ok: true,
    code: 'KL-STORE-2 android app=EMPTY fresh=OK prefs=OK',
  });
  expect(phone.secureItems.size + phone.keyValues.size).toBe(0);
  // The pretend keystore files an item under its service and name. Even '{}' counts as saved,
  // since the probe asks only whether the item is null.
  phone.secureItems.set('default/koralune_auth_koralune_local_guest_session', '{}');
  expect((await checkStorageHealth()).code).toContain('app=OK');
});

// In the first row ERR_KEY is fit to be the kind and the message matches /keystore/i, which gives
// set:ERR_KEY:KEYSTORE. A failing get shows twice, because the app and fresh probes both read the
// keystore. A bare string has no code or name, hence UNKNOWN.
test.each([
  [
    'secureStore.set',
    error('KeyStore exception', { code: 'ERR_KEY' }),
    'app=EMPTY fresh=set:ERR_KEY:KEYSTORE prefs=OK',
  ],
  ['secureStore.get', error('no'), 'app=read:Error fresh=get:Error prefs=OK'],
  ['secureStore.remove', error('no'), 'app=EMPTY fresh=delete:Error prefs=OK'],
  ['keyValueStore.set', 'disk full', 'app=EMPTY fresh=OK prefs=set:UNKNOWN'],
])('a failing %s is named in the code', async (operation, failure, statuses) => {
  phone.fail(operation, failure);
  expect(await checkStorageHealth()).toMatchObject({ ok: false, code: `KL-STORE-2 android ${statuses}` });
});

test('a store that gives back something else is a problem, whatever its deletes do', async () => {
  phone.fail('keyValueStore.remove', error('no'));
  const get = jest.spyOn(keyValueStore, 'get').mockResolvedValue('something else');
  // The failed delete is held back until the value has been compared, so the mismatch is what gets
  // reported.
  expect((await checkStorageHealth()).probes.prefs).toEqual({ ok: false, status: 'verify:MISMATCH' });
  get.mockRestore();
});

// 'not a code' has spaces, so the name is taken instead. The invalidated key fits /keystore/i too,
// but the earlier hint wins. In 'KeyStore.SecretKeyEntry' the dot stops \w*, so ALIAS_TYPE doesn't
// fit and KEYSTORE does.
test.each([
  [error('x', { code: 'not a code' }), 'Error'],
  [{ message: 'Tag mismatch' }, 'UNKNOWN:BAD_TAG'],
  [error('Keystore key PERMANENTLY invalidated'), 'Error:KEY_INVALIDATED'],
  [error('entry is not a KeyStore.SecretKeyEntry'), 'Error:KEYSTORE'],
  [error('alias is not a SecretKeyEntry'), 'Error:ALIAS_TYPE'],
  [error('User not authenticated'), 'Error:AUTH'],
  [null, 'UNKNOWN'],
])('%j is described without its words as %s', (failure, description) => {
  expect(describeStorageError(failure)).toBe(description);
});

describe('the dialog', () => {
  let dialog: ActiveDialog | undefined;
  let detach: () => void;
  beforeEach(() => {
    detach = confirmCenter.attachHost((active) => {
      dialog = active;
    });
  });
  afterEach(() => detach());

  const press = async (index: number) => {
    confirmCenter.choose(dialog?.key ?? -1, String(index));
    // A short timer lets the copy and its callback settle before the test looks.
    await new Promise((resolve) => setTimeout(resolve, 1));
  };

  test('copies the code, and tells only of a copy that worked', async () => {
    const onCopied = jest.fn();
    const code = await runStorageCheckWithPrompt('en', onCopied);
    expect(dialog?.options).toMatchObject({
      title: 'Storage is working',
      message: `This phone saved, read and removed a test value.\n\n${code}`,
    });
    phone.fail('clipboard.write', error('refused'), { times: 1 });
    await press(0);
    expect(onCopied).not.toHaveBeenCalled();

    await runStorageCheckWithPrompt('en', onCopied);
    await press(0);
    expect(onCopied).toHaveBeenCalledTimes(1);
    expect(await clipboard.read()).toBe(code);
  });

  test('tells when the check itself could not run', async () => {
    // Describing an error reads its message, so this one throws again inside the probe's own
    // catch, and the whole check rejects.
    const unreadable = Object.defineProperty({}, 'message', {
      get() {
        throw error('gone');
      },
    });
    phone.fail('secureStore.get', unreadable);
    expect(await runStorageCheckWithPrompt('sw')).toBeNull();
    expect(dialog?.options.message).toBe('Ukaguzi wa hifadhi haukuweza kufanyika.');
  });
});
