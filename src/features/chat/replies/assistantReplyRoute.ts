// Where the next reply comes from.
import type { LocalAssistantState } from '~/features/localAi/assistant/assistantStatus';
import { hasOwnedApiSession } from '../online/chatApi';
import { getCurrentOnlineAssistantOffer, type OnlineAssistantOffer } from '../online/onlineAssistantOffer';
import { type AssistantReplyPreference, hasConsentedToOnlineReplies } from '../online/onlineAssistantSettings';

/**
 * "fixed" is what remains when neither the server nor the model on the phone can be used.
 */
export type AssistantReplyRoute = 'online' | 'local' | 'fixed';

type RouteFacts = {
  offer: Pick<OnlineAssistantOffer, 'available' | 'consentVersion'>;
  consentedVersion: string | null;
  isOnline: boolean;
  /** The model on the phone could answer at once. */
  localReady: boolean;
  preference: AssistantReplyPreference;
};

export function isOnlineReplyAllowed({ offer, consentedVersion, isOnline }: RouteFacts): boolean {
  // Consent to an earlier wording doesn't count, as the versions must be equal. The `Boolean` test
  // keeps two nulls from passing as equal.
  return offer.available && Boolean(offer.consentVersion) && offer.consentVersion === consentedVersion && isOnline;
}

export function resolveAssistantReplyRoute(facts: RouteFacts): AssistantReplyRoute {
  const { preference, localReady } = facts;
  // With "auto", a ready model on the phone wins even if online is allowed. With "online" it is
  // the fallback: offline but ready gives "local".
  const wantsOnline = preference === 'online' || (preference === 'auto' && !localReady);
  if (wantsOnline && isOnlineReplyAllowed(facts)) return 'online';
  return localReady ? 'local' : 'fixed';
}

/**
 * Leaves `localReady` out, because the model on the phone has just failed. Only "auto" switches
 * over; "phone" never does.
 */
export function shouldRetryOnlineAfterLocalFailure(facts: RouteFacts): boolean {
  return facts.preference === 'auto' && isOnlineReplyAllowed(facts);
}

/** Asks everything that decides it at this moment. */
export async function resolveAssistantReplyRouteNow(
  context: Pick<RouteFacts, 'isOnline' | 'preference'>,
  localReady: boolean,
): Promise<{ route: AssistantReplyRoute; consentVersion: string | null }> {
  const offer = getCurrentOnlineAssistantOffer();
  const { consentVersion } = offer;
  // Each question is asked only if the one before it was answered with yes, so without an offer
  // neither the account nor the consent is looked up.
  const hasAccount = offer.available && (await hasOwnedApiSession());
  const isConsented = hasAccount && (await hasConsentedToOnlineReplies(consentVersion));
  // Without an account the offer is passed on as none, which rules out "online" whatever the
  // preference.
  const route = resolveAssistantReplyRoute({
    offer: hasAccount ? offer : { available: false, consentVersion: null },
    consentedVersion: isConsented ? consentVersion : null,
    localReady,
    ...context,
  });
  // The version belongs to the offer read at the start, the same one the consent was checked
  // against. It is given for other routes too and may be null, so it doesn't prove consent.
  return { route, consentVersion };
}

/** The model is there, or only has to be loaded. */
export function canLocalAssistantAnswer({
  enabled,
  state,
  modelDownloaded,
}: {
  enabled: boolean;
  state: LocalAssistantState;
  modelDownloaded: boolean;
}): boolean {
  return enabled && (state === 'ready' || modelDownloaded);
}

/**
 * Stricter than `canLocalAssistantAnswer`: a model that is downloaded but not yet loaded doesn't
 * count here.
 */
export function canLocalAssistantAnswerNow({ enabled, state }: { enabled: boolean; state: LocalAssistantState }) {
  return enabled && state === 'ready';
}
