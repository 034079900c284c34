// Files of recordings that are being added to a report. They can be played up to the last moment recorded, and their
// name says which report they belong to, so that a later start can finish the work.
import { bytesToHex, hexToBytes, utf8ToBytes } from '@noble/hashes/utils.js';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { STEALTH_RECORDING_COPY as COPY } from '~/i18n/safetyCopy';
import { files } from '~/phone/files';
import { formatDraftLocalDate, formatDraftLocalTime } from '../record/draftLocalTime';
import type { EvidenceMediaFile, ReportDraft } from '../record/draftRecord';
import { resolveEvidencePrivacySettingsForDraft, withEvidencePrivacyStatus } from '../record/evidencePrivacy';
import { isEditableReportDraft } from '../record/wizardSteps';
import { draftStorage } from '../store/draftStorage';
import { managedEvidenceFolder, recordingsFolder } from './managedEvidence';

export type Recording = {
  /** Also the id of the evidence that it becomes. */
  id: string;
  /** The report it belongs to. A hidden recording has none and becomes a report of its own. */
  draftId?: string;
};

export const isHidden = ({ draftId }: Recording) => draftId === undefined;
export const isInTheOpen = (recording: Recording) => !isHidden(recording);

const ENDING = '.aac';
const NAME = /^([0-9a-f-]{36})(?:_([0-9a-f]+))?\.aac$/;

/** The id of an older report may contain characters that a file name can't. */
export const recordingName = ({ id, draftId }: Recording) =>
  draftId ? `${id}_${bytesToHex(utf8ToBytes(draftId))}` : id;

const addressOf = (recording: Recording) => recordingsFolder() + recordingName(recording) + ENDING;

export async function listRecordings(): Promise<Recording[]> {
  const folder = recordingsFolder();
  const names = folder ? await files.list(folder) : [];
  return names.flatMap((name) => {
    const [, id, draftId] = NAME.exec(name) ?? [];
    return id ? [{ id, ...(draftId && { draftId: new TextDecoder().decode(hexToBytes(draftId)) }) }] : [];
  });
}

/** Errors are ignored: a later try finds the sound in its report and only deletes the file. */
export const removeRecording = (recording: Recording) =>
  files.remove(addressOf(recording)).catch((error) => noteFailure('recording could not be deleted', error));

/**
 * Puts it into a report, and tells which; "empty" when there is no sound in it. Rejects, and leaves the file, when it could
 * not be kept now. A finished report takes only what was made while the person had it open.
 */
export async function keepRecording(
  recording: Recording,
  isCurrent: () => boolean,
  openDraftId?: string,
): Promise<{ draftId: string } | 'empty'> {
  const uri = addressOf(recording);
  const drafts = await draftStorage.getAllDrafts();
  const { size, modifiedAt = Date.now() } = await files.info(uri);
  if (!size) {
    await removeRecording(recording);
    return 'empty';
  }
  const holder = drafts.find(({ mediaFiles }) => mediaFiles?.some(({ id }) => id === recording.id));
  const report = holder?.id ?? findReport(recording, drafts, openDraftId);
  const draftId = report ?? ownReportId(recording);
  const evidence = toEvidence(recording, { size, timestamp: new Date(modifiedAt), checksum: await files.sha256(uri) });
  if (!holder) {
    const saved = await draftStorage.updateDraft(draftId, (stored) => {
      if (!isCurrent() || (report && !stored)) return null;
      const settings = resolveEvidencePrivacySettingsForDraft(stored?.privacySettings);
      const mediaFiles = [...(stored?.mediaFiles ?? []), withEvidencePrivacyStatus(evidence, settings)];
      return { ...(!stored && ownReport(recording, evidence.timestamp)), mediaFiles };
    });
    if (!saved) throw new Error('The report of the recording is gone');
  }
  // Deleted last: as long as the file exists, the work isn't finished.
  await files.makeFolder(managedEvidenceFolder() ?? '');
  await files.move(uri, evidence.uri);
  if (!isCurrent()) await files.remove(evidence.uri);
  return { draftId };
}

function findReport({ draftId }: Recording, drafts: readonly ReportDraft[], openDraftId?: string): string | undefined {
  if (draftId === openDraftId) return draftId;
  return drafts.find((draft) => draft.id === draftId && isEditableReportDraft(draft))?.id;
}

const ownReportId = ({ id }: Recording) => `draft_${id}`;

export const belongsTo = (draftId: string) => (recording: Recording) =>
  [recording.draftId, ownReportId(recording)].includes(draftId);

function ownReport(recording: Recording, endedAt: Date): Partial<ReportDraft> {
  const currentStep = 'EvidenceDetail';
  if (!isHidden(recording)) return { currentStep };
  const datetime = { date: formatDraftLocalDate(endedAt), time: formatDraftLocalTime(endedAt) };
  return {
    currentStep,
    textEvidence: COPY.note,
    location: { address: COPY.locationMissing },
    datetime: { ...datetime, accuracy: 'estimated' },
  };
}

const HIDDEN = { captureSource: 'stealth_auto', isFromStealth: true, description: COPY.note } as const;

function toEvidence(
  recording: Recording,
  file: Pick<EvidenceMediaFile, 'size' | 'checksum' | 'timestamp'>,
): EvidenceMediaFile {
  const fileName = `evidence-${recording.id}${ENDING}`;
  return {
    ...(isHidden(recording) ? HIDDEN : { captureSource: 'microphone' }),
    ...file,
    id: recording.id,
    type: 'audio',
    uri: managedEvidenceFolder() + fileName,
    fileName,
    mimeType: 'audio/aac',
    uploadStatus: 'pending',
  };
}
