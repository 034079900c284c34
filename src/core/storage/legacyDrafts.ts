// The drafts that older versions kept in the keystore, until they are moved to where drafts live now.
import { secureStore } from '~/phone/secureStore';
import { noteFailure, passOn } from '../diagnostics/noteFailure';
import { assertKeystoreAnswers } from './spareDataKey';
import { LEGACY_DRAFTS_KEY } from './storageKeys';
import { createWriteQueue } from './writeQueue';

export type LegacyDraft = { id: string } & Record<string, unknown>;

const write = createWriteQueue();

/** A list that cannot be read counts as empty. */
export async function getDrafts(): Promise<LegacyDraft[]> {
  try {
    return await readDrafts();
  } catch (error) {
    noteFailure('secure drafts read failed', error);
    return [];
  }
}

export async function getDraft(id: string): Promise<LegacyDraft | null> {
  try {
    return (await readDrafts()).find((draft) => draft.id === id) ?? null;
  } catch (error) {
    noteFailure('secure draft read failed', error);
    return null;
  }
}

export function saveDraft(draft: LegacyDraft): Promise<void> {
  return changeDrafts(draft.id, [draft]).catch(passOn('secure draft save failed'));
}

export function deleteDraft(id: string): Promise<void> {
  return changeDrafts(id, []).catch(passOn('secure draft delete failed'));
}

/** An unreadable list is never replaced: the failure goes to the caller. */
function changeDrafts(id: string, replacement: LegacyDraft[]): Promise<void> {
  return write(async () => {
    const drafts = await readDrafts();
    const others = drafts.filter((draft) => draft.id !== id);
    if (others.length === drafts.length && replacement.length === 0) return;
    await secureStore.set(LEGACY_DRAFTS_KEY, JSON.stringify([...others, ...replacement]));
  });
}

/** `null` only when there certainly is no list. A keystore that doesn't answer would lose it by being asked. */
export async function readLegacyDraftsText(): Promise<string | null> {
  await assertKeystoreAnswers();
  const text = await secureStore.get(LEGACY_DRAFTS_KEY);
  if (text === null) await assertKeystoreAnswers();
  return text;
}

async function readDrafts(): Promise<LegacyDraft[]> {
  const text = await secureStore.get(LEGACY_DRAFTS_KEY);
  if (text === null) return [];
  const drafts: unknown = JSON.parse(text);
  if (!Array.isArray(drafts)) throw new TypeError('The stored drafts are not a list.');
  return drafts;
}
