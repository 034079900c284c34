// The app's one recorder. It belongs to no screen: whoever has to leave in a hurry finds the sound in a report afterwards,
// since what was said cannot be recorded again.
import { noteFailure } from '../../core/diagnostics/noteFailure';
import { createWriteQueue } from '../../core/storage/writeQueue';
import { audioRecorder } from '../../phone/audioRecorder';
import { crypto } from '../../phone/crypto';
import { draftStorage } from './draftStorage';
import {
  belongsTo,
  keepRecording,
  listRecordings,
  type Recording,
  recordingName,
  removeRecording,
} from './recordingFiles';

export type RunningRecording = Recording & { startedAt: number };
/** `hasFile`: the phone gave it a file. Without one there may still be the sound until it failed. */
export type EndedRecording = RunningRecording & { hasFile: boolean };
type IsMeant = (recording: Recording) => boolean;

let running: RunningRecording | null = null;
/** Being recorded or on its way into a report. Whoever deletes that report takes it out. */
const inHand = new Map<string, Recording>();
const listeners = new Set<() => void>();
const inTurn = createWriteQueue();
const sweepInTurn = createWriteQueue();

function show(next: RunningRecording | null) {
  running = next;
  for (const listener of [...listeners]) listener();
}

/** Rejects when the phone does not record: refused, or its one recorder is at work. */
function start(options: {
  /** Left out for a hidden one. */
  draftId?: string;
  longestMs?: number;
  /** The phone itself has ended it. By the time this is told, a newer one may have begun. */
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

/** Whoever ends it has to keep it; a second caller gets `null`. */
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

/** Rejects when it could not be kept now; it then waits for `keepLeft`. */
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

/** Takes up what could not be kept, also by an earlier start of the app. Never fails, and gives what has to wait on. */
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

/** Wherever they are on their way. Never fails. */
function forget(isGone: IsMeant): Promise<void> {
  for (const recording of [...inHand.values()]) if (isGone(recording)) inHand.delete(recording.id);
  const stopped = stop(isGone);
  return sweepInTurn(async () => {
    await stopped;
    await Promise.all((await list()).filter(isGone).map(removeRecording));
  });
}

/** A recording goes with its report. */
draftStorage.subscribe((event) => {
  if (event.type === 'clear') void forget(() => true);
  if (event.type === 'delete') void forget(belongsTo(event.draftId));
});

export const recorder = {
  current: (isMeant: IsMeant) => (running && isMeant(running) ? running : null),
  subscribe(listener: () => void) {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
  start,
  stop,
  keep,
  keepLeft,
  /** Only for someone who chose to lose it. Never fails. */
  discard: (recording: Recording) => forget(({ id }) => id === recording.id),
};
