// A draft as it lies on the phone: one JSON text, sealed so that it opens only in its own row.
import { decryptLocalDataString, encryptLocalDataString } from '../../core/storage/localEncryption';
import { DRAFT_ROW_ENCRYPTION_KEY_PREFIX } from '../../core/storage/storageKeys';
import type { EvidenceMediaFile, ReportDraft } from './draftRecord';
import { normalizeEvidencePrivacySettings, normalizeMediaPrivacyStatuses } from './evidencePrivacy';

/** A draft on its way into the database. What stands beside the payload only orders and counts the rows. */
export type DraftRecordRow = {
  id: string;
  createdAt: string;
  updatedAt: string;
  status: string | null;
  currentStep: string | null;
  encryptedPayload: string;
};

/** The same as the database gives it back. */
export type StoredDraftRow = {
  id: string;
  created_at: string;
  updated_at: string;
  status: string | null;
  current_step: string | null;
  encrypted_payload: string;
};

/** In a stored draft every time is a text, and any field may be something else than it should. */
type StoredDraft = Omit<ReportDraft, 'mediaFiles'> & { mediaFiles?: unknown };

export function hydrateDraft(value: unknown): ReportDraft {
  const stored = value as StoredDraft | null;
  if (typeof stored?.id !== 'string' || !stored.id) throw new Error('Stored draft has an invalid identity.');
  const { lastAutoSave, mediaFiles, ...fields } = stored;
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

/** An invalid date for nothing, where `new Date(null)` would be 1970. */
const toDate = (time: Date | string | number | null | undefined) => new Date(time ?? Number.NaN);

/** What is told about each evidence file always follows from the draft's settings. */
export function withEvidencePrivacy(draft: ReportDraft): ReportDraft {
  const privacySettings = draft.privacySettings && normalizeEvidencePrivacySettings(draft.privacySettings);
  const mediaFiles = normalizeMediaPrivacyStatuses(draft.mediaFiles, privacySettings);
  return { ...draft, ...(privacySettings && { privacySettings }), ...(mediaFiles && { mediaFiles }) };
}

/** What a row's payload is sealed for: copied into another row it does not open. */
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

/** Only the move of older stores into the database accepts a payload that is not sealed. */
export async function draftFromDatabaseRow(row: StoredDraftRow, allowPlain = false): Promise<ReportDraft> {
  const text = await decryptLocalDataString(draftRowEncryptionKey(row.id), row.encrypted_payload);
  // Only what was not sealed comes back as it is.
  if (!allowPlain && text === row.encrypted_payload) {
    throw new Error('Draft database row is not an encrypted envelope.');
  }
  return hydrateDraft({ ...JSON.parse(text), id: row.id });
}
