// Everything that decides how the assistant answers now, and whether the chat can be used at all.
import { useState } from 'react';
import { useOnline } from '~/core/onlineStatus';
import { useAuth } from '~/features/session/AuthProvider';
import { getChatLegalAidCopy } from '~/i18n/chatCopy';
import { useLanguage } from '~/i18n/LanguageProvider';
import { getOnlineAssistantCopy, selectChatCopyForMode } from '~/i18n/onlineAssistantCopy';
import { isWelcomeMessage } from './chatMessage';
import { hasGoneOnline, isLocalChatSession } from './desk/conversations';
import type { ChatState } from './desk/createChatDesk';
import { useOnlineAssistantSettings } from './online/useOnlineAssistantSettings';
import { canLocalAssistantAnswer, canLocalAssistantAnswerNow } from './replies/assistantReplyRoute';
import { deriveAssistantSetupState, deriveChatActionGate } from './setup/assistantSetupState';
import { CHAT_PROVIDER_REFERRAL_AVAILABLE, deriveLegalAidChatMode } from './setup/chatMode';
import { useLocalModel } from './setup/useLocalModel';

/**
 * Gathers sign-in, network, language, local model and online settings, and derives from them the
 * setup state, the chat mode, the action gate and the texts. The setup state comes first, because
 * the others build on its canChat and choice.
 */
export function useAssistantSetup({ conversation, conversations, messages, isBusy, queuedMessageCount }: ChatState) {
  const { session, isLocalGuest } = useAuth();
  const { isOnline } = useOnline();
  const { languageCode } = useLanguage();
  const model = useLocalModel();
  const settings = useOnlineAssistantSettings();
  const [hasEntered, setEntered] = useState(false);
  const [isReadingSaved, setReadingSaved] = useState(false);

  const { enabled, status, percent } = model;
  const { offer, consentedVersion } = settings;
  // Before any conversation exists, the chat is treated as local.
  const isLocal = !conversation || isLocalChatSession(conversation);
  const chatWentOnline = hasGoneOnline(messages);
  const hasQuestion = messages.some(({ role }) => role === 'user');
  // Consent counts only for the version of the current offer; the null check keeps a missing
  // consent from matching a missing version. The open conversation counts as saved only once it
  // holds a question, any other one by merely existing.
  const setupState = deriveAssistantSetupState({
    localEnabled: enabled,
    localAppReady: model.appReady,
    localState: status.state,
    localProgress: percent,
    localResumable: status.resumable,
    modelDownloaded: status.modelDownloaded,
    offerAvailable: offer.available,
    offerReason: offer.reason,
    hasOwnedSession: session !== null,
    isLocalGuest,
    isOnline,
    sessionLocalOnly: isLocal,
    consentedToOffer: consentedVersion !== null && consentedVersion === offer.consentVersion,
    hasAnyOnlineConsent: settings.hasAnyConsent,
    preference: settings.preference,
    setupChoice: settings.setupChoice,
    hasSavedConversations: hasQuestion || conversations.some(({ id }) => id !== conversation?.id),
    enteredChat: hasEntered,
  });
  const { canChat, choice } = setupState;
  // Set while rendering, so React renders again at once with the new value; the hasEntered check
  // ends the loop. Nothing here sets it back, so the chat stays entered even if canChat later
  // turns false. It waits for the settings to be loaded, so that a provisional state can't count
  // as entering.
  if (canChat && settings.loaded && !hasEntered) setEntered(true);
  // Reading saved messages without a source ends by itself as soon as the chat can be used again.
  // The flag is checked first for the same reason as above.
  if (canChat && isReadingSaved) setReadingSaved(false);

  // Offline messages and the welcome don't count as stored history, so a conversation made only of
  // those reports none.
  const chatMode = deriveLegalAidChatMode({
    isOnline,
    hasSession: conversation !== null,
    sessionLocalOnly: isLocal,
    hasStoredHistory: messages.some((message) => !message.isOffline && !isWelcomeMessage(message)),
    queuedMessageCount,
    localAssistantEnabled: enabled,
    localAssistantState: status.state,
    localAssistantProgress: percent,
    localAssistantResumable: status.resumable,
    providerReferralAvailable: CHAT_PROVIDER_REFERRAL_AVAILABLE,
    onlineAssistantActive: choice.onlineAnswersNext,
    chatWentOnline,
  });
  // The same choice feeds the mode and the texts, so the two can't disagree about who answers
  // next.
  const onlineActive = choice.onlineAnswersNext;
  const copy = selectChatCopyForMode(getChatLegalAidCopy(languageCode), { onlineActive, chatWentOnline });
  // Where the texts have no badge for the mode's id, the badge that the mode itself carries is
  // shown.
  return {
    model,
    settings,
    setupState,
    gate: deriveChatActionGate({
      canChat,
      hasSession: conversation !== null,
      busy: isBusy,
      viewingSavedWithoutSource: isReadingSaved,
    }),
    chatMode,
    modeBadge: copy.chatMode.badge[chatMode.id] ?? chatMode.badge,
    copy,
    onlineCopy: getOnlineAssistantCopy(languageCode),
    languageCode,
    isOnline,
    isLocal,
    hasQuestion,
    hasEntered,
    setReadingSaved,
    preferLocal: canLocalAssistantAnswer({ enabled, ...status }),
    isReadyNow: canLocalAssistantAnswerNow({ enabled, ...status }),
  };
}

export type AssistantSetup = ReturnType<typeof useAssistantSetup>;
