// Downloads, checks and starts the model. However many callers ask, it runs once, and the status always shows the true
// step.
import { isDecoyHeld, subscribeDecoyHold } from '~/core/decoyHold';
import { noteFailure, warnOfFailure } from '~/core/diagnostics/noteFailure';
import { createWriteQueue } from '~/core/storage/writeQueue';
import { LOCAL_ASSISTANT_STATUS_COPY as COPY } from '~/i18n/localAiCopy';
import { appState } from '~/phone/appState';
import {
  cancelActiveModelDownload,
  ModelDownloadCancelledError,
  ModelDownloadPausedError,
  pauseActiveModelDownload,
} from '../files/activeDownload';
import type { LargeModelDownloadAuthorization } from '../files/downloadAuthorization';
import { inspectModelAvailability, type ModelAvailability } from '../files/modelAvailability';
import type { OnModelProgress } from '../files/modelVerification';
import { removeModelArtifacts } from '../files/removeModelArtifacts';
import { assertAssistantEnabled, localAssistantConfig } from '../localAssistantConfig';
import type { LocalModelConfig } from '../models/localModels';
import {
  describeLocalAssistantFailure,
  emitArtifactBlockedState,
  getActiveLocalModelConfig,
  unloadLocalAssistantRuntime,
} from './activeModel';
import {
  emitReady,
  emitState,
  getLocalAssistantStatus,
  isPreparing,
  type LocalAssistantStatus,
} from './assistantStatus';
import { localModelEngine } from './modelEngine';
import { clearReadyState, hasPersistedReadyState, persistReadyState } from './readyState';
import { enforceTunedArtifactRuntimeControl } from './runtimeControl';

/**
 * Takes the active model from whatever files are present to one that has answered the engine's
 * probe, and publishes the steps as status. Direct requests and automatic starts both end in
 * performLocalAssistantPreparation, which hands the work to localModelEngine.ensureReady and turns
 * its progress into status through adaptProgress. The promises in running and
 * runningAutomaticStart let simultaneous callers share one attempt, and running also keeps slower
 * file checks from overwriting newer status. The screen is kept awake during a preparation, but
 * not in the background or while a decoy is held.
 */
const KEEP_AWAKE_TAG = 'koralune-local-assistant-preparation';

/** Whole percents. */
export type OnPercent = (percent: number) => void;

let isInForeground = true;
/**
 * What was last asked for, not what the phone has confirmed: it changes before the request is
 * sent, so that a second caller doesn't send the same one.
 */
let isKeptAwake = false;
const keepAwakeInTurn = createWriteQueue();
/**
 * Set from the start of a preparation until it has settled. File checks that finish in between
 * look at it before they touch the status.
 */
let running: Promise<void> | null = null;
let runningAutomaticStart: Promise<boolean> | null = null;

export function isLocalAssistantPreparationPausedError(error: unknown): boolean {
  return error instanceof ModelDownloadPausedError;
}

export function isLocalAssistantPreparationCancelledError(error: unknown): boolean {
  return error instanceof ModelDownloadCancelledError;
}

/** Resolves when the model is ready. Whoever asks while it is under way waits for the same preparation. */
export async function prepareLocalAssistant(
  onPercent?: OnPercent,
  authorization?: LargeModelDownloadAuthorization,
): Promise<void> {
  assertAssistantEnabled();
  if (getLocalAssistantStatus().state === 'ready') return;
  // Only the first caller's onPercent and authorization are used; those who join later just wait
  // for the result. The promise is cleared after a failure too, so the next request makes a fresh
  // attempt.
  running ??= performLocalAssistantPreparation(onPercent, authorization).finally(() => {
    running = null;
  });
  return running;
}

/** The first check of which files are on the phone. */
export async function hydrateLocalAssistantPreparationState(): Promise<void> {
  const { state } = getLocalAssistantStatus();
  // Runs only from idle or error, so that a later call can't push a ready, downloaded or busy
  // status back to checking.
  if (!localAssistantConfig.enabled || (state !== 'idle' && state !== 'error')) return;
  const entry = getActiveLocalModelConfig();
  if (await isWithheld(entry)) return;
  // The engine can still hold a verified model while the status says idle or error; then the
  // status is corrected without looking at files.
  if (localModelEngine.isReady(entry)) return emitReady();
  const nothingYet = { percent: 0, resumable: false, receivedBytes: 0, totalBytes: entry.runtime.approximateSizeBytes };
  emitState({ state: 'checking', ...nothingYet });
  try {
    emitFound(await inspectModelAvailability(entry), entry);
  } catch (error) {
    // Puts the status back so that it doesn't stay at checking. A preparation that began meanwhile
    // has its own status, which is left alone.
    if (!running) emitState({ state: 'idle', ...nothingYet });
    throw error;
  }
}

/** Checks again, also a model that was complete before. Never fails. */
export async function refreshLocalAssistantStatus(): Promise<LocalAssistantStatus> {
  const before = getLocalAssistantStatus();
  if (!localAssistantConfig.enabled || before.state === 'ready' || isPreparing(before)) return before;
  try {
    const entry = getActiveLocalModelConfig();
    if (await isWithheld(entry)) return getLocalAssistantStatus();
    if (localModelEngine.isReady(entry)) emitReady();
    else emitFound(await inspectModelAvailability(entry), entry);
  } catch (error) {
    // The failure is only logged, and the caller gets the status as it stands, unlike
    // hydrateLocalAssistantPreparationState, which throws it on.
    warnOfFailure('local assistant availability check failed', error);
  }
  return getLocalAssistantStatus();
}

/** Starts a model that is already here; false when there was nothing to start, or it failed. */
export function startAutomaticLocalAssistantPreparation(onPercent?: OnPercent): Promise<boolean> {
  return startAutomatically(onPercent, false);
}

/** The same, but only for a model that has been ready before. */
export function resumeVerifiedLocalAssistantPreparation(onPercent?: OnPercent): Promise<boolean> {
  return startAutomatically(onPercent, true);
}

export async function pauseLocalAssistantPreparation(): Promise<boolean> {
  // With no download to pause, the status stays as it was, for instance while the model is being
  // verified or started.
  if (!(await pauseActiveModelDownload())) return false;
  emitState({ state: 'idle', modelDownloaded: false, resumable: true });
  void releasePreparationKeepAwake();
  return true;
}

/** Stops the download and removes its partial files; a complete model stays. */
export async function cancelLocalAssistantPreparation(): Promise<boolean> {
  const entry = getActiveLocalModelConfig();
  // Looked at before the download is cancelled, because cancelling may change what is found.
  const { partial, resumable } = await inspectModelAvailability(entry);
  const wasRunning = await cancelActiveModelDownload();
  // A paused download no longer runs but has left partial files, and can still be cancelled. With
  // neither of these there is nothing to undo, and a complete model isn't touched.
  if (!wasRunning && !partial && !resumable) return false;
  await removeModelArtifacts(entry);
  await clearReadyState();
  emitNothingSaved(entry);
  void releasePreparationKeepAwake();
  return true;
}

/** The screen stays on only while the person looks at it. */
export async function setLocalAssistantForegroundActive(isActive: boolean): Promise<void> {
  isInForeground = isActive;
  await adjustKeepAwake();
}

// A calculator that never lets the screen go dark would give itself away.
subscribeDecoyHold(() => void adjustKeepAwake());

/** Turns steps of the download, the check and the start into the status. */
export function adaptProgress(onPercent?: OnPercent): OnModelProgress {
  return ({ phase, receivedBytes, totalBytes }) => {
    const percent = progressToPercent(receivedBytes, totalBytes);
    onPercent?.(percent);
    const isDownload = phase === 'download';
    // Every phase other than download and verify is shown as configuring. Once the download is
    // over, the file counts as downloaded and there is nothing left to resume.
    emitState({
      state: isDownload ? 'downloading' : phase === 'verify' ? 'verifying' : 'configuring',
      percent,
      modelDownloaded: !isDownload,
      ...(!isDownload && { resumable: false }),
      // While the model starts they count steps, not bytes of the file.
      ...(phase !== 'load' && { receivedBytes, totalBytes }),
    });
  };
}

export function progressToPercent(received: number, total: number): number {
  // With a total, 300 of 1200 bytes give 25. Without one, each 1024 bytes count as one percent, so
  // 51200 bytes give 50 and anything large stops at 100. Rounding means that 995 of 1000 already
  // shows 100, so a percentage of 100 doesn't prove that a file is complete.
  const percent = total > 0 ? (received * 100) / total : received / 1024;
  return Math.min(100, Math.max(0, Math.round(percent)));
}

async function performLocalAssistantPreparation(
  onPercent?: OnPercent,
  downloadAuthorization?: LargeModelDownloadAuthorization,
): Promise<void> {
  const entry = getActiveLocalModelConfig();
  const withheld = await isWithheld(entry);
  // Thrown before the try block, because the status already says why the model is withheld and
  // tellFailure would replace it.
  if (withheld) throw new Error(withheld);
  const before = await inspectModelAvailability(entry);
  // Asked before the start, since tellFailure needs to know whether this model had worked earlier.
  // The call also removes a record that belongs to another model.
  const wasReadyBefore = await hasPersistedReadyState(entry);
  const bytes = { receivedBytes: before.receivedBytes, totalBytes: before.totalBytes };
  // The model is already loaded and verified, so only the record and the status are brought up to
  // date.
  if (localModelEngine.isReady(entry)) {
    await persistReadyState(entry);
    return emitReady(bytes);
  }
  // Complete files begin at 0 percent of the check. A partial download begins where it stopped, so
  // that the bar doesn't jump back to zero.
  emitState({
    state: before.downloaded ? 'checking' : 'downloading',
    percent: before.downloaded ? 0 : progressToPercent(before.receivedBytes, before.totalBytes),
    modelDownloaded: before.downloaded,
    resumable: before.resumable,
    ...bytes,
  });
  try {
    // Not waited for: the screen request shouldn't delay the start, and its failure is handled
    // inside.
    void activatePreparationKeepAwake();
    await localModelEngine.ensureReady(entry, adaptProgress(onPercent), {
      allowRealLiteRtLmRuntime: localAssistantConfig.allowRealLiteRtLmRuntime,
      downloadAuthorization,
    });
    // Written only after the probe has been answered. If saving fails, that is merely logged and
    // the model still counts as ready.
    await persistReadyState(entry);
    emitReady();
  } catch (error) {
    // A pause or a cancel is the person's choice and isn't shown as an error. A pause keeps the
    // partial file for later; a cancel also drops the ready record.
    if (isLocalAssistantPreparationPausedError(error)) {
      emitState({ state: 'idle', modelDownloaded: false, resumable: true });
    } else if (isLocalAssistantPreparationCancelledError(error)) {
      await clearReadyState();
      emitNothingSaved(entry);
    } else {
      await tellFailure(entry, error, wasReadyBefore);
    }
    // Thrown on after the status is settled, so that everyone waiting on the shared promise learns
    // of it.
    throw error;
  } finally {
    void releasePreparationKeepAwake();
  }
}

async function tellFailure(entry: LocalModelConfig, error: unknown, wasReadyBefore: boolean): Promise<void> {
  noteFailure('local assistant preparation failed', error);
  await unloadLocalAssistantRuntime('local assistant runtime unload after preparation failure failed');
  // The status is rebuilt from the files, because the failure may have come before, during or
  // after the download. If even this check fails, the values last shown are used.
  const { percent, modelDownloaded, resumable, receivedBytes, totalBytes } = await inspectModelAvailability(entry).then(
    (found) => toStatus(found, entry),
    (failure) => {
      warnOfFailure('local assistant availability check failed after preparation error', failure);
      return getLocalAssistantStatus();
    },
  );
  // The record survives only if the files are complete and the model had been ready before. One
  // failed start thus doesn't stop resumeVerifiedLocalAssistantPreparation from trying again,
  // while a model that never worked isn't resumed.
  if (!modelDownloaded || !wasReadyBefore) await clearReadyState();
  const otherwise = modelDownloaded ? COPY.startFailed : COPY.setupFailed;
  emitState({
    state: 'error',
    percent,
    modelDownloaded,
    resumable,
    receivedBytes,
    totalBytes,
    error: describeLocalAssistantFailure(error, modelDownloaded, otherwise),
  });
}

/** Returns why the model may not run now, after updating the status. */
async function isWithheld(entry: LocalModelConfig): Promise<string | null> {
  // The second check runs only if the first gives no reason, so the status shows one reason at a
  // time.
  return (await enforceTunedArtifactRuntimeControl(entry)) ?? emitArtifactBlockedState(entry);
}

/** Does nothing if a preparation has started meanwhile, because that knows the newer state. */
function emitFound(found: ModelAvailability, entry: LocalModelConfig) {
  if (!running) emitState(toStatus(found, entry));
}

/** The status that fits the files on the phone. */
function toStatus(found: ModelAvailability, entry: LocalModelConfig): LocalAssistantStatus {
  const { downloaded, invalid, partial, resumable, receivedBytes, totalBytes } = found;
  const bytes = { receivedBytes, totalBytes };
  // The order of these cases matters: complete files win over the other flags, and an invalid file
  // is reported before a partial one, so it is never offered for resuming.
  if (downloaded) return { state: 'downloaded', percent: 100, modelDownloaded: true, resumable: false, ...bytes };
  const incomplete = { percent: progressToPercent(receivedBytes, totalBytes), modelDownloaded: false, ...bytes };
  if (invalid) return { state: 'error', ...incomplete, resumable: false, error: COPY.invalidFile };
  // For example, 600 of 1200 bytes give idle at 50 percent, which shows that part of the file is
  // already here.
  if (partial || receivedBytes > 0) return { state: 'idle', ...incomplete, resumable };
  // A total of 0 means that the size isn't known, so the approximate size from the model's entry
  // is used.
  return nothingSaved(totalBytes || entry.runtime.approximateSizeBytes);
}

function emitNothingSaved(entry: LocalModelConfig) {
  emitState(nothingSaved(entry.runtime.approximateSizeBytes));
}

function nothingSaved(totalBytes: number): LocalAssistantStatus {
  return { state: 'idle', percent: 0, modelDownloaded: false, resumable: false, receivedBytes: 0, totalBytes };
}

async function startAutomatically(onPercent: OnPercent | undefined, mustHaveBeenReady: boolean): Promise<boolean> {
  assertAssistantEnabled();
  // False here means that this call started nothing, which includes a model that is already ready
  // or being prepared.
  if (!isInForeground || getLocalAssistantStatus().state === 'ready' || isPreparing()) return false;
  if (runningAutomaticStart) return runningAutomaticStart;
  const entry = getActiveLocalModelConfig();
  if (emitArtifactBlockedState(entry)) return false;
  // Incomplete files end the attempt here, so that an automatic start doesn't turn into a large
  // download.
  if (!(await inspectModelAvailability(entry)).downloaded) return false;
  if (mustHaveBeenReady && !(await hasPersistedReadyState(entry))) return false;
  // Assigned only if still empty: another call may have got this far during the waits above, and
  // then both share its result.
  runningAutomaticStart ??= prepareLocalAssistant(onPercent)
    .then(
      () => true,
      (error) => {
        // A pause is expected during an ordinary automatic start and isn't logged. For a model
        // that was complete and ready before, it is.
        if (mustHaveBeenReady || !isLocalAssistantPreparationPausedError(error)) {
          warnOfFailure('local assistant automatic preparation failed', error);
        }
        return false;
      },
    )
    .finally(() => {
      runningAutomaticStart = null;
    });
  return runningAutomaticStart;
}

async function adjustKeepAwake(): Promise<void> {
  // Called when the foreground or the decoy changes. Coming back while a preparation is running
  // asks for the screen again.
  if (!isInForeground || isDecoyHeld()) await releasePreparationKeepAwake();
  else if (isPreparing()) await activatePreparationKeepAwake();
}

async function activatePreparationKeepAwake(): Promise<void> {
  if (!isInForeground || isDecoyHeld() || isKeptAwake) return;
  isKeptAwake = true;
  await keepAwakeInTurn(() => appState.keepAwake(KEEP_AWAKE_TAG)).catch((error) => {
    // Taken back so that a later call can try again; otherwise the early return above would block
    // it.
    isKeptAwake = false;
    warnOfFailure('local assistant keep-awake activation failed', error);
  });
}

async function releasePreparationKeepAwake(): Promise<void> {
  if (!isKeptAwake) return;
  // Cleared first and left cleared even if the release fails, so a later preparation can ask
  // again.
  isKeptAwake = false;
  await keepAwakeInTurn(() => appState.letSleep(KEEP_AWAKE_TAG)).catch((error) =>
    warnOfFailure('local assistant keep-awake release failed', error),
  );
}
