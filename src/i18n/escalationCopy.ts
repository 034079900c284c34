/**
 * Holds the English wording for preparing a report to be sent on: how much is hidden, how the
 * person can be reached, what the form asks and what its checks answer. The texts are plain
 * constants without imports or state, apart from three small functions in the form's texts that
 * put one value into a phrase. Nothing is masked, checked or sent here, so a sentence that
 * describes such behaviour has to be changed together with the code that does it. The redaction
 * levels build on each other: heavy names what light masks and adds plate-like values and location
 * detail.
 */
export const REDACTION_LEVEL_COPY = {
  none: { label: 'None', description: 'Full details shown' },
  light: { label: 'Light', description: 'Names and phone-like values masked in preview' },
  heavy: {
    label: 'Heavy',
    description: 'Names, phone-like values, plate-like values, and location detail reduced in preview',
  },
} as const;

/** Where the level is "Light" or "Heavy". */
export const REDACTION_LIMIT =
  'Places, single names and names in small letters may remain. Read them before you agree.';

/**
 * Gives the reason as well as the rule, namely that the number would be shared; the shorter
 * aliasPhone text in the rules below states only the rule. A change of meaning belongs in both.
 */
export const ALIAS_PHONE_MESSAGE =
  'This looks like a phone number. Use a nickname instead, so your number is not shared.';

/**
 * The limits of 2 and 24 characters are typed into the sentences and not filled in from a
 * constant, so a changed limit needs its text changed by hand.
 */
export const ESCALATION_RULE_COPY = {
  redactionLevel: 'Choose a redaction level.',
  contactPreference: 'Select a contact preference.',
  alias: 'Alias is required for in-app messages.',
  aliasShort: 'Alias must be at least 2 characters.',
  aliasLong: 'Alias must be at most 24 characters.',
  aliasPhone: 'Alias should not be a phone number.',
  plate: 'Plate format looks off (e.g., KDD 123A).',
} as const;

/**
 * Grouped by the parts of the form, so the same idea can have two wordings: no contact is "None"
 * in the header and "No contact" as a choice. The plate hint lets the person continue.
 */
export const ESCALATION_FORM_COPY = {
  header: {
    eyebrow: 'Sent only with your consent',
    title: 'Escalation form',
    description:
      'Prepare redaction, identifiers, and follow-up preferences before the consent review decides what leaves this device.',
    redaction: 'Redaction',
    contact: 'Contact',
    alias: 'Alias',
    noContact: 'None',
    call: 'Call',
    network: 'Network',
    online: 'Online',
    offline: 'Queued',
  },
  saveDraft: 'Save draft',
  saving: 'Saving...',
  previewReport: 'Preview report',
  localOnly: 'Local only until you consent to send.',
  dismissNote: 'Dismiss this note',
  redaction: {
    title: 'Redaction level',
    description: 'Pick how much identifying detail appears in the report preview.',
    preview: 'Preview',
    // Takes the word to show, not a key to look up: "Light" gives "Light redaction", while the key
    // "light" would give "light redaction".
    levelLabel: (level: string) => `${level} redaction`,
    note: 'Report redactions apply to saved draft text and evidence metadata before consent and submission. Media files are not visually transformed here.',
  },
  identifiers: {
    title: 'Identifiers (optional)',
    description: 'Leave these blank when details are unsafe, unknown, or not useful.',
    plate: 'Vehicle plate',
    platePlaceholder: 'e.g., KDD 123A',
    plateHint: "Plate format looks off. Continue if you're unsure.",
    plateHelp: 'If unsure, leave blank.',
    operator: 'SACCO / Operator',
    operatorPlaceholder: 'e.g., name on the vehicle',
    closing: 'Identifiers help investigations but are never mandatory.',
  },
  contact: {
    title: 'How can they reach you?',
    description: 'Choose whether any follow-up contact appears in the report.',
    alias: {
      title: 'In-app messages (alias)',
      description: 'Include an alias for follow-up in the report.',
    },
    none: {
      title: 'No contact',
      description: 'Do not include follow-up contact details in this report.',
    },
    // An empty alias would leave a bare "Alias: ", so that case has its own text in aliasNotSet.
    aliasChip: (alias: string) => `Alias: ${alias}`,
    aliasNotSet: 'Alias not set',
    change: 'Change',
  },
  aliasEditor: {
    title: 'Edit Alias',
    label: 'Alias',
    placeholder: 'Enter alias',
    hint: 'Avoid real names or phone numbers.',
    save: 'Save',
    cancel: 'Cancel',
    close: 'Close without saving',
  },
  partners: {
    title: 'Who can also see this report',
    description: 'KoraLune gets your report either way. You choose one partner to share it with.',
  },
  status: {
    title: 'Send and share status',
    description: 'Review what is ready now and what may queue until later.',
    send: 'Send',
    share: 'Separate export/share',
  },
  redactionPreview: {
    title: 'Redaction Preview',
    close: 'Close redaction preview',
    excerpt: 'Statement excerpt:',
  },
  reportPreview: {
    title: 'Report Preview',
    close: 'Close report preview',
    time: 'Time band:',
    location: 'Location:',
    tags: 'Tags:',
    noTags: 'No legal tags selected',
    identity: 'Identity:',
    incident: 'Incident:',
    statement: 'Statement:',
    redaction: 'Redaction summary:',
    evidence: 'Evidence list:',
    // Starts with a space and a bar because it is made to follow other text on the same line. It
    // does not shorten anything: the dots are always added, so the caller passes only the first
    // characters, as "ab12" gives " | file fingerprint: ab12...".
    fingerprint: (start: string) => ` | file fingerprint: ${start}...`,
    noEvidence: 'No evidence files recorded in this draft.',
    sending: 'Sending:',
  },
  review: 'Review consent',
  offlineChip: 'After consent, your report waits until you are online',
  unavailable: {
    title: 'Local draft unavailable',
    message: 'Return to Reports and open this draft again.',
  },
  savedToast: 'Draft saved',
  saveFailed: { title: 'Save failed', message: 'Please try again.' },
  prepareFailed: { title: 'Preparation failed', message: 'Please try again.' },
  fixErrors: 'Please fix form errors',
} as const;
