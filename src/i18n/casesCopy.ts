// The texts of sending reports and of the case screens. English only, like the reports they speak of.
import { CASE_SUBMISSION_COPY } from './caseSubmissionCopy';
import { DRAFT_COPY } from './draftsCopy';

/** One sentence about everything that waits to be sent: the first one that applies to any of it. */
export const SYNC_RECOVERY_COPY = {
  authRequired: 'Optional online sync needs attention. The local copy and evidence remain saved on this device.',
  sendingPaused: CASE_SUBMISSION_COPY.pausedRecovery,
  needsConfirmation:
    'A report is waiting for you to confirm sharing with DORVA, or to turn it off. Open the case to review. Nothing has been sent.',
  needsConsent:
    'A report was changed or restored after you agreed to send it. It stays on this phone until you review and confirm it again.',
  tooLarge:
    'A report is too large to be sent. It stays on this phone until you take out some of it and confirm it again.',
  maxRetries:
    'Some optional online sync work needs a manual retry. The local copy and evidence remain saved on this device.',
  retryPending: 'Optional online sync did not complete. Local records remain saved on this device.',
  // Unlike its neighbours this entry is a function, because the number goes into the sentence.
  // "item(s)" serves one and many alike: waiting(1) gives "1 optional online sync item(s) saved on
  // this device." Zero is not treated specially, so check that something waits before showing it.
  waiting: (count: number) => `${count} optional online sync item(s) saved on this device.`,
};

/** For each state: its name on the case's own page, the one in the list, what it means, and what to do next. */
export const CASE_STATE_COPY = {
  needs_attention: {
    label: 'Needs attention',
    shortLabel: 'Attention',
    description: 'A recorded update asks you to review this case.',
    nextActionLabel: 'Open case',
    nextActionDescription: 'Review the timeline and saved notes.',
  },
  failed_sync: {
    label: 'Failed sync',
    shortLabel: 'Sync failed',
    description: 'The last sync attempt failed. The local copy is still on this device.',
    nextActionLabel: 'Retry sync',
    nextActionDescription: 'Check your connection and try syncing again.',
  },
  queued: {
    label: 'Queued offline',
    shortLabel: 'Queued',
    description: 'Waiting on this device until sync can run.',
    nextActionLabel: 'Sync when online',
    nextActionDescription: 'Keep the app open when you have a connection.',
  },
  escalated: {
    label: 'Escalated',
    shortLabel: 'Escalated',
    description: 'Escalation packet context is saved for review.',
    nextActionLabel: 'Review escalation',
    nextActionDescription: 'Check the escalation details and timeline.',
  },
  provider_pending: {
    label: 'Provider pending',
    shortLabel: 'Provider',
    description: 'Referral or review context is saved, but provider receipt is not confirmed here.',
    nextActionLabel: 'Watch for updates',
    nextActionDescription: 'Use support contacts if your situation changes.',
  },
  submitted: {
    label: 'Submitted',
    shortLabel: 'Submitted',
    description: 'Recorded as submitted. Provider receipt is shown only when available.',
    nextActionLabel: 'Review timeline',
    nextActionDescription: 'Check timeline events and saved evidence status.',
  },
  local_complete: {
    label: 'Completed locally',
    shortLabel: 'Local',
    description: 'The report pathway is complete and saved on this device.',
    nextActionLabel: 'Review record',
    nextActionDescription: 'Open the saved local record and choose any follow-up action.',
  },
  draft: {
    label: 'Local draft',
    shortLabel: 'Draft',
    description: 'Saved on this device and not submitted.',
    nextActionLabel: 'Continue draft',
    nextActionDescription: 'Finish the report when you are ready.',
  },
  closed: {
    label: 'Closed',
    shortLabel: 'Closed',
    description: 'This case is closed. It remains available for in-app review.',
    nextActionLabel: 'Review record',
    nextActionDescription: 'View the closed timeline and saved details.',
  },
  unknown: {
    label: 'Status unknown',
    shortLabel: 'Unknown',
    description: 'Status could not be verified from local or remote data.',
    nextActionLabel: 'Refresh',
    nextActionDescription: 'Refresh when a connection is available.',
  },
};

/** What to do about a report that was not sent. */
export const REMEDY_COPY = {
  review: 'Read it again, then decide whether it is sent.',
  sign_in: 'Use the account that this report belongs to.',
  connect: 'It stays saved on this phone until it has arrived.',
  try_again: 'It stays saved on this phone until it has arrived.',
  /** KoraLune has the case already. */
  onlyFiles: 'What is missing stays saved on this phone until it has arrived.',
  noneLabel: 'Nothing to do',
  none: 'The report stays saved on this phone.',
};

/**
 * A failed connection and a case that does not exist are kept apart, since only the first is worth
 * trying again unchanged. unreachableTitle has no full stop because cachedNotice in
 * CASE_SCREEN_COPY builds a sentence from it and adds its own; ending it with one here would print
 * two.
 */
export const CASE_DETAIL_LOAD_COPY = {
  unreachableTitle: "Can't reach KoraLune right now",
  unreachableBody: 'Check your connection, then try again. Nothing on this phone has been changed.',
  notFoundTitle: "We couldn't find that case.",
  retry: 'Retry',
};

/**
 * sentReportDeletionBody is also the source of the message shown when a case in the list cannot be
 * deleted. That constant reads it while the module loads, so this object has to stay above it;
 * moved below, the import would throw. The A11y texts name what grows or shrinks, which "Show
 * more" alone leaves open to someone using a screen reader.
 */
export const CASE_DETAIL_COPY = {
  sentReportDeletionTitle: 'Deleting a sent report',
  sentReportDeletionBody:
    'Only reports saved on this phone can be deleted here. Deleting a report you already sent is not available in the app yet.',
  sentReportDeletionLocalPointer: 'You can delete what is saved on this phone in Privacy & Data.',
  deleteSentReportButton: 'Delete options',
  showMoreLabel: 'Show more',
  showLessLabel: 'Show less',
  showMoreA11y: 'Show the full update',
  showLessA11y: 'Show a shorter update',
};

/**
 * Keys are matched letter by letter, and they mix underscores (in_review) with a hyphen
 * (action-required). The type accepts any string as a key, so a status that is not listed passes
 * the compiler and gives undefined at run time; whoever looks one up needs a fallback, such as
 * statusUnknown in CASE_TEXTS.
 */
export const CASE_STATUS_LABELS: Readonly<Record<string, string>> = {
  draft: 'Draft',
  queued: 'Queued',
  submitted: 'Submitted',
  in_review: 'In review',
  referred: 'Referred',
  closed: 'Closed',
  acknowledged: 'Acknowledged',
  'action-required': 'Action required',
};

/** Used in the list of cases and inside a case. */
export const PATHWAY_LABELS = {
  list: {
    'save-private': 'Private',
    'anonymous-map': 'Map update record',
    referral: 'Referral',
    escalate: 'Escalation',
    none: 'Pathway not selected',
  },
  detail: {
    'save-private': 'Save privately',
    'anonymous-map': 'Map update record',
    referral: 'Referral',
    escalate: 'Escalate for action',
    none: 'Report type not specified',
  },
} as const satisfies Record<string, Record<string, string>>;

/**
 * Mostly words that stand where a record has no value of its own, so that a missing place or time
 * is said openly instead of leaving a gap.
 */
export const CASE_TEXTS = {
  noLocation: 'Location not provided',
  noTime: 'Time not provided',
  caseTitle: 'Case',
  statusUnknown: 'Unknown',
  // Expects a label for people, not the stored status: statusChanged('In review') gives "Status
  // updated to In review.", while the raw key would appear with its underscore.
  statusChanged: (label: string) => `Status updated to ${label}.`,
};

/** What the timeline says of a report that is still on this phone. */
export const DRAFT_TIMELINE_COPY = {
  draftCreated: 'Draft created',
  draftCreatedBody: 'This report is saved locally and has not been submitted.',
  caseCreated: 'Local case created',
  caseCreatedBody: 'This case has a local record on this device.',
  evidence: 'Evidence saved locally',
  // Exactly one takes the singular: 1 gives "1 evidence item saved on this device.", while 0 and 2
  // give "0 evidence items" and "2 evidence items".
  evidenceBody: (count: number) => `${count} evidence item${count === 1 ? '' : 's'} saved on this device.`,
  evidenceChip: 'Local evidence',
  failed: 'Sync needs attention',
  queued: 'Submission queued',
  lastFailed: 'The last sync attempt failed. The local copy is still saved on this device.',
  submitted: 'Marked submitted locally',
  submittedBody: 'The local report is marked submitted. Remote receipt appears only when a case ID is available.',
  blocked: {
    auth_required: 'Optional online sync needs attention. The local copy is still saved on this device.',
    sending_paused: 'Sending to KoraLune is paused. The report is saved on this device and has not been sent.',
    needs_confirmation:
      'Confirm sharing with DORVA again, or turn it off, before this report is sent. Nothing has been sent.',
    needs_consent:
      'This report was changed or restored after you agreed to send it. Review and confirm it again before it is sent.',
    phone_full: DRAFT_COPY.phoneFull,
    max_retries: 'Automatic retries paused after repeated failures. Use Sync now when you are ready to retry.',
  } as Partial<Record<string, string>>,
};

/**
 * The keys drafts, active and closed occur twice, in tabs for the names and in emptyTabs for what
 * an empty tab says. No type ties the two together, so a new tab has to be added to both by hand.
 * The keys of sorts are not their labels either: pathway is shown as "Type".
 */
export const CASES_TRACKER_COPY = {
  loading: 'Loading your cases...',
  eyebrow: 'Your records',
  title: 'Cases & drafts',
  description: 'Review saved drafts, follow case updates, and return when you are ready.',
  searchPlaceholder: 'Search cases, locations, tags...',
  clearSearchLabel: 'Clear case search',
  clearSearch: 'Clear search',
  sortBy: 'Sort by',
  sorts: { recent: 'Recent', status: 'Status', pathway: 'Type' },
  tabs: { drafts: 'Drafts', active: 'Active', closed: 'Closed' },
  noResults: 'No results',
  // Gives the same sentence as foundInTabs in caseSearchCopy.ts, so new wording has to go into
  // both. The names are joined in the order given: ['Active', 'Closed'] becomes "Found in Active,
  // Closed". An empty list would leave the sentence without an end, so call it with at least one
  // name.
  foundIn: (tabs: readonly string[]) => `Found in ${tabs.join(', ')}`,
  // Takes the tab's visible name, not its key: noResultsIn('Drafts', 'bus') gives: Nothing in
  // Drafts matches "bus". The query is put in as typed, without trimming or shortening.
  noResultsIn: (tab: string, query: string) => `Nothing in ${tab} matches "${query}".`,
  // Makes a wider claim than noResultsIn, as it speaks for all tabs. It is true only once the
  // other tabs have been searched too; when one of them has a match, foundIn is the text that
  // fits.
  noResultsAnywhere: (query: string) => `No cases or drafts match "${query}". Try other words.`,
  // Counts what the search left over: results(3, 'bus') gives: 3 result(s) for "bus". A count of
  // zero would be printed as 0; noResults and its two longer forms are the wording for that case.
  results: (count: number, query: string) => `${count} result(s) for "${query}"`,
  emptyTabs: {
    drafts: {
      title: 'No draft work yet',
      message: 'No editable drafts. Saved drafts appear here before submission.',
      action: 'Start a report',
    },
    active: {
      title: 'No active follow-up',
      message: 'No queued or submitted cases yet.',
      action: 'Start a report',
    },
    closed: { title: 'No closed records', message: 'No closed cases yet.', action: 'View tips' },
  },
  loadErrorTitle: 'Cases did not load',
  localLoadError: 'KoraLune could not open the reports saved on this phone just now. Try again in a moment.',
  remoteLoadError: "Can't reach KoraLune right now, so sent cases could not load. Try again when you are connected.",
  retry: 'Retry',
  emptyTitle: 'No cases yet',
  emptyMessage: 'Saved drafts, local records, and synced cases will appear here with clear next steps.',
  startReport: 'Start a report',
  banner: {
    syncTitle: 'Sending needs attention',
    syncAction: 'Try again',
    draftsTitle: 'Drafts did not refresh',
    remoteTitle: 'Showing what is saved on this phone',
  },
  draftsNotRefreshed: 'Local drafts could not be refreshed. Try again before editing a draft.',
  remoteNotRefreshed: 'Online cases could not be refreshed. Local drafts and saved records are still shown.',
  remoteOutdated: 'Online case statuses may be out of date. Reconnect or refresh to check the latest updates.',
  notices: {
    queued: 'Queued locally',
    offlineTitle: 'Offline mode',
    offlineBody: 'Drafts and saved local cases remain visible on this device.',
  },
  synced: { title: 'Sync checked', message: 'Queued items were processed where possible.' },
  syncFailed: { title: 'Sync failed', message: 'Please try again.' },
  deleteAll: {
    button: 'Delete all drafts',
    none: { title: 'No drafts', message: 'There are no editable drafts to delete.' },
    title: 'Delete all drafts',
    // The question makes promises that the deletion has to keep: photos and recordings go with the
    // drafts, while submitted and queued cases stay. The count should therefore cover editable
    // drafts alone. For zero there is the separate text under none, as "Delete 0 editable
    // draft(s)" would ask about nothing.
    message: (count: number) =>
      `Delete ${count} editable draft(s), with their photos and recordings, from this device? Submitted and queued cases are not removed.`,
    cancel: 'Cancel',
    confirm: 'Delete drafts',
    done: 'Drafts deleted',
    // Takes a count of its own, so the number reported can be what was really removed, even if
    // that differs from the number in the question.
    doneMessage: (count: number) => `${count} draft(s) removed.`,
    failed: { title: 'Delete failed', message: 'Could not remove drafts.' },
  },
};
/**
 * Names no cause, so it suits a failure for which no more exact text was found. It still says that
 * the reports are kept on the phone, as the reader may otherwise fear they are lost.
 */
export const CASE_TRACKER_SYNC_ERROR_FALLBACK =
  'Some reports could not be sent yet. They are still saved on this phone.';
/**
 * Takes the string from CASE_DETAIL_COPY so that the list and the case's own page give the same
 * reason. CASE_ACTION_COPY reads this constant further down while the module loads, so its place
 * between the two objects matters.
 */
export const CASE_TRACKER_DELETE_UNAVAILABLE_MESSAGE = CASE_DETAIL_COPY.sentReportDeletionBody;

/** Shown to whoever asks to download a report or to export a case. */
export const PROTECTED_CASE_EXPORT_UNAVAILABLE_MESSAGE =
  'Protected case export is not available in this build. You can still review case details in the app.';

/**
 * The three delete labels (draft, local case, closed local case) match draftTitle, localTitle and
 * closedTitle in CASE_ACTION_COPY.delete. Keep each pair alike, so that the question names the
 * same thing as the button that was pressed.
 */
export const CASE_CARD_COPY = {
  // The time arrives as finished text; nothing here formats it, so a raw timestamp would be shown
  // as it is.
  updated: (at: string) => `Updated ${at}`,
  // "Evidence" has no plural, so one form does for all counts: "1 evidence", "3 evidence".
  evidence: (count: number) => `${count} evidence`,
  progress: 'Report progress',
  // The number is printed as given. A position counted from zero has to be raised by one first, or
  // the first step reads "Step 0".
  step: (number: number) => `Step ${number}`,
  stepStatuses: { skipped: 'Skipped', complete: 'Done', current: 'Now', upcoming: 'Next' },
  stepsComplete: 'Report steps are complete.',
  // Meant for the step's name, as in "Current: Where it happened". When no step is left there is
  // no name to put in, and stepsComplete is the text that fits.
  currentStep: (label: string) => `Current: ${label}`,
  continueReport: 'Continue report',
  // The identifier is printed in full and unchanged, so any shortening has to happen before the
  // call.
  caseId: (id: string) => `Case ID: ${id}`,
  localOnly: 'Local only',
  continue: 'Continue',
  close: 'Close',
  view: 'View',
  edit: 'Edit',
  addInfo: 'Add info',
  retrySync: 'Retry sync',
  deleteDraft: 'Delete draft',
  deleteLocal: 'Delete local case',
  deleteClosed: 'Delete closed local case',
};

/** Questions that both the card in the list and the case's own screen ask. */
export const CASE_ACTION_COPY = {
  cancel: 'Cancel',
  editUnavailable: { title: 'Edit unavailable', message: 'Only local records can be edited on this device.' },
  addInfoUnavailable: {
    title: 'Add info unavailable',
    message: 'Additional information can only be saved after a synced case ID exists.',
  },
  close: {
    unavailable: { title: 'Close unavailable', message: 'Only local records can be closed on this device.' },
    alreadyClosed: { title: 'Already closed', message: 'This local record is already in Closed.' },
    title: 'Close local case?',
    message: 'Move this local record to Closed? It stays saved on this device.',
    sendingEnds: 'It still waits to be sent. If you close it, sending it ends.',
    confirm: 'Close case',
    done: { title: 'Case closed', message: 'The local record moved to Closed.' },
    failed: { title: 'Close failed', message: 'Please try again.' },
  },
  delete: {
    unavailable: { title: 'Delete unavailable', message: CASE_TRACKER_DELETE_UNAVAILABLE_MESSAGE },
    draftTitle: 'Delete draft?',
    localTitle: 'Delete local case?',
    closedTitle: 'Delete closed local case?',
    message: 'This removes the report, with its photos and recordings, from this device.',
    detailMessage:
      'This removes the local record, queued actions, and app-managed evidence files from this device. Files previously shared or stored outside KoraLune are not deleted.',
    sendingEnds: 'It still waits to be sent. If you delete it, sending it ends.',
    confirm: 'Delete',
    draftDone: 'Draft deleted',
    localDone: 'Local case deleted',
    doneMessage: 'The local record was removed from this device.',
    failed: { title: 'Delete failed', message: 'Could not remove the local record.' },
    incomplete: {
      title: 'Local deletion incomplete',
      message: 'KoraLune kept the local record so you can retry after app-managed file cleanup succeeds.',
    },
  },
};

/**
 * The three ownReport texts introduce the same local report but give different reasons: no
 * connection, a different account, or a case that KoraLune no longer shows. They are not
 * interchangeable. Saying that a case is not shown any more when just the connection failed would
 * tell the reader something untrue about the report.
 */
export const CASE_SCREEN_COPY = {
  loading: 'Loading case details…',
  goBack: 'Go back',
  draftGone: 'This local draft is no longer on this device.',
  localUnavailable: 'Local case details are unavailable. Please try again.',
  unavailable: 'Case details are unavailable. Please try again.',
  // Adds the full stop after the title itself: mayBeOutdated('Refresh failed') gives "Refresh
  // failed. The details shown may be out of date." A title that already ends in one, such as
  // notFoundTitle, would get two.
  mayBeOutdated: (title: string) => `${title}. The details shown may be out of date.`,
  ownReportMeanwhile: "Can't reach KoraLune right now. This is your report as it is saved on this phone.",
  ownReportSignedOut:
    'Only the account that sent this report can see what KoraLune says of it. This is your report as it is saved on this phone.',
  ownReportOnly: 'KoraLune does not show this case any more. This is your report as it is saved on this phone.',
  updatesUnavailable:
    'Case updates are unavailable. The details shown may be out of date; reconnect or refresh before relying on the status.',
  refreshFailed: 'Refresh failed',
  offline: 'Working offline. Notes and local records stay saved on this device.',
  syncNow: 'Sync now',
  syncing: 'Syncing…',
  privacyNote: 'Privacy controls show what can be removed locally and what requires a reviewed request.',
  privacySettings: 'Privacy & retention settings',
  // Reuses the title of the failed load, so the notice above a saved copy and the error without
  // one start with the same words. savedAt is finished text: '3 May, 14:00' gives "Can't reach
  // KoraLune right now. Showing the copy saved on this phone from 3 May, 14:00. It may be out of
  // date." Without that time the reader could not judge how old the copy is.
  cachedNotice: (savedAt: string) =>
    `${CASE_DETAIL_LOAD_COPY.unreachableTitle}. Showing the copy saved on this phone from ${savedAt}. It may be out of date.`,
};

/**
 * The entries under facts are labels alone; some of their values are worded by other entries here,
 * such as mediaCount and witnessesIncluded. The two unavailable texts explain why an action leads
 * nowhere, so they have to change when that action starts to work.
 */
export const CASE_SUMMARY_CARD_COPY = {
  // "Map update record" is also the label of 'anonymous-map' in PATHWAY_LABELS, but it is typed
  // out here. Renaming that label does not rename this title.
  mapTitle: (at: string) => `Map update record - ${at}`,
  // The counterpart for other reports. The date tells apart cases that would otherwise share one
  // title.
  caseTitle: (at: string) => `Case - ${at}`,
  // The description has to bring its own full stop, as those in CASE_STATE_COPY do. For a draft,
  // its description and nextActionLabel give "Saved on this device and not submitted. Next action:
  // Continue draft". Nothing is added after the next action, so its own ending decides how the
  // line closes.
  notice: (description: string, next: string) => `${description} Next action: ${next}`,
  facts: {
    type: 'Report type',
    media: 'Media',
    captured: 'Captured',
    location: 'Location',
    updated: 'Last updated',
    witnesses: 'Witness information',
    reference: 'Case reference',
  },
  // Zero becomes a word: 0 gives "None", 2 gives "2 item(s)". As the test is "greater than zero",
  // a negative number or NaN gives "None" as well.
  mediaCount: (count: number) => (count > 0 ? `${count} item(s)` : 'None'),
  witnessesIncluded: 'Included',
  exportRecord: 'Export record',
  edit: 'Edit',
  addInfo: 'Add info',
  close: 'Close',
  redaction: 'Redaction panel',
  deleteLocal: 'Delete local',
  deleteSent: 'Delete sent report',
  exportUnavailable: 'Export unavailable',
  redactionUnavailable: {
    title: 'Redaction unavailable',
    message:
      'A reviewed redaction editor is not available in this build. Evidence privacy requests are shown as status only.',
  },
};

/**
 * events, info.titles and info.remote are cast to string-keyed tables, so the compiler does not
 * notice an unlisted key; the lookup gives undefined and the caller needs a fallback. The two
 * tables in info share the keys sent, queued and failed but answer different questions: titles
 * names the entry, remote says how far it got on its way to the provider.
 */
export const CASE_TIMELINE_COPY = {
  title: 'Timeline',
  empty: 'No events recorded yet. Updates will appear here as they happen.',
  noDetails: 'No additional details available.',
  created: 'Case created',
  createdMap: 'Map update record created through the signed-in case service.',
  createdBody: 'Case captured and stored in KoraLune.',
  // Expects a label from PATHWAY_LABELS, not its key: the detail label for 'save-private' gives
  // "Pathway: Save privately".
  pathway: (label: string) => `Pathway: ${label}`,
  // Prints zero as a number, "Media: 0", whereas mediaCount on the summary card says "None".
  media: (count: number) => `Media: ${count}`,
  // Needs a reference that exists; an empty one would leave the bare word "Reference".
  reference: (reference: string) => `Reference ${reference}`,
  events: {
    submission: 'Case submitted',
    status_change: 'Status updated',
    evidence_uploaded: 'Evidence uploaded',
    note: 'Case note',
    additional_info: 'Additional info',
    deletion_requested: 'Deletion request recorded',
    action_required: 'Needs attention',
  } as Readonly<Record<string, string>>,
  // The pathway lands inside a sentence: submitted('Referral') gives "Case submitted via
  // Referral." The labels for no pathway, such as "Pathway not selected", do not fit there, so
  // handle that case before the call.
  submitted: (pathway: string) => `Case submitted via ${pathway}.`,
  // Uses the same singular rule as evidenceBody in DRAFT_TIMELINE_COPY: 1 gives "1 evidence item
  // uploaded.", 0 gives "0 evidence items uploaded." The verb is the difference that counts, since
  // this one says the files have left the phone.
  evidenceUploaded: (count: number) => `${count} evidence item${count === 1 ? '' : 's'} uploaded.`,
  note: 'A note was added to this case.',
  deletionRequested:
    'Deletion request recorded for manual review. KoraLune has not physically deleted submitted case data from this request.',
  deletionChips: ['Manual review', 'No automatic erasure'],
  // Tells when the deletion was asked for, not when anything was erased; deletionRequested and
  // deletionChips say the same beside it.
  requestedAt: (at: string) => `Requested ${at}`,
  update: 'An update was recorded for this case.',
  info: {
    titles: {
      sent: 'Additional info sent',
      queued: 'Additional info queued',
      failed: 'Additional info failed',
    } as Readonly<Record<string, string>>,
    savedTitle: 'Additional info saved',
    remote: {
      unavailable: 'Provider send unavailable',
      queued: 'Queued to send',
      sent: 'Sent to provider',
      failed: 'Send failed',
    } as Readonly<Record<string, string>>,
    savedOffline: 'Saved while offline',
  },
};

/** About taking a report back from a partner. Another partner's name is put in. */
export const STOP_SHARING_COPY = {
  asked: 'You asked to stop. DORVA can still see it until KoraLune confirms.',
  goesByItself: 'KoraLune is told as soon as there is a connection.',
  tryNow: 'Try now',
  waitingTitle: "Don't share with DORVA?",
  waitingBody: 'This report has not been sent yet. DORVA will not get it. It still goes to KoraLune.',
  waitingReferralBody: 'This report has not been sent yet. Without DORVA it goes to nobody.',
  waitingAction: "Don't share",
  waitingDone: 'DORVA will not get this report.',
  lost: 'This phone is no longer signed in to the account that sent this report, so it cannot stop the sharing. If that account has an email address, sign in to it again and stop here. Otherwise only DORVA can tell you what it does with the report.',
  signIn: 'Sign in',
};

/**
 * notice, savedMessage and remoteUnavailable all rest on the same fact, that an update stays on
 * this device. Should sending be added, they have to change together, or the screen will
 * contradict itself. unavailable.message lists the statuses that allow an update (submitted, in
 * review, referred), so it has to agree with the check that decides this.
 */
export const CASE_INFO_COPY = {
  title: 'Additional information',
  add: 'Add',
  notice:
    'Updates saved here stay on this device and appear in the timeline. Sending them to a provider is not available in the app yet.',
  label: 'Information to add',
  placeholder: 'Add a new detail, correction, or follow-up note.',
  hint: 'It is kept on this phone once you press "Save info".',
  cancel: 'Cancel',
  save: 'Save info',
  savedUpdates: 'Saved updates',
  none: 'No additional information saved yet.',
  statuses: { sent: 'Sent', queued: 'Queued', failed: 'Failed' } as Readonly<Record<string, string>>,
  savedLocally: 'Saved locally',
  unavailable: {
    title: 'Add info unavailable',
    message: 'Additional information can only be saved for submitted, in-review, or referred cases.',
  },
  notAccepted: 'This case cannot accept additional information.',
  saved: 'Info saved locally',
  savedMessage: 'Saved on this device. Sending the update to a provider is unavailable in this release.',
  saveFailed: 'Save failed',
  remoteUnavailable: 'Case update sending is unavailable until KoraLune has a reviewed case update API.',
  errors: {
    noCase: 'A case identifier is required before adding information.',
    empty: 'Enter the information you want to save.',
    notSaved: 'Additional information could not be saved on this device.',
    unknown: 'Additional information could not be saved.',
  },
};

/**
 * Several texts explain an absence of files, and each claims something different. mapRecord and
 * neverSent say that files were not sent with this kind of report, notSynced says that records
 * exist without a download, and none says that nothing was uploaded. Choosing the wrong one could
 * make a person believe that evidence is lost. Under availability, pending and rejected are
 * separate because a scan that has not finished is no verdict on the file.
 */
export const CASE_EVIDENCE_COPY = {
  title: 'Evidence attachments',
  mapRecord:
    'No evidence files were uploaded for this map update record. Local draft evidence, if any, stays on this device and is not shown as synced for this case.',
  neverSent:
    'Photos and recordings are not sent with a request for help. The phone that sent it keeps them until you sign out there.',
  notSynced: 'Evidence records are saved, but attachments are not currently available to download.',
  tryRefreshing: 'Try refreshing to load attachments.',
  reconnect: 'Reconnect to view or share evidence.',
  none: 'No evidence has been uploaded for this case.',
  // Names a file by its place in the list. The number is not raised here, so counting has to start
  // at one for the first to read "Evidence 1".
  item: (number: number) => `Evidence ${number}`,
  file: 'Evidence file',
  unknownType: 'Unknown type',
  unknownSize: 'Unknown size',
  // This and the next two name different moments, which may lie far apart. For evidence the time
  // of capture can matter, so a missing one should not be replaced by the time of upload under the
  // same word.
  uploaded: (at: string) => `Uploaded ${at}`,
  // Belongs to the time the photo or recording was made.
  captured: (at: string) => `Captured ${at}`,
  // The most general of the three, as it claims neither an upload nor a time of capture.
  added: (at: string) => `Added ${at}`,
  availability: {
    changed: 'Blocked — the file changed during upload',
    notVerified: 'Upload not verified',
    rejected: 'Blocked — safety scan rejected',
    pending: 'Quarantined — safety scan pending',
    available: 'Verified and available',
  },
  stillLoading: { title: 'Unavailable', message: 'Case details are still loading.' },
  downloadFailed: { title: 'Download failed', message: 'Could not open attachment. Please try again.' },
  missing: { title: 'File missing', message: 'This evidence could not be found on your device.' },
  openFailed: { title: 'Unable to open evidence', message: 'Please try again.' },
};

/**
 * openMessage promises that the other app gets the saved provider number and nothing else. Code
 * that opens a channel has to hold to this; filling in a message from the report would make the
 * sentence false and could expose the person. noReceipt and reviewOnly keep the reader from taking
 * saved context for proof that someone has received the case.
 */
export const CASE_SUPPORT_COPY = {
  title: 'Support context',
  tips: 'Tips & rights',
  provider: 'Referral provider',
  // Takes the channel's visible name: open('SMS') gives "Open SMS".
  open: (channel: string) => `Open ${channel}`,
  // The same words as a question, asked before leaving the app, because opening a provider's
  // contact can be seen by others on the phone. openAction and cancel are the answers to it.
  openQuestion: (channel: string) => `Open ${channel}?`,
  openMessage:
    'KoraLune will open another app using only the saved provider number. No report details or evidence are added, and provider receipt is not confirmed.',
  cancel: 'Cancel',
  openAction: 'Open',
  openFailed: {
    title: 'Could not open contact app',
    message: 'Use another current provider contact method.',
  },
  // Shows the same kind of name as open does, so pass both the same text.
  channel: (channel: string) => `Channel: ${channel}`,
  noReceipt: 'Provider receipt is not confirmed from this case view.',
  immediateHelp:
    'Immediate help was marked during reporting. Review current support contacts or tips if the situation has changed.',
  reviewOnly:
    'Support context is saved for review only. It does not confirm that a provider, lawyer, advocate, or emergency service received this case.',
};

/**
 * Some labels come in pairs, one for an ordinary report and one starting with map. The map labels
 * end in "sent" because they list what left the phone, and sentNote says what did not. ownWords is
 * needed beside a local text for the same reason: the phone may hold more than the person agreed
 * to send. ongoing and single exclude each other, so a report shows one at most.
 */
export const CASE_REPORT_COPY = {
  title: 'Report details',
  mapTitle: 'Map update record',
  download: 'Download report as PDF',
  pdfUnavailable: 'PDF export unavailable',
  scope: 'Remote record scope',
  scopeText: 'Submitted through the signed-in case service and linked to this account and saved draft ID.',
  scopeNote: 'This release does not publish or update a live route-safety map.',
  sent: 'What was sent',
  sentText:
    'Saved location, incident time when provided, duration/ongoing status when provided, and raw category/tag values.',
  sentNote: 'Evidence files, statement text, and incident narrative were not sent for this type of report.',
  whatHappened: 'What happened',
  noDescription: 'No description provided.',
  ownWords: 'Your own words, as saved on this phone. KoraLune has only what you agreed to send.',
  impact: 'Impact',
  impactLevel: 'Impact level',
  tags: 'Pattern tags',
  mapTags: 'Category tags sent',
  place: 'Where it happened',
  mapPlace: 'Saved location sent',
  // The type is printed as it comes, so turn a stored key into words first.
  context: (type: string) => `Context: ${type}`,
  // Takes text instead of two numbers; rounding and the order of latitude and longitude are
  // settled before the call.
  coordinates: (text: string) => `Saved coordinates: ${text}`,
  time: 'When it happened',
  mapTime: 'Incident time sent',
  // The unit has to be part of the text: accuracy('20 m') gives "Reported accuracy: 20 m", while a
  // bare "20" would leave the reader guessing.
  accuracy: (text: string) => `Reported accuracy: ${text}`,
  // Here too the unit comes with the text, as in "Duration: 2 hours".
  duration: (text: string) => `Duration: ${text}`,
  ongoing: 'Incident marked as ongoing or repeated.',
  single: 'Incident marked as a single event.',
  witnesses: 'Witnesses',
  witnessesTold: 'Witness information provided.',
  witnessesYes: 'Someone else may have seen or heard it.',
  notes: 'Additional notes',
  answers: 'Follow-up answers',
  help: 'Immediate help',
  helpYes: 'You marked that you may need immediate support.',
};

/**
 * looking, missing and unreachable are three different states of knowledge. missing says that
 * neither the phone nor KoraLune has the case, which can be claimed only after both have answered.
 * If KoraLune could not be asked, "Not known" is the honest status, and showing "Not found"
 * instead might lead someone to send the report twice.
 */
export const CASE_CONFIRMATION_COPY = {
  status: 'Status',
  caseId: 'Case ID',
  contact: 'Contact',
  looking: { statusLabel: 'Checking', title: 'Looking for this case', subtitle: 'This takes a moment.' },
  missing: {
    statusLabel: 'Not found',
    subtitle: 'Neither this phone nor KoraLune has it for the account you use now.',
  },
  unreachable: 'Not known',
  viewCase: 'View case',
  done: 'Done',
};
