// The stored form of a draft: a JSON text, encrypted so that it can only be read in its own row.
import { decryptLocalDataString, encryptLocalDataString } from '~/core/storage/localEncryption';
import { DRAFT_ROW_ENCRYPTION_KEY_PREFIX } from '~/core/storage/storageKeys';
import type { EvidenceMediaFile, ReportDraft } from '../record/draftRecord';
import { normalizeEvidencePrivacySettings, normalizeMediaPrivacyStatuses } from '../record/evidencePrivacy';
import { withoutOddFields } from '../record/fieldKinds';

/** A row to write. The columns beside the payload are only for sorting and counting. */
export type DraftRecordRow = {
  id: string;
  createdAt: string;
  updatedAt: string;
  status: string | null;
  currentStep: string | null;
  encryptedPayload: string;
};

/** A row as the database returns it. */
export type StoredDraftRow = {
  id: string;
  created_at: string;
  updated_at: string;
  status: string | null;
  current_step: string | null;
  encrypted_payload: string;
};

/** In a stored draft all times are texts, and any field may have a wrong type. */
type StoredDraft = Omit<ReportDraft, 'mediaFiles'> & { mediaFiles?: unknown };

export function hydrateDraft(value: unknown): ReportDraft {
  const stored = value as StoredDraft | null;
  if (typeof stored?.id !== 'string' || !stored.id) throw new Error('Stored draft has an invalid identity.');
  const { lastAutoSave, mediaFiles, ...fields } = withoutOddFields(stored);
  const createdAt = toDate(stored.createdAt);
  const updatedAt = toDate(stored.updatedAt);
  if (Number.isNaN(createdAt.getTime()) || Number.isNaN(updatedAt.getTime())) {
    throw new Error('Stored draft has an invalid timestamp.');
  }
  return withEvidencePrivacy({
    ...fields,
    createdAt,
    updatedAt,
    ...(lastAutoSave && { lastAutoSave: toDate(lastAutoSave) }),
    ...(Array.isArray(mediaFiles) && { mediaFiles: mediaFiles.map(hydrateMediaFile) }),
  });
}

function hydrateMediaFile(item: EvidenceMediaFile): EvidenceMediaFile {
  return {
    ...item,
    timestamp: toDate(item.timestamp),
    ...(item.uploadedAt && { uploadedAt: toDate(item.uploadedAt) }),
  };
}

/** Returns an invalid date for `null`; `new Date(null)` would be 1970. */
const toDate = (time: Date | string | number | null | undefined) => new Date(time ?? Number.NaN);

/** The privacy status of each evidence file is always derived from the draft's settings. */
export function withEvidencePrivacy(draft: ReportDraft): ReportDraft {
  const privacySettings = draft.privacySettings && normalizeEvidencePrivacySettings(draft.privacySettings);
  const mediaFiles = normalizeMediaPrivacyStatuses(draft.mediaFiles, privacySettings);
  return { ...draft, ...(privacySettings && { privacySettings }), ...(mediaFiles && { mediaFiles }) };
}

/** Binds the encrypted payload to its row: copied to another row it can't be read. */
export function draftRowEncryptionKey(draftId: string): string {
  return `${DRAFT_ROW_ENCRYPTION_KEY_PREFIX}:${draftId}`;
}

export async function draftToDatabaseRow(draft: ReportDraft): Promise<DraftRecordRow> {
  return {
    id: draft.id,
    createdAt: draft.createdAt.toISOString(),
    updatedAt: draft.updatedAt.toISOString(),
    status: draft.status ?? null,
    currentStep: draft.currentStep ?? null,
    encryptedPayload: await encryptLocalDataString(draftRowEncryptionKey(draft.id), JSON.stringify(draft)),
  };
}

/** Only the migration of older stores accepts a payload that isn't encrypted. */
export async function draftFromDatabaseRow(row: StoredDraftRow, allowPlain = false): Promise<ReportDraft> {
  const text = await decryptLocalDataString(draftRowEncryptionKey(row.id), row.encrypted_payload);
  // Plain text is returned unchanged.
  if (!allowPlain && text === row.encrypted_payload) {
    throw new Error('Draft database row is not an encrypted envelope.');
  }
  return hydrateDraft({ ...JSON.parse(text), id: row.id });
}
