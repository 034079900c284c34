// Texts inside a packet, the copy of a report that is sent, and about its sending. The receiver reads them too.

export const REDACTION_COPY = {
  name: '[redacted name]',
  contact: '[redacted contact]',
  plate: '[redacted vehicle plate]',
  location: '[redacted location]',
} as const;

/**
 * None of the functions in here hides anything: they print what they are given. Redaction has to
 * be done before a value gets here, or the "redacted" texts have to be chosen in place of the
 * function.
 */
export const PACKET_COPY = {
  // An empty alias would leave "Alias: " with nothing behind it; `aliasMissing` is the wording for
  // that case.
  alias: (alias: string) => `Alias: ${alias}`,
  aliasMissing: 'Alias requested but not provided',
  noContact: 'No follow-up contact requested',
  call: 'Follow-up call requested',
  notProvided: 'Not provided',
  // Begins with a space so that it can be attached directly to a place: "Mombasa" and
  // "approximate" become "Mombasa (approximate)".
  accuracy: (accuracy: string) => ` (${accuracy})`,
  // Tells the kind of place and nothing more. The type opens the sentence and is printed
  // unchanged, so it needs its capital letter already.
  locationType: (type: string) => `${type} location, exact details redacted`,
  locationRedacted: 'Exact location redacted',
  // Latitude comes first, and neither number is rounded, so the receiver sees the full precision
  // that was passed.
  coordinates: (latitude: number, longitude: number) => `Coordinates: ${latitude}, ${longitude}`,
  noDescription: 'No incident description recorded in this draft.',
  noStatement: 'No statement text recorded in this draft.',
  witnesses: 'Witnesses recorded without details',
  plate: (plate: string) => `Vehicle plate: ${plate}`,
  operator: (operator: string) => `Operator: ${operator}`,
  // The position is printed as given, so counting starts at 1: 'Photo' and 1 give "Photo evidence
  // 1", while a bare array index would start at 0.
  evidence: (type: string, position: number) => `${type} evidence ${position}`,
} as const;

/** What was done to the texts, at each level. */
export const PACKET_LEVEL_COPY = {
  none: {
    applied: 'No packet text redaction selected',
    metadata: 'Packet metadata included from saved draft fields',
    fields: [],
  },
  light: {
    applied: 'Packet text redacted for names and contact values',
    metadata: 'Text metadata redacted for names and contact values',
    fields: ['incident description', 'statement', 'witness details', 'evidence descriptions'],
  },
  heavy: {
    applied: 'Packet text redacted for names, contact values, plates, and exact location',
    metadata: 'File name and checksum withheld from packet metadata',
    fields: [
      'incident description',
      'statement',
      'witness details',
      'location',
      'transport identifiers',
      'evidence metadata',
    ],
  },
} as const;

/** A referral whose person wants no details to go along. */
export const PACKET_WITHOUT_DETAILS_COPY = {
  contact: 'No contact details included in this packet',
  notShared: 'Not shared',
  noDetails: 'Details not shared',
  applied: 'Support details were not selected for sharing',
  fields: 'all report details',
} as const;

/**
 * Apart from `failed`, each entry pairs a short label with the reason shown for it. The privacy
 * texts export a different object under this same name, so check which module an import comes
 * from.
 */
export const HANDOFF_COPY = {
  failed: 'Submission failed',
  noPacket: { label: 'Report unavailable', reason: 'No saved draft was found for this escalation.' },
  noService: { label: 'Sending unavailable', reason: 'Sending is not set up in this version of the app yet.' },
  online: { label: 'Available after consent', reason: 'Your report will be sent through KoraLune.' },
  offline: {
    label: 'Queues after consent',
    reason: 'Your saved report will wait on this phone and send when you are online.',
  },
  share: { label: 'Sharing available', reason: 'You can share a copy of the report by choosing an app.' },
  noShare: {
    label: 'Separate share unavailable',
    reason:
      'This version sends your report through KoraLune only after you agree. Sharing a separate copy is not available yet.',
  },
} as const;
