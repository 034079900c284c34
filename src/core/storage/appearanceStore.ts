// The chosen look, in plain text so that it is there before any key is. Older versions kept it inside the settings
// record; what is missing here comes from there.
import { z } from 'zod';
import { keyValueStore } from '~/phone/keyValueStore';
import { secureStore } from '~/phone/secureStore';
import { noteFailure, passOn } from '../diagnostics/noteFailure';
import { type AppearancePrefs, readAppearance } from './appearancePreferences';
import { parseStored } from './parseStored';
import { readAgain } from './readAgain';
import { APPEARANCE_PREFS_KEY, LEGACY_SETTINGS_KEY } from './storageKeys';
import { createWriteQueue } from './writeQueue';

/** The stored text may hold anything; reading it corrects wrong values. */
const fieldsSchema = z.object({
  theme: z.unknown().optional(),
  themeChosenByUser: z.unknown().optional(),
  visualStyle: z.unknown().optional(),
});
type AppearanceFields = z.infer<typeof fieldsSchema>;

const write = createWriteQueue();

/** Never fails: a screen has to look like something. */
export async function getAppearance(): Promise<AppearancePrefs> {
  const text = await readAgain(() => keyValueStore.get(APPEARANCE_PREFS_KEY)).catch((error) => {
    noteFailure('appearance read failed', error);
    return 'unreadable';
  });
  const stored = text === null ? {} : parseStored(fieldsSchema, text);
  if (stored && isComplete(stored)) return readAppearance(stored);

  const old = await readOldAppearance();
  if (!stored || !old) return readAppearance(stored ?? old?.appearance ?? {});
  const appearance = readAppearance(laidOver(old.appearance, stored));
  if (text !== null || old.isStored) await writeAppearanceIfUnchanged(text, appearance);
  return appearance;
}

/** Choosing a theme marks it as the person's own choice. */
export function saveAppearance(changes: Partial<AppearancePrefs>): Promise<void> {
  return write(async () => {
    const text = await keyValueStore.get(APPEARANCE_PREFS_KEY);
    let fields = (text !== null && parseStored(fieldsSchema, text)) || {};
    if (!isComplete(fields)) fields = laidOver((await readOldAppearance())?.appearance ?? {}, fields);
    const isChosen = changes.theme !== undefined || (changes.themeChosenByUser ?? fields.themeChosenByUser) === true;
    const next = {
      theme: changes.theme ?? fields.theme,
      themeChosenByUser: isChosen || undefined,
      visualStyle: changes.visualStyle ?? fields.visualStyle,
    };
    await keyValueStore.set(APPEARANCE_PREFS_KEY, JSON.stringify(next));
  }).catch(passOn('appearance save failed'));
}

/** Moves older values here, unless the person chose something meanwhile. It may fail: the next start tries again. */
function writeAppearanceIfUnchanged(expected: string | null, appearance: AppearancePrefs): Promise<void> {
  return write(async () => {
    if ((await keyValueStore.get(APPEARANCE_PREFS_KEY)) !== expected) return;
    await keyValueStore.set(APPEARANCE_PREFS_KEY, JSON.stringify(appearance));
  }).catch((error) => noteFailure('appearance migration save failed', error));
}

/** `null` when the settings record cannot be read now. */
async function readOldAppearance(): Promise<{ appearance: AppearancePrefs; isStored: boolean } | null> {
  try {
    const text = await secureStore.get(LEGACY_SETTINGS_KEY);
    const record = text === null ? null : parseStored(fieldsSchema, text);
    return { appearance: readAppearance(record ?? {}), isStored: record !== null };
  } catch (error) {
    noteFailure('legacy appearance read failed', error);
    return null;
  }
}

function isComplete(fields: AppearanceFields): boolean {
  return fields.theme !== undefined && fields.visualStyle !== undefined;
}

/** The theme and the mark that the person chose it are read from the same record. */
function laidOver(old: AppearanceFields, stored: AppearanceFields): AppearanceFields {
  return { ...old, ...(stored.theme !== undefined && { themeChosenByUser: undefined }), ...stored };
}
