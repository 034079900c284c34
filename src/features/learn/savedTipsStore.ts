import { registerAppResetHandler } from '~/core/appReset';
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { absentIfKeyLost } from '~/core/storage/localDataKey';
import { SAVED_TIPS_KEY } from '~/core/storage/storageKeys';
import { createWriteQueue } from '~/core/storage/writeQueue';

const MAX_ID_LENGTH = 120;
const MAX_SAVED_TIPS = 200;

/** The ids in order of first appearance, trimmed, each once; what is no usable id is left out. */
export function normalizeSavedTipIds(value: unknown): string[] {
  if (!Array.isArray(value)) return [];
  const ids = value
    .filter((element) => typeof element === 'string')
    .map((text) => text.trim())
    .filter((id) => id !== '' && id.length <= MAX_ID_LENGTH);
  return [...new Set(ids)].slice(0, MAX_SAVED_TIPS);
}

/** A saved id comes last, also one that was saved before. */
export function withSavedTip(ids: readonly string[], id: string, saved: boolean): string[] {
  const others = ids.filter((other) => other !== id);
  return saved ? normalizeSavedTipIds([...others, id]) : others;
}

export function toggleSavedTipId(ids: readonly string[], id: string): string[] {
  return withSavedTip(ids, id, !ids.includes(id));
}

/** Applies the taps that came before the stored list was read. */
export function applySavedTipIntents(ids: readonly string[], intents: ReadonlyMap<string, boolean>): string[] {
  return [...intents].reduce((list, [id, saved]) => withSavedTip(list, id, saved), normalizeSavedTipIds(ids));
}

const inTurn = createWriteQueue();
let resetGeneration = 0;

/** Increases with every reset, so that work that was started before it has no effect. */
export const getSavedTipsResetGeneration = () => resetGeneration;

/** Rejects when the store can't be read for now. Damaged text counts as nothing saved. */
async function readStored(): Promise<string[]> {
  const text = await encryptedKeyValueStore.getItem(SAVED_TIPS_KEY).catch(absentIfKeyLost);
  if (!text) return [];
  try {
    return normalizeSavedTipIds(JSON.parse(text));
  } catch (error) {
    warnOfFailure('saved tips read failed', error);
    return [];
  }
}

/** Null when a reset came first. Never rejects: tips that can't be read for now show as not saved. */
export function loadSavedTipIds(): Promise<string[] | null> {
  const generation = resetGeneration;
  return inTurn(async () => {
    if (generation !== resetGeneration) return null;
    const ids = await readStored().catch((error) => {
      warnOfFailure('saved tips read failed', error);
      return [];
    });
    return generation === resetGeneration ? ids : null;
  });
}

/**
 * Gives the list it wrote, or null when a reset came first. Rejects when reading or writing fails: an update of a list
 * that could not be read would write over every tip saved before.
 */
export function updateSavedTipIds(update: (ids: string[]) => readonly string[]): Promise<string[] | null> {
  const generation = resetGeneration;
  return inTurn(async () => {
    if (generation !== resetGeneration) return null;
    const stored = await readStored();
    if (generation !== resetGeneration) return null;
    const ids = normalizeSavedTipIds(update(stored));
    if (ids.length === 0) await encryptedKeyValueStore.removeItem(SAVED_TIPS_KEY);
    else await encryptedKeyValueStore.setItem(SAVED_TIPS_KEY, JSON.stringify(ids));
    return ids;
  });
}

export function setSavedTip(id: string, saved: boolean): Promise<string[] | null> {
  return updateSavedTipIds((ids) => withSavedTip(ids, id, saved));
}

export function saveSavedTipIds(ids: readonly string[]): Promise<string[] | null> {
  return updateSavedTipIds(() => ids);
}

export function clearSavedTips(): Promise<void> {
  resetGeneration += 1;
  return inTurn(() => encryptedKeyValueStore.removeItem(SAVED_TIPS_KEY));
}
registerAppResetHandler(clearSavedTips);
