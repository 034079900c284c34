// What the review says before a person agrees to anything. These texts are promises about what stays on the phone and
// what leaves it: change them only together with what the app does.

export const CONSENT_PATHWAY_COPY = {
  'save-private': {
    title: 'Review & consent - Save privately',
    button: 'Save privately',
    label: 'Save privately',
  },
  'anonymous-map': {
    title: 'Review & consent - Map update record',
    button: 'Save map record',
    label: 'Map update record',
  },
  referral: {
    title: 'Review & consent - Get help referral',
    button: 'Save referral choice',
    label: 'Get help referral',
  },
  escalate: {
    title: 'Review & consent - Escalation packet',
    button: 'Save packet',
    label: 'Escalation packet',
  },
} as const;

/**
 * The `missing` group replaces the review's texts when the local draft can't be found, so it
 * brings its own subtitle, statement, action and retention text. Several `keyPoints` keys, such as
 * `recipient`, `outcome`, `offline` and `reversibility`, return in the copy objects below, which
 * hold the text that belongs under those labels. The `privacyRequests` lines keep the words "not
 * processed" because they report a wish, not a change to the file; without them they would clash
 * with the sending text, which says files go as they were taken.
 */
export const CONSENT_SUMMARY_COPY = {
  missing: {
    subtitle: 'KoraLune could not find this local draft on this phone.',
    checklistTitle: 'Review needs local details',
    consentStatement: 'I understand the report details must be saved locally before continuing.',
    action: 'Review draft choice',
    retentionTitle: 'Local details needed',
    retention:
      'Nothing leaves this phone from this screen. Reopen the report editor so KoraLune can save the local draft before review.',
  },
  subtitle: 'Review what is saved before confirming',
  checklistTitle: 'What this saves',
  checklistTitlePrivate: 'What stays on this device',
  retentionTitle: 'Retention and limits',
  retentionTitlePrivate: 'Local-only storage',
  keyPoints: {
    pathway: 'Pathway',
    recipient: 'Recipient',
    categories: 'Data categories',
    location: 'Location behavior',
    evidence: 'Evidence behavior',
    outcome: 'Outcome',
    offline: 'Offline behavior',
    reversibility: 'Reversibility and limits',
  },
  evidenceNotIncluded: 'Evidence upload is not included from this consent step.',
  noEvidenceFiles: 'No evidence files are saved in this draft.',
  editActions: {
    incident: 'Edit incident details',
    'location-time': 'Edit time or location',
    evidence: 'Edit evidence and privacy requests',
    provider: 'Change provider or channel',
    escalation: 'Change escalation details',
    redaction: 'Change escalation redaction',
    'evidence-privacy': 'Change evidence privacy requests',
  },
  privacyRequests: {
    blurFaces: 'Face blur requested, not processed',
    removeMetadata: 'Metadata removal requested, not processed',
    encryptFiles: 'File encryption requested, not processed',
  },
} as const;

/**
 * Shared by the map, referral and escalation groups of `CONSENT_LOCAL_COPY`, while `savePrivate`
 * has a statement of its own. New wording here changes what a person agrees to on three pathways
 * at once, so it has to be true for all three. It must stay above that object, which reads it
 * while the module loads; a `const` declared further down would throw.
 */
const LOCAL_STATEMENT =
  'I understand this saves the selected pathway locally. Calls, messages, or future online sends are separate actions.';
/**
 * Used for referral and escalation, the two local pathways that can lead to a call or message
 * outside the app. That is why it separates deleting the in-app copy from undoing a contact
 * already made. The map group has its own retention text.
 */
const LOCAL_RETENTION =
  'KoraLune keeps the local pathway record with this draft. Local deletion removes the in-app copy, but it cannot undo calls, SMS, WhatsApp, or external sharing you start separately.';
/**
 * Used by the same two groups as the retention text above. Its second sentence also stands in
 * `LOCAL_STATEMENT`, so the two should be reworded together or the review will describe the same
 * limit in two ways.
 */
const LOCAL_REVERSIBILITY =
  'You can review the saved local pathway details from Cases. Calls, messages, or future online sends are separate actions.';

/** Shown while the app sends nothing at all. */
export const CONSENT_LOCAL_COPY = {
  savePrivate: {
    recipient: 'No recipient - saved on this device only.',
    categories: ['Report details', 'saved evidence references', 'privacy requests', 'pathway choice'],
    outcome: 'Saves the draft locally. This action does not submit or queue a network request.',
    offline: 'Works offline because nothing leaves this device.',
    reversibility: 'You can reopen or delete the local draft later. This action does not create a remote case.',
    consentStatement: 'I understand this saves the report privately on this device and does not send it now.',
    retention:
      'The report remains local to this app storage unless you later export, share, or choose another pathway. Local deletion is handled from Cases or Privacy & Data controls.',
    offlineBadge: 'Saved locally while offline',
  },
  map: {
    recipient: 'Local KoraLune map record. No live public map endpoint is configured in this release.',
    categories: [
      'local map update record',
      'saved draft ID',
      'saved location object',
      'time/duration/ongoing fields if provided',
      'raw category/tag values',
      'draft timestamps',
    ],
    outcome: 'Saves a local map record. No API upload or live map update runs from this consent step.',
    offline: 'Works offline because this consent step saves the map record locally.',
    reversibility:
      'You can review the saved local map record from Cases. This release does not publish a live public map from this step.',
    consentStatement: LOCAL_STATEMENT,
    retention:
      'KoraLune keeps the local map record with this draft. This release does not publish or update a live public map from this step.',
    offlineBadge: 'Saved locally while offline',
    exactCoordinates:
      'Saved coordinates stay exactly as saved in the local map record; no live route-safety map is published in this release.',
    locationText:
      'Saved location text stays exactly as saved in the local map record; no live route-safety map is published in this release.',
    limits: [
      'The record is saved locally with this draft. No signed-in case-service upload runs from this step.',
      'Saved location text/coordinates and category tags remain exactly as saved in the local record.',
      'This release does not publish a live route-safety map.',
    ],
  },
  referral: {
    // The name opens the text and gets its full stop here, so 'Provider A' gives "Provider A."
    // followed by the fixed sentence. When there is no name to insert, `recipientUnknown` is a
    // complete text of its own.
    recipient: (provider: string) =>
      `${provider}. KoraLune saves the choice locally; contact happens through the channel you choose.`,
    // Belongs with `outcomeWithoutChannel` and `offlineWithoutChannel`, which also say that no
    // contact action is available. Mixing one of them with the ordinary texts would have the
    // review offer a call in one row and deny it in the next.
    recipientWithoutChannel: (provider: string) =>
      `${provider}. KoraLune saves this information locally; contact actions remain unavailable while review is pending.`,
    recipientUnknown: 'Selected support provider. KoraLune saves the choice locally.',
    outcome:
      'Saves the provider and channel. Calls, SMS, or online channels are opened separately; provider receipt is not confirmed here.',
    outcomeOffline:
      'Saves the provider and channel. Calls or SMS can still be used where the device network supports them.',
    outcomeWithoutChannel:
      'Saves the provider information locally. No call or message action is enabled for this listing.',
    offline: 'Online channels such as WhatsApp need a connection; call or SMS can be used through the phone network.',
    offlineNow: 'Referral details are saved offline. Use call or SMS if the provider lists them.',
    offlineWithoutChannel: 'Provider information is saved locally. No contact action is available for this listing.',
    reversibility: LOCAL_REVERSIBILITY,
    consentStatement: LOCAL_STATEMENT,
    retention: LOCAL_RETENTION,
    offlineBadge: 'Saved locally while offline',
  },
  escalate: {
    recipient: 'Local escalation packet. Online intake must be available before it can be sent.',
    outcome: 'Saves the escalation packet locally. A no-sign-in online intake endpoint can be connected separately.',
    outcomeOffline: 'Saves the escalation packet locally. Go online before sending it to an action service.',
    offline:
      'The packet is saved locally. Sending requires a reachable intake service, but sign-in should not be required.',
    offlineNow: 'The packet is saved locally. Sending to an action service needs a connection.',
    reversibility: LOCAL_REVERSIBILITY,
    consentStatement: LOCAL_STATEMENT,
    retention: LOCAL_RETENTION,
    offlineBadge: 'Saved locally; sending needs online',
  },
} as const;

/** While approved controls let minimised map signals leave the phone. */
export const CONSENT_SIGNAL_COPY = {
  button: 'Share minimized map signal',
  recipient: 'KoraLune anonymous aggregate service. Operator output remains threshold-suppressed and read-only.',
  categories: ['approved coarse-cell ID', 'fixed time bucket', 'controlled category', 'consent and policy version'],
  location:
    'Exact coordinates are transformed on this device into an approved coarse-cell ID. Coordinates and saved location text are not sent.',
  outcome:
    'Saves the local record and sends only the reviewed minimized signals after versioned aggregate consent. It does not create a case.',
  offline:
    'The local record can be saved offline, but the minimized signal is not queued or silently retried. Sharing requires an authenticated online request.',
  reversibility:
    'You can delete the local record and withdraw aggregate consent to stop future sharing. A signal already included in a privacy-protected aggregate cannot be singled out or recalled.',
  // The version is put into the sentence unchanged, so the statement on the screen names the exact
  // consent that the person accepts. It refers to "the listed minimized fields", which makes
  // `categories` and `limits` part of the promise: adding a field to what is sent means changing
  // those lists and this list of exclusions in the same step. The function has no wording for a
  // missing version, and an empty one would leave a gap before the semicolon.
  consentStatement: (version: string) =>
    `I consent to share only the listed minimized fields under aggregate consent ${version}; narrative, evidence, exact coordinates, contact details, and account ID are excluded from the aggregate dataset.`,
  retention:
    'The local record follows local deletion controls. The minimized server signal follows the approved raw-signal retention period; released aggregate cells contain no account ID, narrative, evidence, or exact coordinates.',
  offlineBadge: 'Signal not shared while offline',
  limits: [
    'Only an approved coarse-cell ID, fixed time bucket, controlled category, and consent/policy versions are sent.',
    'Narrative, evidence, saved location text, exact coordinates, contact details, draft ID, case ID, and account ID are excluded.',
    'Below-threshold operator output displays No data; this does not promise that a public dashboard is active.',
  ],
  onlineRequired: {
    message: 'Go online before sharing a minimized map signal. KoraLune will not queue or silently retry it.',
    actionLabel: 'Review connection',
  },
} as const;

/**
 * Reused wherever a report has been sent before: in the `files` group below and in several entries
 * of `CONSENT_SENT_COPY`. Those templates are filled in while the module loads, so this has to be
 * declared above both objects. `CONFIRMATION_COPY.changesSaved` holds the same two sentences as a
 * literal of its own, so a new wording here does not reach it.
 */
const SENT_COPY_STAYS = 'KoraLune already has a copy of this report. That copy stays as it was.';

/** While reports are sent to KoraLune once they are confirmed. */
export const CONSENT_SENDING_COPY = {
  subtitle: 'Review what is sent before confirming',
  checklistTitle: 'What this sends',
  button: 'Send to KoraLune',
  retention:
    'KoraLune keeps the copy that it receives. Deleting the report on this phone does not delete that copy. Asking for that is not possible in the app yet. Calls and messages that you start yourself cannot be undone here.',
  reversibility:
    'Until the report has been sent, deleting it in Cases stops it. After that, nothing on this phone can call it back.',
  offline: 'The report waits on this phone and is sent to KoraLune when you are online.',
  offlineBadge: 'Waits on this phone until you are online',
  fileFacts: 'Each file goes along with its kind and its size, and with the time it was made if that is known.',
  referral: {
    // The name lands in the middle of a sentence here, unlike in the local copy, where it comes
    // first. That is why `providerUnknown` is a lower-case phrase to pass in as the name: it gives
    // "It learns that you chose a support provider, and gets the support brief if you included
    // it." The text also points to a partner "named below", so it relies on the review showing
    // that partner further down.
    recipient: (provider: string) =>
      `KoraLune. It learns that you chose ${provider}, and gets the support brief if you included it. A partner gets the report only if you chose to share it; the partner is named below.`,
    providerUnknown: 'a support provider',
    outcome: 'Sends this referral to KoraLune. Calls and messages to the provider are opened separately, by you.',
    outcomeOffline:
      'Saves this referral and sends it to KoraLune when you are online. Calls and messages to the provider are opened separately, by you.',
    evidence: 'No evidence files are sent with a referral.',
    consentStatement:
      'I agree that this referral is sent to KoraLune as it is listed here. Calls and messages are separate actions.',
  },
  escalate: {
    recipient: 'KoraLune. A partner gets the report only if you chose to share it; the partner is named below.',
    outcome: 'Sends this report to KoraLune. You can follow it in Cases.',
    outcomeOffline: 'Saves this report and sends it to KoraLune when you are online. You can follow it in Cases.',
    // Meant for counts from 1 up: 1 gives "This file is sent", 3 gives "These 3 files are sent".
    // For 0 the second branch would speak of "These 0 files", so an empty draft takes `noEvidence`
    // instead. "As it was taken" says that the file is sent unaltered, in line with the privacy
    // requests listed as not processed.
    evidence: (count: number) =>
      count === 1
        ? 'This file is sent to KoraLune as it was taken.'
        : `These ${count} files are sent to KoraLune as they were taken.`,
    noEvidence: 'No evidence files are saved in this draft, so none are sent.',
    // Zero is a valid count here, unlike in `evidence` above, because `filesPhrase` words that
    // case too: 0 ends the sentence with "without evidence files.", 2 with "with its 2 evidence
    // files." The number is part of what the person agrees to, so it has to match the files the
    // review lists.
    consentStatement: (files: number) =>
      `I agree that this report is sent to KoraLune as it is listed here, ${filesPhrase(files)}.`,
  },
  /** Shown when the report has arrived and only some evidence files are still missing there. */
  files: {
    recipient: `KoraLune. ${SENT_COPY_STAYS}`,
    // `files` counts those still missing at the other end, not all files of the report: with 5 in
    // the draft and 3 arrived, pass 2 to get "2 evidence files that are not there yet are added to
    // it." The closing "it" refers back to the copy named in `SENT_COPY_STAYS`, so that sentence
    // has to stay in front. There is no wording for 0; when nothing is left to send,
    // `CONSENT_SENT_COPY` applies.
    outcome: (files: number) =>
      `${SENT_COPY_STAYS} ${files === 1 ? 'One evidence file that is not there yet is' : `${files} evidence files that are not there yet are`} added to it.`,
    // Noun and verb are chosen separately around "listed here", so both tests must agree: 1 gives
    // "the evidence file listed here is sent", 3 gives "the 3 evidence files listed here are
    // sent". The last sentence limits the agreement to files, since the report itself was agreed
    // to before.
    consentStatement: (files: number) =>
      `I agree that ${files === 1 ? 'the evidence file' : `the ${files} evidence files`} listed here ${files === 1 ? 'is' : 'are'} sent to KoraLune. The report that it already has stays as it was.`,
  },
} as const;

/**
 * Returns the tail of a sentence, without capital or full stop, for
 * `CONSENT_SENDING_COPY.escalate.consentStatement`. As a function declaration it is hoisted, so
 * that object can refer to it from above; turned into a `const` arrow it would still work there,
 * because the call happens when the statement is built and not while the module loads.
 */
function filesPhrase(count: number): string {
  // Zero needs its own words: the line below would otherwise give "with its 0 evidence files",
  // which reads as if something were attached.
  if (count === 0) return 'without evidence files';
  // 1 gives "with its evidence file" without a number, 4 gives "with its 4 evidence files".
  return count === 1 ? 'with its evidence file' : `with its ${count} evidence files`;
}

/** For a report that has been sent before, when nothing more is to be sent. */
export const CONSENT_SENT_COPY = {
  notice: SENT_COPY_STAYS,
  button: 'Save changes',
  recipient: `Nobody new. ${SENT_COPY_STAYS}`,
  outcome: `Saves your changes on this phone. Nothing is sent. ${SENT_COPY_STAYS}`,
  offline: 'Works offline because nothing is sent.',
  evidence: 'No evidence files are sent.',
  reversibility:
    'You can change or delete what is on this phone later. The copy that was sent can not be changed here.',
  retention:
    'Deleting the report on this phone does not delete the copy that KoraLune has. Asking for that is not possible in the app yet.',
  consentStatement:
    'I understand that this saves my changes on this phone, and that the copy already sent stays as it was.',
} as const;

/**
 * Entries come in three shapes: plain labels, `value` and `details` pairs, and functions that put
 * a name, number or place into a text. The support brief has four variants, and they are different
 * promises rather than styles: `briefIncluded` and `briefExcluded` name no partner, while
 * `briefForPartner` and `briefKeptFrom` say what a named partner gets. The first variant states
 * that address and description are left out, which would be untrue for a partner who gets the
 * place in words, so the variant has to follow who receives the data.
 */
export const CONSENT_ROW_COPY = {
  when: 'When',
  where: 'Where',
  whatHappened: 'What happened',
  evidence: 'Evidence',
  tags: 'Tags selected',
  writtenEvidence: 'Your written notes',
  category: 'Incident category',
  limits: 'Sharing limits',
  provider: 'Provider',
  channel: 'Contact channel',
  brief: 'Support brief',
  identity: 'Your identity',
  redaction: 'Redaction level',
  offenceTags: 'Offence tags',
  statement: 'Statement',
  impact: 'Impact',
  witnesses: 'Witness details',
  transport: 'Transport details',
  notSpecified: 'Not specified',
  noDescription: 'No description',
  none: 'None',
  included: 'Included',
  notTagged: 'Not tagged',
  notSelected: 'Not selected',
  limitsValue: 'Evidence files, statement text, and incident narrative are not sent for this pathway.',
  noChannel: 'Unavailable while provider review is pending',
  // The number is shown as passed in, without formatting. An empty one would leave the label with
  // nothing after the colon, so the row needs a saved number.
  fallbackContact: (number: string) => `Saved fallback contact: ${number}`,
  briefIncluded: {
    value: 'Minimized fields selected',
    details: [
      'Selected incident categories only',
      'Incident date and accuracy only; clock time is excluded',
      'General location type only; address, description, and coordinates are excluded',
      'Ongoing status when saved',
      'Narrative, statement text, evidence, contact details, and the full provider record are excluded',
    ],
  },
  /** The partner gets more than KoraLune's own note of the referral. */
  briefForPartner: (partner: string) => ({
    value: `Included for ${partner}`,
    details: [
      `${partner} gets what is shown below under "What ${partner} will see".`,
      'KoraLune itself notes the incident categories, the date and the general kind of place.',
    ],
  }),
  // The counterpart of `briefForPartner`, for when the person left the details off. It quotes two
  // labels so that the setting can be found: "Change provider or channel" is the text of
  // `CONSENT_SUMMARY_COPY.editActions.provider`, and renaming that label means renaming it here
  // and in `CONSENT_GATE_COPY.partner.withoutDetails` too.
  briefKeptFrom: (partner: string) => ({
    value: `Not included: ${partner} gets no details`,
    details: ['"Include support details" is off. You can turn it on under "Change provider or channel".'],
  }),
  channelOfPartner: 'Through KoraLune',
  // Separates the words for a place, which the partner gets, from its coordinates, which it does
  // not. `notShared` in the gate copy makes the same promise about coordinates, so both have to
  // change together if the data sent ever does. It also relies on the place being shown further
  // down in the same review.
  locationForPartner: (partner: string) =>
    `${partner} gets the place in words, as it is shown below. The exact position stays on this phone.`,
  briefExcluded: {
    value: 'Not included by preference',
    details: [
      'Incident details, time/location, tags, statement text, and evidence files are not included in this saved referral choice.',
    ],
  },
  referralLocation: 'Location is not included in this saved referral choice.',
  referralLocationWithBrief:
    'Only the general saved location type can be included in the support brief. Address, description, and coordinates remain local.',
  // Adds a label and nothing else: the location appears exactly as passed in. Any redaction has to
  // be done before the call, or the preview shows more than the packet is meant to hold.
  packetLocation: (location: string) => `Packet location preview: ${location}`,
  referralCategories: {
    provider: 'Provider ID',
    channel: 'contact channel',
    noChannel: 'provider review status',
    preference: 'brief preference',
    brief: ['selected categories', 'date accuracy', 'general location type', 'ongoing status'],
  },
  escalationCategories: {
    always: ['Incident summary', 'time', 'location', 'tags'],
    evidence: 'evidence files and privacy status',
    statement: 'statement text',
    packet: 'redacted packet fields and escalation contact preference',
  },
} as const;

/** What the draft holds, told in the review's rows. */
export const CONSENT_FACT_COPY = {
  accuracy: {
    exact: 'Exact time',
    approximate: 'Approximate time',
    estimated: 'Estimated time',
    unsure: 'Unsure about time',
  },
  // Covers an accuracy word that has no entry in `accuracy` above, so that the row still shows
  // something: 'rough' gives "Accuracy: rough". The word is not translated or checked.
  otherAccuracy: (word: string) => `Accuracy: ${word}`,
  durations: {
    seconds: 'A few seconds',
    '1-5min': '1-5 minutes',
    '5-15min': '5-15 minutes',
    '15-30min': '15-30 minutes',
    '30-60min': '30-60 minutes',
    over_hour: 'Over 1 hour',
    ongoing: 'Ongoing or repeated',
    unsure: 'Unsure',
  },
  locationTypes: {
    workplace: 'Workplace',
    public_transport: 'Public transportation',
    street: 'Street or sidewalk',
    business: 'Business or store',
    restaurant: 'Restaurant or bar',
    education: 'Educational institution',
    healthcare: 'Healthcare facility',
    government: 'Government building',
    residence: 'Private residence',
    online: 'Online / digital space',
    other: 'Other location',
  },
  patterns: {
    verbal_harassment: 'Verbal harassment',
    physical_threat: 'Physical threat',
    discrimination: 'Discrimination',
    sexual_harassment: 'Sexual harassment',
    workplace_retaliation: 'Workplace retaliation',
    stalking: 'Stalking or following',
    property_damage: 'Property damage',
    other: 'Other incident',
  },
  months: ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'],
  // Both parts come in ready for display. The `months` list above starts at index 0 like
  // `Date.getMonth()`, so month 4 is "May", and '3 May' with '14:05' gives "3 May at 14:05".
  dateAndTime: (date: string, time: string) => `${date} at ${time}`,
  // Takes the label, not the stored key: `durations['5-15min']` is "5-15 minutes", which gives
  // "Duration: 5-15 minutes". Passing the key itself would print "5-15min".
  duration: (label: string) => `Duration: ${label}`,
  ongoing: 'Marked as ongoing',
  // Like the duration, this expects a readable label and puts it after the prefix unchanged.
  context: (label: string) => `Context: ${label}`,
  // Both values are strings, so the number of decimals shown is settled by the caller and not
  // here. Latitude comes first; as the types are the same, swapped arguments would compile and
  // show the wrong place. `coordinatesIncluded` below says that coordinates are included without
  // printing them.
  coordinates: (latitude: string, longitude: string) =>
    `Saved coordinates included from draft (${latitude}, ${longitude}).`,
  coordinatesIncluded:
    'Saved coordinates are included from the draft; no additional location lookup runs from consent.',
  textIncluded: 'Only the saved description/address fields are included.',
  noLocation: 'No location saved in this draft.',
  // Takes the person's summary as free text, whereas `impactLevel` further down takes a level.
  // Mixing them up compiles, since both are strings, but puts the wrong label in front.
  impact: (summary: string) => `Impact: ${summary}`,
  // For details that were written down. `witnesses` below is a sentence that needs no details, so
  // an empty string should not end up here and leave a bare label.
  witnessDetails: (details: string) => `Witness details: ${details}`,
  witnesses: 'Someone else may have seen or heard it',
  // Adds the prefix and leaves the level as it is, so a stored key would appear on the screen
  // unless it is turned into a label first.
  impactLevel: (level: string) => `Impact level: ${level}`,
  immediateHelp: 'You marked that you may need immediate support',
  localOnly: 'Local only',
  evidenceFile: 'Evidence file',
  // 1 gives "1 packet evidence item" and 2 gives "2 packet evidence items". A count of 0 would
  // read "0 packet evidence items"; `noPacketEvidence` below is the wording for that case.
  packetEvidence: (count: number) => `${count} packet evidence item${count === 1 ? '' : 's'}`,
  // Expects the first few characters and does no cutting itself: 'ab12' gives "checksum ab12...".
  // The dots are added regardless, so a complete checksum would be printed in full and still look
  // shortened.
  checksum: (start: string) => `checksum ${start}...`,
  noPacketEvidence: 'No evidence files recorded',
  noPacketEvidenceDetail: 'No evidence files recorded in this draft.',
  providerUnavailable: 'Provider details unavailable from the local catalog.',
} as const;

/** Why the review can't go on, and the step that settles it. */
export const CONSENT_VALIDATION_COPY = {
  'draft-required': {
    message: 'KoraLune needs the local report details before review. Reopen the report editor and save the step again.',
    actionLabel: 'Open editor',
  },
  'anonymous-map-location-required': {
    message: 'Add a location before sending a map update record.',
    actionLabel: 'Edit location',
  },
  'anonymous-map-category-required': {
    message: 'Choose at least one incident type or tag before sending a map update record.',
    actionLabel: 'Edit incident type',
  },
  'referral-provider-required': {
    message: 'Choose a support provider before sending a referral.',
    actionLabel: 'Choose provider',
  },
  'referral-channel-required': {
    message: 'Choose how KoraLune should contact the selected provider.',
    actionLabel: 'Choose channel',
  },
  'escalation-details-required': {
    message: 'Review escalation details before sending a packet.',
    actionLabel: 'Edit escalation',
  },
  'escalation-alias-required': {
    message: 'Add an alias or choose no follow-up before sending this escalation packet.',
    actionLabel: 'Edit contact',
  },
} as const;

/** The four next steps that a person can choose from. */
export const CONSENT_PATHWAY_OPTION_COPY = {
  'save-private': { title: 'Save privately', text: 'Keep it on this phone only. Nothing is sent.' },
  'anonymous-map': {
    title: 'Add to safety map',
    text: 'Prepare a map record. Sharing stays off unless approved privacy controls are active.',
  },
  referral: {
    title: 'Get help (referral)',
    text: 'Choose a provider. Contact actions appear only for reviewed listings.',
  },
  escalate: { title: 'Escalate for action', text: 'Save a report to send for action when you are online.' },
} as const;

/**
 * `helper` says that nothing leaves the phone until the person confirms, which no longer holds
 * once a report waits or was sent; this is why `alreadyAgreed` takes its place there. Under
 * `details`, the keys `referral` and `escalate` are steps to fill in first, while the other three
 * describe a report with a history. Two of those, `referredBefore` and `sharingStopped`, carry an
 * extra `escalate` label for a second action. The others lack it, so code that handles any entry
 * has to check for it before showing that action.
 */
export const CONSENT_GATE_COPY = {
  title: 'Choose what happens next',
  helper: 'Nothing leaves this phone until you choose and confirm.',
  /** Instead of `helper`, over a report that waits or was sent. */
  alreadyAgreed: 'You already agreed to send this report.',
  backToEvidence: 'Back to evidence',
  otherWords: {
    title: 'Your statement says something else',
    message: 'It differs from your words under "What happened". Read your statement before you agree.',
  },
  groupLabel: 'Choose one way to continue',
  selectedHint: 'Selected',
  selectHint: 'Selects this option and updates the consent summary',
  cancel: 'Cancel',
  unavailable: {
    title: 'Review needs local details',
    description:
      'KoraLune could not read the report details for this review route on this phone. Nothing was uploaded.',
    message:
      'Open the report workspace to continue a saved draft, or reopen the editor so KoraLune can save a local draft before review.',
    dismiss: 'Dismiss draft notice',
    workspace: 'Report workspace',
    reopen: 'Reopen editor',
    again: 'Check again',
  },
  details: {
    referral: {
      title: 'Choose provider first',
      description: 'Pick the support provider and contact channel before consent appears.',
      message: 'KoraLune will bring you back here to review exactly what is saved.',
      action: 'Choose provider',
    },
    escalate: {
      title: 'Add escalation details first',
      description: 'Review redaction and contact preference before consent appears.',
      message: 'KoraLune will bring you back here for the final consent check.',
      action: 'Add escalation details',
    },
    sharedBefore: {
      title: 'DORVA already has this report',
      description: 'You can follow it in Cases.',
      message: 'To ask somebody else for help, change the provider.',
      action: 'Change provider',
    },
    referredBefore: {
      title: 'DORVA does not have this report',
      description: 'KoraLune already has a referral of it, and takes only one.',
      message: 'To share it with them too, escalate it and turn on sharing.',
      action: 'Change provider',
      escalate: 'Escalate',
    },
    sharingStopped: {
      title: 'You stopped sharing this report with DORVA',
      description: 'It cannot be shared with DORVA again.',
      message: 'You can still change the provider, or escalate the report.',
      action: 'Change provider',
      escalate: 'Escalate',
    },
  },
  editSteps: 'Edit previous report steps',
  editBefore: 'Change before confirming',
  editActions: {
    incident: 'Edit incident details',
    'location-time': 'Edit time or location',
    evidence: 'Edit evidence',
  },
  contextTags: 'Context tags (optional)',
  noContextTags: 'None added. Tags only help organize the draft.',
  howItWorks: 'How this option works',
  howItWorksHint: 'Shows or hides the details',
  redaction: 'Privacy and redaction status',
  viewDetails: 'View details',
  hideDetails: 'Hide details',
  // Names what a tap will do, not the present state: an open row gives "Hide details for
  // Evidence", a closed one "Show details for Evidence". The row's name keeps the labels apart
  // when several rows stand on one screen.
  detailsLabel: (isOpen: boolean, row: string) => `${isOpen ? 'Hide' : 'Show'} details for ${row}`,
  detailsHint: 'Expands or collapses the additional consent information',
  tickHint: 'Required before you confirm',
  partner: {
    /** While nothing is sent at all. */
    notNow: (partner: string) =>
      `Sharing with ${partner} is not available right now. If you continue, this report stays on this phone.`,
    // Shows the number as passed in and builds no dialling link. It should be the same number that
    // the action calls, since this label is what the person goes by.
    call: (number: string) => `Call ${number}`,
    // Tells the person beforehand that asking for help is itself disclosed, even with the details
    // off. It names the same two settings as `CONSENT_ROW_COPY.briefKeptFrom`, so the quoted
    // labels have to stay alike in both places.
    withoutDetails: (partner: string) =>
      `${partner} learns that you ask for help, and nothing of what you reported, because "Include support details" is off. You can turn it on under "Change provider or channel".`,
    // Explains a consequence rather than an error: the report can go ahead, but a call back is
    // ruled out because no number is passed on.
    withoutNumber: (partner: string) => `${partner} cannot call you: it gets no number.`,
    // Names the preview as a whole, while `preview` below is the short heading. Pass the same
    // partner name to both, so that they clearly describe one thing.
    previewLabel: (partner: string) => `Preview of what ${partner} will see`,
    // `CONSENT_ROW_COPY.briefForPartner` quotes this heading word for word to send the reader to
    // it. With 'Partner A' both read "What Partner A will see"; changing one without the other
    // leaves a pointer to a heading that isn't there.
    preview: (partner: string) => `What ${partner} will see`,
    fields: {
      contact: 'Contact preference',
      timeRange: 'When',
      location: 'Place in words',
      incidentDescription: 'What happened',
      statement: 'Statement',
      impactSummary: 'Impact',
      witnessDetails: 'Witness details',
      tags: 'Tags',
      patterns: 'Patterns',
      transportIdentifiers: 'Vehicle details',
    },
    evidence: 'Evidence list and text only',
    noEvidence: 'No evidence descriptions or transcripts included.',
    // Draws the line for what `evidence` above announces: the partner gets the list and the text,
    // not the files. The place in words is a separate field of the preview and is not covered by
    // this sentence, which speaks of exact map coordinates.
    notShared: (partner: string) => `Evidence files and exact map coordinates are not shared with ${partner}.`,
  },
  toasts: {
    completed: {
      title: 'Report already completed',
      message: 'Open it from Cases to review the saved record.',
    },
    openedOther: {
      title: 'Opened saved draft',
      message: 'KoraLune opened the latest report saved on this phone.',
    },
    noDraft: {
      title: 'No local draft found',
      message: 'Start a report again so KoraLune can save it on this phone first.',
    },
    draftOpening: { title: 'Draft still opening', message: 'Wait a moment, then try again.' },
    choiceFailed: { title: 'Save failed', message: 'KoraLune could not save that choice yet. Try again.' },
    reopenFailed: { title: 'Draft save unavailable', message: 'Return to the report workspace and try again.' },
  },
  cancelQuestion: {
    title: 'Cancel confirmation?',
    message: 'Your progress will stay saved as a draft. You can continue later from Cases.',
    stay: 'Continue here',
    leave: 'Save & exit',
  },
  /** Before another next step takes the place of one that was agreed to. */
  replaceQuestion: {
    title: 'Replace what is waiting?',
    // For a report that still waits as a whole, where going on ends the sending. `files` below is
    // for later, when a case exists: there the remaining files can still be sent by choosing the
    // same step again. Picking the wrong one would either hide that sending stops or announce a
    // loss that does not happen. `step` is the visible title of the option, such as "Escalate for
    // action", because the person has to find it again by that name.
    report: (step: string) => `You agreed to “${step}”, and it still waits to be sent. If you go on, sending it ends.`,
    /** Once there is a case, after how many files have arrived. */
    files: (step: string) =>
      `If you go on, the others stay on this phone. You can send them later: choose “${step}” again.`,
    goOn: 'Go on',
    wait: 'Wait',
  },
} as const;

/**
 * Says that nothing was lost because a report that fails to open is still stored. It suits a
 * failed read that can be tried again, and not a draft that can't be found, for which
 * `CONSENT_GATE_COPY.unavailable` has its own texts.
 */
export const REPORT_NOT_OPENED_COPY = {
  title: 'This report did not open',
  message: 'Nothing was lost. Your choices can be changed once it is open.',
  action: 'Try again',
} as const;

/** Shown after a report was confirmed, or when it could not be. */
export const CONFIRMATION_COPY = {
  noPathway: { title: 'Choose what happens next', message: 'Pick how you want to proceed first.' },
  loading: { title: 'Still loading', message: 'Please wait for the consent summary.' },
  reviewNeeded: 'Review needed',
  consentRequired: { title: 'Consent required', message: 'Please check the consent box to continue.' },
  // The message depends on an exact, case-sensitive match with one partner's display name, so
  // passing that name in another spelling selects the general wording. 'Partner A' gives "only to
  // a partner with sharing on. Go back and turn on sharing with Partner A." The title uses the
  // given name in both cases. If the display name changes, the comparison and the name inside the
  // fixed sentence have to change with it.
  sharingNeeded: (partner: string) => ({
    title: `Turn on sharing with ${partner}`,
    message:
      partner === 'DORVA'
        ? 'In this pilot, a support referral is sent only to DORVA with sharing on. Go back and turn it on.'
        : `In this pilot, a support referral is sent only to a partner with sharing on. Go back and turn on sharing with ${partner}.`,
  }),
  // "It is free." is a fixed part of the message, so pass only a number that costs the caller
  // nothing. The partner that can't be reached and the number to call are separate arguments, and
  // the text does not say that the number belongs to that partner.
  outOfReach: (partner: string, number: string) => ({
    title: `${partner} can't get this report right now`,
    message: `To talk to somebody now, call ${number}. It is free.`,
  }),
  savedPrivately: { title: 'Saved privately', message: 'Your report stays local on this device.' },
  mapSaved: {
    title: 'Map record saved',
    message: 'Saved on this phone. Nothing is sent to a live map from this step.',
  },
  // The title says "shared" whatever the count, so this is for at least one accepted signal: 1
  // gives "1 controlled signal accepted." and 3 gives "3 controlled signals accepted." `count` is
  // the number accepted, which can differ from the number offered. When none was shared,
  // `signalNotShared` below is the title to use.
  signalsShared: (count: number) => ({
    title: 'Minimized map signal shared',
    message: `${count} controlled signal${count === 1 ? '' : 's'} accepted. Your full report and exact location were not sent.`,
  }),
  signalNotShared: 'Saved locally; signal not shared',
  referral: {
    online: 'Provider and channel are saved. Choose the contact action on the next screen.',
    offline: 'Provider and channel are saved. Calls and SMS can still open from the next screen.',
    noChannel: 'Provider information is saved. Contact actions remain unavailable until this listing completes review.',
  },
  /** Sending is switched on, but nobody is signed in. KoraLune may have the report from before, so nothing is said of that. */
  signInFirst: 'To send it once you are connected, tap Edit and confirm the report again.',
  queueFailed: 'This phone may be full. Free some space, then confirm the report again to send it.',
  changesSaved: {
    title: 'Changes saved on this phone',
    message: 'KoraLune already has a copy of this report. That copy stays as it was.',
  },
  // Has the same title as `changesSaved` but is for a report that a partner holds as well. Using
  // the other text in that case would leave out the second copy, and with it the hint that sharing
  // can be stopped from the case.
  stillShared: (partner: string) => ({
    title: 'Changes saved on this phone',
    message: `KoraLune and ${partner} already have a copy of this report. You can stop sharing with ${partner} in its case.`,
  }),
  changed: {
    title: 'This report has changed',
    message: 'Nothing was confirmed. Look through it once more, then confirm.',
  },
  saveFailed: { title: 'Save failed', message: 'Please try again.' },
  signalAcceptedTitle: 'Signal accepted; local completion needs review',
  contactMethods: { alias: 'Alias', none: 'No contact' },
} as const;
