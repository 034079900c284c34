// Every local key that more than one module touches, by the place that holds it. A key that only one module
// uses is named there. Prefixes are followed directly by an id.
import { keyValueStore } from '~/phone/keyValueStore';

// Sealed in the key-value store.
/** The screen the person was on, to open it again at the next start. */
export const NAVIGATION_STATE_KEY = 'NAVIGATION_STATE';
/** The draft list where the phone has no draft database. */
export const DRAFT_STORAGE_KEY = 'incident_drafts';
export const ACTIVE_DRAFT_ID_KEY = 'incident_active_draft_id';
export const SYNC_QUEUE_KEY = '@sync_queue';
/** Offline records, saved case details and the notes kept with a case. */
export const OFFLINE_DATA_KEY_PREFIX = '@offline_';
export const WORKFLOW_KEY_PREFIX = '@workflow_';
/** From when there was one conversation; the first conversation that finds nothing of its own takes it over. */
export const CHAT_MESSAGES_KEY = 'chat_messages';
export const CHAT_MESSAGES_KEY_PREFIX = 'chat_messages:';
export const CHAT_LOCAL_SESSIONS_KEY_PREFIX = 'chat_local_sessions:';
/** Taken over like `CHAT_MESSAGES_KEY`. */
export const MESSAGE_RETRY_QUEUE_KEY = 'message_retry_queue';
export const MESSAGE_RETRY_QUEUE_KEY_PREFIX = 'message_retry_queue:';
export const PRIVACY_RETENTION_POLICY_KEY = 'kora_lune_privacy_retention_policy';
export const PRIVACY_CONSENT_LEDGER_KEY = 'kora_lune_privacy_consent_ledger';
export const MEASUREMENT_CONSENT_KEY = 'kora_lune_measurement_consent_v1';
export const MEASUREMENT_SESSION_KEY = 'kora_lune_measurement_session_v1';
export const MEASUREMENT_EVENTS_KEY = 'kora_lune_measurement_events_v1';
export const MEASUREMENT_ISSUES_KEY = 'kora_lune_measurement_issues_v1';
export const AI_PILOT_DIAGNOSTICS_KEY = 'kora_lune_ai_pilot_diagnostics_v1';
export const AI_PILOT_INFLIGHT_KEY = 'kora_lune_ai_pilot_inflight_v1';
export const SAVED_TIPS_KEY = 'kora_lune_saved_tips_v1';
/** The same as under `DECOY_PIN_STORE_KEY`, which the phone's keystore may lose. Whoever removes that one removes this first. */
export const DECOY_PIN_SPARE_KEY = 'kora_lune_decoy_pin_spare';

/**
 * What belongs to a person and not to the phone. It goes whenever they leave (removePersonalKeys.ts), whether or not the code
 * that wrote it has run since the start. Reports are not in the list: they go together with their files.
 */
export const PERSONAL_KEYS: readonly string[] = [
  NAVIGATION_STATE_KEY,
  SYNC_QUEUE_KEY,
  CHAT_MESSAGES_KEY,
  MESSAGE_RETRY_QUEUE_KEY,
  PRIVACY_RETENTION_POLICY_KEY,
  PRIVACY_CONSENT_LEDGER_KEY,
  MEASUREMENT_CONSENT_KEY,
  MEASUREMENT_SESSION_KEY,
  MEASUREMENT_EVENTS_KEY,
  MEASUREMENT_ISSUES_KEY,
  SAVED_TIPS_KEY,
];
export const PERSONAL_KEY_PREFIXES: readonly string[] = [
  OFFLINE_DATA_KEY_PREFIX,
  WORKFLOW_KEY_PREFIX,
  CHAT_MESSAGES_KEY_PREFIX,
  CHAT_LOCAL_SESSIONS_KEY_PREFIX,
  MESSAGE_RETRY_QUEUE_KEY_PREFIX,
];

/** What nobody may read or write while the phone's own key is out of reach. */
export const PROTECTED_STORAGE_KEYS: readonly string[] = [
  ...PERSONAL_KEYS.filter((key) => key !== NAVIGATION_STATE_KEY),
  DRAFT_STORAGE_KEY,
  ACTIVE_DRAFT_ID_KEY,
  AI_PILOT_DIAGNOSTICS_KEY,
  AI_PILOT_INFLIGHT_KEY,
];
export const PROTECTED_STORAGE_KEY_PREFIXES: readonly string[] = PERSONAL_KEY_PREFIXES;

// The draft database.
/** No stored key: with ":" and a draft's id it is the context that the draft's row is sealed under. */
export const DRAFT_ROW_ENCRYPTION_KEY_PREFIX = 'incident_draft_records';
export const DRAFT_STORAGE_V2_MIGRATION_STATE_KEY = 'draft_storage_v2_migration_state';

// The plain key-value store.
/** Drafts set aside because they cannot be read for now; each entry is sealed in itself. */
export const DRAFT_UNREADABLE_FALLBACK_KEY = 'incident_drafts_unreadable_v1';
export const DRAFT_MIGRATION_V1_FLAG_KEY = 'draft_migration_v1_done';
export const TUNED_ARTIFACT_ROLLOUT_BUCKET_KEY = '@koralune_tuned_artifact_rollout_bucket_v1';
export const LOCAL_ASSISTANT_READY_STATE_KEY = '@koralune_local_assistant_ready_state';
export const ONLINE_ASSISTANT_PREFERENCE_KEY = '@koralune_assistant_reply_preference_v1';
export const ASSISTANT_SETUP_CHOICE_KEY = '@koralune_assistant_setup_choice_v1';
export const APPEARANCE_PREFS_KEY = '@koralune_appearance_prefs_v1';
export const ONBOARDING_STORAGE_KEY = 'onboarding_state_v1';
export const QUICK_EXIT_CONFIG_KEY = 'kora_lune_quick_exit_config';
/** An older version's number of days; the first read of the retention policy takes it over. */
export const LEGACY_PRIVACY_RETENTION_PREFERENCE_KEY = 'kora_lune_privacy_retention_preference';
export const CATALOG_KEY_PREFIX = '@catalog_';
/** Before the name of a keystore item that an older version kept here, where there was no keystore. */
export const LEGACY_SECURE_KEY_PREFIX = 'koralune_legacy_secure_';
/** Whose reports are on this phone. */
export const IDENTITY_MARKS_KEY = 'kora_lune_identity_marks';
/** That everything is being deleted, and then what came of it, until the person has read it. */
export const PRIVACY_DELETE_OUTCOME_KEY = 'kora_lune_privacy_delete_outcome';
/** What a restore under way replaces; there only until the restore is whole. */
export const RESTORE_UNDO_KEY = 'kora_lune_restore_undo';
export const RETIRED_ONLINE_OFFER_SHOWN_KEY = '@koralune_online_assistant_prompted_v1';

// The secure store.
export const LEGACY_SETTINGS_KEY = 'app_settings';
/** The same text as `DRAFT_STORAGE_KEY`, but in the other store: the two never meet. */
export const LEGACY_DRAFTS_KEY = 'incident_drafts';
export const LEGACY_USER_DATA_KEY = 'user_data';
export const DECOY_PIN_STORE_KEY = 'kora_lune_decoy_pin';
export const DECOY_PIN_ATTEMPTS_STORE_KEY = 'kora_lune_decoy_pin_attempts';
export const SETTINGS_PIN_ATTEMPTS_STORE_KEY = 'kora_lune_settings_pin_attempts';

/** Plain keys that nothing writes any more. */
export const RETIRED_STORAGE_KEYS: readonly string[] = [RETIRED_ONLINE_OFFER_SHOWN_KEY];

let removal: Promise<void> | undefined;

/** Once per start. It may fail in silence: the next start tries again, and nothing reads these keys. */
export function removeRetiredStorageKeys(): Promise<void> {
  removal ??= keyValueStore.removeMany([...RETIRED_STORAGE_KEYS]).catch(() => undefined);
  return removal;
}
