// A hidden recording on its way into a draft. The file is named after the draft it becomes, so that a way cut short by
// a failure or a closed app is gone on from where it ended, and never twice.
import { createWriteQueue } from '../../core/storage/writeQueue';
import { STEALTH_RECORDING_COPY as COPY } from '../../i18n/safetyCopy';
import { files } from '../../phone/files';
import { draftStorage } from '../drafts/draftStorage';
import { addPersistentEvidence } from '../drafts/evidenceFiles';
import { recordingsFolder } from '../drafts/managedEvidence';

const inTurn = createWriteQueue();
const ENDING = '.aac';
const addressOf = (draftId: string) => recordingsFolder() + draftId + ENDING;

/** The drafts that recordings still lying here are meant for. */
export async function listLeftRecordings(): Promise<string[]> {
  const folder = recordingsFolder();
  const names = folder ? await files.list(folder) : [];
  return names.filter((name) => name.endsWith(ENDING)).map((name) => name.slice(0, -ENDING.length));
}

/** Gives false when there is no sound to keep. Rejects, and leaves the file, when it could not be kept now. */
export function keepRecording(draftId: string): Promise<boolean> {
  return inTurn(async () => {
    const uri = addressOf(draftId);
    const draft = await draftStorage.getDraft(draftId);
    const isAttached = draft?.mediaFiles?.some(({ isFromStealth }) => isFromStealth);
    const { size, modifiedAt } = await files.info(uri);
    if (size && !isAttached) {
      if (!draft) await createDraft(draftId, modifiedAt ? new Date(modifiedAt) : new Date());
      await attach(draftId, uri);
    }
    await files.remove(uri);
    return isAttached || Boolean(size);
  });
}

export const removeRecording = (draftId: string) => inTurn(() => files.remove(addressOf(draftId)));

async function createDraft(draftId: string, at: Date) {
  await draftStorage.saveDraft({
    id: draftId,
    currentStep: 'EvidenceDetail',
    textEvidence: COPY.note,
    location: { address: COPY.locationMissing },
    datetime: { ...localDateAndTime(at), accuracy: 'estimated' },
  });
}

async function attach(draftId: string, uri: string) {
  const attached = await addPersistentEvidence({
    draftId,
    media: {
      type: 'audio',
      uri,
      fileName: draftId + ENDING,
      mimeType: 'audio/aac',
      captureSource: 'stealth_auto',
      isFromStealth: true,
      description: COPY.note,
    },
    isCurrent: () => true,
  });
  if (!attached) throw new Error('The draft changed while the recording was attached');
}

function localDateAndTime(at: Date): { date: string; time: string } {
  const two = (value: number) => String(value).padStart(2, '0');
  return {
    date: [at.getFullYear(), two(at.getMonth() + 1), two(at.getDate())].join('-'),
    time: [two(at.getHours()), two(at.getMinutes())].join(':'),
  };
}
