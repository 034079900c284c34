// The records that an export contains, with their names in it.
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { isEncryptedActivePersistenceKey } from '~/core/storage/localEncryption';
import { resilientGetItem } from '~/core/storage/resilientSecureStore';
import {
  APPEARANCE_PREFS_KEY,
  CATALOG_KEY_PREFIX,
  CHAT_LOCAL_SESSIONS_KEY_PREFIX,
  CHAT_MESSAGES_KEY,
  CHAT_MESSAGES_KEY_PREFIX,
  DRAFT_STORAGE_KEY,
  LEGACY_DRAFTS_KEY,
  LEGACY_PRIVACY_RETENTION_PREFERENCE_KEY,
  LEGACY_SECURE_KEY_PREFIX,
  LEGACY_SETTINGS_KEY,
  LEGACY_USER_DATA_KEY,
  MESSAGE_RETRY_QUEUE_KEY,
  MESSAGE_RETRY_QUEUE_KEY_PREFIX,
  OFFLINE_DATA_KEY_PREFIX,
  ONBOARDING_STORAGE_KEY,
  PRIVACY_CONSENT_LEDGER_KEY,
  PRIVACY_RETENTION_POLICY_KEY,
  QUICK_EXIT_CONFIG_KEY,
  SAVED_TIPS_KEY,
  SYNC_QUEUE_KEY,
  WORKFLOW_KEY_PREFIX,
} from '~/core/storage/storageKeys';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { PRIVACY_DATA_COPY } from '~/i18n/privacyCopy';
import { keyValueStore } from '~/phone/keyValueStore';
import { secureStore } from '~/phone/secureStore';

export type PrivacyExportStoreEntry = {
  storage: 'sqlite' | 'keyValueStore' | 'secureStore';
  key: string;
  label: string;
  value: unknown;
};

const KEY_LABELS: Readonly<Record<string, string>> = {
  [DRAFT_STORAGE_KEY]: 'local report drafts',
  [SYNC_QUEUE_KEY]: 'encrypted offline sync queue',
  [CHAT_MESSAGES_KEY]: 'encrypted offline chat messages',
  [MESSAGE_RETRY_QUEUE_KEY]: 'encrypted offline chat retry queue',
  [ONBOARDING_STORAGE_KEY]: 'onboarding state',
  [QUICK_EXIT_CONFIG_KEY]: 'quick-exit settings',
  [APPEARANCE_PREFS_KEY]: 'appearance preferences',
  [PRIVACY_RETENTION_POLICY_KEY]: 'privacy retention preference',
  [LEGACY_PRIVACY_RETENTION_PREFERENCE_KEY]: 'legacy privacy retention preference',
  [PRIVACY_CONSENT_LEDGER_KEY]: 'privacy consent history',
  [`${CATALOG_KEY_PREFIX}providers`]: 'support catalog cache',
  [`${CATALOG_KEY_PREFIX}legal_tags`]: 'support catalog cache',
  [`${CATALOG_KEY_PREFIX}tips`]: 'support catalog cache',
  [SAVED_TIPS_KEY]: 'saved tips bookmarks',
  [LEGACY_SECURE_KEY_PREFIX + LEGACY_DRAFTS_KEY]: 'web legacy secure drafts',
  [LEGACY_SECURE_KEY_PREFIX + LEGACY_SETTINGS_KEY]: 'web legacy app settings',
  [LEGACY_SECURE_KEY_PREFIX + LEGACY_USER_DATA_KEY]: 'web legacy user data',
};
const PREFIX_LABELS: readonly (readonly [prefix: string, label: string])[] = [
  [OFFLINE_DATA_KEY_PREFIX, 'encrypted offline cached packet'],
  [WORKFLOW_KEY_PREFIX, 'encrypted report workflow state'],
  [CHAT_MESSAGES_KEY_PREFIX, 'encrypted offline chat messages'],
  [CHAT_LOCAL_SESSIONS_KEY_PREFIX, 'encrypted local chat thread index'],
  [MESSAGE_RETRY_QUEUE_KEY_PREFIX, 'encrypted offline chat retry queue'],
];
/** In the order in which they are written. */
const SECURE_ITEM_LABELS: readonly (readonly [item: string, label: string])[] = [
  [LEGACY_SETTINGS_KEY, 'native app settings'],
  [LEGACY_DRAFTS_KEY, 'legacy secure report drafts'],
  [LEGACY_USER_DATA_KEY, 'legacy secure user data'],
];

function labelOf(key: string): string | undefined {
  if (Object.hasOwn(KEY_LABELS, key)) return KEY_LABELS[key];
  return PREFIX_LABELS.find(([prefix]) => key.startsWith(prefix))?.[1];
}

export async function collectKeyValueStoreExportStores(): Promise<PrivacyExportStoreEntry[]> {
  const keys = (await keyValueStore.keys()).filter((key) => labelOf(key) !== undefined).sort();
  const entries = await Promise.all(
    keys.map(async (key) => toEntries('keyValueStore', key, labelOf(key), await readOpened(key))),
  );
  return entries.flat();
}

/** The stored text, opened if it is sealed. */
export function readOpened(key: string): Promise<string | null> {
  return (isEncryptedActivePersistenceKey(key) ? encryptedKeyValueStore.getItem : keyValueStore.get)(key);
}

export async function collectSecureStoreExportStores(): Promise<PrivacyExportStoreEntry[]> {
  if (!(await isSecureStoreAvailable())) return [];
  const entries: PrivacyExportStoreEntry[] = [];
  for (const [item, label] of SECURE_ITEM_LABELS) {
    entries.push(...toEntries('secureStore', `secure_store:${item}`, label, await resilientGetItem(item)));
  }
  return entries;
}

/** Rejects while some reports can't be reached: a file without them would look complete. */
export async function readEveryReport(): Promise<ReportDraft[]> {
  const drafts = await readReports();
  if (draftStorage.areDraftsOutOfReach()) throw new Error(PRIVACY_DATA_COPY.reportsOutOfReach);
  return drafts;
}

/** A report that didn't open for a moment may open at the second try. */
export async function readReports(): Promise<ReportDraft[]> {
  const drafts = await draftStorage.getAllDrafts();
  return draftStorage.getUnreadableDraftCount() > 0 ? draftStorage.getAllDrafts() : drafts;
}

/** If the phone gives no answer, it counts as having none. */
export async function isSecureStoreAvailable(): Promise<boolean> {
  try {
    return (await secureStore.isAvailable?.()) ?? true;
  } catch {
    return false;
  }
}

function toEntries(
  storage: PrivacyExportStoreEntry['storage'],
  key: string,
  label = '',
  text: string | null,
): PrivacyExportStoreEntry[] {
  return text === null ? [] : [{ storage, key, label, value: parseStoredValue(text) }];
}

function parseStoredValue(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}
