import * as SecureStore from 'expo-secure-store';
import type { SecureStore as SecureStoreContract } from './contracts';

const keychainAccessible = SecureStore.AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY;
/** Nothing is ever stored under this name. */
const NO_ITEM = 'koralune_written';

export const secureStore: SecureStoreContract = {
  isAvailable: () => SecureStore.isAvailableAsync(),
  get: (key, service) => SecureStore.getItemAsync(key, ...inService(service)),
  async set(key, value, service) {
    await SecureStore.setItemAsync(key, value, { keychainAccessible, ...inService(service)[0] });
    // On a full disk Android reports a write as done that never reached the disk. Removing an item fails then, and
    // shows the same for all writes before it.
    await SecureStore.deleteItemAsync(NO_ITEM);
  },
  remove: (key, service) => SecureStore.deleteItemAsync(key, ...inService(service)),
};

/** The default service is the one that is used without options. */
function inService(service?: string): [] | [SecureStore.SecureStoreOptions] {
  return service === undefined ? [] : [{ keychainService: service }];
}
