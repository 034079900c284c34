// An encrypted copy of each case as the server last sent it, to read it without a network. Nothing may be written for a
// person who has signed out, or while everything is being deleted.
import { z } from 'zod';
import { registerAppResetHandler } from '~/core/appReset';
import { readTime } from '~/core/readTime';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { OFFLINE_DATA_KEY_PREFIX } from '~/core/storage/storageKeys';
import { type CaseDetail, savedCaseDetail } from './caseRecords';
import type { OfflineDataRecord } from './offlineRecords';

export const CASE_DETAIL_CACHE_ID_PREFIX = 'case_detail_';

export type CachedCaseDetail = { savedAt: Date; detail: CaseDetail };

/**
 * Increases with every pause and reset. A save names the value from before its request, so that an answer that comes
 * too late is dropped.
 */
let generation = 0;
let isPaused = false;

export function caseDetailCacheKey(caseId: string): string {
  return OFFLINE_DATA_KEY_PREFIX + CASE_DETAIL_CACHE_ID_PREFIX + caseId;
}

export const getCaseDetailCacheGeneration = () => generation;

export function pauseCaseDetailCache(): void {
  isPaused = true;
  generation += 1;
}

export function resumeCaseDetailCache(): void {
  isPaused = false;
}

export function markCaseDetailCacheReset(): void {
  isPaused = false;
  generation += 1;
}
registerAppResetHandler(markCaseDetailCacheReset);

export function canWriteCaseDetailCache(from: number): boolean {
  return !isPaused && from === generation;
}

export async function saveCachedCaseDetail(
  caseId: string,
  detail: CaseDetail,
  savedAt = new Date(),
  from = generation,
): Promise<void> {
  if (!canWriteCaseDetailCache(from) || detail.caseRecord?.id !== caseId) return;
  const id = CASE_DETAIL_CACHE_ID_PREFIX + caseId;
  const record: OfflineDataRecord = { id, data: detail, lastModified: savedAt, synced: true, pendingSync: false };
  await encryptedKeyValueStore.setItem(caseDetailCacheKey(caseId), JSON.stringify(record));
  if (!canWriteCaseDetailCache(from)) await removeCachedCaseDetail(caseId).catch(() => {});
}

export async function readCachedCaseDetail(caseId: string): Promise<CachedCaseDetail | null> {
  try {
    return parseCachedCaseDetail(await encryptedKeyValueStore.getItem(caseDetailCacheKey(caseId)), caseId);
  } catch {
    return null;
  }
}

export async function removeCachedCaseDetail(caseId: string): Promise<void> {
  await encryptedKeyValueStore.removeItem(caseDetailCacheKey(caseId));
}

const cachedRecord = z.object({ lastModified: z.unknown().transform(readTime), data: savedCaseDetail });

/** A copy without a readable case counts as missing. Unreadable attachments and events are skipped one by one. */
export function parseCachedCaseDetail(text: string | null | undefined, caseId: string): CachedCaseDetail | null {
  let stored: unknown;
  try {
    stored = JSON.parse(text ?? '');
  } catch {
    return null;
  }
  const { data: copy } = cachedRecord.safeParse(stored);
  if (!copy?.lastModified || copy.data.caseRecord.id !== caseId) return null;
  return { savedAt: copy.lastModified, detail: copy.data };
}
