// Whether the maker's server offers online replies now: only while it has said so a moment ago.
import { getRuntimeConfigSnapshot, type RuntimeConfigSnapshot } from '~/core/config/runtimeConfig';
import { getCaseSubmissionMaxAgeMs } from '~/features/cases/caseSubmission';

export const ONLINE_ASSISTANT_FEATURE = 'onlineAssistant';
/** The phone's clock may have been set back since. */
const MAX_AHEAD_MS = 60_000;

export type OnlineAssistantOffer =
  | { available: true; consentVersion: string; reason: 'enabled' }
  | {
      available: false;
      consentVersion: null;
      reason: 'config_missing' | 'config_stale' | 'flag_off' | 'consent_version_missing';
    };

export function getOnlineAssistantOffer(
  {
    source,
    appliedAt,
    features,
    onlineAssistantConsentVersion,
  }: Pick<RuntimeConfigSnapshot, 'source' | 'appliedAt' | 'features' | 'onlineAssistantConsentVersion'>,
  now = Date.now(),
  maxAgeMs = getCaseSubmissionMaxAgeMs(),
): OnlineAssistantOffer {
  const none = { available: false, consentVersion: null } as const;
  if (source !== 'remote' || !appliedAt) return { ...none, reason: 'config_missing' };
  const age = now - Date.parse(appliedAt);
  if (!(age <= maxAgeMs && age >= -MAX_AHEAD_MS)) return { ...none, reason: 'config_stale' };
  if (features[ONLINE_ASSISTANT_FEATURE] !== true) return { ...none, reason: 'flag_off' };
  const consentVersion = onlineAssistantConsentVersion?.trim();
  if (!consentVersion) return { ...none, reason: 'consent_version_missing' };
  return { available: true, consentVersion, reason: 'enabled' };
}

export function getCurrentOnlineAssistantOffer(now?: number): OnlineAssistantOffer {
  return getOnlineAssistantOffer(getRuntimeConfigSnapshot(), now);
}

/** The server may offer it, but has not said so lately. */
export function isOfferRefreshable({ reason }: OnlineAssistantOffer): boolean {
  return reason === 'config_stale' || reason === 'config_missing';
}

/** Asks the server at most once, and never fails. */
export async function refreshOnlineAssistantOfferNow({
  current,
  refresh,
}: {
  current: () => OnlineAssistantOffer;
  refresh: () => Promise<unknown>;
}): Promise<OnlineAssistantOffer> {
  const offer = current();
  if (!isOfferRefreshable(offer)) return offer;
  await refresh().catch(() => undefined);
  return current();
}
