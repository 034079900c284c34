import { createListeners } from '~/core/createListeners';
import { isDecoyHeld } from '~/core/decoyHold';
import { noteFailure, warnOfFailure } from '~/core/diagnostics/noteFailure';
import { notify } from '~/core/dialogs/dialogs';
import { withStartupFallback } from '~/core/startupTiming';
import { createWriteQueue } from '~/core/storage/writeQueue';
import { isHidden } from '~/features/drafts/files/capturedFiles';
import { type EndedRecording, recorder } from '~/features/drafts/files/recorder';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { STEALTH_RECORDING_COPY as COPY } from '~/i18n/safetyCopy';
import { appState } from '~/phone/appState';
import { audioRecorder } from '~/phone/audioRecorder';
import { location } from '~/phone/location';
import { stealthCues } from './stealthCues';
import { stealthSettings } from './stealthSettings';
import { checkMicrophoneSilently, decideStealthTrigger, isPermissionGranted } from './stealthTriggers';

const HEARTBEAT_EVERY_MS = 30_000;
const LONGEST_MS = 1_800_000;
const LOCATION_LIMIT_MS = 15_000;

let heartbeat: ReturnType<typeof setInterval> | undefined;
const saved = createListeners<[draftId: string]>();
/**
 * Gestures are handled one after the other. Saving is not part of that, so that the next recording never waits for the
 * last one.
 */
const inTurn = createWriteQueue();

const isRecording = () => recorder.current(isHidden) !== null;
/** A vibration while the calculator is shown would give it away. */
const areCuesOn = () => stealthSettings.current().enableVibration && !isDecoyHeld();

/** Handles one shake or one secret tap pattern. Never fails, and resolves when everything it started is done. */
async function trigger(): Promise<void> {
  try {
    const ended = await inTurn(async () => {
      const microphoneGranted = isRecording() || (await checkMicrophoneSilently(audioRecorder.permission));
      // Checked only now, because it may have been switched off while the phone was asked.
      const autoRecordEnabled = stealthSettings.current().enableAutoRecord;
      const decision = decideStealthTrigger({ autoRecordEnabled, isRecording: isRecording(), microphoneGranted });
      if (decision === 'start') await start();
      if (decision !== 'stop') return null;
      stealthCues.triggerConfirm(areCuesOn());
      return recorder.stop(isHidden);
    });
    if (ended) await keep(ended);
  } catch (error) {
    noteFailure('stealth trigger handling failed', error);
  }
}

async function start(): Promise<void> {
  try {
    await recorder.start({ longestMs: LONGEST_MS, onEnded: (isMeant) => void end(isMeant) });
    stealthCues.triggerConfirm(areCuesOn());
  } catch (error) {
    noteFailure('stealth recording start failed', error);
  }
}

/** The vibration continues until the recording ends, however it ends. */
recorder.subscribe(() => {
  clearInterval(heartbeat);
  if (!isRecording()) stealthCues.cancel();
  else if (areCuesOn()) {
    heartbeat = setInterval(() => stealthCues.recordingHeartbeat(areCuesOn()), HEARTBEAT_EVERY_MS);
  }
});

/** Called when the recording ended for another reason than a gesture. */
async function end(isMeant = isHidden): Promise<void> {
  const ended = await recorder.stop(isMeant);
  if (ended) await keep(ended);
}

async function keep(ended: EndedRecording): Promise<void> {
  const kept = await recorder.keep(ended).catch(() => 'waiting' as const);
  if (kept === 'deleted') return;
  if (kept === 'waiting') return tellNotSaved(COPY.keptMessage);
  if (kept === 'empty') return tellNotSaved(ended.hasFile ? COPY.emptyFileMessage : COPY.noFileMessage);
  stealthCues.stopConfirm(areCuesOn());
  saved.tell(kept.draftId);
  void addPlace(kept.draftId);
}

/** Only while the app is open and its owner can see it. */
function tellNotSaved(message: string) {
  if (appState.current() === 'active' && !isDecoyHeld()) void notify({ title: COPY.notSavedTitle, message });
}

/** The place is added when the phone finds it, unless somebody has entered one meanwhile. */
async function addPlace(draftId: string): Promise<void> {
  try {
    if (!isPermissionGranted(await location.permission())) return;
    const coordinates = await withStartupFallback(
      location.position('balanced', { silently: true }),
      LOCATION_LIMIT_MS,
      null,
    );
    if (!coordinates) return;
    await draftStorage.updateExistingDraft(draftId, (draft) =>
      draft.location?.address === COPY.locationMissing
        ? { location: { ...draft.location, address: COPY.locationCaptured, coordinates } }
        : null,
    );
  } catch (error) {
    warnOfFailure('stealth location capture failed', error);
  }
}

stealthSettings.subscribe(() => {
  if (!stealthSettings.current().enableAutoRecord) void end();
});

export const stealthRecorder = {
  trigger,
  isRecording,
  onRecordingChange: recorder.subscribe,
  /** Called with the report that a recording became. */
  onSaved: saved.add,
};
