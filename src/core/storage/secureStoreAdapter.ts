import { noteFailure, passOn } from '../diagnostics/noteFailure';
import { deleteEverywhere, resilientGetItem, resilientSetItem } from './resilientSecureStore';

const AUTH_ITEM_PREFIX = 'koralune_auth_';

/** Keeps what tells who is signed in: an item that cannot be read counts as absent, a lost write or delete is told. */
export function createSecureStoreAdapter(options: { fallbackOnly: boolean }) {
  return {
    /** Read twice: who is taken for nobody is signed out, and the next person sees their reports. */
    getItem(key: string): Promise<string | null> {
      const read = () => resilientGetItem(AUTH_ITEM_PREFIX + key);
      return read()
        .catch(read)
        .catch((error) => {
          noteFailure('auth storage read failed', error);
          return null;
        });
    },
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
