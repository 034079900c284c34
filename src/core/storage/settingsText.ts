// The stored text of the app's settings. A keystore that doesn't answer for a moment makes Android delete the item, and "record by
// shake" would be off for good: so there is a sealed copy beside it.
import { noteFailure } from '../diagnostics/noteFailure';
import { withStartupFallback } from '../startupTiming';
import { encryptedKeyValueStore } from './encryptedKeyValueStore';
import { readAgain } from './readAgain';
import { readSpareCopy } from './readSpareCopy';
import { deleteEverywhere, resilientGetItem, resilientSetItem } from './resilientSecureStore';
import { LEGACY_SETTINGS_KEY, SETTINGS_SPARE_KEY } from './storageKeys';
import { createWriteQueue } from './writeQueue';

const COPY_PATIENCE_MS = 1000;

const inTurn = createWriteQueue();
/** The sealed copy is there, and no older one. Otherwise each read makes it. */
let isSpared = true;
/** How often other settings were stored: what was read before that gets no copy any more. */
let changes = 0;

/** `null` only when there certainly are none; rejects while that is unknown. */
export async function readSettingsText(): Promise<string | null> {
  const before = changes;
  // Never in turn, nor for long: a keystore that once didn't answer would keep the settings away until the app is closed.
  const text = await readAgain(() => resilientGetItem(LEGACY_SETTINGS_KEY));
  if (text !== null) {
    const copying = isSpared ? null : inTurn(async () => before === changes && makeSpare(text));
    if (copying) await withStartupFallback(copying, COPY_PATIENCE_MS, null);
    return text;
  }
  const spare = await readAgain(() => readSpareCopy(SETTINGS_SPARE_KEY));
  if (spare !== null) {
    await resilientSetItem(LEGACY_SETTINGS_KEY, spare).catch((error) =>
      noteFailure('settings could not be put back into the keystore', error),
    );
  }
  return spare;
}

/** After a start: the app may have been closed before the copy was stored. */
export async function renewSpareSettings(): Promise<void> {
  isSpared = false;
  await readSettingsText();
}

/** The older copy goes first: from it the old settings would come back. */
export function writeSettingsText(text: string | null): Promise<void> {
  return inTurn(async () => {
    isSpared = false;
    await encryptedKeyValueStore.removeItem(SETTINGS_SPARE_KEY);
    const storing = text === null ? deleteEverywhere(LEGACY_SETTINGS_KEY) : resilientSetItem(LEGACY_SETTINGS_KEY, text);
    await storing.finally(() => {
      changes += 1;
    });
    if (text !== null) await makeSpare(text);
  });
}

/** Of the text in hand: a keystore that doesn't answer deletes what is read from it. */
async function makeSpare(text: string): Promise<void> {
  try {
    await encryptedKeyValueStore.setItem(SETTINGS_SPARE_KEY, text);
    isSpared = true;
  } catch (error) {
    noteFailure('spare copy of the settings could not be stored', error);
  }
}
