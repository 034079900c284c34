// The stored text of the app's settings. A keystore that doesn't answer for a moment makes Android delete the item, and "record by
// shake" would be off for good: so there is a sealed copy beside it.
import { noteFailure } from '../diagnostics/noteFailure';
import { encryptedKeyValueStore } from './encryptedKeyValueStore';
import { readAgain } from './readAgain';
import { readSpareCopy } from './readSpareCopy';
import { deleteEverywhere, resilientGetItem, resilientSetItem } from './resilientSecureStore';
import { LEGACY_SETTINGS_KEY, SETTINGS_SPARE_KEY } from './storageKeys';
import { createWriteQueue } from './writeQueue';

const inTurn = createWriteQueue();
/** The sealed copy is there, and no older one. Otherwise each read makes it. */
let isSpared = true;

/** `null` only when there certainly are none; rejects while that is unknown. */
export async function readSettingsText(): Promise<string | null> {
  const text = await readAgain(() => resilientGetItem(LEGACY_SETTINGS_KEY));
  if (text !== null) {
    if (!isSpared) await inTurn(makeSpare);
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
    if (text === null) return deleteEverywhere(LEGACY_SETTINGS_KEY);
    await resilientSetItem(LEGACY_SETTINGS_KEY, text);
    await makeSpare();
  });
}

/** Of what is stored now: whoever asks for it may have read an older text. */
async function makeSpare(): Promise<void> {
  try {
    const text = await resilientGetItem(LEGACY_SETTINGS_KEY);
    if (text !== null) await encryptedKeyValueStore.setItem(SETTINGS_SPARE_KEY, text);
    isSpared = true;
  } catch (error) {
    noteFailure('spare copy of the settings could not be stored', error);
  }
}
