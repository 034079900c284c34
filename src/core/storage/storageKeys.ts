// Every record that the app stores under a key, one line each. A line gives the key its name in the code, and answers what
// signing out, "Delete my data", a backup and an export have to know about the record. They all ask here, so a new record needs
// nothing but its line. A key without one fails the tests of whatever writes it (tests/phone/storedKeys.ts).

/** With whom a record goes. "Delete my data" takes all of them but the last. */
type GoesWith =
  /** When the reports are deleted, and when the person leaves. */
  | 'report'
  /** When the person leaves: they sign out, or somebody else signs in. */
  | 'person'
  /** In the same way: how they want something to be. A restored backup replaces it without asking, if there is nothing else. */
  | 'choice'
  /** As 'person', but not while the calculator stands in front: nobody could leave it any more. */
  | 'calculator'
  /** Only by "Delete my data". */
  | 'phone'
  /** In the same way, but after everything else: it says whose that is. */
  | 'last'
  /** With the app itself: it says nothing about anybody. */
  | 'app';
type Sealing =
  /** By the phone's own key. While that is out of reach, nobody reads or writes the record. */
  | 'sealed'
  /** A web page without a keystore uses another key. */
  | 'sealed if possible'
  | 'plain';
/** Whether a backup takes it along to a new phone. */
type Backup = 'in backups' | 'stays here';

type Answers = {
  goesWith: GoesWith;
  sealing: Sealing;
  isBackedUp: boolean;
  /** What it is called in the copy that the person may read. Without a name it isn't in there. */
  nameInExport: string | undefined;
};

const records = new Map<string, Answers>();
const families = new Map<string, Answers>();
const items = new Map<string, Answers>();

type Line = `${GoesWith}, ${Sealing}, ${Backup}`;
/** What comes along to a new phone is also what its person may read; null keeps it out of that copy on purpose. */
type NameInExport<Is extends Line> = Is extends `${string}in backups` ? [nameInExport: string | null] : [nameInExport?: string];

/** A record in the key-value store. */
function record<K extends string, Is extends Line>(key: K, is: Is, ...[nameInExport]: NameInExport<Is>): K {
  records.set(key, read(is, nameInExport ?? undefined));
  return key;
}

/** All records whose key begins like this; an id follows directly. */
function family<K extends string, Is extends Line>(prefix: K, is: Is, ...[nameInExport]: NameInExport<Is>): K {
  families.set(prefix, read(is, nameInExport ?? undefined));
  return prefix;
}

/** A small secret in the phone's keystore, which seals it by itself. A backup takes only the settings along (backupStores.ts). */
function item<K extends string>(name: K, is: `${GoesWith}, ${K extends 'app_settings' ? 'in backups' : 'stays here'}`, nameInExport?: string): K {
  items.set(name, read(is.replace(',', ', sealed,'), nameInExport));
  return name;
}

function read(is: string, nameInExport: string | undefined): Answers {
  const [goesWith, sealing, backup] = is.split(', ') as [GoesWith, Sealing, Backup];
  return { goesWith, sealing, isBackedUp: backup === 'in backups', nameInExport };
}

// Reports
/** The draft list where the phone has no draft database. */
export const DRAFT_STORAGE_KEY = record('incident_drafts', 'report, sealed, in backups', 'local report drafts');
export const ACTIVE_DRAFT_ID_KEY = record('incident_active_draft_id', 'report, sealed, stays here');
/** Drafts set aside because they cannot be read for now; each entry is sealed in itself. */
export const DRAFT_UNREADABLE_FALLBACK_KEY = record('incident_drafts_unreadable_v1', 'report, plain, stays here');
export const DRAFT_MIGRATION_V1_FLAG_KEY = record('draft_migration_v1_done', 'app, plain, stays here');
export const SYNC_QUEUE_KEY = record('@sync_queue', 'report, sealed, in backups', 'encrypted offline sync queue');
/** What somebody adds to a case after sending it. */
export const CASE_NOTES_KEY_PREFIX = family('@offline_case_additional_info_', 'report, sealed, in backups', 'encrypted offline cached packet');
/** Offline records, saved case details and the notes kept with a case. */
export const OFFLINE_DATA_KEY_PREFIX = family('@offline_', 'report, sealed, in backups', 'encrypted offline cached packet');
export const WORKFLOW_KEY_PREFIX = family('@workflow_', 'report, sealed, in backups', 'encrypted report workflow state');

// Chats
/** From when there was one conversation; the first conversation that finds nothing of its own takes it over. */
export const CHAT_MESSAGES_KEY = record('chat_messages', 'person, sealed, in backups', 'encrypted offline chat messages');
export const CHAT_MESSAGES_KEY_PREFIX = family('chat_messages:', 'person, sealed, in backups', 'encrypted offline chat messages');
/** What was said longer ago, in pieces; named by the conversation's own record. */
export const CHAT_OLDER_MESSAGES_KEY_PREFIX = family('chat_older_messages:', 'person, sealed, in backups', 'encrypted offline chat messages');
export const CHAT_LOCAL_SESSIONS_KEY_PREFIX = family('chat_local_sessions:', 'person, sealed, in backups', 'encrypted local chat thread index');
/** Taken over like `CHAT_MESSAGES_KEY`. */
export const MESSAGE_RETRY_QUEUE_KEY = record('message_retry_queue', 'person, sealed, in backups', 'encrypted offline chat retry queue');
export const MESSAGE_RETRY_QUEUE_KEY_PREFIX = family('message_retry_queue:', 'person, sealed, in backups', 'encrypted offline chat retry queue');
/** The accounts without a name that have chats on this phone, and the owners of restored ones, until their chats are moved. */
export const CHAT_GUEST_KEY = record('kora_lune_chat_guest', 'person, plain, stays here');
export const ONLINE_ASSISTANT_PREFERENCE_KEY = record('@koralune_assistant_reply_preference_v1', 'person, plain, stays here');
export const ASSISTANT_SETUP_CHOICE_KEY = record('@koralune_assistant_setup_choice_v1', 'person, plain, stays here');

// What somebody agreed to, chose and keeps
export const PRIVACY_CONSENT_LEDGER_KEY = record('kora_lune_privacy_consent_ledger', 'choice, sealed, in backups', 'privacy consent history');
export const PRIVACY_RETENTION_POLICY_KEY = record('kora_lune_privacy_retention_policy', 'choice, sealed, in backups', 'privacy retention preference');
/** An older version's number of days; the first read of the retention policy takes it over. */
export const LEGACY_PRIVACY_RETENTION_PREFERENCE_KEY = record(
  'kora_lune_privacy_retention_preference',
  'choice, plain, stays here',
  'legacy privacy retention preference',
);
export const SAVED_TIPS_KEY = record('kora_lune_saved_tips_v1', 'person, sealed, stays here', 'saved tips bookmarks');
export const ONBOARDING_STORAGE_KEY = record('onboarding_state_v1', 'phone, plain, in backups', 'onboarding state');
export const APPEARANCE_PREFS_KEY = record('@koralune_appearance_prefs_v1', 'phone, plain, in backups', 'appearance preferences');
/** Named where the language is, which lies below this room. */
record('kora_lune_language_preference', 'app, plain, stays here');
/** The screen the person was on, to open it again at the next start. */
export const NAVIGATION_STATE_KEY = record('NAVIGATION_STATE', 'person, sealed if possible, stays here');
export const MEASUREMENT_CONSENT_KEY = record('kora_lune_measurement_consent_v1', 'person, sealed, stays here');
export const MEASUREMENT_SESSION_KEY = record('kora_lune_measurement_session_v1', 'person, sealed, stays here');
export const MEASUREMENT_EVENTS_KEY = record('kora_lune_measurement_events_v1', 'person, sealed, stays here');
export const MEASUREMENT_ISSUES_KEY = record('kora_lune_measurement_issues_v1', 'person, sealed, stays here');

// The calculator
export const QUICK_EXIT_CONFIG_KEY = record('kora_lune_quick_exit_config', 'calculator, plain, in backups', 'quick-exit settings');
/** Where older versions had the PIN, and the item that has it now. */
export const DECOY_PIN_STORE_KEY = record('kora_lune_decoy_pin', 'calculator, plain, in backups', null);
item(DECOY_PIN_STORE_KEY, 'calculator, stays here');
/** The same as that item, which the phone's keystore may lose. Whoever removes the item removes this first. */
export const DECOY_PIN_SPARE_KEY = record('kora_lune_decoy_pin_spare', 'calculator, sealed if possible, stays here');
export const DECOY_PIN_ATTEMPTS_STORE_KEY = item('kora_lune_decoy_pin_attempts', 'calculator, stays here');
export const SETTINGS_PIN_ATTEMPTS_STORE_KEY = item('kora_lune_settings_pin_attempts', 'calculator, stays here');

// Whose phone this is
/** Whose reports are on this phone. */
export const IDENTITY_MARKS_KEY = record('kora_lune_identity_marks', 'last, plain, stays here');
item('koralune_auth_koralune_local_auth_session', 'phone, stays here');
/** The same as that item, which the phone's keystore may lose. Whoever removes the item removes this first. */
export const SESSION_SPARE_KEY = record('kora_lune_session_spare', 'phone, sealed if possible, stays here');
item('koralune_auth_koralune_last_named_identity_v1', 'last, stays here');
export const LOCAL_GUEST_ITEM = item('koralune_auth_koralune_local_guest_session', 'last, stays here');
item('koralune_auth_koralune_identity_clear_pending_v1', 'last, stays here');
/** That everything is being deleted, and then what came of it, until the person has read it. */
export const PRIVACY_DELETE_OUTCOME_KEY = record('kora_lune_privacy_delete_outcome', 'app, plain, stays here');
/** What a restore under way replaces; there only until the restore is whole. */
export const RESTORE_UNDO_KEY = record('kora_lune_restore_undo', 'person, plain, stays here');

// From older versions
/** The same as the item after it, which the phone's keystore may lose. */
export const SETTINGS_SPARE_KEY = record('kora_lune_settings_spare', 'phone, sealed if possible, stays here');
export const LEGACY_SETTINGS_KEY = item('app_settings', 'phone, in backups', 'native app settings');
/** The same text as `DRAFT_STORAGE_KEY`, but in the other store: the two never meet. */
export const LEGACY_DRAFTS_KEY = item('incident_drafts', 'report, stays here', 'legacy secure report drafts');
export const LEGACY_USER_DATA_KEY = item('user_data', 'person, stays here', 'legacy secure user data');
/** Keystore items that were kept here where there was no keystore. */
export const WEB_LEGACY_DRAFTS_KEY = record('koralune_legacy_secure_incident_drafts', 'report, plain, in backups', 'web legacy secure drafts');
record('koralune_legacy_secure_app_settings', 'person, plain, in backups', 'web legacy app settings');
record('koralune_legacy_secure_user_data', 'person, plain, stays here', 'web legacy user data');

// What was fetched, and how the app does
record('@catalog_providers', 'phone, plain, stays here', 'support catalog cache');
export const CATALOG_TIPS_KEY = record('@catalog_tips', 'phone, plain, stays here', 'support catalog cache');
export const CATALOG_LEGAL_TAGS_KEY = record('@catalog_legal_tags', 'phone, plain, stays here', 'support catalog cache');
export const PROVIDER_PACK_KEY = record('@catalog_provider_pack_current_v1', 'phone, plain, stays here');
export const PREVIOUS_PROVIDER_PACK_KEY = record('@catalog_provider_pack_previous_v1', 'phone, plain, stays here');
export const PROVIDER_PACK_BUCKET_KEY = record('@catalog_provider_pack_rollout_bucket_v1', 'phone, plain, stays here');
export const MODEL_DOWNLOAD_STATE_KEY_PREFIX = family('@koralune_local_model_download:', 'phone, plain, stays here');
export const MODEL_VERIFICATION_STATE_KEY_PREFIX = family('@koralune_local_model_verification:', 'phone, plain, stays here');
export const LOCAL_ASSISTANT_READY_STATE_KEY = record('@koralune_local_assistant_ready_state', 'phone, plain, stays here');
export const TUNED_ARTIFACT_ROLLOUT_BUCKET_KEY = record('@koralune_tuned_artifact_rollout_bucket_v1', 'phone, plain, stays here');
export const AI_PILOT_DIAGNOSTICS_KEY = record('kora_lune_ai_pilot_diagnostics_v1', 'phone, sealed, stays here');
export const AI_PILOT_INFLIGHT_KEY = record('kora_lune_ai_pilot_inflight_v1', 'phone, sealed, stays here');
export const RUNTIME_CONFIG_OVERRIDE_KEY = record('@koralune_runtime_config_override', 'phone, plain, stays here');
export const ERROR_LOG_KEY = record('@error_log', 'person, plain, stays here');

// Written and removed at once, to see whether the phone can
export const PREFERENCES_PROBE_KEY = record('@koralune_storage_probe', 'app, plain, stays here');
export const STORAGE_PROBE_KEY = item('koralune_storage_probe', 'app, stays here');
export const KEYSTORE_TEST_NAME = item('koralune_keystore_test', 'app, stays here');

// Without these, nothing sealed opens. Whoever destroys the keys removes them (localDataKey.ts).
family('koralune_local_data_', 'app, plain, stays here');
export const DEFAULT_SERVICE_BROKEN_FLAG_KEY = record('koralune_securestore_default_service_broken_v1', 'app, plain, stays here');

// In the draft database
/** No stored key: with ":" and a draft's id it is the context that the draft's row is sealed under. */
export const DRAFT_ROW_ENCRYPTION_KEY_PREFIX = 'incident_draft_records';
export const DRAFT_STORAGE_V2_MIGRATION_STATE_KEY = 'draft_storage_v2_migration_state';

/** What the line of a record in the key-value store says; nothing for a key that has none. */
export const answersFor = (key: string): Answers | undefined => records.get(key) ?? familyOf(key);

/** The same for an item of the keystore. */
export const answersForItem = (name: string): Answers | undefined => items.get(name) ?? familyOf(name);

function familyOf(key: string): Answers | undefined {
  for (const [prefix, answers] of families) if (key.startsWith(prefix)) return answers;
  return undefined;
}

/** The keystore can't list its items, so whoever removes or reads them goes through these, in the order of their lines. */
export function itemsThat(isWanted: (answers: Answers) => boolean): string[] {
  return [...items].filter(([, answers]) => isWanted(answers)).map(([name]) => name);
}

/** One key of each line. */
export const allKeys = (): string[] => [...records.keys(), ...[...families.keys()].map((prefix) => `${prefix}1`)];

const goesWithPerson = (answers?: Answers) => ['person', 'choice', 'report'].includes(answers?.goesWith ?? '');

/** Whether the record goes when its person leaves. */
export const isPersonal = (key: string): boolean => goesWithPerson(answersFor(key));

/** What goes from the keystore then. */
export const personalItems = (): string[] => itemsThat(goesWithPerson);
