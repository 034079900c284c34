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
  const text = await (isSpared ? readStored() : inTurn(readAndSpare));
  if (text !== null) return text;
  const spare = await readAgain(() => readSpareCopy(SETTINGS_SPARE_KEY));
  if (spare !== null) {
    await resilientSetItem(LEGACY_SETTINGS_KEY, spare).catch((error) =>
      noteFailure('settings could not be put back into the keystore', error),
    );
  }
  return spare;
}

const readStored = () => readAgain(() => resilientGetItem(LEGACY_SETTINGS_KEY));

/** In one turn, or a text that was chosen meanwhile would get an older copy. */
async function readAndSpare(): Promise<string | null> {
  const text = await readStored();
  if (text !== null) await makeSpare(text);
  return text;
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
    await makeSpare(text);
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
