// The texts for the state of the model on the phone, one for each place that shows it.

import type { LocalAssistantStatus } from '~/features/localAi/assistant/assistantStatus';
import type { ChatLegalAidCopy } from '~/i18n/chatCopyEn';
import type { OnlineAssistantCopy } from '~/i18n/onlineAssistantCopy';
import type { IconName } from '~/ui/text/Icon';

/**
 * The percent stands beside the status and is used as given: nothing here rounds or limits it, so
 * the caller has to.
 */
export type LocalModelFacts = {
  enabled: boolean;
  /** The app may use the model. */
  appReady: boolean;
  label: string;
  status: LocalAssistantStatus;
  percent: number;
  timeLeft?: string;
};

/**
 * A resumable download counts as begun even at 0 percent.
 */
const isBegun = ({ status, percent }: LocalModelFacts) => status.resumable || percent > 0;

/**
 * A short label. It is also the first part of several details in assistantSourceCard, so a change
 * of its texts shows there as well.
 */
export function localStateLabel(facts: LocalModelFacts, { stateLabel: copy }: ChatLegalAidCopy): string {
  const { percent } = facts;
  const { state, modelDownloaded, resumable } = facts.status;
  switch (state) {
    case 'ready':
      return copy.readyOffline;
    case 'checking':
    case 'downloaded':
      // The state serves as the key of its text, here and in the functions below, so the copy
      // needs entries with exactly these names.
      return copy[state];
    case 'downloading':
    case 'verifying':
    case 'configuring':
      return copy[state](percent);
    case 'error':
      // The saved model goes first: its download is complete, so there is nothing to resume and
      // only the start has failed.
      if (modelDownloaded) return copy.setupFailedAfterDownload;
      return isBegun(facts) ? copy.resume(percent) : copy.unavailable;
    default:
      if (modelDownloaded) return copy.downloaded;
      if (percent <= 0) return copy.notDownloaded;
      // Both have progress above 0. 'paused' is said only if the download can go on from there,
      // otherwise just how much there is.
      return resumable ? copy.paused(percent) : copy.partial(percent);
  }
}

/**
 * The longer text for the same states. It takes the time left and the error message, which
 * localStateLabel doesn't use.
 */
export function localStatusText(facts: LocalModelFacts, { localStatus: copy }: ChatLegalAidCopy): string {
  const { percent, timeLeft } = facts;
  const { state, modelDownloaded, resumable, error } = facts.status;
  switch (state) {
    case 'ready':
    case 'checking':
    case 'configuring':
    case 'downloaded':
      return copy[state];
    case 'downloading':
      return copy.downloading(timeLeft);
    case 'verifying':
      return copy.verifying(percent);
    case 'error':
      if (modelDownloaded) return copy.savedModelRetry(error);
      // Without any progress the error's own message is shown, and the general text only if there
      // is none.
      return isBegun(facts) ? copy.resumeProgress(error) : (error ?? copy.unavailable);
    default:
      if (modelDownloaded) return copy.downloaded;
      if (percent > 0) return resumable ? copy.downloadPaused : copy.downloadStarted;
      return copy.downloadOnce;
  }
}

type SourceCard = {
  icon: IconName;
  eyebrow: string;
  title: string;
  detail: string;
  tone: 'warning' | 'neutral' | 'success' | 'error';
};

/**
 * Whoever answers next decides the card: online goes before everything about the model, even
 * before a disabled one. Only then does the state of the model count.
 */
export function assistantSourceCard(
  facts: LocalModelFacts,
  onlineAnswersNext: boolean,
  copy: ChatLegalAidCopy,
  { chat }: OnlineAssistantCopy,
): SourceCard {
  const { assistantSource: texts } = copy;
  const { state, modelDownloaded } = facts.status;
  const label = localStateLabel(facts, copy);
  // The tone is 'warning' unless a call names another, so a new state without a tone is shown as a
  // warning.
  const card = (icon: IconName, title: string, detail: string, tone: SourceCard['tone'] = 'warning'): SourceCard => ({
    icon,
    eyebrow: texts.eyebrow,
    title,
    detail,
    tone,
  });
  // Shared by 'downloading' and 'verifying'; the other states don't use it.
  const keepOpen = `${label}. ${texts.keepOpenDetailSuffix}`;
  if (onlineAnswersNext) return card('cloud-outline', chat.sourceTitle, chat.sourceDetail);
  if (!facts.enabled) {
    return card('alert-circle-outline', texts.localModelDisabledTitle, texts.localModelDisabledDetail, 'neutral');
  }
  switch (state) {
    case 'ready':
      return card('phone-portrait-outline', facts.label, `${label}. ${texts.readyDetailSuffix}`, 'success');
    case 'checking':
      return card('search-outline', texts.checkingTitle, label);
    case 'downloading':
      return card('cloud-download-outline', texts.preparingTitle, keepOpen);
    case 'verifying':
      return card('shield-checkmark-outline', texts.verifyingTitle, keepOpen);
    case 'configuring':
      return card('hardware-chip-outline', texts.configuringTitle, `${label}. ${texts.startingDetailSuffix}`);
    case 'downloaded':
      return card('phone-portrait-outline', texts.modelSavedTitle, texts.tapLoadDetail);
    case 'error': {
      if (isBegun(facts)) return card('alert-circle-outline', texts.localModelPausedTitle, texts.savedProgressDetail);
      const detail = modelDownloaded ? texts.savedModelCouldNotStart : texts.trySetupAgain;
      return card('alert-circle-outline', texts.localModelUnavailableTitle, detail, 'error');
    }
    default:
      // Nothing has failed here, so both cards are 'neutral': one offers to load the saved model,
      // the other to download it.
      return modelDownloaded
        ? card('phone-portrait-outline', texts.modelSavedTitle, texts.tapLoadDetail, 'neutral')
        : card('phone-portrait-outline', texts.modelNotReadyTitle, texts.downloadForOfflineReplies, 'neutral');
  }
}

/**
 * Names what runLocalModelAction does when the button is pressed, so the two must change together:
 * 'downloading' pauses, the three busy states do nothing, and the rest prepares the model.
 */
export function localSetupActionLabel(facts: LocalModelFacts, { setup: copy }: ChatLegalAidCopy): string {
  const { state, modelDownloaded } = facts.status;
  if (!facts.appReady) return copy.notReadyAction;
  if (state === 'checking') return copy.checkingModelAction;
  if (state === 'downloading') return copy.pauseDownloadAction;
  if (state === 'verifying') return copy.verifyingModelAction;
  if (state === 'configuring') return copy.startingModelAction;
  // Stands after the busy states, so that a saved model which is just starting isn't offered for
  // loading again.
  if (modelDownloaded || state === 'downloaded') return copy.loadModelAction;
  if (isBegun(facts)) return copy.resumeDownloadAction;
  // With no saved model and no progress, only an earlier error tells 'retry' from a first
  // download.
  return state === 'error' ? copy.retrySetupAction : copy.downloadModelAction;
}

export function assistantTypingLabel(facts: LocalModelFacts, { assistantTyping: copy }: ChatLegalAidCopy): string {
  const { enabled, percent, timeLeft } = facts;
  const { state } = facts.status;
  // Asked before the switch for a disabled model, so a ready one gets its own text in either case.
  if (state === 'ready') return copy.ready;
  if (!enabled) return copy.savingNotice;
  switch (state) {
    case 'checking':
      return copy.checking;
    case 'downloading':
      return copy.downloading(percent, timeLeft);
    case 'verifying':
    case 'configuring':
      return copy[state](percent);
    case 'downloaded':
      return copy.loadingDownloaded;
    // 'idle' and 'error' have no work to report and get the same notice as a disabled model.
    default:
      return copy.savingNotice;
  }
}
