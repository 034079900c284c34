import * as SecureStore from 'expo-secure-store';
import { Platform } from 'react-native';
import type { SecureStore as SecureStoreContract } from './contracts';

const keychainAccessible = SecureStore.AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY;
/** Nothing stays under this name. */
const NO_ITEM = 'koralune_written';
/** Before Android 8, removing what isn't there does nothing, and shows nothing. */
const FIRST_TO_SHOW_IT = 26;

export const secureStore: SecureStoreContract = {
  isAvailable: () => SecureStore.isAvailableAsync(),
  get: (key, service) => SecureStore.getItemAsync(key, ...inService(service)),
  set: (key, value, service) =>
    orTakeBack(key, service, async () => {
      await write(key, value, service);
      // On a full disk Android reports a write as done that never reached the disk. Removing an item fails then, and
      // shows the same for all writes before it.
      if (Number(Platform.Version) < FIRST_TO_SHOW_IT) await SecureStore.setItemAsync(NO_ITEM, '1');
      await SecureStore.deleteItemAsync(NO_ITEM);
    }),
  remove: (key, service) => orTakeBack(key, service, () => SecureStore.deleteItemAsync(key, ...inService(service))),
};

const write = (key: string, value: string, service: string | undefined) =>
  SecureStore.setItemAsync(key, value, { keychainAccessible, ...inService(service)[0] });

/**
 * A change that the disk refuses would still hold until the app ends: the person was told that all is as before, and the old PIN
 * would not open.
 */
async function orTakeBack(key: string, service: string | undefined, change: () => Promise<void>): Promise<void> {
  const before = await secureStore.get(key, service).catch(() => undefined);
  try {
    await change();
  } catch (error) {
    const takeBack =
      typeof before === 'string'
        ? write(key, before, service)
        : before === null && SecureStore.deleteItemAsync(key, ...inService(service));
    await Promise.allSettled([takeBack]);
    throw error;
  }
}

/** The default service is the one that is used without options. */
function inService(service?: string): [] | [SecureStore.SecureStoreOptions] {
  return service === undefined ? [] : [{ keychainService: service }];
}
