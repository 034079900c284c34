// Remembers which draft was last edited. That only makes the search faster: the newest draft can be found without it.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import {
  decryptLocalDataString,
  encryptLocalDataString,
  isEncryptedKeyValueStoreEnvelope,
} from '~/core/storage/localEncryption';
import { ACTIVE_DRAFT_ID_KEY } from '~/core/storage/storageKeys';
import type { DeviceKeyFailures } from './deviceKeyFailures';

/** Stored in the same place as the drafts. */
type Values = {
  get(key: string): Promise<string | null>;
  set(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
};

export class ActiveDraftPointer {
  /** As last read or written. */
  cachedId: string | null = null;
  private readonly keyFailures: DeviceKeyFailures;

  constructor(keyFailures: DeviceKeyFailures) {
    this.keyFailures = keyFailures;
  }

  async read(values: Values): Promise<string | null> {
    const stored = await values.get(ACTIVE_DRAFT_ID_KEY);
    this.cachedId = isEncryptedKeyValueStoreEnvelope(stored) ? await this.open(stored) : null;
    if (stored !== null && !this.cachedId) await values.remove(ACTIVE_DRAFT_ID_KEY);
    return this.cachedId;
  }

  async write(values: Values, id: string | null): Promise<void> {
    if (id) await values.set(ACTIVE_DRAFT_ID_KEY, await sealActiveDraftId(id));
    else await values.remove(ACTIVE_DRAFT_ID_KEY);
    this.cachedId = id;
  }

  /** `null` if it can't be decrypted for good; throws if it may work later. */
  async open(stored: string): Promise<string | null> {
    try {
      return await decryptLocalDataString(ACTIVE_DRAFT_ID_KEY, stored);
    } catch (error) {
      if ((await this.keyFailures.classify(error)) === 'retry') throw error;
      noteFailure('active draft pointer could not be opened; resetting it', error);
      return null;
    }
  }
}

export function sealActiveDraftId(id: string): Promise<string> {
  return encryptLocalDataString(ACTIVE_DRAFT_ID_KEY, id);
}
