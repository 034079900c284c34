// Describes the chat's current mode in a few words and four lines.

import type { LocalAssistantState } from '~/features/localAi/assistant/assistantStatus';
import { CHAT_MODE_COPY as COPY } from '~/i18n/chatModeCopy';

/** The chat itself refers nobody to a provider. */
export const CHAT_PROVIDER_REFERRAL_AVAILABLE = false;

export type LegalAidChatFacts = {
  isOnline: boolean;
  hasSession: boolean;
  sessionLocalOnly: boolean;
  /** A message that the server knows. */
  hasStoredHistory: boolean;
  /**
   * May be missing or odd: deriveLegalAidChatMode makes a whole number of at least 0 from it
   * before anything else reads it.
   */
  queuedMessageCount?: number;
  localAssistantEnabled: boolean;
  localAssistantState: LocalAssistantState;
  localAssistantProgress?: number;
  localAssistantResumable?: boolean;
  providerReferralAvailable: boolean;
  /** The next reply comes from online. */
  onlineAssistantActive: boolean;
  chatWentOnline: boolean;
};

export type ChatModeTone = 'success' | 'warning' | 'error' | 'neutral' | 'offline';
export type ChatModeRow = { label: string; value: string; detail: string; tone: ChatModeTone };
export type ChatModeId =
  | 'chat-unavailable'
  | 'offline-queued'
  | 'online-assistant'
  | 'local-assistant'
  | 'local-assistant-preparing'
  | 'local-assistant-setup'
  | 'local-assistant-downloaded'
  | 'stored-history'
  | 'local-guidance-unavailable';
export type LegalAidChatMode = {
  id: ChatModeId;
  title: string;
  badge: string;
  description: string;
  rows: ChatModeRow[];
};

/**
 * The title and the four rows are derived separately from the same facts. The rows keep a fixed
 * order (assistant, history, delivery, provider), and readers may pick one by its position.
 */
export function deriveLegalAidChatMode(facts: LegalAidChatFacts): LegalAidChatMode {
  const count = facts.queuedMessageCount ?? 0;
  // Rounds down, so 1.9 counts as 1 message. Negative numbers, NaN and Infinity count as 0, which
  // keeps the 'offline-queued' mode away.
  const queued = Number.isFinite(count) ? Math.max(0, Math.floor(count)) : 0;
  const { assistant, history, delivery, provider } = COPY.labels;
  return {
    ...deriveMode(facts, queued),
    rows: [
      { label: assistant, ...assistantRow(facts) },
      { label: history, ...historyRow(facts) },
      { label: delivery, ...deliveryRow(facts, queued) },
      {
        label: provider,
        ...(facts.providerReferralAvailable
          ? row(COPY.provider.available, 'success')
          : row(COPY.provider.inactive, 'neutral')),
      },
    ],
  };
}

/**
 * The first match wins, so the order is the ranking of the modes: no session, then waiting
 * messages, then online, then the model on the phone, then the stored history.
 */
function deriveMode(facts: LegalAidChatFacts, queued: number): Omit<LegalAidChatMode, 'rows'> {
  const { modes } = COPY;
  // A disabled model has no state at all. With null each comparison below fails, and what is left
  // is the stored history or the text for a model that is off.
  const state = facts.localAssistantEnabled ? facts.localAssistantState : null;
  if (!facts.hasSession) return { id: 'chat-unavailable', ...modes.unavailable };
  // Stands before the model, so messages that wait for a connection are named even if the phone
  // could answer.
  if (!facts.isOnline && queued > 0) return { id: 'offline-queued', ...modes.queued };
  if (facts.onlineAssistantActive && facts.isOnline) return { id: 'online-assistant', ...modes.online };
  if (state === 'ready') return { id: 'local-assistant', ...modes.ready };
  if (state === 'checking' || state === 'downloading' || state === 'verifying') {
    return { id: 'local-assistant-preparing', ...modes.preparing };
  }
  // Shares its id with the three states above but has words of its own.
  if (state === 'configuring') return { id: 'local-assistant-preparing', ...modes.configuring };
  // Only a download that can go on is told as setup. Any other error falls through to the stored
  // history or to the last line.
  if (state === 'error' && isResumable(facts)) return { id: 'local-assistant-setup', ...modes.resuming };
  if (state === 'downloaded') return { id: 'local-assistant-downloaded', ...modes.saved };
  // Comes after the states in which the model is usable or at work, but before 'idle', so an
  // untouched model doesn't hide the history.
  if (facts.hasStoredHistory) return { id: 'stored-history', ...modes.history };
  if (state === 'idle') return { id: 'local-assistant-setup', ...modes.starting };
  // A state that is still set here, such as an error without progress, asks for attention. Null
  // means that the model is off.
  return { id: 'local-guidance-unavailable', ...(state ? modes.attention : modes.off) };
}

function assistantRow(facts: LegalAidChatFacts) {
  const { assistant } = COPY;
  if (facts.onlineAssistantActive) return row(assistant.online, 'warning');
  if (!facts.localAssistantEnabled) return row(assistant.disabled, 'neutral');
  switch (facts.localAssistantState) {
    case 'ready':
      return row(assistant.ready, 'success');
    case 'downloading':
    case 'checking':
    case 'configuring':
    case 'downloaded':
      // The name of the state is also the key of its text, so a state added to this group needs an
      // entry of the same name in the copy.
      return row(assistant[facts.localAssistantState], 'warning');
    case 'verifying':
      return row(assistant.verifying(facts.localAssistantProgress), 'warning');
    case 'error':
      return isResumable(facts) ? row(assistant.resuming, 'warning') : row(assistant.unavailable, 'error');
    default:
      return row(assistant.starting, 'neutral');
  }
}

function historyRow({ hasSession, sessionLocalOnly, hasStoredHistory }: LegalAidChatFacts) {
  const { history } = COPY;
  if (!hasSession) return row(history.unavailable, 'error');
  // Asked before the stored history: a conversation on this phone is described as such, whatever
  // the server knows.
  if (sessionLocalOnly) return row(history.phone, 'warning');
  return row(hasStoredHistory ? history.stored : history.new, 'neutral');
}

function deliveryRow(facts: LegalAidChatFacts, queued: number) {
  const { delivery } = COPY;
  if (!facts.hasSession) return row(delivery.unavailable, 'error');
  if (facts.sessionLocalOnly) {
    // What was sent online can't be taken back by switching to the phone, so an earlier online
    // reply counts as much as the next one.
    const wentOnline = facts.onlineAssistantActive || facts.chatWentOnline;
    return wentOnline ? row(delivery.phoneAndOnline, 'warning') : row(delivery.phone, 'offline');
  }
  if (facts.isOnline) return row(delivery.online, 'success');
  // The number of waiting messages is told only here: offline, and for a conversation that isn't
  // kept on this phone alone.
  return row(queued > 0 ? delivery.queued(queued) : delivery.offline, 'offline');
}

/**
 * Progress above 0 is enough even without the flag: an error at 3 percent can be resumed, one at 0
 * can't.
 */
function isResumable({ localAssistantResumable, localAssistantProgress = 0 }: LegalAidChatFacts): boolean {
  return localAssistantResumable === true || localAssistantProgress > 0;
}

/**
 * Takes a text pair from the copy in the order value, detail. Together with a label the result
 * makes a whole ChatModeRow.
 */
function row<Tone extends ChatModeTone>([value, detail]: readonly [string, string], tone: Tone) {
  return { value, detail, tone };
}
