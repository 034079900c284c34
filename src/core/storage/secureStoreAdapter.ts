import { noteFailure, passOn } from '../diagnostics/noteFailure';
import { readAgain } from './readAgain';
import { deleteEverywhere, resilientGetItem, resilientSetItem } from './resilientSecureStore';
import { assertKeystoreAnswers } from './spareDataKey';

const AUTH_ITEM_PREFIX = 'koralune_auth_';

/** Stores the session. A failed write or delete is reported. */
export function createSecureStoreAdapter(options: { fallbackOnly: boolean }) {
  /** Rejects while the item can't be read: whoever takes that for "nobody" signs the person out. */
  const readItem = (key: string): Promise<string | null> =>
    readAgain(async () => {
      const text = await resilientGetItem(AUTH_ITEM_PREFIX + key);
      // A keystore in trouble finds nothing, and doesn't say why.
      if (text === null) await assertKeystoreAnswers();
      return text;
    });

  return {
    readItem,
    /** For whom an item that can't be read is as good as none. */
    getItem: (key: string): Promise<string | null> =>
      readItem(key).catch((error) => {
        noteFailure('auth storage read failed', error);
        return null;
      }),
    async setItem(key: string, value: string): Promise<void> {
      await resilientSetItem(AUTH_ITEM_PREFIX + key, value, options).catch(passOn('auth storage write failed'));
    },
    removeItem(key: string): Promise<void> {
      const remove = () => deleteEverywhere(AUTH_ITEM_PREFIX + key);
      return remove()
        .catch((error) => {
          noteFailure('auth storage delete failed; retrying once', error);
          return remove();
        })
        .catch(passOn('auth storage delete failed'));
    },
  };
}

/** For the signed-in session. */
export const secureStoreAdapter = createSecureStoreAdapter({ fallbackOnly: false });
