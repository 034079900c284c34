// Where the person wants replies to come from, and their consent to online ones.

import { z } from 'zod';
import type { AppResetReason } from '~/core/appReset';
import { createListeners } from '~/core/createListeners';
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { parseStored } from '~/core/storage/parseStored';
import { ASSISTANT_SETUP_CHOICE_KEY, ONLINE_ASSISTANT_PREFERENCE_KEY } from '~/core/storage/storageKeys';
import {
  getActiveOnlineAssistantConsent,
  recordOnlineAssistantConsent,
  withdrawOnlineAssistantConsent,
} from '~/features/consents/consentLedger';
import { keyValueStore } from '~/phone/keyValueStore';
import { abortAllOnlineReplies } from './onlineAssistantChatSession';
import type { OnlineAssistantOffer } from './onlineAssistantOffer';

/** "phone": never online. "auto": online when the phone can't answer. */
export const ASSISTANT_REPLY_PREFERENCES = ['phone', 'auto', 'online'] as const;
export type AssistantReplyPreference = (typeof ASSISTANT_REPLY_PREFERENCES)[number];
/** How the person started the assistant; "basic" is without any. */
export const ASSISTANT_SETUP_CHOICES = ['local', 'online', 'basic'] as const;
export type AssistantSetupChoice = (typeof ASSISTANT_SETUP_CHOICES)[number];

const PREFERENCE_SCHEMA = 'com.koralune.assistant-reply-preference';
const preferenceRecordSchema = z.object({
  schema: z.literal(PREFERENCE_SCHEMA),
  mode: z.enum(ASSISTANT_REPLY_PREFERENCES),
});
export type AssistantReplyPreferenceRecord = z.infer<typeof preferenceRecordSchema> & { version: 2 };

type Listener = (preference: AssistantReplyPreference) => void;
const listeners = createListeners<[preference: AssistantReplyPreference]>();
/**
 * True after online replies were stopped. It overrides the stored values until the person asks for online replies
 * again.
 */
let isStopped = false;

export function subscribeToOnlineAssistantSettings(listener: Listener): () => void {
  return listeners.add(listener);
}

export function notifyOnlineAssistantSettingsChanged(preference: AssistantReplyPreference): void {
  listeners.tell(preference);
}

/** Null when nothing was chosen. Never fails. */
export async function getStoredAssistantReplyPreference(): Promise<AssistantReplyPreference | null> {
  const text = await keyValueStore.get(ONLINE_ASSISTANT_PREFERENCE_KEY).catch(() => null);
  const mode = text ? (parseStored(preferenceRecordSchema, text)?.mode ?? null) : null;
  return isStopped && mode ? 'phone' : mode;
}

export async function getAssistantReplyPreference(): Promise<AssistantReplyPreference> {
  return (await getStoredAssistantReplyPreference()) ?? 'phone';
}

export async function setAssistantReplyPreference(mode: AssistantReplyPreference): Promise<void> {
  const record: AssistantReplyPreferenceRecord = { schema: PREFERENCE_SCHEMA, version: 2, mode };
  await keyValueStore.set(ONLINE_ASSISTANT_PREFERENCE_KEY, JSON.stringify(record));
  notifyOnlineAssistantSettingsChanged(mode);
}

/** A choice that the phone had no room for. It holds until the app closes or the person leaves. */
let unstoredChoice: AssistantSetupChoice | null = null;

export async function getAssistantSetupChoice(): Promise<AssistantSetupChoice | null> {
  const text = unstoredChoice ?? (await keyValueStore.get(ASSISTANT_SETUP_CHOICE_KEY).catch(() => null));
  return ASSISTANT_SETUP_CHOICES.find((choice) => choice === text) ?? null;
}

/** Never fails; if it can't be stored, the question is asked again when the app is next opened. */
export async function setAssistantSetupChoice(choice: AssistantSetupChoice): Promise<void> {
  unstoredChoice = choice;
  try {
    await keyValueStore.set(ASSISTANT_SETUP_CHOICE_KEY, choice);
    unstoredChoice = null;
  } catch (error) {
    warnOfFailure('assistant setup choice save failed', error);
  }
  notifyOnlineAssistantSettingsChanged(await getAssistantReplyPreference());
}

export async function clearAssistantSetupChoice(): Promise<void> {
  unstoredChoice = null;
  await keyValueStore
    .remove(ASSISTANT_SETUP_CHOICE_KEY)
    .catch((error) => warnOfFailure('assistant setup choice removal failed', error));
}

/** Whether this wording was agreed to, and still holds. A ledger that can't be read counts as no consent. */
export async function hasConsentedToOnlineReplies(version: string | null): Promise<boolean> {
  if (isStopped) return false;
  return (await getActiveOnlineAssistantConsent(version).catch(() => null)) !== null;
}

export async function grantOnlineAssistantConsent(version: string, preference: AssistantReplyPreference) {
  await recordOnlineAssistantConsent({ version });
  isStopped = false;
  await setAssistantReplyPreference(preference);
}

/**
 * Nothing goes online any more from the moment of the call, also for a reply under way, and also when it rejects: then the phone
 * could not keep all of it. Either record alone keeps online replies off after a restart.
 */
export async function withdrawOnlineAssistantReplies(): Promise<void> {
  isStopped = true;
  abortAllOnlineReplies();
  const outcomes = await Promise.allSettled([withdrawOnlineAssistantConsent(), setAssistantReplyPreference('phone')]);
  const failure = outcomes.find((outcome) => outcome.status === 'rejected');
  if (!failure) return;
  notifyOnlineAssistantSettingsChanged('phone');
  throw failure.reason;
}

export type ExplicitOnlineChoiceOutcome = 'unavailable' | 'needs_account' | 'closed' | 'declined' | 'granted';

/** Switches online replies on. `ask` shows what the person agrees to, unless they have agreed to the same before. */
export async function chooseOnlineAssistantExplicitly({
  getOffer,
  hasOwnedApiSession,
  ask,
  mode,
  isClosed = () => false,
}: {
  getOffer: () => Promise<OnlineAssistantOffer>;
  hasOwnedApiSession: () => Promise<boolean>;
  ask: () => Promise<boolean>;
  mode: AssistantReplyPreference;
  isClosed?: () => boolean;
}): Promise<ExplicitOnlineChoiceOutcome> {
  const { available, consentVersion } = await getOffer();
  if (!available) return 'unavailable';
  if (!(await hasOwnedApiSession().catch(() => false))) return 'needs_account';
  if (!(await hasConsentedToOnlineReplies(consentVersion))) {
    const agreed = await ask();
    if (isClosed()) return 'closed';
    if (!agreed) return 'declined';
  }
  if (isClosed()) return 'closed';
  await grantOnlineAssistantConsent(consentVersion, mode);
  await setAssistantSetupChoice('online');
  return 'granted';
}

export function onlineModeForExplicitChoice({ localOnTheWay }: { localOnTheWay: boolean }): AssistantReplyPreference {
  return localOnTheWay ? 'auto' : 'online';
}

/** The next person chooses again. Deleting everything also deletes the consent itself. */
export async function resetOnlineAssistant(reason: AppResetReason): Promise<void> {
  await clearAssistantSetupChoice();
  if (reason === 'privacy-delete') return abortAllOnlineReplies();
  await withdrawOnlineAssistantReplies().catch((error) => warnOfFailure('online assistant withdrawal failed', error));
}
