import * as SecureStore from 'expo-secure-store';
import type { SecureStore as SecureStoreContract } from './contracts';

const keychainAccessible = SecureStore.AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY;

export const secureStore: SecureStoreContract = {
  isAvailable: () => SecureStore.isAvailableAsync(),
  get: (key, service) => SecureStore.getItemAsync(key, ...inService(service)),
  set: (key, value, service) => SecureStore.setItemAsync(key, value, { keychainAccessible, ...inService(service)[0] }),
  remove: (key, service) => SecureStore.deleteItemAsync(key, ...inService(service)),
};

/** The phone's own service is the one asked for without any options. */
function inService(service?: string): [] | [SecureStore.SecureStoreOptions] {
  return service === undefined ? [] : [{ keychainService: service }];
}
