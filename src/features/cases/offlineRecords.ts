// Encrypted records of cases, so that they can be read without a network. Each has its own key.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { OFFLINE_DATA_KEY_PREFIX } from '~/core/storage/storageKeys';

/**
 * In storage this is JSON, where lastModified is a string; parse turns it back into a Date.
 */
export type OfflineDataRecord<Data = unknown> = {
  id: string;
  data: Data;
  lastModified: Date;
  /** Whether the server has it. */
  synced: boolean;
  /**
   * Written as the opposite of synced, both when a record is stored and when it is marked.
   */
  pendingSync: boolean;
};

/**
 * The size is text for display, such as '1.5 KB'. The queue is not kept here, so its length is
 * handed in by the caller of measure.
 */
export type OfflineStorageInfo = {
  totalItems: number;
  syncedItems: number;
  pendingItems: number;
  queueSize: number;
  storageSize: string;
};

const keyOf = (id: string) => OFFLINE_DATA_KEY_PREFIX + id;

/**
 * The filter is looked for in the whole key, prefix included, and an empty one matches every
 * record.
 */
async function offlineKeys(filter = ''): Promise<string[]> {
  const keys = await encryptedKeyValueStore.getAllKeys();
  return keys.filter((key) => key.startsWith(OFFLINE_DATA_KEY_PREFIX) && key.includes(filter));
}

async function readAll(filter?: string): Promise<{ text: string; record: OfflineDataRecord }[]> {
  const stored = await encryptedKeyValueStore.multiGet(await offlineKeys(filter));
  // A key whose value is gone by the time it is read is left out. Text that can't be parsed
  // throws, and so fails the whole reading.
  return stored.flatMap(([, text]) => (text === null ? [] : { text, record: parse(text) }));
}

function parse(text: string): OfflineDataRecord {
  const record = JSON.parse(text);
  return { ...record, lastModified: new Date(record.lastModified) };
}

export class OfflineRecords {
  async storeOfflineData(id: string, data: unknown, synced = false): Promise<void> {
    const record: OfflineDataRecord = { id, data, lastModified: new Date(), synced, pendingSync: !synced };
    // A failed write reaches the caller, who would otherwise believe the record was kept. An
    // earlier record with the same id is replaced.
    await encryptedKeyValueStore.setItem(keyOf(id), JSON.stringify(record));
  }

  /** A record that can't be read counts as missing. */
  async getOfflineData(id: string): Promise<OfflineDataRecord | null> {
    try {
      const text = await encryptedKeyValueStore.getItem(keyOf(id));
      return text === null ? null : parse(text);
    } catch (error) {
      noteFailure('offline record could not be read', error);
      return null;
    }
  }

  /** The records whose key contains the text. If one can't be read, the list is empty. */
  async getAllOfflineData(filter?: string): Promise<OfflineDataRecord[]> {
    try {
      return (await readAll(filter)).map(({ record }) => record);
    } catch (error) {
      noteFailure('offline records could not be read', error);
      return [];
    }
  }

  async deleteOfflineData(id: string): Promise<void> {
    await encryptedKeyValueStore.removeItem(keyOf(id));
  }

  async markAsSynced(id: string): Promise<void> {
    const record = await this.getOfflineData(id);
    if (!record) return;
    // The spread keeps lastModified, because marking a record does not change its data.
    const synced = { ...record, synced: true, pendingSync: false };
    await encryptedKeyValueStore
      .setItem(keyOf(id), JSON.stringify(synced))
      .catch((error) => noteFailure('offline record could not be marked as synced', error));
  }

  async clearAllOfflineData(): Promise<void> {
    // Other data lives in the same store, so only keys with the prefix are removed. A failure is
    // passed on.
    await encryptedKeyValueStore.multiRemove(await offlineKeys());
  }

  /** The number and size of the records; all zero if they can't be read. */
  protected async measure(queueSize: number): Promise<OfflineStorageInfo> {
    try {
      const stored = await readAll();
      return {
        totalItems: stored.length,
        syncedItems: stored.filter(({ record }) => record.synced).length,
        pendingItems: stored.filter(({ record }) => record.pendingSync).length,
        queueSize,
        storageSize: this.formatBytes(stored.reduce((total, { text }) => total + JSON.stringify(text).length, 0)),
      };
    } catch (error) {
      noteFailure('offline records could not be measured', error);
      // The queue size is zero here as well, whatever was handed in.
      return { totalItems: 0, syncedItems: 0, pendingItems: 0, queueSize: 0, storageSize: this.formatBytes(0) };
    }
  }

  formatBytes(bytes: number): string {
    const units = ['B', 'KB', 'MB', 'GB'];
    // The logarithm of 0 is minus infinity and would give no usable unit.
    if (bytes === 0) return '0 B';
    // For 1536 the quotient is about 1.06, so the unit is 1 and the result 1536 / 1024 = '1.5 KB'.
    // The upper limit keeps anything beyond 1024 GB in GB instead of running off the list.
    const unit = Math.min(Math.floor(Math.log(bytes) / Math.log(1024)), units.length - 1);
    return `${Number((bytes / 1024 ** unit).toFixed(2))} ${units[unit]}`;
  }
}
