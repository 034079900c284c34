/*
 * Compares listing 1,000 drafts through the store with decrypting the same rows alone, so the
 * ratio shows what the store adds around the decryption.
 */
import { draftStorage, storeDrafts } from './draftsOnThePhone.ts';
import { ratioOfMedians } from './ratio.ts';

/**
 * Imported only now, as the hooks registered by the static import must be there first.
 */
const { decryptLocalDataString } = await import('../src/core/storage/localEncryption.ts');
const { draftRowEncryptionKey } = await import('../src/features/drafts/store/draftCodec.ts');
const { LocalDraftDatabase } = await import('../src/features/drafts/store/localDraftDatabase.ts');

async function time(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

export const row = 'Listing 1,000 drafts, against decrypting their payloads alone';

export async function measure(): Promise<number> {
  await storeDrafts(1000);
  // Read once and before the clock starts, so that the divisor holds no database time.
  const rows = await new LocalDraftDatabase().getAllDraftRows();
  const decryptAll = () =>
    Promise.all(
      rows.map(({ id, encrypted_payload }) => decryptLocalDataString(draftRowEncryptionKey(id), encrypted_payload)),
    );
  return ratioOfMedians(
    () => time(() => draftStorage.getAllDrafts()),
    () => time(decryptAll),
    25,
  );
}
