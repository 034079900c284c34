// Evidence first lies wherever the camera, a picker or the recorder left it. Here it becomes part of a draft: copied
// into the app's own folder, proved to be the same to the last byte, and only then attached.
import { EVIDENCE_FILE_ERROR_COPY } from '~/i18n/draftsCopy';
import { crypto } from '~/phone/crypto';
import { files } from '~/phone/files';
import type { EvidenceMediaFile, EvidencePrivacySettings, ReportDraft } from '../record/draftRecord';
import {
  normalizeMediaPrivacyStatuses,
  resolveEvidencePrivacySettingsForDraft,
  withEvidencePrivacyStatus,
} from '../record/evidencePrivacy';
import { draftStorage } from '../store/draftStorage';
import { copiesInHand, managedEvidenceFolder, removeUnusedEvidence } from './managedEvidence';

export type PickedEvidence = Pick<EvidenceMediaFile, 'type' | 'uri' | 'fileName'> & Partial<EvidenceMediaFile>;
type IsCurrent = () => boolean;

const KEPT_EXTENSIONS = new Set(
  'jpg jpeg png gif heic heif webp mp4 mov m4a mp3 wav aac ogg pdf doc docx txt'.split(' '),
);
const EXTENSION_OF: Partial<Record<EvidenceMediaFile['type'], string>> = {
  photo: '.jpg',
  audio: '.m4a',
  video: '.mp4',
};

export function safeExtension(fileName: string, type: EvidenceMediaFile['type']): string {
  const ending = fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase();
  return KEPT_EXTENSIONS.has(ending) ? `.${ending}` : (EXTENSION_OF[type] ?? '.bin');
}

/**
 * Attaches a picked or recorded file. Gives null when nobody wants it any more: the screen has gone (`isCurrent`), or
 * the draft was deleted meanwhile. A failure leaves neither an item nor a copy, and the picked file where it was.
 */
export async function addPersistentEvidence({
  draftId,
  media,
  isCurrent,
}: {
  draftId: string;
  media: PickedEvidence;
  isCurrent: IsCurrent;
}): Promise<{ media: EvidenceMediaFile; mediaFiles: EvidenceMediaFile[] } | null> {
  let isCancelled = false;
  const stop = draftStorage.subscribe((event) => {
    isCancelled ||= event.type === 'clear' || event.type === 'replace';
    isCancelled ||= event.type === 'delete' && event.draftId === draftId;
  });
  const isWanted = () => !isCancelled && isCurrent();
  let copy: string | null = null;
  let isOffered = false;
  let attached: ReportDraft | null = null;
  try {
    if (!isWanted()) return null;
    const id = crypto.randomUUID();
    const picked = await readProof(media.uri, EVIDENCE_FILE_ERROR_COPY.unavailable);
    if (!isWanted()) return null;

    const folder = managedEvidenceFolder();
    if (!folder) throw new Error(EVIDENCE_FILE_ERROR_COPY.noStorage);
    await files.makeFolder(folder);
    const fileName = `evidence-${id}${safeExtension(media.fileName, media.type)}`;
    copy = folder + fileName;
    copiesInHand.add(copy);
    await files.copy(media.uri, copy);
    const copied = await readProof(copy, EVIDENCE_FILE_ERROR_COPY.notVerified);
    if (copied.size !== picked.size || copied.checksum !== picked.checksum) {
      throw new Error(EVIDENCE_FILE_ERROR_COPY.notPreserved);
    }

    const item: EvidenceMediaFile = {
      ...media,
      ...picked,
      id,
      timestamp: new Date(),
      uploadStatus: 'pending',
      uri: copy,
      fileName,
    };
    attached = await draftStorage.updateExistingDraft(draftId, (draft) => {
      if (!isWanted()) return null;
      isOffered = true;
      const settings = resolveEvidencePrivacySettingsForDraft(draft.privacySettings);
      return { mediaFiles: [...(draft.mediaFiles ?? []), withEvidencePrivacyStatus(item, settings)] };
    });
    const mediaFiles = attached?.mediaFiles ?? [];
    const added = mediaFiles.find((candidate) => candidate.id === id);
    return added ? { media: added, mediaFiles } : null;
  } finally {
    stop();
    if (copy) copiesInHand.delete(copy);
    if (copy && !attached) {
      // A write that failed at the end may have left the item in its draft.
      await removeUnusedEvidence([copy], isOffered ? await draftStorage.getAllDrafts() : []);
    }
  }
}

/** Hashes the file in pieces, because a long video doesn't fit in memory. */
async function readProof(uri: string, missing: string): Promise<{ size: number; checksum: string }> {
  const info = await files.info(uri);
  if (!info.exists || info.isDirectory) throw new Error(missing);
  if (!info.size) throw new Error(EVIDENCE_FILE_ERROR_COPY.empty);
  return { size: info.size, checksum: await files.sha256(uri) };
}

/**
 * Removes an item from its draft, and deletes its copy if no draft uses it. Returns false if there was no such draft.
 */
export async function removePersistentEvidence({
  draftId,
  mediaId,
  uri,
  isCurrent,
  onSaved,
}: {
  draftId: string;
  mediaId: string;
  uri: string;
  isCurrent: IsCurrent;
  onSaved?: (draft: ReportDraft) => void;
}): Promise<boolean> {
  let removed: EvidenceMediaFile | undefined;
  const saved = await draftStorage.updateExistingDraft(draftId, (draft) => {
    if (!isCurrent()) return null;
    const items = draft.mediaFiles ?? [];
    removed = items.find(({ id }) => id === mediaId);
    return { mediaFiles: items.filter(({ id }) => id !== mediaId) };
  });
  if (!saved) return false;
  if (isCurrent()) onSaved?.(saved);
  await draftStorage.removeUnusedEvidence([removed?.uri ?? uri]);
  return true;
}

/** The evidence of a draft, with changes on the screen that are not saved yet. */
export function reconcileEvidenceDraft(
  draft: ReportDraft | null,
  changes: {
    media?: Record<string, Partial<EvidenceMediaFile>>;
    privacySettings?: EvidencePrivacySettings;
    textEvidence?: string;
  } = {},
) {
  const privacySettings = resolveEvidencePrivacySettingsForDraft(changes.privacySettings ?? draft?.privacySettings);
  const items = (draft?.mediaFiles ?? []).map((item) => ({ ...item, ...changes.media?.[item.id] }));
  return {
    mediaFiles: normalizeMediaPrivacyStatuses(items, privacySettings) ?? [],
    privacySettings,
    textEvidence: changes.textEvidence ?? draft?.textEvidence ?? '',
  };
}
