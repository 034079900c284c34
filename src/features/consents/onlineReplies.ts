/*
 * Ends online replies by withdrawing their consents in the ledger and then storing the phone-only
 * preference.
 */
import { ONLINE_ASSISTANT_PREFERENCE_KEY } from '../../core/storage/storageKeys';
import { keyValueStore } from '../../phone/keyValueStore';
import { withdrawOnlineAssistantConsent } from './consentLedger';

const PHONE_REPLIES = { schema: 'com.koralune.assistant-reply-preference', version: 2, mode: 'phone' } as const;

/** From now on replies come from this phone alone. */
export async function withdrawOnlineAssistantReplies(): Promise<void> {
  // If this fails, the preference isn't written and the error reaches the caller.
  await withdrawOnlineAssistantConsent();
  await keyValueStore.set(ONLINE_ASSISTANT_PREFERENCE_KEY, JSON.stringify(PHONE_REPLIES));
}
