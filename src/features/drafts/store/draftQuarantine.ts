// Keeps drafts that can't be decrypted: nothing that somebody wrote is deleted because a key is missing. Drafts that
// can be read again return to the others.
import { z } from 'zod';
import { devPrivacyInfo } from '~/core/diagnostics/privacyDiagnostics';
import {
  decryptLocalDataString,
  encryptLocalDataString,
  isEncryptedKeyValueStoreEnvelope,
} from '~/core/storage/localEncryption';
import { parseStored } from '~/core/storage/parseStored';
import { DRAFT_STORAGE_KEY, DRAFT_UNREADABLE_FALLBACK_KEY } from '~/core/storage/storageKeys';
import { keyValueStore } from '~/phone/keyValueStore';
import type { ReportDraft } from '../record/draftRecord';
import { hydrateDraft } from './draftCodec';
import { joinDraftCopies } from './joinDraftCopies';

export type QuarantineEntry = {
  /** The row that the encrypted payload belongs to; empty if unknown. */
  aad: string;
  payload: string;
  /** Identifies an entry, to find duplicates. */
  fp: string;
};

type DraftHolder = {
  readAll(): Promise<ReportDraft[]>;
  replaceAll(drafts: readonly ReportDraft[]): Promise<void>;
};

export class DraftQuarantine {
  /** As of the last check. */
  count = 0;
  /** All entries are tried again once in a run of the app, and after a new one was added. */
  isWorthARetry = true;

  async read(): Promise<QuarantineEntry[]> {
    const text = await keyValueStore.get(DRAFT_UNREADABLE_FALLBACK_KEY);
    const entries = text === null ? [] : parseEntries(text);
    this.count = entries.length;
    return entries;
  }

  async add(entries: readonly QuarantineEntry[]): Promise<void> {
    if (entries.length === 0) return;
    const known = await this.read();
    const seen = new Set(known.map(({ fp }) => fp));
    const added = entries.filter(({ fp }) => !seen.has(fp) && seen.add(fp));
    if (added.length === 0) return;
    await this.write([...known, ...added]);
    this.isWorthARetry = true;
  }

  /** Returns drafts that can be read again to `holder`. */
  async restoreInto(holder: DraftHolder): Promise<boolean> {
    const opened = await Promise.all((await this.read()).map(openEntry));
    const restored = opened.filter(({ drafts, rest }) => drafts.length > 0 || rest.length === 0);
    if (restored.length > 0) {
      await this.add(restored.flatMap(({ rest }) => rest));
      const drafts = restored.flatMap((entry) => entry.drafts);
      await holder.replaceAll(joinDraftCopies(await holder.readAll(), drafts));
      const done = new Set(restored.map(({ entry }) => entry.fp));
      await this.write((await this.read()).filter(({ fp }) => !done.has(fp)));
      devPrivacyInfo('set-aside drafts became readable and were restored', { count: drafts.length });
    }
    this.isWorthARetry = false;
    return restored.length > 0;
  }

  /** Returns how many there were. */
  async clear(): Promise<number> {
    const { length } = await this.read();
    if (length > 0) await this.write([]);
    return length;
  }

  private async write(entries: readonly QuarantineEntry[]): Promise<void> {
    if (entries.length === 0) await keyValueStore.remove(DRAFT_UNREADABLE_FALLBACK_KEY);
    else await keyValueStore.set(DRAFT_UNREADABLE_FALLBACK_KEY, JSON.stringify(await Promise.all(entries.map(sealed))));
    this.count = entries.length;
  }
}

async function sealed(entry: QuarantineEntry): Promise<QuarantineEntry> {
  if (isEncryptedKeyValueStoreEnvelope(entry.payload)) return entry;
  const payload = await encryptLocalDataString(DRAFT_UNREADABLE_FALLBACK_KEY, entry.payload);
  return { ...entry, aad: DRAFT_UNREADABLE_FALLBACK_KEY, payload };
}

type OpenedEntry = { entry: QuarantineEntry; drafts: ReportDraft[]; rest: QuarantineEntry[] };

async function openEntry(entry: QuarantineEntry): Promise<OpenedEntry> {
  for (const context of entry.aad ? [entry.aad] : [DRAFT_STORAGE_KEY, DRAFT_UNREADABLE_FALLBACK_KEY]) {
    try {
      const value: unknown = JSON.parse(await decryptLocalDataString(context, entry.payload));
      return { entry, ...sortStoredDrafts([value].flat(), () => entry.fp) };
    } catch {
      // It stays in the quarantine.
    }
  }
  return { entry, drafts: [], rest: [entry] };
}

/** The drafts in a stored list, and a quarantine entry for each item that is none. */
export function sortStoredDrafts(items: readonly unknown[], getListFingerprint: () => string) {
  const drafts: ReportDraft[] = [];
  const rest: QuarantineEntry[] = [];
  for (const [position, item] of items.entries()) {
    try {
      drafts.push(hydrateDraft(item));
    } catch {
      rest.push({ aad: '', payload: JSON.stringify(item), fp: `${getListFingerprint()}#${position}` });
    }
  }
  return { drafts, rest };
}

const entrySchema = z.object({ aad: z.string().catch(''), payload: z.string(), fp: z.string().catch('') });

/** Older versions stored bare payloads, or a single one. */
function parseEntries(text: string): QuarantineEntry[] {
  const items = parseStored(z.array(z.unknown()), text) ?? [text];
  return items.flatMap((item) => {
    const entry = entrySchema.safeParse(typeof item === 'string' ? { payload: item } : item).data;
    return entry ? [{ ...entry, fp: entry.fp || fingerprint(entry.payload) }] : [];
  });
}

/** FNV-1a over the text's code units, and its length: stored entries are told apart by it. */
export function fingerprint(text: string): string {
  let hash = 2166136261;
  for (let at = 0; at < text.length; at += 1) hash = Math.imul(hash ^ text.charCodeAt(at), 16777619);
  return `${(hash >>> 0).toString(16)}:${text.length}`;
}
