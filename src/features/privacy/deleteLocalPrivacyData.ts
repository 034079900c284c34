// Deletes all data of the person on this phone. The encryption key goes last, so that nothing that was forgotten can be
// read.
import { runAppReset } from '~/core/appReset';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { devPrivacyError } from '~/core/diagnostics/privacyDiagnostics';
import { setAuthToken } from '~/core/server/request';
import { withStartupFallback } from '~/core/startupTiming';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import {
  DEVICE_BOUND_LOCAL_ENCRYPTION_KEY_NAME,
  destroyDeviceBoundLocalEncryptionKey,
  WEB_FALLBACK_LOCAL_ENCRYPTION_KEY_NAME,
} from '~/core/storage/localDataKey';
import { readAgain } from '~/core/storage/readAgain';
import { deleteEverywhere } from '~/core/storage/resilientSecureStore';
import { answersFor, itemsThat } from '~/core/storage/storageKeys';
import { offlineSyncManager } from '~/features/cases/offlineSyncManager';
import { listUnheardWithdrawals } from '~/features/consents/partnerConsents';
import { withdrawAllOnServer } from '~/features/consents/withdrawal';
import { findReportFiles } from '~/features/drafts/files/reportFiles';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { localModelEngine } from '~/features/localAi/assistant/modelEngine';
import { cancelActiveModelDownload } from '~/features/localAi/files/activeDownload';
import { authClient } from '~/features/session/authClient';
import { markLeaving } from '~/features/session/identityMarkers';
import { keyValueStore } from '~/phone/keyValueStore';
import { createDeleteSteps } from './deleteSteps';
import { isSecureStoreAvailable } from './exportStores';
import { removeAll, removeGeneratedFiles, removeOwnFolders } from './localFiles';

/** For what the server still has to hear, and the renewal of a token that is too old to say it. */
const LAST_WORDS_MS = 8000;

/** Among the failures, if the person is still signed in. */
export const SESSION_STEP = 'auth session';

export const PRIVACY_DATA_DELETE_INCLUDED_STORES = [
  'local report drafts and legacy secure drafts',
  'queued offline submissions and cached offline packets',
  'local case-update notes saved under offline packet storage',
  'offline chat cache and retry queue',
  'report workflow state, onboarding state, privacy consent history, retention preference, local settings, and the Decoy PIN (set it again to use Quick-Exit)',
  'saved tips bookmarks',
  'support catalog caches, navigation state, runtime endpoint overrides, local rollout assignments, diagnostic error logs, and AI pilot diagnostics',
  'auth session state stored by the owned auth adapter',
  'app-managed media, generated exports/backups/PDFs/statements, downloaded evidence cache, and on-device model files',
] as const;

export const PRIVACY_DATA_DELETE_EXCLUDED_STORES = [
  'remote cases, remote chat history, server audit logs, cloud evidence objects, and deletion requests',
  'files already exported, backed up, or shared outside KoraLune app storage',
  'media files outside KoraLune app document/cache storage',
  'OS clipboard contents and third-party share targets',
] as const;

export type PrivacyDeleteReport = {
  keyValueStoreKeysDeleted: string[];
  secureStoreKeysDeleted: string[];
  filesystemUrisDeleted: string[];
  /** The names of the parts that need another attempt. */
  failures: string[];
  /** The server was told of every consent that was withdrawn. */
  isWithdrawalHeard: boolean;
  includedStores: readonly string[];
  excludedStores: readonly string[];
};

/**
 * Goes on past every step that fails, and names it. Rejects only when nothing was deleted. The calculator's PIN goes last, and
 * stays while that is in front, or nobody could come back: `removeOwner` follows once it was left.
 */
export async function deleteLocalPrivacyData(): Promise<PrivacyDeleteReport> {
  draftStorage.beginPrivacyDelete();
  try {
    return await deleteEverything();
  } finally {
    draftStorage.endPrivacyDelete();
  }
}

async function deleteEverything(): Promise<PrivacyDeleteReport> {
  const { step, failures } = createDeleteSteps();
  const keys = new Set<string>();
  const secureItems: string[] = [];
  const uris = new Set<string>();
  let reportFiles: string[] = [];
  let endOnServer: Awaited<ReturnType<typeof authClient.signOutHere>> = async () => {};

  async function removeKeys() {
    const found = (await encryptedKeyValueStore.getAllKeys()).filter((key) => isToGoNow(answersFor(key)?.goesWith));
    for (const key of found) keys.add(key);
    if (found.length > 0) await encryptedKeyValueStore.multiRemove(found);
  }
  const removeFiles = (name: string, remove: () => ReturnType<typeof removeAll>) =>
    step(name, async () => {
      const { removed, failure } = await remove();
      for (const uri of removed) uris.add(uri);
      if (failure) throw failure;
    });

  offlineSyncManager.pauseForPrivacyDelete();
  await readAgain(encryptedKeyValueStore.getAllKeys);
  const withdrawn = await listUnheardWithdrawals().catch(() => []);
  await step('draft media inventory', async () => {
    reportFiles = await findReportFiles();
  });
  // If the rest is cut off or fails, nobody gets in before it has gone.
  reportFiles = await markLeaving(reportFiles).catch(() => reportFiles);
  await step('draft storage', () => draftStorage.clearAll({ purgeSqliteRemnants: true }));
  await step('offline queue/cache', () => offlineSyncManager.reset({ throwOnFailure: true }));
  await step('KeyValueStore stores', removeKeys);
  await step(SESSION_STEP, async () => {
    endOnServer = await authClient.signOutHere();
    setAuthToken(null);
  });
  if (await isSecureStoreAvailable()) {
    for (const item of itemsThat(({ goesWith }) => isToGoNow(goesWith))) {
      await step('secure store', async () => {
        await deleteEverywhere(item);
        secureItems.push(item);
      });
    }
  }
  await step('app reset', () => runAppReset('privacy-delete'));
  // Both use files that are deleted next.
  await step('filesystem artifacts', async () => {
    await cancelActiveModelDownload();
    await localModelEngine.unload();
  });
  await removeFiles('media files', () => removeAll(reportFiles));
  await removeFiles('filesystem artifacts', removeOwnFolders);
  await removeFiles('generated files', removeGeneratedFiles);
  await step('device-bound encryption key', async () => {
    const { deviceBoundKeyDeleted, webFallbackKeyDeleted } = await destroyDeviceBoundLocalEncryptionKey();
    if (deviceBoundKeyDeleted) secureItems.push(DEVICE_BOUND_LOCAL_ENCRYPTION_KEY_NAME);
    if (webFallbackKeyDeleted) keys.add(WEB_FALLBACK_LOCAL_ENCRYPTION_KEY_NAME);
  });
  await step('draft storage (after key delete)', () => draftStorage.clearAll({ purgeSqliteRemnants: true }));
  // Deletes what was written in the meantime.
  await step('KeyValueStore stores', removeKeys);
  await step('secure store', async () => {
    const pinKeys = (await keyValueStore.keys()).filter((key) => answersFor(key)?.goesWith === 'calculator');
    const isAllGone = failures.length === 0;
    if (!(await removeOwner(isAllGone))) return;
    for (const key of pinKeys) keys.add(key);
    secureItems.push(...itemsThat(({ goesWith }) => goesWith === 'calculator' || (isAllGone && goesWith === 'last')));
  });
  await step('KeyValueStore stores', keyValueStore.purge);

  if (failures.length > 0) {
    devPrivacyError('privacy data delete completed with failures', { steps: failures.join('; ') });
  }
  let isWithdrawalHeard = withdrawn.length === 0;
  // On a bad line the answer may take long: whatever had to go from this phone is gone.
  const saying = endOnServer(async (token) => {
    isWithdrawalHeard = await withdrawAllOnServer(withdrawn, token);
  });
  if (!isWithdrawalHeard) await withStartupFallback(saying, LAST_WORDS_MS, undefined);
  return {
    keyValueStoreKeysDeleted: [...keys].sort(),
    secureStoreKeysDeleted: secureItems.sort(),
    filesystemUrisDeleted: [...uris].sort(),
    failures,
    isWithdrawalHeard,
    includedStores: PRIVACY_DATA_DELETE_INCLUDED_STORES,
    excludedStores: PRIVACY_DATA_DELETE_EXCLUDED_STORES,
  };
}

/**
 * The last that goes: the calculator, and then the marks that say whose everything was. Those stay when something else is left, so
 * that it is gone before anybody else gets in. False while the calculator is in front: then all of this stays.
 */
export async function removeOwner(isAllGone: boolean): Promise<boolean> {
  if (!(await DecoyPinManager.getInstance().removeWithPerson())) return false;
  if (!isAllGone) return true;
  for (const item of itemsThat(({ goesWith }) => goesWith === 'last')) await deleteEverywhere(item);
  const marks = (await keyValueStore.keys()).filter((key) => answersFor(key)?.goesWith === 'last');
  if (marks.length > 0) await keyValueStore.removeMany(marks);
  return true;
}

/** A record without a line goes too: nobody knows what is in it. */
function isToGoNow(goesWith: string | undefined): boolean {
  return goesWith !== 'app' && goesWith !== 'last' && goesWith !== 'calculator';
}
