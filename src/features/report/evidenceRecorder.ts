// The recording that a person makes for a report, in the open. It belongs to the app and not to the screen: whoever has
// to leave in a hurry finds it in the report afterwards, since what was said cannot be recorded again.
import { noteFailure } from '../../core/diagnostics/noteFailure';
import { createWriteQueue } from '../../core/storage/writeQueue';
import { audioRecorder } from '../../phone/audioRecorder';
import { files } from '../../phone/files';
import { draftStorage } from '../drafts/draftStorage';
import { addPersistentEvidence } from '../drafts/evidenceFiles';
import { removeCacheCopy } from './removeCacheCopy';

type Ended = { draftId: string; uri: string };

export type EvidenceRecorderState = {
  /** `null` when nothing is being recorded. */
  startedAt: number | null;
  /** A recording could not be saved, such as on a full phone, and waits for another try. */
  hasUnsaved: boolean;
};

let running: { draftId: string } | null = null;
let waiting: Ended[] = [];
let state: EvidenceRecorderState = { startedAt: null, hasUnsaved: false };
const listeners = new Set<() => void>();
/** Whoever stops while it is still starting waits for it. */
const inTurn = createWriteQueue();

function show(change: Partial<EvidenceRecorderState>) {
  state = { ...state, ...change };
  for (const listener of [...listeners]) listener();
}

/** Rejects when the phone does not record: refused, or its one recorder is at work elsewhere. */
function start(draftId: string): Promise<void> {
  return inTurn(async () => {
    if (running) return;
    const next = { draftId };
    await audioRecorder.start({
      // The screen may go dark meanwhile. Without this the phone would pause, and nobody would know.
      background: true,
      onEnded: () => void saveWhenEnded(next),
    });
    running = next;
    show({ startedAt: Date.now() });
  });
}

/** Ends the recording and puts it into its report. Rejects when it can't; it then waits for another try. */
const save = (): Promise<void> => inTurn(endAndKeep);

/** The phone itself ended it. By the time this is told, a newer one may have begun. */
async function saveWhenEnded(which: typeof running): Promise<void> {
  await inTurn(async () => {
    if (running === which) await endAndKeep();
  }).catch(toldByState);
}

async function endAndKeep(): Promise<void> {
  const ended = await end();
  if (ended) waiting.push(ended);
  await keepWaiting();
}

async function end(): Promise<Ended | null> {
  if (!running) return null;
  const { draftId } = running;
  running = null;
  show({ startedAt: null });
  const uri = await audioRecorder.stop();
  if (!uri || !(await holdsSound(uri))) throw new Error('The recording holds no sound');
  return { draftId, uri };
}

/** In doubt it does: a recording is given up only when there is nothing in it. */
const holdsSound = (uri: string): Promise<boolean> =>
  files.info(uri).then(
    ({ size }) => Boolean(size),
    () => true,
  );

async function keepWaiting(): Promise<void> {
  const left: Ended[] = [];
  let failure: unknown;
  for (const recording of waiting) {
    try {
      await keep(recording);
    } catch (error) {
      noteFailure('evidence recording could not be saved', error);
      failure = error;
      if (await holdsSound(recording.uri)) left.push(recording);
    }
  }
  waiting = left;
  show({ hasUnsaved: left.length > 0 });
  if (failure) throw failure;
}

async function keep(recording: Ended): Promise<void> {
  const isAttached = await attach(recording);
  await removeCacheCopy(recording.uri);
  if (!isAttached) throw new Error('The report of the recording was deleted');
}

async function attach({ draftId, uri }: Ended): Promise<boolean> {
  const media = { type: 'audio', uri, fileName: `recording_${Date.now()}.m4a`, captureSource: 'microphone' } as const;
  if (await addPersistentEvidence({ draftId, media, isCurrent: () => true })) return true;
  // It also gives up when other reports were put back meanwhile, and this one may still be among them.
  return (await draftStorage.getDraft(draftId)) !== null && attach({ draftId, uri });
}

/** Only for someone who chose to lose it. Never fails. */
const discard = (): Promise<void> => inTurn(endAndForget);

async function endAndForget(): Promise<void> {
  const ended = await end().catch(() => null);
  if (ended) await removeCacheCopy(ended.uri);
}

/** A recording goes with its report. */
draftStorage.subscribe((event) => {
  if (event.type === 'clear') void forget(() => true);
  if (event.type === 'delete') void forget((draftId) => draftId === event.draftId);
});

function forget(isGone: (draftId: string) => boolean): Promise<void> {
  return inTurn(async () => {
    if (running && isGone(running.draftId)) await endAndForget();
    const gone = waiting.filter(({ draftId }) => isGone(draftId));
    waiting = waiting.filter((recording) => !gone.includes(recording));
    await Promise.all(gone.map(({ uri }) => removeCacheCopy(uri)));
    show({ hasUnsaved: waiting.length > 0 });
  });
}

/** Nobody waits for it: what could not be saved shows in the state. */
export function toldByState(): void {}

export const evidenceRecorder = {
  start,
  save,
  /** Tries those again that could not be saved, whatever is being recorded now. */
  retry: () => inTurn(keepWaiting),
  discard,
  current: () => state,
  subscribe(listener: () => void) {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};
