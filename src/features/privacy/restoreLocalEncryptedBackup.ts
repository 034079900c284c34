// Restores a backup on this phone or a new one. Nothing changes before the whole file was checked, and existing data is
// replaced only if the person agreed.
import { DeviceEventEmitter } from 'react-native';
import { APP_EVENT_ONBOARDING_STATE_RESTORED, APP_EVENT_STEALTH_SETTINGS_CHANGED } from '~/core/appEvents';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { runPrivacyTask } from '~/core/privacyTask';
import { isEncryptedActivePersistenceKey } from '~/core/storage/localEncryption';
import {
  answersFor,
  CHAT_LOCAL_SESSIONS_KEY_PREFIX,
  DRAFT_STORAGE_KEY,
  ONBOARDING_STORAGE_KEY,
  PRIVACY_CONSENT_LEDGER_KEY,
  QUICK_EXIT_CONFIG_KEY,
} from '~/core/storage/storageKeys';
import { offlineSyncManager } from '~/features/cases/offlineSyncManager';
import { endChatWrites, tellChatEntriesChanged } from '~/features/chat/storage/chatEntries';
import { noteGuest } from '~/features/chat/storage/chatOwners';
import { joinPieces } from '~/features/chat/storage/storedMessages';
import { keepWithdrawals, withdrawnIn } from '~/features/consents/consentLedger';
import { markWithdrawals } from '~/features/consents/partnerConsents';
import { isManagedEvidence } from '~/features/drafts/files/managedEvidence';
import { noteMissingFiles } from '~/features/drafts/files/missingFiles';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { hasFileArrived } from '~/features/drafts/record/hasFileArrived';
import { hasCase } from '~/features/drafts/record/reportCases';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { onboardingFromCopy } from '~/features/onboarding/onboardingDocument';
import { armQuickExit } from '~/features/safety/armQuickExit';
import { normalizeConfig } from '~/features/safety/QuickExitManager';
import { files } from '~/phone/files';
import { pickers } from '~/phone/pickers';
import { askBeforeSending, findUnchanged } from './askBeforeSending';
import { MAX_FILE_BYTES, openBackup, validatePassphrase } from './backupEnvelope';
import { LocalBackupError, type RestoreConflict } from './backupError';
import { type BackupContent, parseBackupPayload } from './backupPayload';
import { type BackupProgress, runStep } from './backupProgress';
import { DRAFTS_RECORD_KEY, type PhoneContent, readPhoneContent, SETTINGS_RECORD_KEY } from './backupStores';
import { compareText } from './compareText';
import { BACKUP_SCOPE } from './createLocalEncryptedBackup';
import { isSecureStoreAvailable } from './exportStores';
import { replacePhoneState, sealedState, stateOf, undoInterruptedRestore } from './phoneContent';

export type RestoreConflictPolicy = 'fail-if-conflict' | 'replace';

export type LocalRestoreResult = {
  restoredItemCount: number;
  includedStores: readonly string[];
  excludedStores: readonly string[];
  /** The backup had quick exit switched on, but on this phone nobody could leave the calculator. */
  isQuickExitOff: boolean;
};

type RestoreOptions = BackupProgress & { passphrase: string; conflictPolicy?: RestoreConflictPolicy };

/** Returns the text of the file that the person chose. */
export async function pickLocalEncryptedBackupFile(): Promise<string> {
  const [chosen] = (await pickers.choose(['application/octet-stream', 'application/json', 'text/plain'], false)) ?? [];
  if (!chosen) throw new LocalBackupError('file_cancelled', 'Restore was cancelled.');
  // A film that was picked by mistake would fill the phone and its memory.
  if (chosen.size !== undefined && chosen.size > MAX_FILE_BYTES) {
    throw new LocalBackupError('backup_too_large', 'The selected backup file is too large.');
  }
  const picked = await chosen.copy();
  try {
    return await files.readText(picked.uri);
  } finally {
    await files.remove(picked.uri).catch((error) => noteFailure('picked backup copy could not be deleted', error));
  }
}

export async function restoreLocalEncryptedBackup(options: RestoreOptions): Promise<LocalRestoreResult> {
  validatePassphrase(options.passphrase);
  return restoreLocalEncryptedBackupFromString(await pickLocalEncryptedBackupFile(), options);
}

export async function restoreLocalEncryptedBackupFromString(
  text: string,
  { conflictPolicy = 'fail-if-conflict', ...options }: RestoreOptions,
): Promise<LocalRestoreResult> {
  validatePassphrase(options.passphrase);
  return runPrivacyTask('restore', async () => {
    const payload = await openBackup(text, options);
    const { backup, phone } = await runStep(options, 'checking', async () => {
      const backup = parseBackupPayload(payload);
      await ensureRestoreBackendsAvailable(backup);
      // Otherwise what that one left half done would be taken for the state to go back to.
      await undoInterruptedRestore();
      const phone = await readPhoneContent();
      const unchanged = findUnchanged(backup.drafts, phone.drafts);
      keepCases(backup, phone);
      for (const draft of backup.drafts) {
        if (draft.mediaFiles) draft.mediaFiles = await noteMissingFiles(draft.mediaFiles);
      }
      keepLaterWithdrawals(backup, phone);
      keepQuickExit(backup, phone);
      keepOtherPeople(backup, phone);
      const conflicts = await detectRestoreConflicts(phone, backup);
      if (conflicts.length > 0 && conflictPolicy !== 'replace') {
        throw new LocalBackupError(
          'restore_conflict',
          'Restoring this backup would replace or remove local KoraLune data.',
          conflicts,
        );
      }
      return { backup: askBeforeSending(backup, phone, unchanged), phone };
    });
    await runStep(options, 'writing', () => write(phone, backup));
    const isQuickExitOff = await tellOwners(backup);
    // Unless a report uses them: one that was saved while the restore wrote has stayed.
    await draftStorage.removeUnusedEvidence(filesOf(phone.drafts));
    return { restoredItemCount: backup.itemCount, ...BACKUP_SCOPE, isQuickExitOff };
  });
}

async function ensureRestoreBackendsAvailable({ values, drafts }: BackupContent): Promise<void> {
  const needsKey =
    drafts.length > 0 ||
    [...values.keys()].some((key) => key === SETTINGS_RECORD_KEY || isEncryptedActivePersistenceKey(key));
  if (needsKey && !(await isSecureStoreAvailable())) {
    throw new LocalBackupError('restore_failed', 'Secure local storage is not available on this device.');
  }
}

/** All that a report says of being sent belongs together. */
const SENDING = [
  'selectedPathway',
  'pathwayConsent',
  'consentedReport',
  'partnerSharing',
  'status',
  'currentStep',
  'caseId',
  'casePathway',
  'earlierCases',
  'unansweredConsentId',
] as const satisfies readonly (keyof ReportDraft)[];

/** A report that was sent since the backup stays sent. If it looked unsent, its person would make a second case of it. */
function keepCases({ drafts }: BackupContent, phone: PhoneContent): void {
  for (const draft of drafts) {
    const here = phone.drafts.find(({ id }) => id === draft.id);
    if (!here || (draft.updatedAt > here.updatedAt && hasMoreCases(draft, here))) continue;
    // Where an answer got lost since, there may be a case too.
    const mayHaveMore = here.unansweredConsentId && here.updatedAt >= draft.updatedAt && !hasMoreCases(draft, here);
    if (mayHaveMore || hasMoreCases(here, draft))
      Object.assign(draft, Object.fromEntries(SENDING.map((field) => [field, here[field]])));
    for (const file of draft.mediaFiles ?? []) {
      const known = here.mediaFiles?.find(({ id }) => id === file.id);
      if (!known || hasFileArrived(file)) continue;
      const { uploadStatus, uploadedAt, uploadError, attachmentId, storagePath } = known;
      Object.assign(file, { uploadStatus, uploadedAt, uploadError, attachmentId, storagePath });
    }
  }
}

/** Whether it names a case that the other state of the report lacks. */
const hasMoreCases = ({ caseId, earlierCases = [] }: ReportDraft, other: ReportDraft) =>
  [caseId, ...earlierCases.map((earlier) => earlier.caseId)].some((id) => id && !hasCase(other, id));

/** Consents that were withdrawn after the backup stay withdrawn, and the reports say so. */
function keepLaterWithdrawals({ values, drafts }: BackupContent, { keyValues }: PhoneContent): void {
  const current = keyValues.find(({ key }) => key === PRIVACY_CONSENT_LEDGER_KEY)?.text;
  const ledger = keepWithdrawals(values.get(PRIVACY_CONSENT_LEDGER_KEY), current);
  if (ledger === undefined) return;
  values.set(PRIVACY_CONSENT_LEDGER_KEY, ledger);
  const withdrawn = withdrawnIn(ledger);
  for (const draft of drafts) {
    if (draft.partnerSharing) draft.partnerSharing = markWithdrawals(draft.partnerSharing, withdrawn);
    const { pathwayConsent } = draft;
    const takenBack = withdrawn.find(({ id }) => id === pathwayConsent?.recordId);
    if (!pathwayConsent || !takenBack) continue;
    draft.pathwayConsent = { ...pathwayConsent, withdrawnAt: pathwayConsent.withdrawnAt ?? takenBack.withdrawnAt };
  }
}

/** Who can hide the app on this phone still can afterwards. */
function keepQuickExit({ values }: BackupContent, { keyValues }: PhoneContent): void {
  const current = keyValues.find(({ key }) => key === QUICK_EXIT_CONFIG_KEY)?.text;
  if (current && normalizeConfig(parseConfig(current)).enabled) values.set(QUICK_EXIT_CONFIG_KEY, current);
}

/** A backup holds the first run of its own person only. */
function keepOtherPeople({ values }: BackupContent, { keyValues }: PhoneContent): void {
  const current = keyValues.find(({ key }) => key === ONBOARDING_STORAGE_KEY)?.text;
  const restored = values.get(ONBOARDING_STORAGE_KEY);
  if (current && restored) values.set(ONBOARDING_STORAGE_KEY, onboardingFromCopy(restored, current));
}

/** No reason to ask on a phone that holds nothing else. */
const isOnlySetting = ({ key }: RestoreConflict) =>
  key === SETTINGS_RECORD_KEY || ['choice', 'phone', 'calculator'].includes(answersFor(key)?.goesWith ?? '');

const filesOf = (drafts: readonly ReportDraft[]) =>
  drafts.flatMap(({ mediaFiles = [] }) => mediaFiles.map(({ uri }) => uri));

/** How many files on this phone the restore would delete, because no report in the backup names them. */
async function countLostFiles(phone: PhoneContent, backup: BackupContent): Promise<number> {
  const kept = new Set(filesOf(backup.drafts));
  const unnamed = [...new Set(filesOf(phone.drafts))].filter((uri) => isManagedEvidence(uri) && !kept.has(uri));
  return (await Promise.all(unnamed.map(files.info))).filter(({ exists }) => exists).length;
}

/** The data that would be lost, including values that can't be decrypted, because nobody knows what they are. */
async function detectRestoreConflicts(phone: PhoneContent, backup: BackupContent): Promise<RestoreConflict[]> {
  const drafts = (list: readonly ReportDraft[]) => (list.length > 0 ? JSON.stringify(list) : undefined);
  const keyValues = phone.keyValues.filter(({ key }) => key !== DRAFT_STORAGE_KEY);
  const readable = joinPieces(new Map(keyValues.flatMap(({ key, text }) => (text === null ? [] : [[key, text]]))));
  const lost = keyValues.filter(({ text }) => text === null).map(({ key }) => [key, null] as const);
  const kept = new Set(backup.drafts.map((draft) => JSON.stringify(draft)));
  const replaced = phone.drafts.filter((draft) => !kept.has(JSON.stringify(draft)));
  const current: [key: string, text: string | null | undefined, restored: string | undefined][] = [
    [DRAFTS_RECORD_KEY, drafts(replaced), drafts(backup.drafts)],
    ...[...new Map<string, string | null>([...readable, ...lost])].map(
      ([key, text]): [string, string | null, string | undefined] => [key, text, backup.values.get(key)],
    ),
    [SETTINGS_RECORD_KEY, phone.settings ?? undefined, backup.values.get(SETTINGS_RECORD_KEY)],
  ];
  const lostFiles = await countLostFiles(phone, backup);
  const conflicts = current
    .filter(([, text, restored]) => text !== undefined && text !== restored)
    .map(([key, , restored]): RestoreConflict => {
      const reason = restored === undefined ? 'would_remove' : 'would_replace';
      return { key, reason, ...(key === DRAFTS_RECORD_KEY && { count: replaced.length, files: lostFiles }) };
    })
    .sort((a, b) => compareText(a.key, b.key));
  return phone.drafts.length === 0 && conflicts.every(isOnlySetting) ? [] : conflicts;
}

async function write(phone: PhoneContent, { drafts, values }: BackupContent): Promise<void> {
  const next = await sealedState(drafts, values, values.get(SETTINGS_RECORD_KEY) ?? null);
  // Running uploads and open chats would overwrite the restored data.
  offlineSyncManager.pauseForPrivacyDelete();
  await endChatWrites();
  const chatIndexes = [...values.keys()].filter((key) => key.startsWith(CHAT_LOCAL_SESSIONS_KEY_PREFIX));
  try {
    // Whoever restores their chats may have another account on this phone.
    for (const key of chatIndexes) await noteGuest(key.slice(CHAT_LOCAL_SESSIONS_KEY_PREFIX.length));
    await replacePhoneState(stateOf(phone), next);
  } finally {
    offlineSyncManager.resumeAfterPrivacyDeleteCancel();
    tellChatEntriesChanged();
  }
}

/** Returns true if quick exit had to be switched off. */
async function tellOwners({ values }: BackupContent): Promise<boolean> {
  const pin = await armQuickExit();
  DeviceEventEmitter.emit(APP_EVENT_ONBOARDING_STATE_RESTORED);
  DeviceEventEmitter.emit(APP_EVENT_STEALTH_SETTINGS_CHANGED);
  const config = values.get(QUICK_EXIT_CONFIG_KEY);
  return pin === 'none' && config !== undefined && normalizeConfig(parseConfig(config)).enabled;
}

function parseConfig(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return {};
  }
}
