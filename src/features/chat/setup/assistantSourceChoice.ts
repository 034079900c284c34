// The possible sources of replies, the state of each, and what the person can do about it.
import type { LocalAssistantState } from '~/features/localAi/assistant/assistantStatus';
import type { AssistantReplyPreference } from '../online/onlineAssistantSettings';

export type AssistantSourceFacts = {
  /** The build has a model on the phone. */
  localEnabled: boolean;
  /** The app may use it. */
  localAppReady: boolean;
  localState: LocalAssistantState;
  /**
   * A percentage, not a fraction: 40.4 is shown as 40. A missing value counts as 0.
   */
  localProgress?: number;
  localResumable: boolean;
  modelDownloaded: boolean;
  offerAvailable: boolean;
  hasOwnedSession: boolean;
  isLocalGuest: boolean;
  isOnline: boolean;
  /** The open conversation lives on this phone only. */
  sessionLocalOnly: boolean;
  /** To the very wording that is offered. */
  consentedToOffer: boolean;
  preference: AssistantReplyPreference;
};

export type LocalSourceAction = 'download' | 'resume' | 'pause' | 'retry' | 'load';
export type LocalSource = {
  status: 'unavailable' | 'ready' | 'downloading' | 'preparing' | 'error' | 'paused' | 'not_downloaded';
  percent: number;
  /**
   * Absent where there is nothing to press: for 'unavailable', for 'ready', and for 'preparing'
   * while the model is checked, verified or configured.
   */
  action?: LocalSourceAction;
};
export type OnlineSourceStatus =
  | 'unavailable'
  | 'needs_connection'
  | 'needs_account'
  | 'offline'
  | 'active'
  /** Answers when the phone can't. */
  | 'standby'
  | 'available';
export type AssistantBadge =
  | { kind: 'online' | 'phone' | 'preparing' | 'local-error' | 'choose' | 'basic' }
  | { kind: 'downloading' | 'paused'; percent: number };

export type AssistantSourceChoice = {
  local: LocalSource;
  online: { status: OnlineSourceStatus; canChoose: boolean };
  onlineAnswersNext: boolean;
  localOnTheWay: boolean;
  choiceMade: boolean;
  badge: AssistantBadge;
};

/**
 * The phone is judged first, because the online status depends on it: with the preference 'auto',
 * a ready model turns 'active' into 'standby'.
 */
export function deriveAssistantSourceChoice(facts: AssistantSourceFacts): AssistantSourceChoice {
  const local = deriveLocalSource(facts);
  const status = deriveOnlineStatus(facts, local.status === 'ready');
  const onlineAnswersNext = status === 'active';
  // A paused download counts too, so choiceMade stays true while it waits to be resumed.
  const localOnTheWay = ['downloading', 'paused', 'preparing'].includes(local.status);
  return {
    local,
    online: { status, canChoose: status === 'available' || status === 'standby' },
    onlineAnswersNext,
    localOnTheWay,
    choiceMade: onlineAnswersNext || status === 'standby' || local.status === 'ready' || localOnTheWay,
    badge: onlineAnswersNext ? { kind: 'online' } : deriveBadge(local, facts),
  };
}

function deriveLocalSource({
  localEnabled,
  localAppReady,
  localState,
  localProgress = 0,
  localResumable,
  modelDownloaded,
}: AssistantSourceFacts): LocalSource {
  // NaN and Infinity give 0. Other values are rounded and kept within 0 to 100, so 101.6 becomes
  // 100 and -3 becomes 0.
  const percent = Number.isFinite(localProgress) ? Math.min(100, Math.max(0, Math.round(localProgress))) : 0;
  // Asked before the state, so that even a 'ready' model counts as unavailable while the app may
  // not use it.
  if (!localEnabled || !localAppReady) return { status: 'unavailable', percent };
  const isBegun = localResumable || percent > 0;
  switch (localState) {
    case 'ready':
      return { status: 'ready', percent: 100 };
    case 'downloading':
      return { status: 'downloading', percent, action: 'pause' };
    case 'checking':
    case 'verifying':
    case 'configuring':
      return { status: 'preparing', percent };
    case 'downloaded':
      return { status: 'preparing', percent, action: 'load' };
    case 'error':
      // A saved model only has to be loaded again. Without one, a resumable download or progress
      // above 0 gives 'resume', and no progress at all gives 'retry'.
      return { status: 'error', percent, action: modelDownloaded ? 'load' : isBegun ? 'resume' : 'retry' };
    default:
      // Takes 'idle' and whatever state isn't named above. The saved model is asked for first,
      // since leftover progress would otherwise make it look like a paused download.
      if (modelDownloaded) return { status: 'preparing', percent, action: 'load' };
      return isBegun
        ? { status: 'paused', percent, action: 'resume' }
        : { status: 'not_downloaded', percent, action: 'download' };
  }
}

/**
 * The first obstacle wins, so the order decides what the person is told: a guest of this phone
 * without a connection gets 'needs_connection', not 'offline'.
 */
function deriveOnlineStatus(facts: AssistantSourceFacts, isLocalReady: boolean): OnlineSourceStatus {
  if (!facts.offerAvailable || !facts.sessionLocalOnly) return 'unavailable';
  if (!facts.hasOwnedSession) return facts.isLocalGuest ? 'needs_connection' : 'needs_account';
  if (!facts.isOnline) return 'offline';
  // Without consent to the offered wording, even the preference 'online' leads no further than
  // 'available'.
  if (!facts.consentedToOffer || facts.preference === 'phone') return 'available';
  // The preference 'online' stays 'active' beside a ready model. With 'auto', online answers only
  // until the model is ready.
  return facts.preference === 'auto' && isLocalReady ? 'standby' : 'active';
}

/**
 * Asked only when online doesn't answer next, so the badge speaks of the phone first and of the
 * offer last.
 */
function deriveBadge(
  { status, percent }: LocalSource,
  { modelDownloaded, offerAvailable }: AssistantSourceFacts,
): AssistantBadge {
  if (status === 'ready') return { kind: 'phone' };
  if (status === 'downloading' || status === 'paused') return { kind: status, percent };
  if (status === 'preparing') return { kind: 'preparing' };
  if (status === 'error' && modelDownloaded) return { kind: 'local-error' };
  // 'basic' needs both: no usable model and no offer. A failed download without a saved model also
  // ends here, as 'choose'.
  return { kind: status !== 'unavailable' || offerAvailable ? 'choose' : 'basic' };
}
