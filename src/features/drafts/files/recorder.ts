// The app's only recorder. It doesn't depend on a screen: a person who has to leave quickly finds the sound in a report
// afterwards, because it can't be recorded again.
import { createListeners } from '~/core/createListeners';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { createWriteQueue } from '~/core/storage/writeQueue';
import { audioRecorder } from '~/phone/audioRecorder';
import { crypto } from '~/phone/crypto';
import { draftStorage } from '../store/draftStorage';
import { belongsTo, type Capture, captureName } from './capturedFiles';
import { captures } from './captures';

export type RunningRecording = Capture & { startedAt: number };
/** `hasFile` is true if the phone returned a file. Without it there may still be the sound up to the failure. */
export type EndedRecording = RunningRecording & { hasFile: boolean };
type IsMeant = (recording: Capture) => boolean;

let running: RunningRecording | null = null;
const listeners = createListeners();
const inTurn = createWriteQueue();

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
    const next = { id: crypto.randomUUID(), draftId, ending: '.aac', startedAt: Date.now() } as const;
    captures.hold(next);
    try {
      await audioRecorder.start({
        keepAs: captureName(next),
        longestMs,
        onEnded: () => onEnded(({ id }) => id === next.id),
      });
    } catch (error) {
      captures.letGo(next);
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

async function forget(isGone: IsMeant): Promise<void> {
  await stop(isGone);
  // Only now, because a recording that was just starting has a file only since then.
  await captures.forget(isGone);
}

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
  keep: (ended: EndedRecording) => captures.keep(ended, ended.draftId),
  /** Called only after the person chose to delete the recording. Never fails. */
  discard: (recording: Capture) => forget(({ id }) => id === recording.id),
};
