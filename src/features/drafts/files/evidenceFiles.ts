// Files that somebody chose become part of a draft one by one: each is copied whole into the app's own folder, and only then
// attached. It depends on no screen, so whoever goes back or hides the app finds all of them in the report.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { isPhoneFull } from '~/core/storage/isPhoneFull';
import { EVIDENCE_FILE_ERROR_COPY } from '~/i18n/draftsCopy';
import type { Chosen, Picked } from '~/phone/contracts';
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
import { removeCacheCopy } from './removeCacheCopy';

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
 * Attaches a copy in the cache, and moves it away from there. Gives null when the draft was deleted meanwhile. A failure leaves
 * neither an item nor a copy.
 */
export async function addPersistentEvidence({
  draftId,
  media,
}: {
  draftId: string;
  media: PickedEvidence;
}): Promise<EvidenceMediaFile | null> {
  let isCancelled = false;
  const stop = draftStorage.subscribe((event) => {
    isCancelled ||= event.type === 'clear' || event.type === 'replace';
    isCancelled ||= event.type === 'delete' && event.draftId === draftId;
  });
  let copy: string | null = null;
  let isOffered = false;
  let attached: ReportDraft | null = null;
  try {
    const id = crypto.randomUUID();
    const proof = await readProof(media.uri);
    const folder = managedEvidenceFolder();
    if (!folder) throw new Error(EVIDENCE_FILE_ERROR_COPY.noStorage);
    await files.makeFolder(folder);
    const fileName = `evidence-${id}${safeExtension(media.fileName, media.type)}`;
    copy = folder + fileName;
    copiesInHand.add(copy);
    // A full phone has room for it.
    await files.move(media.uri, copy);
    const item: EvidenceMediaFile = {
      ...media,
      ...proof,
      id,
      timestamp: new Date(),
      uploadStatus: 'pending',
      uri: copy,
      fileName,
    };
    attached = await draftStorage.updateExistingDraft(draftId, (draft) => {
      if (isCancelled) return null;
      isOffered = true;
      const settings = resolveEvidencePrivacySettingsForDraft(draft.privacySettings);
      return {
        mediaFiles: [...(draft.mediaFiles ?? []), withEvidencePrivacyStatus(item, settings)],
        addingFiles: without(1, draft.addingFiles),
      };
    });
    return attached?.mediaFiles?.find((added) => added.id === id) ?? null;
  } finally {
    stop();
    if (!attached) await removeCacheCopy(media.uri);
    if (copy) copiesInHand.delete(copy);
    if (copy && !attached) {
      // A write that failed at the end may have left the item in its draft, which may not open just now.
      if (isOffered) await draftStorage.removeUnusedEvidence([copy]);
      else await removeUnusedEvidence([copy], []);
    }
  }
}

type Adding = ReportDraft['addingFiles'];

const without = (count: number, adding: Adding): Adding =>
  adding && adding.left > count ? { ...adding, left: adding.left - count } : undefined;

/** The drafts that files are being added to, by this run of the app. */
const inWork: string[] = [];

/** Adds all that it can. The first failure is given back beside the number of files that are in the draft now. */
export async function addChosenFiles(
  draftId: string,
  chosen: readonly Chosen[],
  describe: (picked: Picked) => PickedEvidence,
): Promise<{ added: number; failure?: unknown }> {
  let added = 0;
  let failure: unknown;
  const change = (next: (adding: Adding) => Adding) =>
    draftStorage
      .updateExistingDraft(draftId, ({ addingFiles }) => ({ addingFiles: next(addingFiles) }))
      .catch((error) => noteFailure('the number of chosen files could not be stored', error));
  inWork.push(draftId);
  try {
    await change((before) => ({
      chosen: (before?.chosen ?? 0) + chosen.length,
      left: (before?.left ?? 0) + chosen.length,
    }));
    for (const file of chosen) {
      try {
        const isThere = await addPersistentEvidence({ draftId, media: describe(await file.copy()) });
        if (!isThere) throw new Error('The report is gone');
        added += 1;
      } catch (error) {
        failure ??= error;
        if (isPhoneFull(error)) break;
      }
    }
    if (added < chosen.length) await change((adding) => without(chosen.length - added, adding));
  } finally {
    inWork.splice(inWork.indexOf(draftId), 1);
  }
  return { added, ...(added < chosen.length && { failure }) };
}

/** How far it came when the app was closed while files were added. It is told once. */
export async function takeCutOff(draftId: string): Promise<{ added: number; chosen: number } | null> {
  if (inWork.includes(draftId)) return null;
  let cutOff: Adding;
  await draftStorage.updateExistingDraft(draftId, ({ addingFiles }) => {
    cutOff = addingFiles;
    return addingFiles ? { addingFiles: undefined } : null;
  });
  return cutOff ? { added: cutOff.chosen - cutOff.left, chosen: cutOff.chosen } : null;
}

/** Hashes the file in pieces, because a long video doesn't fit in memory. */
async function readProof(uri: string): Promise<{ size: number; checksum: string }> {
  const info = await files.info(uri);
  if (!info.exists || info.isDirectory) throw new Error(EVIDENCE_FILE_ERROR_COPY.unavailable);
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
