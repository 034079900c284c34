// What waits on this phone to be sent, and what it keeps of cases for times without a network.
import { noteFailure } from '../../core/diagnostics/noteFailure';
import { encryptedKeyValueStore } from '../../core/storage/encryptedKeyValueStore';
import { OFFLINE_DATA_KEY_PREFIX, SYNC_QUEUE_KEY } from '../../core/storage/storageKeys';

export const offlineSyncManager = {
  /** Empties both. Without `throwOnFailure` a failure is only noted. */
  async reset({ throwOnFailure = false } = {}): Promise<void> {
    try {
      const keys = await encryptedKeyValueStore.getAllKeys();
      await encryptedKeyValueStore.multiRemove(
        keys.filter((key) => key === SYNC_QUEUE_KEY || key.startsWith(OFFLINE_DATA_KEY_PREFIX)),
      );
    } catch (error) {
      if (throwOnFailure) throw error;
      noteFailure('offline data could not be cleared', error);
    }
  },
};
