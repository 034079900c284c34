// The drafts where the phone has no database: one sealed list in the key-value store. What cannot be read in it is set
// aside before the list is written anew.
import { z } from 'zod';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { devPrivacyWarn } from '~/core/diagnostics/privacyDiagnostics';
import { LocalEncryptionKeyMissingError, LocalEncryptionKeyUnavailableError } from '~/core/storage/localDataKey';
import {
  assertLocalEncryptionWorks,
  decryptLocalDataString,
  encryptLocalDataString,
  isEncryptedKeyValueStoreEnvelope,
} from '~/core/storage/localEncryption';
import { parseStored } from '~/core/storage/parseStored';
import { DRAFT_STORAGE_KEY } from '~/core/storage/storageKeys';
import { keyValueStore } from '~/phone/keyValueStore';
import type { ReportDraft } from '../record/draftRecord';
import type { DeviceKeyFailures } from './deviceKeyFailures';
import { type DraftQuarantine, fingerprint, type QuarantineEntry, sortStoredDrafts } from './draftQuarantine';

const TRIES = 2;
/** Reads in a row that failed for no known reason, after which the list counts as damaged. */
const STRIKES = 3;

type Found = { drafts: ReportDraft[]; rest: QuarantineEntry[] };

export class FallbackDrafts {
  /**
   * By the last read. Every write builds on the read before it: a list that would not open then must not be taken for
   * an empty one now.
   */
  private found: Found = { drafts: [], rest: [] };
  /** The sealed text of a list that opened as a whole: while it is the same, it needn't be opened again. */
  private opened: string | null = null;
  private strikes = 0;
  private readonly keyFailures: DeviceKeyFailures;
  private readonly quarantine: DraftQuarantine;

  constructor(keyFailures: DeviceKeyFailures, quarantine: DraftQuarantine) {
    this.keyFailures = keyFailures;
    this.quarantine = quarantine;
  }

  readonly values = {
    get: async (key: string) => sealIfPlain(key, await keyValueStore.get(key)),
    set: keyValueStore.set,
    remove: keyValueStore.remove,
  };

  get unreadableCount(): number {
    return this.found.rest.length;
  }

  /** Nobody knows which drafts an unreadable list contains. */
  isUnreadable(_id: string): boolean {
    return false;
  }

  async readAll(): Promise<ReportDraft[]> {
    this.found = await this.inspect();
    return [...this.found.drafts];
  }

  async read(id: string): Promise<ReportDraft | null> {
    return (await this.readAll()).find((draft) => draft.id === id) ?? null;
  }

  async write(draft: ReportDraft): Promise<void> {
    await this.store([...this.found.drafts.filter(({ id }) => id !== draft.id), draft]);
  }

  async remove(id: string): Promise<void> {
    await this.store(this.found.drafts.filter((draft) => draft.id !== id));
  }

  async replaceAll(drafts: readonly ReportDraft[]): Promise<void> {
    await this.readAll();
    await this.store([...drafts]);
  }

  /** Moves entries that could not be read to the quarantine. */
  async setUnreadableAside(): Promise<void> {
    if (this.unreadableCount > 0) await this.store(this.found.drafts);
  }

  private async store(drafts: ReportDraft[]): Promise<void> {
    await this.quarantine.add(this.found.rest);
    const list = await encryptLocalDataString(DRAFT_STORAGE_KEY, JSON.stringify(drafts));
    await keyValueStore.set(DRAFT_STORAGE_KEY, list);
    this.found = { drafts, rest: [] };
    this.opened = list;
  }

  private async inspect(): Promise<Found> {
    const stored = await keyValueStore.get(DRAFT_STORAGE_KEY);
    if (stored && stored === this.opened) return this.found;
    const payload = await sealIfPlain(DRAFT_STORAGE_KEY, stored);
    if (!payload) return { drafts: [], rest: [] };
    const items = await this.openList(payload);
    if (!items) return { drafts: [], rest: [{ aad: DRAFT_STORAGE_KEY, payload, fp: fingerprint(payload) }] };
    const sorted = sortStoredDrafts(items, () => fingerprint(payload));
    if (sorted.rest.length === 0) this.opened = payload;
    if (sorted.rest.length > 0) {
      devPrivacyWarn('fallback draft entries could not be opened; skipping them', { reason: 'invalid-draft-entry' });
    }
    return sorted;
  }

  /** `null` if it can't be decrypted for good; throws if it may work later. */
  private async openList(payload: string): Promise<unknown[] | null> {
    const text = await this.openText(payload);
    if (text === null) return null;
    const list = parseStored(z.array(z.unknown()), text);
    if (!list) {
      devPrivacyWarn('fallback drafts are not a readable list; setting them aside', { reason: 'invalid-draft-list' });
    }
    return list;
  }

  private async openText(payload: string): Promise<string | null> {
    for (let tries = 1; ; tries += 1) {
      try {
        const text = await decryptLocalDataString(DRAFT_STORAGE_KEY, payload);
        this.strikes = 0;
        return text;
      } catch (error) {
        if (await this.isGivenUp(error, tries)) {
          noteFailure('fallback drafts could not be decrypted; setting them aside', error);
          return null;
        }
        if (tries === TRIES) throw error;
      }
    }
  }

  private async isGivenUp(error: unknown, tries: number): Promise<boolean> {
    if (error instanceof LocalEncryptionKeyMissingError) return true;
    if (error instanceof LocalEncryptionKeyUnavailableError) {
      return (await this.keyFailures.classify(error)) === 'unreadable';
    }
    if (tries < TRIES) return false;
    await assertLocalEncryptionWorks();
    this.strikes += 1;
    return this.strikes >= STRIKES;
  }
}

/** An older version may have stored plain text, which is encrypted before anything else. */
async function sealIfPlain(key: string, stored: string | null): Promise<string | null> {
  if (!stored || isEncryptedKeyValueStoreEnvelope(stored)) return stored;
  const sealed = await encryptLocalDataString(key, stored);
  await keyValueStore.set(key, sealed);
  if ((await keyValueStore.get(key)) !== sealed) {
    throw new Error('Encrypted draft fallback migration could not be verified.');
  }
  return sealed;
}
