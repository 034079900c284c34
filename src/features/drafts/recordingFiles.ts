// A recording on its way into a report. Its file can be played however far it got, and its name says where it belongs:
// what a failure or a closed app left lying is taken up again later, once.
import { bytesToHex, hexToBytes, utf8ToBytes } from '@noble/hashes/utils.js';
import { STEALTH_RECORDING_COPY as COPY } from '../../i18n/safetyCopy';
import { files } from '../../phone/files';
import type { ReportDraft } from './draftRecord';
import { draftStorage } from './draftStorage';
import { addPersistentEvidence, type PickedEvidence } from './evidenceFiles';
import { recordingsFolder } from './managedEvidence';
import { isEditableReportDraft } from './wizardSteps';

export type Recording = {
  /** Also the id of the evidence that it becomes. */
  id: string;
  /** The report that it was made for. A hidden one has none: it becomes a report of its own. */
  draftId?: string;
};

const ENDING = '.aac';
const NAME = /^([0-9a-f-]{36})(?:_([0-9a-f]+))?\.aac$/;

/** An older report's id may hold what a file name may not. */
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

export const removeRecording = (recording: Recording) => files.remove(addressOf(recording));

/**
 * Gives the report that has it now, or `null` when there is no sound in it. Rejects, and leaves the file, when it could not
 * be kept now. A finished report takes only what was made while the person had it open.
 */
export async function keepRecording(recording: Recording, openDraftId?: string): Promise<string | null> {
  const drafts = await draftStorage.getAllDrafts();
  let holder = drafts.find(({ mediaFiles }) => mediaFiles?.some(({ id }) => id === recording.id))?.id ?? null;
  const { size, modifiedAt = Date.now() } = await files.info(addressOf(recording));
  if (!holder && size) {
    const endedAt = new Date(modifiedAt);
    holder = findReport(recording, drafts, openDraftId) ?? (await createReport(recording, endedAt));
    if (!(await attach(recording, holder, endedAt))) {
      // It also gives up when other reports were put back meanwhile, and this one may still be among them.
      if (await draftStorage.getDraft(holder)) return keepRecording(recording, openDraftId);
      throw new Error('The report of the recording was deleted');
    }
  }
  await removeRecording(recording);
  return holder;
}

const ownReportId = ({ id }: Recording) => `draft_${id}`;

function findReport(recording: Recording, drafts: readonly ReportDraft[], openDraftId?: string): string | undefined {
  const { draftId } = recording;
  // Whoever deletes the open report deletes its recording: it must not come back as another report.
  if (draftId && draftId === openDraftId) return draftId;
  const canTake = (draft: ReportDraft) => draft.id === ownReportId(recording) || isEditableReportDraft(draft);
  return [draftId, ownReportId(recording)].find((id) => drafts.some((draft) => draft.id === id && canTake(draft)));
}

async function createReport(recording: Recording, endedAt: Date): Promise<string> {
  const { id } = await draftStorage.saveDraft({
    id: ownReportId(recording),
    currentStep: 'EvidenceDetail',
    ...(!recording.draftId && {
      textEvidence: COPY.note,
      location: { address: COPY.locationMissing },
      datetime: { ...localDateAndTime(endedAt), accuracy: 'estimated' },
    }),
  });
  return id;
}

const OPEN = { captureSource: 'microphone' } as const;
const HIDDEN = { captureSource: 'stealth_auto', isFromStealth: true, description: COPY.note } as const;

function attach(recording: Recording, draftId: string, timestamp: Date) {
  const media: PickedEvidence = {
    ...(recording.draftId ? OPEN : HIDDEN),
    id: recording.id,
    type: 'audio',
    uri: addressOf(recording),
    fileName: recordingName(recording) + ENDING,
    mimeType: 'audio/aac',
    timestamp,
  };
  return addPersistentEvidence({ draftId, media, isCurrent: () => true });
}

function localDateAndTime(at: Date): { date: string; time: string } {
  const two = (value: number) => String(value).padStart(2, '0');
  return {
    date: [at.getFullYear(), two(at.getMonth() + 1), two(at.getDate())].join('-'),
    time: [two(at.getHours()), two(at.getMinutes())].join(':'),
  };
}
