import { devPrivacyWarn, getPrivacySafeErrorReason } from '../diagnostics/privacyDiagnostics';
import { deleteEverywhere, resilientGetItem, resilientSetItem } from './resilientSecureStore';

const AUTH_ITEM_PREFIX = 'koralune_auth_';

/** Keeps what tells who is signed in: an item that cannot be read counts as absent, a lost write or delete is told. */
export function createSecureStoreAdapter(options: { fallbackOnly: boolean }) {
  return {
    async getItem(key: string): Promise<string | null> {
      try {
        return await resilientGetItem(AUTH_ITEM_PREFIX + key);
      } catch (error) {
        warn('auth storage read failed', error);
        return null;
      }
    },
    async setItem(key: string, value: string): Promise<void> {
      try {
        await resilientSetItem(AUTH_ITEM_PREFIX + key, value, options);
      } catch (error) {
        warn('auth storage write failed', error);
        throw error;
      }
    },
    async removeItem(key: string): Promise<void> {
      try {
        await deleteEverywhere(AUTH_ITEM_PREFIX + key);
      } catch (firstError) {
        warn('auth storage delete failed; retrying once', firstError);
        try {
          await deleteEverywhere(AUTH_ITEM_PREFIX + key);
        } catch (error) {
          warn('auth storage delete failed', error);
          throw error;
        }
      }
    },
  };
}

function warn(message: string, error: unknown) {
  devPrivacyWarn(message, { reason: getPrivacySafeErrorReason(error) });
}

/** For the signed-in session. */
export const secureStoreAdapter = createSecureStoreAdapter({ fallbackOnly: false });
