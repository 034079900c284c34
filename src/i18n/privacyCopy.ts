/**
 * Holds the English texts for privacy and data: retention, requests about submitted data, consent
 * history, backup, restore, export and deletion. Fixed sentences are constants; those with a
 * count, name or list are functions that insert values as they come, so dates and names must be
 * formatted beforehand. Counted texts take their ending from `plural`, which adds an "s" for
 * everything but 1, so zero reads "0 reports". Some entries are fragments that begin with a space,
 * a small letter or a blank line and make sense only when joined to another text.
 */
const plural = (count: number) => (count === 1 ? '' : 's');
/** "1 local data item", "3 local data items". */
const items = (count: number) => `${count} local data item${plural(count)}`;

/**
 * `reportsOutOfReach` states that no file was made, so it fits only where the work stopped before
 * anything was written.
 */
export const PRIVACY_DATA_COPY = {
  eyebrow: 'Local-first controls',
  title: 'Privacy & Data',
  description:
    'Export, back up, restore, or delete supported KoraLune data with clear limits before anything leaves the device.',
  stats: { retention: 'Retention', exportStores: 'Export stores', backupStores: 'Backup stores' },
  banner: 'Local-first. Nothing leaves your phone without consent.',
  closeBanner: 'Close notice',
  learnMore: 'Learn more',
  learnMoreTitle: 'Local-first privacy',
  learnMoreMessage:
    'KoraLune keeps drafts local unless you explicitly choose to export, share, or submit them through a consent step.',
  footer: 'You can export or delete supported local KoraLune data on this device.',
  cancel: 'Cancel',
  reportsOutOfReach:
    'Some reports can’t be opened right now, so no file was made. They are still on this phone. Close KoraLune, open it again and try once more.',
} as const;

/**
 * `names` and `shortNames` use the same policy ids as keys, so a new policy needs an entry in
 * both. The texts for saving differ by kind: `savedManual` says that data stays until it is
 * deleted, while `savedAutomatic` must not suggest that anything will be removed on its own.
 */
export const RETENTION_COPY = {
  title: 'Retention',
  description: 'Only the manual policy is approved. Automatic policies stay disabled until legal review.',
  unavailable: 'Unavailable — pending legal approval',
  disabled: 'Disabled',
  approved: 'Approved local policy',
  warning: 'Warning',
  names: {
    'local-30-days-v1': '30 days',
    'local-90-days-v1': '90 days',
    'local-manual-v1': 'Keep until you delete',
  },
  shortNames: { 'local-30-days-v1': '30d', 'local-90-days-v1': '90d', 'local-manual-v1': 'Manual' },
  risk: 'Long retention increases risk. Consider exporting and deleting local case data when you no longer need it.',
  // Expects the readable name and not the id: "30 days" gives "Retention preference saved: 30
  // days."
  saved: (name: string) => `Retention preference saved: ${name}.`,
  savedManual: 'KoraLune will keep local data until you delete it.',
  savedAutomatic: 'This automatic policy remains disabled until legal approval.',
  failedTitle: 'Could not save preference',
  failedMessage: 'Try again before relying on this setting.',
} as const;

/**
 * Separates two empty cases: `unavailable` is for a history that this device cannot show, `none`
 * for one that was looked up and holds no requests.
 */
export const RIGHTS_COPY = {
  title: 'Submitted-data rights',
  description:
    'Access, export, correction, restriction, objection, and deletion intake is disabled pending legal process approval. Local export and local deletion remain available below.',
  loading: 'Checking existing request status…',
  unavailable: 'No authenticated submitted-case request history is available on this device.',
  none: 'No submitted-data rights requests.',
  // Turns every underscore in the status into a space and leaves the type as it is. 'access',
  // 'in_review' and '30 August' give "access: in review · target 30 August"; with null for the
  // date, the separator goes too and "access: in review" remains.
  line: (type: string, status: string, due: string | null) =>
    `${type}: ${status.replaceAll('_', ' ')}${due === null ? '' : ` · target ${due}`}`,
  notAccepted:
    'KoraLune will not accept a remote request until identity verification, legal scope, response ownership, and the 30-day process are approved.',
} as const;

/**
 * `withdrawn`, `pending` and `failed` share the shape of title, message and variant, so the
 * outcome of a withdrawal can pick one of them whole. `pending` is the middle case: processing on
 * the phone has stopped, but the server has not confirmed. Showing `withdrawn` then would claim
 * too much.
 */
export const HISTORY_COPY = {
  title: 'Consent and policy history',
  description:
    'Pathway choices are recorded separately from policy, analytics, research, training, and partner follow-up.',
  none: 'No local consent or policy-acceptance records yet.',
  // The date is inserted as text, so it must already be in the form the reader should see.
  policyLine: (type: string, version: string, date: string) => `${type} ${version}: accepted · ${date}`,
  withdraw: 'Withdraw for future processing',
  retry: 'Retry remote withdrawal',
  draftPolicies:
    'Privacy Policy and Terms are engineering drafts pending legal review, so policy acceptance is disabled.',
  question: {
    title: 'Withdraw future consent?',
    message: 'This records a future-only withdrawal. It cannot recall information already shared outside KoraLune.',
    confirmLabel: 'Withdraw',
    cancelLabel: 'Cancel',
  },
  report: (title: string) => `Report: ${title}`,
  reportGone: 'The report is no longer on this phone.',
  /** Beside the withdrawal of a next step whose report a partner can read. */
  stillShared: (partner: string) =>
    `${partner} can still read this report, unless you stop that too. What it has already done cannot be undone.`,
  withdrawOnly: 'Withdraw only this',
  // The counterpart of `withdrawOnly`. It names the partner because it does two things at once,
  // and the second one ends that partner's access to the report.
  withdrawBoth: (partner: string) => `Withdraw, and stop sharing with ${partner}`,
  // For a report that has not left the phone yet; `stillShared` would be untrue for it, since it
  // says the partner can already read the report.
  waiting: (partner: string) => `${partner} gets this report when it is sent.`,
  withdrawn: {
    title: 'Consent withdrawn for future processing',
    message: 'Earlier external sharing cannot be recalled.',
    variant: 'info',
  },
  pending: {
    title: 'Local processing stopped',
    message:
      'Remote withdrawal is not confirmed. Reconnect and retry from consent history. The server is also told as soon as there is a connection.',
    variant: 'warning',
  },
  failed: { title: 'Withdrawal not saved', message: 'Please try again.', variant: 'error' },
} as const;

/**
 * `steps` covers both directions: locking belongs to making a backup, unlocking to restoring one,
 * and both need the key from the passphrase. `errors` is keyed by failure code, and `actionFailed`
 * is the wording that names no cause. The minimum of 8 characters is written in both
 * `passphrasePlaceholder` and `tooShort`, so a different limit means changing these two together
 * with the check itself.
 */
export const BACKUP_COPY = {
  title: 'Local encrypted backup',
  description: 'Create or restore an encrypted backup file stored only where you save it.',
  control:
    'Backup files are controlled by you. Store them somewhere private; KoraLune cannot recover a lost passphrase.',
  passphrase: 'Backup passphrase',
  passphrasePlaceholder: 'Enter passphrase (8 characters or more)',
  passphraseEye: { show: 'Show passphrase', hide: 'Hide passphrase' },
  tooShort: 'Use at least 8 characters.',
  noMedia: 'Photos, videos and recordings are not in this file.',
  folder: 'You choose a folder for it next. The phone refuses “Download” itself; a folder inside it works.',
  start: 'Back up now',
  running: 'Backing up...',
  restore: 'Restore from backup',
  note: 'Restore checks the passphrase, backup version, file integrity, and local data conflicts before replacing anything. Not included: auth sessions, remote records, provider catalog caches, navigation state, or raw media file bytes.',
  steps: {
    reading: 'Reading your data…',
    deriving: 'Making the key from your passphrase…',
    locking: 'Locking the backup…',
    unlocking: 'Opening the backup…',
    checking: 'Checking the backup…',
    writing: 'Writing…',
  },
  failedTitle: 'Backup failed',
  cancelledTitle: 'Backup cancelled',
  cancelledMessage: 'Nothing was written.',
  actionFailed: 'The backup action could not be completed.',
  errors: {
    wrong_passphrase: 'The passphrase does not unlock this backup.',
    corrupt_file: 'The selected backup could not be verified. The file may be damaged.',
    unsupported_version: 'This backup was created by an unsupported KoraLune backup version.',
    restore_conflict: 'Restoring this backup would replace or remove local KoraLune data.',
    empty_backup: 'There is no local KoraLune data to back up on this device.',
    file_cancelled: 'No backup file was selected.',
  },
} as const;

/**
 * `undoneMessage` tells people that their previous data is back, so it may be shown only after the
 * interrupted restore has really been reversed. `cancelledTitle` and `failedTitle` make no such
 * statement.
 */
export const RESTORE_COPY = {
  title: 'Restore encrypted backup',
  description:
    'Choose a KoraLune backup file and enter its passphrase. Restore will stop if local data would be replaced.',
  passphrasePlaceholder: 'Enter backup passphrase',
  // The loss is a finished phrase in the middle of the sentence, such as one built from
  // `LOSS_COPY`: "2 reports and your settings" gives "This backup would replace or remove 2
  // reports and your settings on this device."
  conflict: (loss: string) =>
    `This backup would replace or remove ${loss} on this device. Continue only if you want the backup file to replace current local KoraLune data.`,
  replace: 'Replace local data',
  choose: 'Choose backup file',
  tryAgain: 'Try again',
  running: 'Restoring...',
  restoredTitle: 'Backup restored',
  // One total for all kinds of data: 1 gives "Restored 1 local data item.", 3 gives "Restored 3
  // local data items."
  restoredMessage: (count: number) => `Restored ${items(count)}.`,
  quickExitOff: 'Quick exit is off, because this phone has no decoy PIN yet. Set one in the safety settings to use it.',
  cancelledTitle: 'Restore cancelled',
  failedTitle: 'Restore failed',
  undoneTitle: 'Restore was interrupted',
  undoneMessage:
    'The app was closed before the backup was whole. Your previous data is back. You can restore the backup again.',
} as const;

/** What a restore would take from the phone. */
export const LOSS_COPY = {
  // Like its neighbours, a fragment without capital or full stop, to be joined with `and`, which
  // brings its own spaces. Zero would read "0 reports", so kinds with nothing to lose have to be
  // left out before joining.
  reports: (count: number) => `${count} report${plural(count)}`,
  // Both nouns follow the same total: 1 gives "1 photo or other file", 3 gives "3 photos or other
  // files".
  files: (count: number) => `${count} photo${plural(count)} or other file${plural(count)}`,
  chats: (count: number) => `${count} conversation${plural(count)}`,
  // The number is that of the cases, not of the notes: five notes on one case still read "your
  // notes on 1 case".
  notes: (count: number) => `your notes on ${count} case${plural(count)}`,
  cases: (count: number) => `${count} saved case${plural(count)}`,
  queue: 'the reports that wait to be sent',
  settings: 'your settings',
  and: ' and ',
} as const;

/**
 * Unlike the backup, this file can be read by whoever holds it, and the description and note both
 * say so in their own way. `includeMedia` offers facts about the media, not the photos or
 * recordings themselves.
 */
export const EXPORT_COPY = {
  title: 'Export my data',
  description: 'Create a local JSON export file you can keep or share yourself. It is not encrypted by KoraLune.',
  // Semicolons keep a name that contains a comma in one piece. An empty list would give "Not
  // included: .", so the sentence is for a list with at least one entry.
  notIncluded: (stores: readonly string[]) => `Not included: ${stores.join('; ')}.`,
  includeMedia: 'Include local media metadata and checksums when available',
  start: 'Export',
  running: 'Exporting...',
  note: 'The export file is made on this phone first. On Android you then choose a folder to save it in; on iPhone you choose where to share it. Nothing is sent anywhere else. Use encrypted backup for protected local recovery.',
  failedTitle: 'Export failed',
  failedMessage: 'Unable to create the privacy export. Please try again.',
} as const;

/**
 * Both beginnings end in a space because the counted items follow directly.
 */
const handedOver = { backup: 'Encrypted backup with ', export: 'A copy of your data with ' } as const;

/**
 * A message is made of `phrase` and one ending: for a backup with 3 items, adding `saved` gives
 * "Encrypted backup with 3 local data items was saved in the folder you chose. It is not sent
 * anywhere." The endings start with a space for this. `unavailable` also ends with one, as a
 * reason comes after it; `noReason` is the text when none is known.
 */
export const HANDOFF_COPY = {
  savedTitle: { backup: 'Encrypted backup saved', export: 'Export saved' },
  localTitle: 'File saved locally',
  // Gives only the start of a sentence, without a full stop: 'export' and 1 give "A copy of your
  // data with 1 local data item". The type admits just the two kinds that have a beginning above.
  phrase: (kind: keyof typeof handedOver, count: number) => handedOver[kind] + items(count),
  notOpened: ' was created in KoraLune local storage, but sharing did not open. Try again if you need to share it.',
  saved: ' was saved in the folder you chose. It is not sent anywhere.',
  unavailable: ' was created in KoraLune local storage. ',
  noReason: 'Sharing is not enabled on this device.',
  dismissed: ' was made on this phone. Saving or sharing was cancelled.',
} as const;

/**
 * The texts follow the steps of a deletion: a first question with a statement to accept, a typed
 * word, a countdown that can be undone, then the result. `typedWord` is what has to be typed, and
 * `typedTitle` and `typedPlaceholder` spell it out again, so all three must change together or
 * people would be asked for a word that does not match.
 */
export const PRIVACY_DELETE_COPY = {
  title: 'Delete supported local data',
  description: 'Removes supported KoraLune local stores and app-managed files from this device.',
  start: 'Delete local data...',
  pending: 'Deletion pending...',
  running: 'Deleting...',
  note: 'This does not delete remote records, server audit logs, cloud evidence, OS clipboard contents, or files already shared outside KoraLune.',
  firstTitle: 'Delete supported local data?',
  firstMessage:
    'This will remove your reports, with their photos and recordings, and other supported local KoraLune data from this device:',
  // Tells people what stays on the phone, so the list has to agree with what the deletion really
  // leaves alone.
  notDeleted: (stores: readonly string[]) => `Not deleted: ${stores.join('; ')}.`,
  losesCases:
    'You have no account. After this you cannot follow the cases you have sent or stop sharing them. To keep them, create an account first.',
  understood: 'I understand this deletes supported local KoraLune data on this device.',
  continue: 'Continue',
  typedTitle: 'Type DELETE to confirm',
  typedMessage: 'This local deletion cannot be undone after the countdown.',
  typedLabel: 'Confirmation',
  typedPlaceholder: 'Type DELETE in capital letters',
  typedWord: 'DELETE',
  confirm: 'Delete now',
  // Called again for each remaining second: 3 gives "Deleting local data in 3..." Undo belongs to
  // this stretch alone; once deletion runs, the `tooLate` texts apply.
  countdown: (seconds: number) => `Deleting local data in ${seconds}...`,
  undo: 'Undo',
  busyTitle: 'Deletion already in progress',
  busyMessage: 'Use Undo before the countdown ends, or wait for local deletion to finish.',
  cancelledTitle: 'Deletion canceled',
  tooLateTitle: 'Deletion already started',
  tooLateMessage: 'Local deletion is already running and cannot be undone.',
  completedTitle: 'Local data deleted',
  completedMessage:
    'Cleared supported KoraLune local stores and app-managed files from this device. Remote records and files already shared outside KoraLune are not deleted.',
  // Starts with a blank line because it is added behind another message, as is
  // `withdrawalUnheard`, so both can follow one after the other. It is meant for at least one
  // name; an empty list would leave a gap after "for:".
  unfinished: (names: readonly string[]) =>
    `\n\nSome local cleanup needs another attempt for: ${names.join(', ')}. Please retry when you are ready.`,
  withdrawalUnheard:
    '\n\nKoraLune could not tell its server that you withdrew a consent. An organisation you shared with may keep its access. Tell the organisation yourself if you want that to end.',
  failedTitle: 'Delete failed',
  failedMessage: 'Unable to delete local KoraLune data. Please try again.',
} as const;
