// Downloads the model after asking for everything that the person has to agree to.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { confirm, notify } from '~/core/dialogs/dialogs';
import { getActiveLocalModelConfig } from '~/features/localAi/assistant/activeModel';
import {
  cancelLocalAssistantPreparation,
  isLocalAssistantPreparationCancelledError,
  isLocalAssistantPreparationPausedError,
  pauseLocalAssistantPreparation,
  prepareLocalAssistant,
} from '~/features/localAi/assistant/preparation';
import { checkLocalAiRamRequirement, getCachedRamClass, hasMemoryFor } from '~/features/localAi/deviceFacts';
import { categorizeLocalAiFailure, classifyLocalAiFailure } from '~/features/localAi/failures';
import {
  createLargeModelDownloadAuthorization,
  getModelDownloadNetworkType,
} from '~/features/localAi/files/downloadAuthorization';
import { isAiPilotDiagnosticsEnabled, recordAiPilotRamCheck } from '~/features/localAi/pilot/pilotDiagnostics';
import type { ChatLegalAidCopy } from '~/i18n/chatCopyEn';
import { getLocalAiPilotCopy } from '~/i18n/localAiCopy';
import type { ToastRequest } from '~/ui/states/toastStack';
import { formatExactSize } from './modelSizes';
import type { LocalModel } from './useLocalModel';

/**
 * What show returns is handed on by runLocalModelAction, so that its caller can refer to the
 * notice later.
 */
type Asking = { model: LocalModel; copy: ChatLegalAidCopy; show: (toast: ToastRequest) => string };

/** What the one button for the model does in its present state. Gives the notice that stops being true when a paused download goes on. */
export async function runLocalModelAction({ model, copy, show }: Asking): Promise<string | null> {
  const { state } = model.status;
  // The model is busy in a stage that this button can't interrupt, so a press does nothing.
  if (state === 'checking' || state === 'verifying' || state === 'configuring') return null;
  // Each remaining state except 'downloading' leads to the preparation, whether the model must be
  // fetched, resumed or only loaded.
  if (state !== 'downloading') {
    await prepareLocalModelFromChat({ model, copy, show });
    return null;
  }
  const { toast } = copy;
  try {
    // False means that nothing was paused. The person then gets a warning, and the result is null
    // because no notice about a pause has to be withdrawn.
    const isPaused = await pauseLocalAssistantPreparation();
    if (isPaused)
      return show({ title: toast.downloadPausedTitle, message: toast.downloadPausedMessage, variant: 'info' });
    const { downloadPauseUnavailableTitle: title, downloadPauseUnavailableMessage: message } = toast;
    show({ title, message, variant: 'warning' });
  } catch (error) {
    noteFailure('model download pause failed', error);
    show({ title: toast.pauseFailedTitle, message: toast.downloadPauseUnavailableMessage, variant: 'warning' });
  }
  return null;
}

/**
 * Runs to the end of the preparation, which may take as long as the download. Its outcome is told
 * by a notice, not by a result or an error.
 */
async function prepareLocalModelFromChat({ model, copy, show }: Asking): Promise<void> {
  const { descriptor, status, onPreparationProgress } = model;
  const { toast, setup } = copy;
  // Ends before any question is asked, as no answer could help. The status may know the reason;
  // otherwise a general text is shown.
  if (!descriptor.appReady) {
    const message = status.error ?? setup.latestQaBuild;
    show({ title: setup.localAiNotReady, message, variant: 'warning' });
    return;
  }
  try {
    const isSaved = status.modelDownloaded || status.state === 'downloaded';
    // Undefined and null differ: a saved model needs no authorization and goes on with undefined,
    // while null means that the questions ended without a yes.
    const authorization = isSaved ? undefined : await askForDownload(model, copy);
    if (authorization === null) return;
    await prepareLocalAssistant(onPreparationProgress, authorization);
    const { localAssistantReadyTitle: title, localAssistantReadyMessage: message } = toast;
    show({ title, message, variant: 'success' });
  } catch (error) {
    // Pausing or cancelling makes the waiting call above fail with an error of its own. The person
    // asked for that and is told elsewhere, so a notice of failure would be wrong.
    if (isLocalAssistantPreparationPausedError(error) || isLocalAssistantPreparationCancelledError(error)) return;
    noteFailure('local assistant preparation failed', error);
    show({
      title: toast.preparationFailedTitle,
      message: describeFailure(error, status.modelDownloaded, copy),
      variant: 'warning',
    });
  }
}

/** Null when the person doesn't want it, or the line isn't known. */
async function askForDownload({ descriptor, status, percent }: LocalModel, { setup }: ChatLegalAidCopy) {
  // Thrown rather than answered with null, because null ends silently. This way the caller's catch
  // tells the person why nothing happens.
  if (!hasMemoryFor(descriptor.exactSizeBytes, getActiveLocalModelConfig().runtime.contextWindow)) {
    throw new Error('Not enough memory for the model on this phone.');
  }
  const isBegun = status.resumable || percent > 0;
  // The warning about memory belongs to the start. Someone who resumes isn't asked again, and no
  // memory check is recorded then.
  if (!isBegun && !(await confirmSmallPhone())) return null;
  const size = formatExactSize(descriptor.exactSizeBytes) ?? setup.unknownExactSize;
  // Falls back to the size of the model, which may itself be the text for an unknown size.
  const freeSpace = formatExactSize(descriptor.storageRequiredBytes) ?? size;
  const isWanted = await confirm({
    title: setup.downloadConsentTitle,
    message: setup.downloadConsentMessage(size, freeSpace),
    cancelLabel: setup.cancelAction,
    confirmLabel: setup.downloadModelAction,
  });
  if (!isWanted) return null;
  // Read after the first answer, so that it describes the line at the time of the download and not
  // of the question.
  const networkType = await getModelDownloadNetworkType();
  if (networkType === 'unknown') {
    // Not awaited: the preparation ends at once, while the notice may still be open.
    void notify({ title: setup.networkUnknownTitle, message: setup.networkUnknownMessage });
    return null;
  }
  const isMetered = networkType === 'metered';
  // False has two meanings: the line isn't metered and no question was needed, or the person said
  // no. The next check separates them, so only the first reaches the authorization.
  const isAccepted =
    isMetered &&
    (await confirm({
      title: setup.meteredNetworkTitle,
      message: setup.meteredNetworkMessage(size),
      cancelLabel: setup.cancelAction,
      confirmLabel: setup.useMeteredNetworkAction,
    }));
  if (isMetered && !isAccepted) return null;
  return createLargeModelDownloadAuthorization(descriptor, networkType, isAccepted);
}

async function confirmSmallPhone(): Promise<boolean> {
  const { known, ramClassGb, ramBucket, minimumRamGb, belowMinimum } = await checkLocalAiRamRequirement();
  // Without a known memory class the warning couldn't name a number, so the download goes on and
  // the check is recorded.
  if (!belowMinimum || ramClassGb === null) {
    recordAiPilotRamCheck({ outcome: known ? 'meets-minimum' : 'unknown', ramBucket });
    return true;
  }
  const { title, message, cancelAction, continueAction } = getLocalAiPilotCopy().ramWarning;
  const isWanted = await confirm({
    title,
    message: message(ramClassGb, minimumRamGb, isAiPilotDiagnosticsEnabled()),
    cancelLabel: cancelAction,
    confirmLabel: continueAction,
  });
  // Recorded after the answer, for a yes as well as a no.
  recordAiPilotRamCheck({ outcome: isWanted ? 'warning-proceeded' : 'warning-declined', ramBucket });
  return isWanted;
}

/**
 * A recognised category has its own text. Only an unknown one gets the general advice, which
 * depends on whether a model is already saved.
 */
function describeFailure(error: unknown, isSaved: boolean, { toast }: ChatLegalAidCopy): string {
  const category = categorizeLocalAiFailure(classifyLocalAiFailure(error), getCachedRamClass());
  if (category !== 'unknown') return getLocalAiPilotCopy().failure.statusMessage(category, isSaved);
  return isSaved ? toast.savedModelStartFailed : toast.checkConnectionStorageBattery;
}

export async function cancelLocalModelDownload({ copy, show }: Omit<Asking, 'model'>): Promise<void> {
  const { setup, toast } = copy;
  const isWanted = await confirm({
    title: setup.cancelDownloadTitle,
    message: setup.cancelDownloadMessage,
    cancelLabel: setup.keepDownloadAction,
    confirmLabel: setup.cancelDownloadAction,
  });
  if (!isWanted) return;
  // An error is noted and then treated like a refusal, so the person gets the same warning in both
  // cases and the caller gets no error.
  const wasCancelled = await cancelLocalAssistantPreparation().catch((error) => {
    noteFailure('model download cancel failed', error);
    return false;
  });
  show(
    wasCancelled
      ? { title: toast.downloadCancelledTitle, message: toast.downloadCancelledMessage, variant: 'info' }
      : {
          title: toast.downloadCancelUnavailableTitle,
          message: toast.downloadCancelUnavailableMessage,
          variant: 'warning',
        },
  );
}
