// The app's one recorder. It belongs to no screen: whoever has to leave in a hurry finds the sound in a report afterwards,
// since what was said cannot be recorded again.
import { noteFailure } from '../../core/diagnostics/noteFailure';
import { createWriteQueue } from '../../core/storage/writeQueue';
import { audioRecorder } from '../../phone/audioRecorder';
import { crypto } from '../../phone/crypto';
import { draftStorage } from './draftStorage';
import { keepRecording, listRecordings, type Recording, recordingName, removeRecording } from './recordingFiles';

export type RunningRecording = Recording & { startedAt: number };
/** `hasFile`: the phone gave it a file. Without one there may still be the sound until it failed. */
export type EndedRecording = RunningRecording & { hasFile: boolean };
type IsMeant = (recording: Recording) => boolean;

let running: RunningRecording | null = null;
/** Being recorded, kept or thrown away: not left lying, and nobody else's to take up. */
const inHand = new Set<string>();
const listeners = new Set<() => void>();
const inTurn = createWriteQueue();
const sweepInTurn = createWriteQueue();

function show(next: RunningRecording | null) {
  running = next;
  for (const listener of [...listeners]) listener();
}

/** Rejects when the phone does not record: refused, or its one recorder is at work. */
function start(options: {
  draftId?: string;
  longestMs?: number;
  /** The phone itself has ended it. By the time this is told, a newer one may have begun. */
  onEnded: (isMeant: IsMeant) => void;
}): Promise<void> {
  const { draftId, longestMs, onEnded } = options;
  return inTurn(async () => {
    const next = { id: crypto.randomUUID(), draftId, startedAt: Date.now() };
    inHand.add(next.id);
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

/** Whoever ends it has to keep it or throw it away; a second caller gets `null`. */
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

/** Gives the report that has it now, or `null` when there is no sound in it. After a failure it waits for another try. */
async function keep(recording: Recording): Promise<string | null> {
  try {
    return await keepRecording(recording, recording.draftId);
  } catch (error) {
    noteFailure('recording could not be saved', error);
    throw error;
  } finally {
    inHand.delete(recording.id);
  }
}

/** Only for someone who chose to lose it. Never fails. */
async function discard(isMeant: IsMeant): Promise<void> {
  try {
    const ended = await stop(isMeant);
    if (ended) await removeRecording(ended);
  } catch (error) {
    noteFailure('recording could not be deleted', error);
  }
}

/** Takes up what could not be kept, also by an earlier start of the app. Never fails, and gives what has to wait on. */
function keepLeft(openDraftId?: string): Promise<Recording[]> {
  return sweepInTurn(async () => {
    const all = await listLeft();
    const left = all.filter(({ id }) => !inHand.has(id));
    const outcomes = await Promise.allSettled(left.map((recording) => keepRecording(recording, openDraftId)));
    return left.filter((_, index) => outcomes[index]?.status === 'rejected');
  });
}

const listLeft = () =>
  listRecordings().catch((error) => {
    noteFailure('left recordings could not be listed', error);
    return [];
  });

/** A recording goes with its report. */
draftStorage.subscribe((event) => {
  if (event.type === 'clear') void forget(() => true);
  if (event.type === 'delete') void forget(({ draftId }) => draftId === event.draftId);
});

async function forget(isGone: IsMeant): Promise<void> {
  await discard(isGone);
  const left = await listLeft();
  await Promise.allSettled(left.filter(isGone).map(removeRecording));
}

export const recorder = {
  current: () => running,
  subscribe(listener: () => void) {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
  start,
  stop,
  keep,
  discard,
  keepLeft,
};
