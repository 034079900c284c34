// The app's only recorder. It doesn't depend on a screen: a person who has to leave quickly finds the sound in a report
// afterwards, because it can't be recorded again.
import { createListeners } from '~/core/createListeners';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { createWriteQueue } from '~/core/storage/writeQueue';
import { audioRecorder } from '~/phone/audioRecorder';
import { crypto } from '~/phone/crypto';
import { draftStorage } from '../store/draftStorage';
import {
  belongsTo,
  keepRecording,
  listRecordings,
  type Recording,
  recordingName,
  removeRecording,
} from './recordingFiles';

export type RunningRecording = Recording & { startedAt: number };
/** `hasFile` is true if the phone returned a file. Without it there may still be the sound up to the failure. */
export type EndedRecording = RunningRecording & { hasFile: boolean };
type IsMeant = (recording: Recording) => boolean;

let running: RunningRecording | null = null;
/** Recordings that are running or being added to a report. Deleting that report removes them here. */
const inHand = new Map<string, Recording>();
const listeners = createListeners();
const inTurn = createWriteQueue();
const sweepInTurn = createWriteQueue();

function show(next: RunningRecording | null) {
  running = next;
  listeners.tell();
}

/** Rejects if the phone can't record, because permission is missing or another recording is running. */
function start(options: {
  /** Missing for a hidden recording. */
  draftId?: string;
  longestMs?: number;
  /** Called when the phone itself has ended the recording. A newer one may already be running then. */
  onEnded: (isMeant: IsMeant) => void;
}): Promise<void> {
  const { draftId, longestMs, onEnded } = options;
  return inTurn(async () => {
    const next = { id: crypto.randomUUID(), draftId, startedAt: Date.now() };
    inHand.set(next.id, next);
    try {
      await audioRecorder.start({
        keepAs: recordingName(next),
        longestMs,
        onEnded: () => onEnded(({ id }) => id === next.id),
      });
    } catch (error) {
      inHand.delete(next.id);
      throw error;
    }
    show(next);
  });
}

/** The caller that ends the recording has to save it; a second caller gets `null`. */
function stop(isMeant: IsMeant): Promise<EndedRecording | null> {
  return inTurn(async () => {
    const ended = running;
    if (!ended || !isMeant(ended)) return null;
    show(null);
    const address = await audioRecorder.stop().catch((error) => {
      noteFailure('recorder failed to stop', error);
      return null;
    });
    return { ...ended, hasFile: address !== null };
  });
}

/** Rejects if it could not be saved now. `keepLeft` then tries again. */
const keep = (ended: EndedRecording) => putIntoReport(ended, ended.draftId);

async function putIntoReport(recording: Recording, openDraftId?: string) {
  const isCurrent = () => inHand.has(recording.id);
  try {
    const kept = await keepRecording(recording, isCurrent, openDraftId);
    return isCurrent() ? kept : 'deleted';
  } catch (error) {
    if (!isCurrent()) return 'deleted';
    noteFailure('recording could not be saved', error);
    throw error;
  } finally {
    inHand.delete(recording.id);
  }
}

/**
 * Saves recordings that could not be saved before, also by an earlier run of the app. Never fails, and returns those
 * that still have to wait.
 */
function keepLeft(openDraftId?: string): Promise<Recording[]> {
  return sweepInTurn(async () => {
    const left = (await list()).filter(({ id }) => !inHand.has(id));
    for (const recording of left) inHand.set(recording.id, recording);
    const outcomes = await Promise.allSettled(left.map((recording) => putIntoReport(recording, openDraftId)));
    return left.filter((_, index) => outcomes[index]?.status === 'rejected');
  });
}

const list = () =>
  listRecordings().catch((error): Recording[] => {
    noteFailure('recordings could not be listed', error);
    return [];
  });

/** Deletes them wherever they are. Never fails. */
function forget(isGone: IsMeant): Promise<void> {
  for (const recording of [...inHand.values()]) if (isGone(recording)) inHand.delete(recording.id);
  const stopped = stop(isGone);
  return sweepInTurn(async () => {
    await stopped;
    await Promise.all((await list()).filter(isGone).map(removeRecording));
  });
}

/** Deletes the recordings of a deleted report. */
draftStorage.subscribe((event) => {
  if (event.type === 'clear') void forget(() => true);
  if (event.type === 'delete') void forget(belongsTo(event.draftId));
});

export const recorder = {
  current: (isMeant: IsMeant) => (running && isMeant(running) ? running : null),
  subscribe(listener: () => void) {
    return listeners.add(listener);
  },
  start,
  stop,
  keep,
  keepLeft,
  /** Called only after the person chose to delete the recording. Never fails. */
  discard: (recording: Recording) => forget(({ id }) => id === recording.id),
};
