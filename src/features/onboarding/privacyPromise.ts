// When the privacy promise is shown, and where it leads once it is accepted.
import type { NavigationState, PartialState } from '@react-navigation/native';
import { withStartupFallback } from '~/core/startupTiming';
import type { PrivacyNoticeRecord } from './onboardingDocument';

export const PRIVACY_NOTICE_VERSION = 'privacy-promise.v1-draft';
export const PRIVACY_NOTICE_SAVE_LIMIT_MS = 3000;

export type PrivacyPromiseIntent = 'sign-in' | 'sign-up' | 'setup' | 'guest' | 'link';
export type PrivacyPromiseStep =
  | { type: 'auth'; action: 'sign-in' | 'sign-up' }
  | { type: 'landing' }
  | { type: 'back' }
  | { type: 'start-guest' }
  | { type: 'phone-setup' }
  | { type: 'home' };

type LinkState = PartialState<NavigationState>;

/** The screens that need the promise to be accepted first, each with the intent that the promise screen gets. */
const GATED_SCREENS: Record<string, (params: unknown) => PrivacyPromiseIntent> = {
  Auth: (params) => ((params as { action?: string } | undefined)?.action === 'sign-up' ? 'sign-up' : 'sign-in'),
  PhoneSetup: () => 'setup',
};

export function hasAcceptedPrivacyNotice(
  record: PrivacyNoticeRecord | null | undefined,
  version = PRIVACY_NOTICE_VERSION,
): boolean {
  return record?.version === version;
}

export function landingNeedsPrivacyPromise(record: PrivacyNoticeRecord | null | undefined): boolean {
  return !hasAcceptedPrivacyNotice(record);
}

export function resolveOnboardingRoute(state: {
  phoneSetupComplete: boolean;
  privacyNotice: PrivacyNoticeRecord | null | undefined;
}): 'PrivacyPromise' | 'PhoneSetup' | null {
  if (state.phoneSetupComplete) return null;
  return hasAcceptedPrivacyNotice(state.privacyNotice) ? 'PhoneSetup' : 'PrivacyPromise';
}

export function privacyPromiseNextStep({
  intent,
  hasAccount,
  phoneSetupComplete,
}: {
  intent: string | undefined;
  hasAccount: boolean;
  phoneSetupComplete: boolean;
}): PrivacyPromiseStep {
  if (intent === 'sign-in' || intent === 'sign-up') return { type: 'auth', action: intent };
  // The page of a link from a mail lies below, with what was typed there.
  if (intent === 'link') return { type: 'back' };
  if (!hasAccount) return intent === 'setup' ? { type: 'landing' } : { type: 'start-guest' };
  return intent !== 'setup' && phoneSetupComplete ? { type: 'home' } : { type: 'phone-setup' };
}

export function privacyPromiseRedirectFor(
  screen: string,
  params: unknown,
  record: PrivacyNoticeRecord | null | undefined,
): PrivacyPromiseIntent | null {
  if (hasAcceptedPrivacyNotice(record)) return null;
  return GATED_SCREENS[screen]?.(params) ?? null;
}

/** A link to a gated screen opens the promise instead, which then leads on to it. */
export function gateLinkStateBeforePrivacyPromise(
  state: LinkState | undefined,
  record: PrivacyNoticeRecord | null | undefined,
): LinkState | undefined {
  for (const route of state?.routes ?? []) {
    const intent = privacyPromiseRedirectFor(route.name, route.params, record);
    if (intent) return { index: 0, routes: [{ name: 'PrivacyPromise', params: { intent } }] };
  }
  return state;
}

export async function acceptPrivacyNoticeThenContinue({
  recordPrivacyNotice,
  version = PRIVACY_NOTICE_VERSION,
  continueToServer,
}: {
  recordPrivacyNotice: (version: string) => Promise<PrivacyNoticeRecord>;
  version?: string;
  continueToServer: () => void | Promise<void>;
}): Promise<void> {
  await recordPrivacyNotice(version);
  await continueToServer();
}

/** People can go on even if the phone can't save the acceptance or takes too long. */
export async function recordPrivacyNoticeBestEffort({
  persist,
  version,
  now = () => new Date(),
  timeoutMs = PRIVACY_NOTICE_SAVE_LIMIT_MS,
  onPersistFailed,
}: {
  persist: (version: string) => Promise<PrivacyNoticeRecord>;
  version: string;
  now?: () => Date;
  timeoutMs?: number;
  onPersistFailed?: (error: unknown) => void;
}): Promise<{ record: PrivacyNoticeRecord; persisted: boolean }> {
  try {
    const record = await withStartupFallback(persist(version), timeoutMs, null);
    if (!record) throw new Error('privacy notice save timed out');
    return { record, persisted: true };
  } catch (error) {
    onPersistFailed?.(error);
    return { record: { version, acceptedAt: now().toISOString() }, persisted: false };
  }
}

export function shouldShowLanguageStep(languageCodes: readonly string[]): boolean {
  return new Set(languageCodes).size > 1;
}
