import { noteFailure, passOn } from '../diagnostics/noteFailure';
import { deleteEverywhere, resilientGetItem, resilientSetItem } from './resilientSecureStore';

const AUTH_ITEM_PREFIX = 'koralune_auth_';

/** Stores the session. An item that can't be read counts as missing; a failed write or delete is reported. */
export function createSecureStoreAdapter(options: { fallbackOnly: boolean }) {
  return {
    /**
     * Reads are tried twice: if the session seems missing, the person is signed out and the next one could see their
     * reports.
     */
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
