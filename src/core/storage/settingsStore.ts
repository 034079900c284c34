// The app's settings, kept in the phone's keystore because they tell how somebody protects themselves. The chosen look
// is not sensitive and has its own store.
import { z } from 'zod';
import { keyValueStore } from '~/phone/keyValueStore';
import { secureStore } from '~/phone/secureStore';
import { noteFailure, passOn } from '../diagnostics/noteFailure';
import { type AppearancePrefs, migrateStoredThemePreference, readAppearance } from './appearancePreferences';
import { getAppearance, saveAppearance } from './appearanceStore';
import { deleteDraft, getDraft, getDrafts, saveDraft } from './legacyDrafts';
import { readSettingsText, writeSettingsText } from './settingsText';
import { APPEARANCE_PREFS_KEY, LEGACY_DRAFTS_KEY, LEGACY_USER_DATA_KEY } from './storageKeys';
import { createWriteQueue } from './writeQueue';

/**
 * Each setting: what it may be, with its default, and whether it ends when its person leaves or stays on the phone. What the
 * next person never asked for, or must not see, has to end.
 */
const SETTINGS = {
  stealthTrigger: [z.string().catch('shake'), 'stays'],
  stealthHapticsEnabled: [z.boolean().catch(true), 'stays'],
  stealthAutoRecordEnabled: [z.boolean().catch(false), 'ends'],
  emergencyContacts: [z.array(z.unknown()).catch(() => []), 'ends'],
  notifications: [z.boolean().catch(true), 'stays'],
  autoLocation: [z.boolean().catch(true), 'stays'],
  autoBackup: [z.boolean().catch(false), 'stays'],
} as const satisfies Record<string, readonly [z.ZodType, 'ends' | 'stays']>;

type Shape = { -readonly [Name in keyof typeof SETTINGS]: (typeof SETTINGS)[Name][0] };
const settingsSchema = z.object(
  Object.fromEntries(Object.entries(SETTINGS).map(([name, [schema]]) => [name, schema])) as Shape,
);

export type AppSettings = z.infer<typeof settingsSchema> & AppearancePrefs;

/** The stored settings can't be read at the moment, so nothing is written over them. */
export class SettingsUnavailableError extends Error {
  override name = 'SettingsUnavailableError';

  constructor(cause: unknown) {
    super('Settings are temporarily unavailable; nothing was saved.', { cause });
  }
}

const write = createWriteQueue();

/** Never fails: settings that cannot be read are the defaults. */
async function getSettings(): Promise<AppSettings> {
  const { themeChosenByUser, ...settings } = await readSettings().catch((error) => {
    noteFailure('settings read failed', error);
    return parseSettings(null);
  });
  return { ...settings, ...(await getAppearance()) };
}

/** Rejects while they can't be read, for whoever goes on with those in force. */
async function readSettings(): Promise<AppSettings> {
  return parseStoredSettings(await readSettingsText());
}

async function saveSettings(changes: Partial<AppSettings>): Promise<void> {
  const { theme, themeChosenByUser, visualStyle, ...settings } = changes;
  if (theme !== undefined || themeChosenByUser !== undefined || visualStyle !== undefined) {
    await saveAppearance({ theme, themeChosenByUser, visualStyle });
  }
  if (Object.keys(settings).length > 0) await writeSettings(settings);
}

function writeSettings(changes: Partial<AppSettings>): Promise<void> {
  return write(async () => {
    const stored = parseStoredSettings(await readForWriting());
    await writeSettingsText(JSON.stringify({ ...stored, ...changes }));
  }).catch(passOn('settings save failed'));
}

function readForWriting(): Promise<string | null> {
  return readSettingsText().catch((cause) => {
    throw new SettingsUnavailableError(cause);
  });
}

function parseStoredSettings(text: string | null): AppSettings {
  try {
    return parseSettings(text);
  } catch (error) {
    noteFailure('stored settings unreadable; replacing', error);
    return parseSettings(null);
  }
}

/** Fields of other versions pass through; a text that is no record at all throws. */
function parseSettings(text: string | null): AppSettings {
  const record = settingsSchema.loose().parse(JSON.parse(text ?? '{}'));
  return { ...record, ...readAppearance(record) };
}

/** When somebody leaves. */
async function endPersonalSettings(): Promise<void> {
  const defaults = Object.entries(settingsSchema.parse({}));
  const ended = defaults.filter(([name]) => SETTINGS[name as keyof typeof SETTINGS][1] === 'ends');
  await writeSettings(Object.fromEntries(ended));
}

async function clearAllData(): Promise<void> {
  await Promise.all([
    ...[LEGACY_DRAFTS_KEY, LEGACY_USER_DATA_KEY].map((key) => secureStore.remove(key)),
    writeSettingsText(null),
    keyValueStore.remove(APPEARANCE_PREFS_KEY),
  ]).catch(passOn('local data clear failed'));
}

async function exportData(): Promise<string> {
  const data = { drafts: await getDrafts(), settings: await getSettings(), exportedAt: new Date().toISOString() };
  return JSON.stringify(data, null, 2);
}

export const Storage = {
  getSettings,
  readSettings,
  saveSettings,
  endPersonalSettings,
  getAppearance,
  saveAppearance,
  migrateStoredThemePreference,
  getDrafts,
  getDraft,
  saveDraft,
  deleteDraft,
  clearAllData,
  exportData,
};
