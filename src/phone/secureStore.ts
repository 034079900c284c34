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
    // Android calls a write done that a full disk never took. Only a removal tells, for all changes before it too.
    await SecureStore.deleteItemAsync(NO_ITEM);
  },
  remove: (key, service) => SecureStore.deleteItemAsync(key, ...inService(service)),
};

/** The phone's own service is the one asked for without any options. */
function inService(service?: string): [] | [SecureStore.SecureStoreOptions] {
  return service === undefined ? [] : [{ keychainService: service }];
}
