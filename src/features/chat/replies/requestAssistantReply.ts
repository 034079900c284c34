// Turns a conversation into one reply: from online, from the model on the phone, or a fixed one that says what is wrong and
// whom to call.

import { getLocalAssistantSourceLabel } from '~/features/localAi/assistant/activeModel';
import { getLocalAssistantStatus } from '~/features/localAi/assistant/assistantStatus';
import { generateLocalAssistantReply, isLocalAssistantReplyStoppedError } from '~/features/localAi/assistant/replies';
import { getCachedRamClass } from '~/features/localAi/deviceFacts';
import { categorizeLocalAiFailure, classifyLocalAiFailure, type LocalAiFailureCode } from '~/features/localAi/failures';
import { localAssistantConfig } from '~/features/localAi/localAssistantConfig';
import { recordAiPilotFallback } from '~/features/localAi/pilot/pilotDiagnostics';
import { getAssistantLanguageCopy } from '~/i18n/assistantCopy';
import { normalizeSelectableLanguageCode } from '~/i18n/languages';
import { getLocalAiPilotCopy } from '~/i18n/localAiCopy';
import { getOnlineAssistantCopy } from '~/i18n/onlineAssistantCopy';
import type { AssistantConversationTurn } from '~/phone/contracts';
import { findOwnedApiToken } from '../online/chatApi';
import {
  classifyOnlineAssistantFailure,
  isOnlineAssistantStoppedError,
  type OnDispatch,
  OnlineAssistantError,
  type OnlineAssistantErrorCode,
  onlineAssistantDiagnosticCode,
  requestOnlineAssistantReply,
} from '../online/onlineAssistantClient';
import type { AssistantReplyPreference } from '../online/onlineAssistantSettings';
import { canLocalAssistantAnswerNow, resolveAssistantReplyRouteNow } from './assistantReplyRoute';
import { selectOfflineChatResponse, withoutNoProviderClaim } from './offlineChatReplies';

/**
 * What the caller knows at the time of asking. The preference is passed in, and "auto" also allows
 * a second try online after the phone's model has failed.
 */
export type AssistantReplyOnlineContext = {
  isOnline: boolean;
  preference: AssistantReplyPreference;
  /** The caller has tried the phone for this message. */
  localFailed?: boolean;
};

export type AssistantReplyOptions = {
  languageCode?: string;
  /** A model that is saved but not loaded may answer. */
  preferLocal?: boolean;
  /** When false, failures are thrown. */
  allowUnavailableFallback?: boolean;
  /** Without it nothing is ever asked online. */
  online?: AssistantReplyOnlineContext;
  /**
   * Ends the online request only; the model on the phone isn't given it.
   */
  signal?: AbortSignal;
  /** Called just before the messages are sent, which waits for it. */
  onOnlineDispatch?: OnDispatch;
  /**
   * Passed on to the phone's model alone, so it isn't called for an online reply.
   */
  onLocalPreparationProgress?: (percent: number) => void;
};

/**
 * A caller can tell the cases apart by "route": "online" for an answer, "fixed" with onlineFailure
 * for a failed try, none for a reply or notice from the phone.
 */
export type AssistantReplyResult = {
  content: string;
  sources: string[];
  /** "fixed" after a failed attempt online; absent for what this phone answered. */
  route?: 'online' | 'fixed';
  /**
   * Also true when the request failed after it was marked as sent, as with a timeout.
   */
  onlineSent?: boolean;
  onlineFailure?: OnlineAssistantErrorCode;
};

/**
 * Source of the notices on the phone's model. Guidance after an online failure carries the sources
 * of the fixed replies instead.
 */
const SYSTEM_NOTICE = 'System notice';

/** Throws when the person stopped the reply; else there is always something to read, unless the caller wants errors. */
export async function requestAssistantReply(
  turns: readonly AssistantConversationTurn[],
  options: AssistantReplyOptions = {},
): Promise<AssistantReplyResult> {
  const { preferLocal = localAssistantConfig.preferOnDevice, allowUnavailableFallback = true, online } = options;
  const { enabled } = localAssistantConfig;

  // Online is settled first. The routes "local" and "fixed" both fall through to the phone part
  // below, which decides for itself whether the model may answer.
  if (online) {
    const { state } = getLocalAssistantStatus();
    const localReady = !online.localFailed && canLocalAssistantAnswerNow({ enabled, state });
    const { route, consentVersion } = await resolveAssistantReplyRouteNow(online, localReady);
    if (route === 'online' && consentVersion) return askOnline(turns, consentVersion, options);
  }

  // Read again, because the status may have changed while the route was awaited.
  const { state, modelDownloaded } = getLocalAssistantStatus();
  // With a model that is saved but not loaded, preferLocal decides: true lets it load and answer,
  // false leads to the notice. localFailed rules the phone out in either case, so it isn't tried
  // twice for one message.
  const mayAnswer = enabled && !online?.localFailed && (state === 'ready' || (preferLocal && modelDownloaded));
  if (!mayAnswer) {
    const saved = modelDownloaded ? 'MODEL_NOT_LOADED' : 'MODEL_NOT_DOWNLOADED';
    // Recorded before the throw, so the fallback is noted whether the caller wants errors or a
    // notice.
    recordAiPilotFallback({ failureCode: enabled ? saved : 'LOCAL_AI_DISABLED', attemptedLocal: false });
    if (!allowUnavailableFallback) throw new Error('Local assistant is not ready on this device.');
    return notReady(options.languageCode);
  }

  try {
    // Only role and text of a turn are passed on. The label of the active model is used when the
    // reply names no source.
    const { content, sourceLabel = getLocalAssistantSourceLabel() } = await generateLocalAssistantReply(
      turns.map(({ role, content }) => ({ role, content })),
      options.languageCode ? { languageCode: normalizeSelectableLanguageCode(options.languageCode) } : {},
      options.onLocalPreparationProgress,
    );
    return { content, sources: [sourceLabel] };
  } catch (error) {
    // Must come before the recording and the second try: a reply that the person stopped is no
    // failure and must not go online instead.
    if (isLocalAssistantReplyStoppedError(error)) throw error;
    const failureCode = classifyLocalAiFailure(error);
    recordAiPilotFallback({ failureCode, attemptedLocal: true });
    // Passing false for the model makes the route "online" if consent and offer allow it. Other
    // preferences don't get this try: "phone" forbids it, and with "online" the route was already
    // refused above.
    if (online?.preference === 'auto') {
      const { route, consentVersion } = await resolveAssistantReplyRouteNow(online, false);
      if (route === 'online' && consentVersion) return askOnline(turns, consentVersion, options);
    }
    // Something thrown that isn't an Error is wrapped, so the caller can rely on getting one.
    if (!allowUnavailableFallback) throw error instanceof Error ? error : new Error(String(error));
    return buildAssistantFailureResponse(failureCode, options.languageCode);
  }
}

/**
 * Sends the conversation and turns a failure into a reason with guidance. Only a stop, or a caller
 * that wants errors, makes it throw.
 */
async function askOnline(
  turns: readonly AssistantConversationTurn[],
  consentVersion: string,
  { languageCode, signal, onOnlineDispatch, allowUnavailableFallback = true }: AssistantReplyOptions,
): Promise<AssistantReplyResult> {
  // Kept outside the try, so the failure branch knows whether the question had been marked as
  // sent.
  let onlineSent = false;
  try {
    // Inside the try, so a missing account becomes an ordinary "unauthorized" failure with
    // onlineSent still false.
    if (!(await findOwnedApiToken())) throw new OnlineAssistantError('unauthorized');
    const { content } = await requestOnlineAssistantReply(turns, {
      consentVersion,
      languageCode: normalizeSelectableLanguageCode(languageCode),
      signal,
      async onDispatch() {
        // The caller's step is awaited before the flag is set. If it throws, the question doesn't
        // count as sent. What it returns goes back to the client unchanged.
        const whatMayGo = await onOnlineDispatch?.();
        onlineSent = true;
        return whatMayGo;
      },
    });
    return { content, sources: [getOnlineAssistantCopy(languageCode).sourceLabel], route: 'online', onlineSent };
  } catch (error) {
    if (isOnlineAssistantStoppedError(error)) throw error;
    const code = classifyOnlineAssistantFailure(error);
    recordAiPilotFallback({ failureCode: onlineAssistantDiagnosticCode(code), attemptedLocal: false });
    // Throws a new error with the code alone, so the caller sees one type whatever went wrong
    // underneath.
    if (!allowUnavailableFallback) throw new OnlineAssistantError(code);
    // The last turn by the user, as the conversation may end with one of the assistant.
    const asked = turns.findLast(({ role }) => role === 'user')?.content ?? '';
    return { ...buildOnlineFailureResponse(code, asked, languageCode, onlineSent), onlineSent };
  }
}

/** What went wrong, and basic guidance on what was asked. */
export function buildOnlineFailureResponse(
  code: OnlineAssistantErrorCode,
  asked: string,
  languageCode?: string,
  wasSent = false,
) {
  // The guidance drops the claim that nobody received anything, even if this question wasn't sent,
  // since earlier ones may have been.
  const { content, sources } = selectOfflineChatResponse(asked, languageCode, { chatWentOnline: true });
  const text = getOnlineAssistantCopy(languageCode).errors[code];
  // The reason speaks of this question only. After a timeout the claim is removed; for a missing
  // account, found before sending, the text stays as it is.
  const reason = wasSent ? withoutNoProviderClaim(text) : text;
  return { content: `${reason}\n\n${content}`, sources, route: 'fixed' as const, onlineFailure: code };
}

/**
 * Here the model was tried and failed. The category depends on the failure and on the phone's
 * memory class; "not-ready" gets the same notice as a model that was never tried.
 */
export function buildAssistantFailureResponse(code: LocalAiFailureCode, languageCode?: string): AssistantReplyResult {
  const category = categorizeLocalAiFailure(code, getCachedRamClass());
  if (category === 'not-ready') return notReady(languageCode);
  return { content: getLocalAiPilotCopy(languageCode).failure.chatFallback(category), sources: [SYSTEM_NOTICE] };
}

function notReady(languageCode?: string): AssistantReplyResult {
  return { content: getAssistantLanguageCopy(languageCode).unavailableMessage, sources: [SYSTEM_NOTICE] };
}
