// What the microphone heard and the camera saw can't be had again. It depends on no screen: however a person leaves, and
// whatever the phone refuses, the file stays until it is in its report.
import { createListeners } from '~/core/createListeners';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { createWriteQueue } from '~/core/storage/writeQueue';
import { files } from '~/phone/files';
import { draftStorage } from '../store/draftStorage';
import {
  addressOf,
  belongsTo,
  type Capture,
  isPhoto,
  listCaptures,
  putIntoReport,
  removeCapture,
} from './capturedFiles';
import { addressesIn } from './generatedFiles';
import { cameraFolder } from './managedEvidence';

type IsMeant = (capture: Capture) => boolean;

/** Being recorded, photographed or added to a report. Deleting that report removes them here. */
const inHand = new Map<string, Capture>();
const sweepInTurn = createWriteQueue();
const putAwayListeners = createListeners();
/** Two photos must not take the same file. */
const fetchInTurn = createWriteQueue();

/**
 * Rejects if it could not be saved now; `keepLeft` then tries again. `openDraftId` is the report that the person has open.
 */
async function keep(capture: Capture, openDraftId?: string) {
  const isCurrent = () => inHand.has(capture.id);
  try {
    if (isPhoto(capture)) await fetchInTurn(() => fetchFromCamera(capture));
    const kept = await putIntoReport(capture, isCurrent, openDraftId);
    return isCurrent() ? kept : 'deleted';
  } catch (error) {
    if (!isCurrent()) return 'deleted';
    noteFailure('a recording or photo could not be saved', error);
    throw error;
  } finally {
    if (!inHand.delete(capture.id)) await removeCapture(capture);
    putAwayListeners.tell();
  }
}

/**
 * A photo's file is empty until the photo takes its place. When Android closed the app behind the camera, the photo still lies
 * where the camera put it, perhaps beside an unfinished copy.
 */
async function fetchFromCamera(photo: Capture): Promise<void> {
  const { size, modifiedAt: askedAt = 0 } = await files.info(addressOf(photo));
  if (size) return;
  /** When the others were asked for that still lie there, too. */
  const othersAskedAt: number[] = [];
  for (const other of (await listCaptures()).filter(isPhoto)) {
    const { size: otherSize, modifiedAt = 0 } = await files.info(addressOf(other));
    if (!otherSize && other.id !== photo.id) othersAskedAt.push(modifiedAt);
  }
  // Some phones tell whole seconds only, so the next may have been asked for at the time of this one.
  const nextAskedAt = Math.min(...othersAskedAt.filter((time) => time >= askedAt));
  const found: { uri: string; modifiedAt: number }[] = [];
  for (const uri of await addressesIn(cameraFolder())) {
    const { size: photoSize, modifiedAt = 0 } = await files.info(uri);
    if (photoSize && modifiedAt >= askedAt && modifiedAt <= nextAskedAt) found.push({ uri, modifiedAt });
  }
  const [first, ...copies] = found.sort((a, b) => a.modifiedAt - b.modifiedAt);
  if (!first) return;
  await files.move(first.uri, addressOf(photo));
  // While others wait, one of these may be theirs. What is left goes with the other files that nobody needs.
  if (othersAskedAt.length === 0) await Promise.all(copies.map(({ uri }) => files.remove(uri)));
}

/**
 * Saves what could not be saved before, also by an earlier run of the app. Never fails, and returns what still has to wait.
 */
function keepLeft(openDraftId?: string): Promise<Capture[]> {
  return sweepInTurn(async () => {
    const left = (await list()).filter(({ id }) => !inHand.has(id));
    for (const capture of left) inHand.set(capture.id, capture);
    const outcomes = await Promise.allSettled(left.map((capture) => keep(capture, openDraftId)));
    return left.filter((_, index) => outcomes[index]?.status === 'rejected');
  });
}

const list = () =>
  listCaptures().catch((error): Capture[] => {
    noteFailure('recordings and photos could not be listed', error);
    return [];
  });

/** Deletes them wherever they are. Never fails. */
function forget(isGone: IsMeant): Promise<void> {
  for (const capture of [...inHand.values()]) if (isGone(capture)) inHand.delete(capture.id);
  return sweepInTurn(async () => {
    await Promise.all((await list()).filter(isGone).map(removeCapture));
  });
}

draftStorage.subscribe((event) => {
  if (event.type === 'clear') void forget(() => true);
  if (event.type === 'delete') void forget(belongsTo(event.draftId));
});

export const captures = {
  /** Until it is kept or let go, nobody else touches it. */
  hold(capture: Capture) {
    inHand.set(capture.id, capture);
  },
  letGo(capture: Capture) {
    inHand.delete(capture.id);
  },
  keep,
  keepLeft,
  forget,
  /** Tells each time that the file of a recording or photo has come to its place in a report, or could not. */
  onPutAway: putAwayListeners.add,
};
