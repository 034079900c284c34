// Whether the chat can be used yet, and what the person may do to start the assistant or to change it.
import type { OnlineAssistantOffer } from '../online/onlineAssistantOffer';
import type { AssistantSetupChoice } from '../online/onlineAssistantSettings';
import {
  type AssistantSourceChoice,
  type AssistantSourceFacts,
  deriveAssistantSourceChoice,
  type LocalSourceAction,
  type OnlineSourceStatus,
} from './assistantSourceChoice';

/**
 * deriveAssistantSourceChoice reads the part on the sources; the fields added here decide between
 * setup, download and basic replies.
 */
export type AssistantSetupFacts = AssistantSourceFacts & {
  /**
   * Needed because an offer that is merely out of date is treated differently from one that was
   * switched off.
   */
  offerReason: OnlineAssistantOffer['reason'];
  /** To any wording. */
  hasAnyOnlineConsent: boolean;
  hasSavedConversations: boolean;
  /**
   * "basic" and "online" both open the chat, even while nothing but fixed replies can answer.
   */
  setupChoice: AssistantSetupChoice | null;
  /** During this visit. */
  enteredChat: boolean;
};

export type AssistantSetupState = {
  /**
   * Every id that starts with "ready" lets the person chat; "downloading" and "setup" don't.
   */
  id: 'ready-online' | 'ready-auto' | 'ready-local' | 'ready-loading' | 'ready-basic' | 'downloading' | 'setup';
  choice: AssistantSourceChoice;
  canChat: boolean;
  canReadSaved: boolean;
  waitingForDownload: boolean;
  /** Why online replies can't be chosen. */
  onlineReason: Extract<OnlineSourceStatus, 'needs_account' | 'needs_connection' | 'offline' | 'unavailable'> | null;
  /** There is nothing else to choose. */
  basicIsPrimary: boolean;
  /**
   * Each flag stands for itself and several may be true. useOnline and useOnlineMeanwhile exclude
   * each other, and alwaysOnline comes only together with usePhone.
   */
  actions: {
    local?: LocalSourceAction;
    cancelDownload: boolean;
    useOnline: boolean;
    useOnlineMeanwhile: boolean;
    usePhone: boolean;
    alwaysOnline: boolean;
    stopOnline: boolean;
    useBasic: boolean;
  };
};

/**
 * Computed from the facts alone. The sources come first, then whether online is on, then the id,
 * and the rest follows from these. With "auto", consent to the offer and a ready model, the id is
 * "ready-auto" and usePhone, alwaysOnline and stopOnline are true, while useOnline is false.
 */
export function deriveAssistantSetupState(facts: AssistantSetupFacts): AssistantSetupState {
  const choice = deriveAssistantSourceChoice(facts);
  const { local, online, onlineAnswersNext, localOnTheWay, badge } = choice;
  const { preference, modelDownloaded, hasAnyOnlineConsent } = facts;
  const isLocalReady = local.status === 'ready';
  const isOnlineOn = isOnlineChosen(facts);
  // Online that is already on isn't offered again.
  const isOnlineOffered = online.status === 'available' && !isOnlineOn;
  const id = deriveId(facts, choice, isOnlineOn);
  const canChat = id !== 'setup' && id !== 'downloading';
  const { status } = online;
  // These four are the statuses that onlineReason allows, which is what makes the cast below hold.
  // A status added to one place is needed in the other.
  const hasReason = ['needs_account', 'needs_connection', 'offline', 'unavailable'].includes(status);
  // An error counts as unfinished only if part of the download is there: at 40 percent it can be
  // cancelled, at 0 there is nothing to cancel.
  const isUnfinished =
    ['downloading', 'paused'].includes(local.status) || (local.status === 'error' && local.percent > 0);
  // stopOnline stays on offer while any consent remains, even if replies now come from the phone,
  // so that the consent can still be withdrawn.
  return {
    id,
    choice: id === 'ready-basic' && badge.kind === 'choose' ? { ...choice, badge: { kind: 'basic' } } : choice,
    canChat,
    canReadSaved: !canChat && facts.hasSavedConversations,
    waitingForDownload: id === 'downloading',
    onlineReason: !isOnlineOn && hasReason ? (status as AssistantSetupState['onlineReason']) : null,
    basicIsPrimary: local.status === 'unavailable' && !isOnlineOffered && !isOnlineOn,
    actions: {
      local: local.action,
      cancelDownload: !modelDownloaded && isUnfinished,
      useOnline: isOnlineOffered && !localOnTheWay,
      useOnlineMeanwhile: isOnlineOffered && localOnTheWay,
      usePhone: isLocalReady && isOnlineOn,
      alwaysOnline: isLocalReady && isOnlineOn && preference === 'auto',
      stopOnline: isOnlineOn || hasAnyOnlineConsent,
      useBasic: !isLocalReady && !onlineAnswersNext && id !== 'ready-basic',
    },
  };
}

/** Whoever has agreed isn't sent back to the setup because the server was not heard of for a while. */
function isOnlineChosen(facts: AssistantSetupFacts): boolean {
  // Keeping replies on the phone, or having no account, outweighs any consent.
  if (facts.preference === 'phone' || !facts.hasOwnedSession) return false;
  // While there is an offer, only consent to its present wording counts; an older one isn't
  // enough.
  if (facts.offerAvailable) return facts.consentedToOffer;
  // Without an offer, an earlier consent carries on only if the configuration is stale or missing.
  // If the server switched the feature off, online is no longer on.
  return facts.hasAnyOnlineConsent && (facts.offerReason === 'config_stale' || facts.offerReason === 'config_missing');
}

/**
 * The first case that fits decides, so the order matters: online, then a ready model, then one
 * being loaded, then basic replies, and only then download or setup.
 */
function deriveId(
  { preference, modelDownloaded, setupChoice, enteredChat }: AssistantSetupFacts,
  { local, localOnTheWay }: AssistantSourceChoice,
  isOnlineOn: boolean,
): AssistantSetupState['id'] {
  if (isOnlineOn) {
    // With "auto", a model still on its way counts as shared already, so the id doesn't change
    // when it becomes ready.
    const isShared = preference === 'auto' && (local.status === 'ready' || localOnTheWay);
    return isShared ? 'ready-auto' : 'ready-online';
  }
  if (local.status === 'ready') return 'ready-local';
  // The model is saved, so the chat opens while it is being prepared and also after an error.
  if (modelDownloaded && (local.status === 'preparing' || local.status === 'error')) return 'ready-loading';
  // Stands before the download, so whoever has chosen basic replies or is already in the chat
  // isn't sent out of it when a download runs.
  if (setupChoice === 'basic' || setupChoice === 'online' || enteredChat) return 'ready-basic';
  return localOnTheWay ? 'downloading' : 'setup';
}

/**
 * What the chat screen may show and do at the moment.
 */
export type ChatActionGate = {
  showSetupScreen: boolean;
  readOnly: boolean;
  canSend: boolean;
  canRetry: boolean;
  /**
   * Separate from canRetry: the button stays visible while a reply is under way, but can't be
   * used.
   */
  showRetryButton: boolean;
  canEdit: boolean;
  canStartNewChat: boolean;
};

/**
 * With canChat and busy both true, sending, retrying and editing are off, while a new chat can
 * still be started.
 */
export function deriveChatActionGate({
  canChat,
  hasSession,
  busy,
  viewingSavedWithoutSource,
}: {
  canChat: boolean;
  hasSession: boolean;
  busy: boolean;
  /** The person reads old conversations before any assistant is set up. */
  viewingSavedWithoutSource: boolean;
}): ChatActionGate {
  // Asking needs a session as well; editing below doesn't.
  const canAsk = canChat && hasSession && !busy;
  // Someone reading saved conversations sees no setup screen, yet still can't write, since
  // readOnly depends on canChat alone.
  return {
    showSetupScreen: !canChat && !viewingSavedWithoutSource,
    readOnly: !canChat,
    canSend: canAsk,
    canRetry: canAsk,
    showRetryButton: canChat,
    canEdit: canChat && !busy,
    canStartNewChat: canChat,
  };
}

/** What to do with another screen's wish to see the assistant chooser; each wish counts once. */
export function resolveModelChooserRequest({
  request,
  handledRequest,
  loaded,
  canChat,
}: {
  /**
   * A number that differs for each wish. With request 3 and handledRequest 2 the wish is open;
   * once the caller has noted 3 as handled, the result is "none".
   */
  request?: number;
  handledRequest?: number;
  loaded: boolean;
  canChat: boolean;
}): 'none' | 'wait' | 'sheet' | 'setup' {
  // Checked before "loaded", so a wish already dealt with doesn't make the screen wait.
  if (request === undefined || request === handledRequest) return 'none';
  // Until the facts are loaded, canChat can't be relied on, and the wrong one of the two choosers
  // might open.
  if (!loaded) return 'wait';
  return canChat ? 'sheet' : 'setup';
}
