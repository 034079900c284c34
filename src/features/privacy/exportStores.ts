// The records that an export contains, with their names in it.
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { absentIfKeyLost } from '~/core/storage/localDataKey';
import { isEncryptedActivePersistenceKey } from '~/core/storage/localEncryption';
import { resilientGetItem } from '~/core/storage/resilientSecureStore';
import { answersFor, answersForItem, itemsThat, ONBOARDING_STORAGE_KEY } from '~/core/storage/storageKeys';
import { joinPieces, lacksPieces } from '~/features/chat/storage/storedMessages';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { ONBOARDING_ANONYMOUS_USER_KEY, onboardingForCopy } from '~/features/onboarding/onboardingDocument';
import { readStoredSession } from '~/features/session/storedSession';
import { PRIVACY_DATA_COPY } from '~/i18n/privacyCopy';
import { keyValueStore } from '~/phone/keyValueStore';
import { secureStore } from '~/phone/secureStore';

/**
 * One exported record: where it was stored, its key there, the name shown for it, and its content,
 * parsed where it is JSON.
 */
export type PrivacyExportStoreEntry = {
  storage: 'sqlite' | 'keyValueStore' | 'secureStore';
  key: string;
  label: string;
  value: unknown;
};

export async function collectKeyValueStoreExportStores(): Promise<PrivacyExportStoreEntry[]> {
  const texts = await readForFile((key) => answersFor(key)?.nameInExport !== undefined);
  // Sorted by key, so the order in the file doesn't depend on the order in which the store lists
  // its keys.
  return [...texts.keys()]
    .sort()
    .flatMap((key) => toEntries('keyValueStore', key, answersFor(key)?.nameInExport, texts.get(key) ?? null));
}

/** The texts as others read them in a file, by key. */
export async function readForFile(isWanted: (key: string) => boolean, tries = 3): Promise<Map<string, string>> {
  const keys = (await keyValueStore.keys()).filter(isWanted);
  const read = await Promise.all(
    keys.map((key) => (key === ONBOARDING_STORAGE_KEY ? readOwnOnboarding() : readOpened(key).catch(absentIfKeyLost))),
  );
  // Results stand in the order of the keys, so the index pairs them again. Keys without a value
  // are dropped.
  const texts = new Map(keys.flatMap((key, at) => (read[at] == null ? [] : [[key, read[at]]])));
  // While pieces are missing, everything is read anew, beginning with the list of keys. With the
  // default of 3, the third read is joined as it is, even if it still lacks some.
  return tries > 1 && lacksPieces(texts) ? readForFile(isWanted, tries - 1) : joinPieces(texts);
}

async function readOwnOnboarding(): Promise<string | null> {
  const text = await readOpened(ONBOARDING_STORAGE_KEY);
  // Null or empty text is returned unchanged, before the session is read. Without a session, the
  // anonymous key selects the part to copy.
  return text && onboardingForCopy(text, (await readStoredSession())?.user.id ?? ONBOARDING_ANONYMOUS_USER_KEY);
}

/** The stored text, opened if it is sealed. */
export function readOpened(key: string): Promise<string | null> {
  // The chosen function is called detached from its store, so neither of the two may rely on
  // "this".
  return (isEncryptedActivePersistenceKey(key) ? encryptedKeyValueStore.getItem : keyValueStore.get)(key);
}

export async function collectSecureStoreExportStores(): Promise<PrivacyExportStoreEntry[]> {
  // An unavailable secure store gives an empty list, so the rest of an export can still be made.
  if (!(await isSecureStoreAvailable())) return [];
  const entries: PrivacyExportStoreEntry[] = [];
  for (const item of itemsThat(({ nameInExport }) => nameInExport !== undefined)) {
    const label = answersForItem(item)?.nameInExport;
    // The prefix marks the key as coming from the secure store. An item without a value adds no
    // entry.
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
  // There is only one second read, and its result is returned even if some drafts still can't be
  // read.
  return draftStorage.getUnreadableDraftCount() > 0 ? draftStorage.getAllDrafts() : drafts;
}

/** If the phone gives no answer, it counts as having none. */
export async function isSecureStoreAvailable(): Promise<boolean> {
  try {
    // A store that lacks this method gives undefined, which counts as available.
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
  // Only a missing value gives no entry; the stored text "null" still makes one, with the value
  // null.
  return text === null ? [] : [{ storage, key, label, value: parseStoredValue(text) }];
}

function parseStoredValue(text: string): unknown {
  try {
    // The text 5 becomes a number and {"a":1} an object, while a plain word such as dark fails to
    // parse and stays text.
    return JSON.parse(text);
  } catch {
    return text;
  }
}
