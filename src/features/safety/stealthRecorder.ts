// The hidden recorder. It belongs to the whole app: no screen that goes away stops it, and whatever ends it, the sound
// becomes a draft. Nothing on screen ever shows that it runs.
import { isDecoyHeld } from '../../core/decoyHold';
import { devPrivacyError, devPrivacyWarn, getPrivacySafeErrorReason } from '../../core/diagnostics/privacyDiagnostics';
import { withStartupFallback } from '../../core/startupTiming';
import { createWriteQueue } from '../../core/storage/writeQueue';
import { STEALTH_RECORDING_COPY as COPY } from '../../i18n/safetyCopy';
import { alerts } from '../../phone/alerts';
import { appState } from '../../phone/appState';
import { audioRecorder } from '../../phone/audioRecorder';
import { location } from '../../phone/location';
import { draftStorage } from '../drafts/draftStorage';
import { keepRecording, listLeftRecordings, removeRecording } from './leftRecordings';
import { stealthCues } from './stealthCues';
import { stealthSettings } from './stealthSettings';
import { checkMicrophoneSilently, decideStealthTrigger, isPermissionGranted } from './stealthTriggers';

const HEARTBEAT_EVERY_MS = 30_000;
const LONGEST_MS = 1_800_000;
const LOCATION_LIMIT_MS = 15_000;

type Recording = { draftId: string; heartbeat?: ReturnType<typeof setInterval> };

let recording: Recording | null = null;
const recordingListeners = new Set<() => void>();
const savedListeners = new Set<(draftId: string) => void>();
/** Starting and stopping take their turns; saving does not, so that the next recording never waits for the last. */
const inTurn = createWriteQueue();

/** A phone that buzzes beside the calculator would give its owner away. */
const areCuesOn = () => stealthSettings.current().enableVibration && !isDecoyHeld();

/** One shake, or one secret tap pattern. Never fails, and is done when what it caused is done. */
async function trigger(): Promise<void> {
  try {
    const ended = await inTurn(async () => {
      const isRecording = recording !== null;
      const decision = decideStealthTrigger({
        autoRecordEnabled: stealthSettings.current().enableAutoRecord,
        isRecording,
        microphoneGranted: isRecording || (await checkMicrophoneSilently(audioRecorder.permission)),
      });
      if (decision === 'start' && (await start())) stealthCues.triggerConfirm(areCuesOn());
      if (decision !== 'stop' || !recording) return null;
      stealthCues.triggerConfirm(areCuesOn());
      return stop(recording);
    });
    if (ended) await keep(ended);
  } catch (error) {
    report('stealth trigger handling failed', error);
  }
}

async function start(): Promise<boolean> {
  const next: Recording = { draftId: draftStorage.generateDraftId() };
  try {
    await audioRecorder.start({
      background: true,
      keepAs: next.draftId,
      longestMs: LONGEST_MS,
      onEnded: () => void end(next),
    });
  } catch (error) {
    report('stealth recording start failed', error);
    return false;
  }
  if (areCuesOn()) {
    next.heartbeat = setInterval(() => stealthCues.recordingHeartbeat(areCuesOn()), HEARTBEAT_EVERY_MS);
  }
  setRecording(next);
  return true;
}

/** Ends this recording if it still runs, for any reason but a gesture. */
async function end(which: Recording): Promise<void> {
  try {
    const ended = await inTurn(async () => (recording === which ? stop(which) : null));
    if (ended) await keep(ended);
  } catch (error) {
    report('stealth recording stop failed', error);
  }
}

type Ended = { draftId: string; hasAddress: boolean };

async function stop({ draftId, heartbeat }: Recording): Promise<Ended> {
  clearInterval(heartbeat);
  stealthCues.cancel();
  const address = await audioRecorder.stop().catch((error) => {
    // The file may still hold everything up to now.
    report('stealth recording stop failed', error);
    return null;
  });
  setRecording(null);
  return { draftId, hasAddress: address !== null };
}

async function keep({ draftId, hasAddress }: Ended): Promise<void> {
  try {
    if (!(await keepRecording(draftId))) return tellNotSaved(hasAddress ? COPY.emptyFileMessage : COPY.noFileMessage);
  } catch (error) {
    report('stealth incident draft save failed', error);
    return tellNotSaved(COPY.keptMessage);
  }
  stealthCues.stopConfirm(areCuesOn());
  for (const listener of [...savedListeners]) listener(draftId);
  void addPlace(draftId);
}

/** Only where the app is open for its owner to see. */
function tellNotSaved(message: string) {
  if (appState.current() === 'active' && !isDecoyHeld()) alerts.alert(COPY.notSavedTitle, message);
}

/** The place follows when the phone finds it, unless somebody has written one meanwhile. */
async function addPlace(draftId: string): Promise<void> {
  try {
    if (!isPermissionGranted(await location.permission())) return;
    const coordinates = await withStartupFallback(location.position('balanced'), LOCATION_LIMIT_MS, null);
    if (!coordinates) return;
    await draftStorage.updateExistingDraft(draftId, (draft) =>
      draft.location?.address === COPY.locationMissing
        ? { location: { ...draft.location, address: COPY.locationCaptured, coordinates } }
        : null,
    );
  } catch (error) {
    devPrivacyWarn('stealth location capture failed', { reason: getPrivacySafeErrorReason(error) });
  }
}

/** Takes up what an earlier start of the app could not finish. In silence: the next start tries what fails again. */
async function keepLeftRecordings(): Promise<void> {
  try {
    const left = await inTurn(async () => {
      const all = await listLeftRecordings();
      return all.filter((draftId) => draftId !== recording?.draftId);
    });
    await Promise.allSettled(left.map(keepRecording));
  } catch (error) {
    report('stealth incident draft save failed', error);
  }
}

function setRecording(next: Recording | null) {
  recording = next;
  for (const listener of [...recordingListeners]) listener();
}

stealthSettings.subscribe(() => {
  if (recording && !stealthSettings.current().enableAutoRecord) void end(recording);
});

/** Whoever deletes all reports also deletes what is just being heard. */
draftStorage.subscribe(({ type }) => {
  if (type === 'clear' && recording) void discard(recording);
});

async function discard(which: Recording): Promise<void> {
  const ended = await inTurn(async () => (recording === which ? stop(which) : null));
  if (ended) await removeRecording(ended.draftId);
}

function report(message: string, error: unknown) {
  devPrivacyError(message, { reason: getPrivacySafeErrorReason(error) });
}

function subscribeTo<Listener>(listeners: Set<Listener>) {
  return (listener: Listener) => {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  };
}

export const stealthRecorder = {
  trigger,
  keepLeftRecordings,
  isRecording: () => recording !== null,
  onRecordingChange: subscribeTo(recordingListeners),
  onSaved: subscribeTo(savedListeners),
};
