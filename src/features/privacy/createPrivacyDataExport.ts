// Creates a readable copy of the app's data for the person. It is not encrypted, so it is only saved where the person
// says.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { getPrivacySafeErrorReason } from '~/core/diagnostics/privacyDiagnostics';
import { runPrivacyTask } from '~/core/privacyTask';
import { DRAFT_ROW_ENCRYPTION_KEY_PREFIX } from '~/core/storage/storageKeys';
import { timeInFileName } from '~/features/drafts/files/generatedFiles';
import type { EvidenceMediaFile, ReportDraft } from '~/features/drafts/record/draftRecord';
import { files } from '~/phone/files';
import {
  collectKeyValueStoreExportStores,
  collectSecureStoreExportStores,
  type PrivacyExportStoreEntry,
  readEveryReport,
} from './exportStores';
import { getPrivacyRetentionPreference, type PrivacyRetentionPolicyId } from './retentionPreference';

/**
 * Text for the person, copied into the document and the result. The collectors in `exportStores`
 * decide what is really read, so both have to be changed together.
 */
export const PRIVACY_DATA_EXPORT_INCLUDED_STORES = [
  'local report drafts and saved statement text',
  'queued offline submissions and cached offline packets',
  'local case-update notes saved for later review',
  'offline chat cache and retry queue',
  'report workflow state and onboarding state',
  'support catalog caches',
  'saved tips bookmarks',
  'privacy, backup, quick-exit, and app settings that are not auth tokens',
  'media file metadata and checksums when selected',
] as const;

export const PRIVACY_DATA_EXPORT_EXCLUDED_STORES = [
  'auth sessions, refresh tokens, and bearer tokens',
  'remote cases, remote chat history, server audit logs, and cloud evidence objects',
  'raw media file bytes',
  'hashed decoy PIN credentials',
  'navigation state, runtime endpoint overrides, and diagnostic error logs',
  'generated exports, backups, PDFs, statement files, and files already shared outside KoraLune',
] as const;

/** The details of an evidence file, never its address or content. */
export type PrivacyMediaSnapshot = {
  /**
   * Together with `mediaId` it leads back to the draft and its file, since the address itself is
   * left out.
   */
  draftId: string;
  mediaId: string | null;
  fileName: string | null;
  type: string | null;
  uriScope: 'app-document' | 'app-cache' | 'external-or-unknown';
  exists: boolean;
  size: number | null;
  /**
   * Stays `null` if the file doesn't exist or can't be read.
   */
  sha256: string | null;
  /**
   * Set if the address is missing or reading failed. A file that is simply gone has `exists:
   * false` and no error.
   */
  error: string | null;
};

export type PrivacyDataExportDocument = {
  schema: 'com.koralune.privacy-data-export';
  schemaVersion: 2;
  createdAt: string;
  scope: { includedStores: readonly string[]; excludedStores: readonly string[] };
  retentionPolicyId: PrivacyRetentionPolicyId;
  stores: PrivacyExportStoreEntry[];
  media: PrivacyMediaSnapshot[];
};

export type PrivacyDataExportResult = {
  filePath: string;
  size?: number;
  itemCount: number;
  includedStores: readonly string[];
  excludedStores: readonly string[];
};

/**
 * Used for the document's `scope` and spread into the result, so the screen and the file name the
 * same stores.
 */
const SCOPE = {
  includedStores: PRIVACY_DATA_EXPORT_INCLUDED_STORES,
  excludedStores: PRIVACY_DATA_EXPORT_EXCLUDED_STORES,
};

type ExportOptions = { includeMediaMetadata?: boolean; now?: Date; fileName?: string };

/** Writes the file only if everything could be read. */
export function createPrivacyDataExport(options: ExportOptions = {}): Promise<PrivacyDataExportResult> {
  return runPrivacyTask('export', () => writeExport(options));
}

async function writeExport({
  includeMediaMetadata = false,
  now = new Date(),
  fileName,
}: ExportOptions): Promise<PrivacyDataExportResult> {
  // Checked first, so that nothing is read or decrypted if there is nowhere to write it.
  if (!files.documents) throw new Error('Local document storage is not available on this device.');
  // Read before the rest, because the media details are collected from these drafts.
  const drafts = await readEveryReport();
  // One failed read rejects all of it while no file exists yet, so the person never gets a copy
  // with a silent gap. Problems with single media files don't reject; they are recorded in their
  // snapshots.
  const [keyValueEntries, secureEntries, media, retentionPolicyId] = await Promise.all([
    collectKeyValueStoreExportStores(),
    collectSecureStoreExportStores(),
    includeMediaMetadata ? collectMediaSnapshots(drafts) : [],
    getPrivacyRetentionPreference(),
  ]);
  const createdAt = now.toISOString();
  const document: PrivacyDataExportDocument = {
    schema: 'com.koralune.privacy-data-export',
    schemaVersion: 2,
    createdAt,
    scope: SCOPE,
    retentionPolicyId,
    stores: [...draftEntries(drafts), ...keyValueEntries, ...secureEntries],
    media,
  };
  const filePath = files.documents + (fileName ?? `koralune_privacy_export_${timeInFileName(createdAt)}.json`);
  try {
    // The replacer runs at every depth, so the parts are left out wherever they are nested, while
    // the drafts in memory stay as they are. The indent of 2 makes the file readable for a person.
    await files.write(filePath, JSON.stringify(document, leaveOutCompiledParts, 2));
    // Inside the `try` on purpose: if this fails, the caller never learns the path, so the file
    // has to be removed too.
    const { size } = await files.info(filePath);
    // All drafts together are one store. With drafts, two other stores and three media files the
    // count is 3 + 3 = 6.
    const itemCount = document.stores.length + media.length;
    return { filePath, ...(size !== undefined && { size }), itemCount, ...SCOPE };
  } catch (error) {
    // Even half of it can be read by whoever finds it.
    await files.remove(filePath).catch((failure) => noteFailure('unfinished export could not be removed', failure));
    throw error;
  }
}

/** What the app put into statements may name a place that its person has removed since. */
const leaveOutCompiledParts = (field: string, value: unknown) =>
  field === 'compiledParts' || field === 'unsavedCompiledParts' ? undefined : value;

/**
 * No drafts give no entry at all, so a fresh phone has an empty list and a count of 0.
 */
function draftEntries(drafts: readonly ReportDraft[]): PrivacyExportStoreEntry[] {
  if (drafts.length === 0) return [];
  const label = 'legacy local report draft database';
  return [{ storage: 'sqlite', key: DRAFT_ROW_ENCRYPTION_KEY_PREFIX, label, value: drafts }];
}

/** One file at a time, because a cheap phone has memory for only one. */
async function collectMediaSnapshots(drafts: readonly ReportDraft[]): Promise<PrivacyMediaSnapshot[]> {
  const snapshots: PrivacyMediaSnapshot[] = [];
  for (const { id, mediaFiles } of drafts) {
    // The `await` inside the loop keeps the checksums one after the other. `Promise.all` would
    // start them all together.
    for (const file of mediaFiles ?? []) snapshots.push(await describeMedia(id, file));
  }
  return snapshots;
}

/**
 * Gives one snapshot for each file, whatever happens: a failed read is written into `error`, so
 * one broken file doesn't stop the export.
 */
async function describeMedia(draftId: string, file: Partial<EvidenceMediaFile>): Promise<PrivacyMediaSnapshot> {
  const { uri } = file;
  // Starts as if the file weren't there. Only what the phone confirms is filled in afterwards.
  const snapshot: PrivacyMediaSnapshot = {
    draftId,
    mediaId: file.id ?? null,
    fileName: file.fileName ?? null,
    type: file.type ?? null,
    uriScope: scopeOf(uri),
    exists: false,
    size: null,
    sha256: null,
    error: uri ? null : 'media URI missing',
  };
  if (!uri) return snapshot;
  try {
    const { exists, size = null } = await files.info(uri);
    // Stored before the checksum is taken, so that `exists` and `size` are kept if `files.sha256`
    // fails.
    Object.assign(snapshot, { exists, size });
    if (exists) snapshot.sha256 = await files.sha256(uri);
  } catch (error) {
    // Only a reduced reason goes into the copy, because the original message could contain the
    // address of the file.
    snapshot.error = getPrivacySafeErrorReason(error);
  }
  return snapshot;
}

/**
 * Names the area instead of the address. A missing address counts as `external-or-unknown`.
 */
function scopeOf(uri = ''): PrivacyMediaSnapshot['uriScope'] {
  // The folder is tested first, because it may be missing on this phone and an empty prefix would
  // match every address.
  if (files.documents && uri.startsWith(files.documents)) return 'app-document';
  if (files.cache && uri.startsWith(files.cache)) return 'app-cache';
  return 'external-or-unknown';
}
