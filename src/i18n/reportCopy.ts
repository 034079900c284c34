// The texts of the report's steps, one record for each screen.

export const REPORT_PROGRESS_COPY = {
  // `position` counts from 1 and is printed as given: 2 and 4 give "Step 2 of 4". A zero-based
  // array index has to be raised by one before the call.
  step: (position: number, total: number) => `Step ${position} of ${total}`,
  stepsDone: (done: number, total: number) => `${done} of ${total} steps done`,
  // `state` is a word from `states`, not its key: 3, 'Evidence' and 'Now' give "Step 3. Evidence.
  // Now". The full stops part the pieces, so `label` should come without one.
  stepLabel: (position: number, label: string, state: string) => `Step ${position}. ${label}. ${state}`,
  states: { complete: 'Done', current: 'Now', skipped: 'Skipped', upcoming: 'Next' },
  skip: 'Skip optional',
  save: {
    failed: 'Save failed',
    loading: 'Loading draft',
    loadingDetail: 'Progress appears after the draft loads.',
    saving: 'Saving locally',
    savingDetail: 'Saving this draft on the device.',
    saved: 'Saved on this device',
    savedDetail: 'Draft saves on this device.',
    lastSaved: (time: string) => `Last saved ${time}`,
  },
} as const;

/** Used in several steps. */
export const REPORT_STEP_COPY = {
  back: 'Back',
  openingTitle: 'Draft still opening',
  loadingTitle: 'Draft still loading',
  waitMessage: 'Wait a moment, then continue.',
  unreadableMessage: 'It is on this phone. KoraLune looks again every two seconds.',
  readAgain: 'Try again',
  goneTitle: 'Local draft unavailable',
  goneMessage: 'Return to Reports and start again.',
  saveFailedTitle: 'Save failed',
  saveFailedMessage: 'KoraLune could not save this step yet. Try again before continuing.',
} as const;

/** Why a step cannot go on yet. */
export const CONTINUE_REASON_COPY = {
  pattern: {
    title: 'Choose at least one pattern',
    message: 'A broad pattern is enough. You can add details later.',
  },
  place: { title: 'Add a place clue', message: 'A location type, route, stage, or general area is enough.' },
  time: {
    title: 'Choose timing accuracy',
    message: 'Exact timing is optional. Choose approximate or unsure if needed.',
  },
  recording: { title: 'A recording is running', message: 'Stop the recording to continue.' },
} as const;

/** Said, but nobody has to change it. */
export const STILL_TO_COME = {
  title: 'This time is still to come',
  message: 'This time is still to come. You can continue anyway.',
} as const;

/**
 * `fieldFull` sends the person to "Text evidence" by name, which is
 * `EVIDENCE_STEP_COPY.text.title`; rename one and the other must follow. `continue` names the step
 * that comes next, so it depends on the order of the steps.
 */
export const WHAT_HAPPENED_COPY = {
  title: 'What happened?',
  helper: 'Select all that apply. A broad pattern is enough, and you can change it before continuing.',
  patternsLabel: 'Incident pattern choices. Select all that apply.',
  patternLabel: (title: string, description: string) => `${title}. ${description}. Select all that apply.`,
  patternSelectedHint: 'Double tap to clear this pattern',
  patternHint: 'Double tap to select this pattern',
  // Only exactly 1 gets the singular: 0 gives "0 patterns selected" and 3 gives "3 patterns
  // selected".
  selected: (count: number) => (count === 1 ? '1 pattern selected' : `${count} patterns selected`),
  addDetails: 'Add optional details',
  editDetails: 'Read or change your details',
  optionalEyebrow: 'Optional details',
  detailsTitle: 'Add details at your pace',
  detailsHelper: 'Short notes and chips are enough. Your own words are optional here.',
  words: {
    label: 'Your words (optional)',
    placeholder: 'A few words are okay. For example: conductor blocked the door near the stage.',
    // The limit of 1000 is written into the text and not read from a constant, so the field's real
    // limit and this line have to be changed together. A count of 12 begins with "12/1000
    // characters."
    count: (count: number) => `${count}/1000 characters. You can leave this blank and continue.`,
  },
  fieldFull:
    'This field is full, and more words are cut off. Write the rest under “Text evidence”, in the evidence step.',
  contextLabel: 'Helpful details (optional)',
  witnesses: {
    label: 'Someone else may have seen or heard it',
    description: 'Optional. You do not need names to continue.',
    noteLabel: 'Witness note (optional)',
    notePlaceholder: 'Example: two passengers near the back row saw it.',
    noteHelper: 'Use general details if names do not feel safe to record.',
  },
  prompts: 'Prompts you can skip',
  impact: {
    title: 'Impact and support',
    helper: 'Pick the closest impact level. The note and support tips are optional.',
    groupLabel: 'Choose one impact level',
    selectedHint: 'Selected impact level',
    hint: 'Double tap to select this impact level',
    noteLabel: 'Impact note (optional)',
    notePlaceholder: 'Example: I felt unsafe getting off the vehicle.',
    noteHelper: 'Use this only if it helps you remember later.',
  },
  support: {
    label: 'I may need immediate support',
    description: 'Shows Kenya support numbers you can call.',
    title: 'Kenya immediate-help options',
    gbv: 'GBV support and referrals',
    // Repeats the words of `gbv` and adds the number, so a change to one of the two texts belongs
    // in both. The number is a parameter; the caller must match it to the service, as for
    // `policeLabel`.
    gbvLabel: (phoneNumber: string) => `Call GBV support and referrals on ${phoneNumber}`,
    police: 'Police and emergency services',
    policeLabel: (phoneNumber: string) => `Call police and emergency services on ${phoneNumber}`,
    call: (phoneNumber: string) => `Call ${phoneNumber}`,
  },
  continue: 'Continue to location',
  saveUnavailableTitle: 'Draft save unavailable',
  saveUnavailableMessage: 'KoraLune could not save this report on the device yet.',
  stepUnavailableMessage: 'KoraLune could not save this step on the device yet.',
} as const;

/** In the order in which they are offered; the keys are what a draft stores. */
export const INCIDENT_PATTERN_COPY = {
  verbal_harassment: {
    title: 'Verbal harassment',
    description: 'Comments, threats, slurs, or intimidation.',
    prompts: ['What words or gestures do you remember?', 'Was anyone else close enough to hear?'],
  },
  sexual_harassment: {
    title: 'Unwanted sexual conduct',
    description: 'Sexual comments, touching, staring, or exposure.',
    prompts: ['Was there contact or a threat of contact?', 'Did the person block your path?'],
  },
  physical_threat: {
    title: 'Physical threat or contact',
    description: 'Blocking, grabbing, pushing, assault, or threats.',
    prompts: ['What did the person do with their body or hands?', 'Were you able to leave safely?'],
  },
  stalking: {
    title: 'Followed or watched',
    description: 'Following, tracking, repeated contact, or monitoring.',
    prompts: ['How often has this happened?', 'Did they follow you after the ride or stop?'],
  },
  discrimination: {
    title: 'Discrimination',
    description: 'Mistreatment linked to identity, disability, or status.',
    prompts: ['What made the treatment feel targeted?', 'Was service refused or delayed?'],
  },
  unsafe_transport: {
    title: 'Unsafe ride or route',
    description: 'Speeding, route refusal, unsafe stop, or crowding.',
    prompts: ['What vehicle, route, or stage details do you remember?', 'Was the driver or conductor involved?'],
  },
  property_damage: {
    title: 'Property loss or damage',
    description: 'Theft, damage, forced payment, or withheld property.',
    prompts: ['What was taken or damaged?', 'Was payment demanded or refused?'],
  },
  other: {
    title: 'Something else',
    description: 'Use this if none of the other choices fit.',
    prompts: ['What name would you give what happened?', 'What detail feels most important to keep?'],
  },
} as const;

/**
 * Each tag has a label only, with no description, and is looked up by its key.
 * `photo_or_recording` says that such media exists, not that it is attached to the draft.
 */
export const CONTEXT_TAG_COPY = {
  vehicle_or_route: 'Vehicle or route details',
  driver_or_staff: 'Driver or staff involved',
  passengers_nearby: 'Passengers nearby',
  photo_or_recording: 'Photo, video, or audio exists',
  repeated_pattern: 'Repeated pattern',
  money_or_property: 'Money or property involved',
} as const;

/**
 * The key `medium` is shown as "Moderate impact", so a label cannot be made from its key. The
 * descriptions say how the person feels, for her to pick from; nothing here computes a level.
 */
export const IMPACT_LEVEL_COPY = {
  low: { label: 'Low impact', description: 'Uncomfortable or concerning, but you feel able to continue.' },
  medium: {
    label: 'Moderate impact',
    description: 'Distressing, disruptive, or you want support deciding next steps.',
  },
  high: { label: 'High impact', description: 'You feel unsafe, threatened, hurt, or need urgent support.' },
} as const;

/**
 * Some texts are promises about behaviour: location is asked for only after a tap and while the
 * app is open, and a denied permission is not asked for again on the same visit. Code that
 * requests the permission has to keep them. `address.leftOut` quotes the title of `modes.manual`,
 * so both change together. Refusal, timeout and other failures have their own messages, and each
 * still offers typing a place or choosing a general one.
 */
export const WHERE_WHEN_COPY = {
  eyebrow: 'Exact details optional',
  whereTitle: 'Where did it happen?',
  whereHelper: 'A general place is enough. Only use device location if it feels safe and useful.',
  precisionTitle: 'Location precision',
  precisionMessage:
    'KoraLune saves the place you provide in this draft. Device location may be approximate, and manual location remains available if permission is denied.',
  modes: {
    general: {
      title: 'General area only',
      description: 'Save the type of place, route, stage, or landmark without an exact address.',
    },
    manual: {
      title: 'Type a place manually',
      description: 'Use your own words for an address, stage, route, vehicle, or nearby landmark.',
    },
    current: {
      title: 'Use current location once',
      description:
        'KoraLune asks for your location only when you tap the button, and only while the app is open. If you say no, it will not keep asking here.',
    },
  },
  /** Android asks its maker, or another company, for the address of a position. */
  addressService:
    "To find the address, your phone sends this position to its address service, often another company's. To keep the place on this phone alone, type it instead.",
  locating: 'Getting location...',
  refreshLocation: 'Refresh location',
  locate: 'Use current location',
  denied: {
    title: 'Location permission was denied',
    message:
      'You can continue with a manual or general location. This screen will not ask again unless you leave and come back. To share your location later, turn it on for KoraLune in your phone settings.',
    openSettings: 'Open phone settings',
    openSettingsHint: "Opens KoraLune's settings on this phone, where you can allow location",
    settingsFailedTitle: "Couldn't open settings",
    settingsFailedMessage: 'Open your phone settings, find KoraLune, and allow location there.',
    toastTitle: 'Location not shared',
    toastMessage: 'Manual location is still available and exact location is optional.',
    againTitle: 'Use manual location',
    againMessage: 'Location permission was denied in this flow. You can still save a general or manual place.',
  },
  timeout: {
    title: "We couldn't find your location",
    message: 'That took too long. You can type the place instead, or choose a general area. You can also try again.',
    toastTitle: 'Location is taking too long',
    toastMessage: "We couldn't find your location. You can type the place instead.",
  },
  locationFailedTitle: 'Location not available',
  locationFailedMessage: 'Please enter a place manually or save a general location type.',
  locationSavedTitle: 'Device location saved to draft',
  locationSavedMessage: 'Coordinates saved. Add a general label below if it helps you remember the place.',
  /** Shown when the phone knows no address for the position. */
  currentLocation: 'Current device location',
  locationType: 'Location type',
  name: {
    label: 'Area, route, stage, vehicle, or landmark (optional)',
    placeholder: 'Example: Route 111 near Kencom stage',
    helper: 'Use general words if exact details feel unsafe to save.',
  },
  address: {
    label: 'Exact place or address (optional)',
    placeholder: 'Example: outside a shop on Moi Avenue',
    helper: 'Leave blank if a general place is enough.',
    leftOut: 'Not in the report. Choose "Type a place manually" to add it.',
  },
  editTime: 'Edit time details',
  addTime: 'Add optional time details',
  whenTitle: 'When did it happen?',
  whenHelper: 'Exact timing is optional. Add the closest details you remember.',
  now: {
    label: 'Use current date and time',
    description: 'Optional. With this off, you can choose another date or time.',
  },
  date: 'Date',
  time: 'Time',
  accuracy: 'Timing accuracy',
  duration: 'Duration (optional)',
  continue: 'Continue to evidence',
} as const;

/**
 * A label may give examples where the key names a group: `public_transport` reads "Matatu, bus, or
 * boda". `online` is a choice although it is no physical place, so code must not expect an address
 * for every type.
 */
export const LOCATION_TYPE_COPY = {
  public_transport: 'Matatu, bus, or boda',
  stage_or_stop: 'Stage, stop, or terminal',
  street: 'Street or walkway',
  business_or_institution: 'Shop, office, or school',
  private_place: 'Home or private place',
  online: 'Online or phone',
  other: 'Other place',
} as const;

/**
 * `CONTINUE_REASON_COPY.time` tells the person to choose approximate or unsure, so renaming these
 * labels affects that message too. `unsure` is also a key of `DURATION_COPY`, but there it gives a
 * string and here an object.
 */
export const TIME_ACCURACY_COPY = {
  exact: { label: 'Exact', description: 'You know the date and time.' },
  approximate: { label: 'Approximate', description: 'Close enough for your notes.' },
  unsure: { label: 'Unsure', description: 'You only remember part of it.' },
} as const;

/**
 * Keys with a hyphen need brackets: `DURATION_COPY['1-5min']` gives "A few minutes". Neighbouring
 * ranges share their ends, so 5 minutes fits both '1-5min' and '5-15min'. `ongoing` and `unsure`
 * are no lengths of time, so the keys cannot be treated as one scale.
 */
export const DURATION_COPY = {
  seconds: 'Seconds',
  '1-5min': 'A few minutes',
  '5-15min': '5-15 minutes',
  '15-60min': '15-60 minutes',
  over_hour: 'Over 1 hour',
  ongoing: 'Repeated or ongoing',
  unsure: 'Unsure',
} as const;

/**
 * `notSet` starts in lower case, unlike the other texts, so it suits a place after a label or
 * inside a sentence. Date and time have a title each, while `cancel` and `apply` exist once for
 * both.
 */
export const DATE_TIME_PICKER_COPY = {
  notSet: 'not set',
  dateTitle: 'Select date',
  timeTitle: 'Select time',
  year: 'Year',
  month: 'Month',
  day: 'Day',
  hour: 'Hour',
  minute: 'Minute',
  cancel: 'Cancel',
  apply: 'Apply',
} as const;

/** What one piece of evidence shows about itself; upload texts that drafts share stand in `EVIDENCE_PRIVACY_COPY`. */
export const EVIDENCE_ITEM_COPY = {
  types: { photo: 'Photo', audio: 'Audio', video: 'Video', document: 'Document', other: 'Evidence' },
  // `type` is a label from `types`: 'Photo' and 2 give "Photo evidence 2". The raw key 'photo'
  // would compile too and show in lower case.
  title: (type: string, position: number) => `${type} evidence ${position}`,
  sources: {
    camera: 'Camera capture',
    media_library: 'Media library import',
    screenshot_import: 'Screenshot import',
    document_picker: 'Document picker',
    microphone: 'Microphone recording',
    stealth_auto: 'Stealth trigger',
    other: 'Saved evidence',
  },
  sizeUnknown: 'Size unknown',
  timeUnknown: 'Time not recorded',
  local: {
    saved: {
      label: 'Local saved',
      description: 'A local file reference is saved in this draft. The raw path is hidden here.',
    },
    missing: {
      label: 'Local missing',
      description: 'No local file reference is saved for this evidence item.',
    },
  },
  upload: {
    queued: {
      label: 'Queued with draft',
      description: 'This evidence is saved locally with a draft queued for sync.',
    },
  },
  integrity: {
    recorded: { label: 'Hash recorded', description: (checksum: string) => `Checksum saved: ${checksum}.` },
    unavailable: {
      label: 'Hash unavailable',
      description: 'No checksum is saved for this evidence item in the draft.',
    },
  },
  transcript: {
    running: { label: 'Transcript running', description: 'Audio transcription is in progress.' },
    failed: { label: 'Transcript failed', description: 'Audio transcription did not complete.' },
    saved: { label: 'Transcript saved', description: 'An editable transcript is saved with this audio item.' },
    none: { label: 'No transcript', description: 'No transcript is saved for this audio item.' },
  },
} as const;

/**
 * The texts under `privacy` call each switch a saved request and say what is not done to the
 * files. They have to stay in step with what the app really does, so change them only together
 * with that. `items.captionWithTranscripts` adds only the transcript tools to `items.caption`, so
 * it belongs to lists where those are offered.
 */
export const EVIDENCE_STEP_COPY = {
  title: 'Add evidence',
  helper: 'Optional. Choose the source first. Permission prompts appear only after you choose one.',
  // The prefix carries its own trailing space and is left out for 0 or less. One item puts "1 item
  // added. " before the fixed sentence, three put "3 items added. ", and none leaves the sentence
  // alone.
  staysHere: (items: number) => {
    const added = items > 0 ? `${items} ${items === 1 ? 'item' : 'items'} added. ` : '';
    return `${added}Everything here stays on this phone until you agree to send it.`;
  },
  offline: 'Evidence stays on this device while offline. Network-only sharing waits for consent and connection.',
  stealthTitle: 'Stealth evidence in this draft',
  stealthMessage:
    'Review auto-saved evidence before sharing. Stealth capture does not mean privacy processing has completed.',
  upload: {
    title: 'Upload media',
    caption: 'Photo, audio, video, screenshot, or document.',
    label: 'Choose media evidence type',
    hint: 'Opens photo, audio, video, screenshot and document options',
  },
  text: {
    title: 'Text evidence',
    caption: 'Use this for quotes, descriptions, or context. It is saved as draft text.',
    placeholder: 'Describe additional evidence, quotes, or details that support your report.',
    helper: 'Evidence is optional. Skip this step if adding evidence would increase risk.',
  },
  items: {
    title: (count: number) => `Evidence items (${count})`,
    caption: 'Review each item. Details opens status, notes, and removal.',
    captionWithTranscripts: 'Review each item. Details opens status, notes, transcript tools, and removal.',
    emptyTitle: 'No media evidence added',
    emptyMessage: 'You can continue without media evidence, or add text details above.',
  },
  privacy: {
    title: 'Privacy request',
    caption: 'Choose what KoraLune should note for this draft.',
    label: 'Open privacy request options',
    hint: 'Choose what KoraLune should note for this draft',
    description:
      'Choose the requests to save with this draft. These switches record intent; they do not prove media processing happened in this build.',
    section: 'Saved requests',
    done: 'Done',
    switches: {
      blurFaces: {
        label: 'Request face blur',
        description: 'Saved as a request. Photos and videos are not pixel-blurred in this build.',
      },
      removeMetadata: {
        label: 'Request metadata removal',
        description: 'Saved as a request. Raw files are not stripped before local storage.',
      },
      encryptFiles: {
        label: 'Request file encryption',
        description: 'Saved as a request. Evidence files are not encrypted one by one in this version of the app.',
      },
    },
  },
  skip: 'Skip to review',
  skipped: 'Optional steps skipped',
  continue: 'Continue',
  continueLabel: 'Continue to review and next step',
  saveIncompleteTitle: 'Evidence save incomplete',
  removeIncompleteTitle: 'Evidence removal incomplete',
  tryAgainMessage: 'Try again before continuing.',
} as const;

/**
 * Photos, media, documents and recordings have one text for success and one for failure;
 * `partlyAdded` covers the case between, when only some of the chosen files were stored.
 * `recordingFailed` is about starting a recording, `recordingNotSaved` about keeping one, so they
 * are not interchangeable.
 */
export const EVIDENCE_CAPTURE_COPY = {
  title: 'Upload media',
  message: 'Choose the evidence source. KoraLune asks for permissions only after you choose one.',
  cancel: 'Cancel',
  takePhoto: 'Take photo',
  chooseMedia: 'Choose photo or video',
  recordAudio: 'Record audio',
  stopAudio: 'Stop audio recording',
  importScreenshot: 'Import screenshot',
  attachDocument: 'Attach document',
  /** `blocked`: Android no longer asks; `refused`: the person said no just now. */
  camera: {
    blockedTitle: 'Camera permission unavailable',
    blockedMessage: 'You can still add text evidence, documents, or imported media.',
    refusedTitle: 'Camera permission not granted',
    refusedMessage: 'Text evidence and file import remain available.',
    needsFiles: 'On this phone, taking a photo needs the permissions for the camera and for files.',
  },
  photoAdded: 'Photo added',
  photoFailed: 'Failed to save photo',
  mediaAdded: 'Media added',
  mediaFailed: 'Failed to save media',
  documentsAdded: 'Document(s) added',
  documentsFailed: 'Failed to save document',
  partlyAddedTitle: 'Not all files were added',
  // Added comes before chosen: 2 and 5 give "2 of the 5 files were added." Swapped numbers would
  // compile and read "5 of the 2".
  partlyAdded: (added: number, chosen: number) => `${added} of the ${chosen} files were added.`,
  // Unlike `partlyAdded` it also names the cause and asks the person to choose the rest again, so
  // it fits an import that is not resumed.
  cutOff: (added: number, chosen: number) =>
    `KoraLune was closed when ${added} of the ${chosen} files were added. Choose the others again.`,
  microphoneTitle: 'Audio permission required',
  microphoneMessage: 'You can still add text evidence, photos, or documents.',
  recordingFailed: 'Failed to start recording',
  // `clock` is the time as ready text: '0:42' gives "Recording audio... 0:42". The result is a
  // fixed string, so a running display has to call this again for each change.
  recording: (clock: string) => `Recording audio... ${clock}`,
  stop: 'Stop',
  recordingSaved: 'Recording saved',
  recordingNotSaved: 'Failed to save recording',
  saveAgain: 'Try again',
} as const;

/**
 * The message promises removal from the draft and deletion from the phone, so confirming has to do
 * both. The four fields are the same as in `TRANSCRIPTION_UPLOAD_CONFIRM`, which lets one dialog
 * show either; `LEAVE_GUARD_COPY` names its labels differently.
 */
export const REMOVE_EVIDENCE_CONFIRM = {
  title: 'Remove this evidence?',
  message: 'It will be deleted from this draft and this phone. You cannot undo this.',
  cancelLabel: 'Keep it',
  confirmLabel: 'Remove',
} as const;

/**
 * Must be shown before any audio leaves the phone: the message says "would send" and asks for
 * agreement, so cancelling has to leave the recording unsent.
 */
export const TRANSCRIPTION_UPLOAD_CONFIRM = {
  title: 'Send audio to be transcribed?',
  message:
    'To turn this recording into text, KoraLune would send the audio off this phone to a transcription service. Only agree if that is safe for you.',
  cancelLabel: 'Not now',
  confirmLabel: 'Send audio',
} as const;

/**
 * Keyed by the lower-case type, not by the labels of `EVIDENCE_ITEM_COPY.types`. `Partial` marks a
 * lookup as possibly undefined, which is what a type without an entry, such as 'document', gives.
 */
const MISSING_NAMES: Partial<Record<string, string>> = { photo: 'photo', video: 'video', audio: 'recording' };

/**
 * Mind the form of `type`: `missing` matches lower-case keys exactly, `detailsLabel` lowers the
 * case itself, and `label` prints what it gets.
 */
export const EVIDENCE_CARD_COPY = {
  // 'audio' gives "This recording is not on this phone."; 'document' has no entry and gives "This
  // file is not on this phone." 'Audio' with a capital would also fall back to "file".
  missing: (type: string) => `This ${MISSING_NAMES[type] ?? 'file'} is not on this phone.`,
  label: (position: number, type: string, title: string) => `Evidence item ${position}: ${type}. ${title}`,
  annotateLabel: 'Open photo annotation tools',
  annotateHint: 'Adds local notes to this photo evidence item',
  privacyBadge: (count: number) => `${count} privacy`,
  notesBadge: 'Notes',
  transcriptBadge: 'Transcript',
  details: 'Details',
  // The item number is added only from the second item on: 'Photo' and 1 give "Open photo evidence
  // details", 'Audio' and 2 give "Open audio evidence details, item 2".
  detailsLabel: (type: string, position: number) =>
    `Open ${type.toLowerCase()} evidence details${position > 1 ? `, item ${position}` : ''}`,
} as const;

/**
 * `transcript` has texts for each stage: `transcribe` for a first run, `again` for a repeat,
 * `running` and `runningPlaceholder` while it works, and separate ones for success and failure.
 * `notes.helper` says that notes are no verified transcript, so the two should not be shown as
 * one.
 */
export const EVIDENCE_DETAILS_COPY = {
  title: (type: string) => `${type} details`,
  done: 'Done',
  status: 'Vault status',
  privacy: 'Privacy processing',
  photoTools: 'Photo tools',
  annotate: 'Annotate photo',
  transcript: {
    title: 'Transcript',
    transcribe: 'Transcribe',
    again: 'Re-transcribe',
    running: 'Transcribing...',
    label: 'Transcribe audio evidence',
    runningPlaceholder: 'Transcribing audio...',
    placeholder: 'Transcript will appear here',
    helper: 'You can edit the transcript before sharing.',
    failed: 'Transcription failed.',
    completeToast: 'Transcription complete',
    failedToast: 'Transcription failed',
    failedMessage: 'Unable to transcribe audio.',
  },
  notes: {
    title: 'Evidence notes',
    label: 'Notes',
    placeholder: 'Add source, context, or follow-up notes for this item.',
    helper: 'Notes are saved in the draft. They are not a verified transcript or privacy process.',
  },
  remove: 'Remove evidence',
  // Lowers the case because the type stands inside the sentence here, while `title` prints it as
  // given: 'Video' gives "Remove video evidence" and "Video details".
  removeLabel: (type: string) => `Remove ${type.toLowerCase()} evidence`,
  annotationsSaved: 'Annotations saved',
  annotationsAdded: (count: number) => `${count} annotation(s) added`,
} as const;

/**
 * Two sets of names share the keys `blur`, `highlight` and `note`: `types` names a placed mark
 * ("Blur area"), `toolNames` the tool that places it ("Blur"). `hidesNothing` has to be shown as
 * long as marking leaves the image itself unchanged, or somebody could take a marked face for a
 * hidden one.
 */
export const PHOTO_ANNOTATION_COPY = {
  editTitle: 'Annotate Photo',
  viewTitle: 'View Annotations',
  close: 'Close photo annotation',
  closeHint: 'Returns without saving new annotation changes',
  preview: (count: number) => `Photo preview with ${count} annotations`,
  types: { blur: 'Blur area', highlight: 'Important area', note: 'Note' },
  /** A mark that was placed by button: "Note at top". */
  presetLabel: (type: string, preset: string) => `${type} at ${preset}`,
  remove: (description: string) => `Remove ${description}`,
  removeHint: 'Removes this annotation from the photo',
  hidesNothing: '“Blur” only marks a place. The photo stays as it is, and faces can still be seen.',
  tools: 'Choose annotation tool',
  toolNames: { blur: 'Blur', highlight: 'Highlight', note: 'Note' },
  // Takes a name from `toolNames`: 'Highlight' gives "Highlight annotation tool". With the text
  // from `types` it would read "Important area annotation tool".
  toolLabel: (name: string) => `${name} annotation tool`,
  placement: 'Accessible placement',
  placementHelper: 'Add the selected annotation without tapping an image coordinate.',
  addAt: (preset: string) => `Add at ${preset}`,
  // Tool first, then preset: 'note' and 'top' give "Adds the selected note tool at the top of the
  // photo". The preset has to read well between "the" and "of".
  addAtHint: (tool: string, preset: string) => `Adds the selected ${tool} tool at the ${preset} of the photo`,
  current: 'Current annotations',
  saveFailed: 'Annotations could not be saved. Try again before closing.',
  cancel: 'Cancel',
  save: (count: number) => `Save (${count})`,
} as const;

/** Asked before going back would lose something. */
export const LEAVE_GUARD_COPY = {
  recording: {
    title: 'Stop recording and leave?',
    message: 'The recording in progress will not be saved.',
    stayLabel: 'Keep recording',
    leaveLabel: 'Leave',
  },
  text: {
    title: 'Leave without saving?',
    message: 'What you typed has not been saved yet.',
    stayLabel: 'Stay',
    leaveLabel: 'Leave',
  },
  choices: {
    title: 'Leave without saving?',
    message: 'Your changes here do not count yet. Tap “Finish” to keep them.',
    stayLabel: 'Stay',
    leaveLabel: 'Leave',
  },
} as const;

/**
 * The keys of `states` also occur in `REPORT_PROGRESS_COPY` and `DRAFT_OVERVIEW_COPY`, but the
 * words differ: "Next" stands for `current` here and for `upcoming` in `REPORT_PROGRESS_COPY`, so
 * each screen has to use its own set. `fourSteps` holds the number of steps as a word and would
 * need a change with a new step, while `stepsDone` takes its total as an argument.
 */
export const REPORT_HUB_COPY = {
  latestEyebrow: 'Latest report',
  newEyebrow: 'New report',
  continueTitle: 'Continue where you stopped',
  startTitle: 'Start a report',
  // Joins two finished texts, for example from `drafts` and `evidenceItems`: 2 drafts and 1 item
  // give "2 drafts in progress - 1 evidence item".
  subtitle: (drafts: string, evidence: string) => `${drafts} - ${evidence}`,
  drafts: (count: number) => (count === 1 ? '1 draft in progress' : `${count} drafts in progress`),
  // Only the last word changes with the count: 1 gives "1 evidence item", 0 gives "0 evidence
  // items"; `noEvidence` words the empty case instead.
  evidenceItems: (count: number) => `${count} evidence ${count === 1 ? 'item' : 'items'}`,
  textEvidence: 'Text evidence saved',
  noEvidence: 'No evidence yet',
  empty: 'No editable draft is waiting on this device. Each step saves here as you go.',
  savedInCases: 'The reports you saved are in Cases, on this phone. You can start another one here.',
  untitled: (day: string) => `Report begun ${day}`,
  loading: 'Loading draft progress',
  loadFailed: 'Draft progress could not be loaded.',
  outOfReach:
    'Earlier reports are still on this phone, but they could not be opened now. KoraLune looks again every two seconds.',
  loadFailedToast: 'Draft progress unavailable',
  stepsDone: (done: number, total: number) => `${done}/${total} steps done`,
  fourSteps: 'Four short steps',
  noDraft: 'No draft in progress',
  states: { complete: 'Done', current: 'Next', skipped: 'Skipped', upcoming: 'Open' },
  // `state` may be undefined but must be passed, since `description` follows it. 3, 'Evidence',
  // 'Done' and 'Attach files.' give "Step 3. Evidence. Done. Attach files."; without a state, its
  // word and full stop drop out together, leaving "Step 3. Evidence. Attach files."
  stepLabel: (position: number, label: string, state: string | undefined, description: string) =>
    `Step ${position}. ${label}.${state ? ` ${state}.` : ''} ${description}`,
  continueDraft: 'Continue draft',
  startAnother: 'Start another report',
  // `others` counts the patterns besides the first, so with three chosen it is 2: "Discrimination
  // and 2 more". 0 gives the first title alone.
  patterns: (first: string, others: number) => (others > 0 ? `${first} and ${others} more` : first),
  startReport: 'Start report',
  addEvidence: 'Add evidence',
  cases: 'Cases',
  reviewCases: 'Review cases',
  otherDrafts: 'Other drafts',
  allDrafts: 'See all drafts',
  more: (count: number) => `${count} more`,
  // `saved` is a whole text such as `savedNow`: 2, 4 and that one give "2/4 steps - Saved just
  // now".
  otherMeta: (done: number, total: number, saved: string) => `${done}/${total} steps - ${saved}`,
  otherLabel: (step: string) => `Continue draft from ${step}`,
  savedLocally: 'Saved locally',
  savedNow: 'Saved just now',
  // Prints the minutes unrounded and does not treat 0 apart, so the caller has to round and to use
  // `savedNow` for a fresh save.
  savedMinutesAgo: (minutes: number) => `Saved ${minutes} min ago`,
  // No "at" or "on" is added, so a time and a date both fit: "Saved 14:05" or "Saved 3 May".
  savedAt: (dateOrTime: string) => `Saved ${dateOrTime}`,
} as const;

/**
 * Each card has a short `description` and a longer `detail`. `opensLine` tells the person that the
 * main area continues the step and the info button says more about it, which matches `openLabel`
 * and `moreLabel`; a change to either target on the card touches these texts too.
 */
export const DRAFT_OVERVIEW_COPY = {
  eyebrow: 'Draft journey',
  title: 'Incident draft',
  subtitle: 'Keep the report moving in a few clear steps. You can close this screen and resume later.',
  progress: 'Report progress',
  stepsDone: (done: number, total: number) => `${done} of ${total} steps done`,
  review: 'Review saved draft',
  continue: 'Continue draft',
  statement: 'Read your statement',
  statementHint: 'Shows your saved words as one statement you can edit, copy or save as a file.',
  close: 'Close',
  openLabel: (title: string) => `Open ${title}`,
  openHint: 'Opens this draft step.',
  // Takes the same card title as `openLabel` but names the other action: "More about Evidence"
  // against "Open Evidence". The two must stay different, or the actions on one card could not be
  // told apart.
  moreLabel: (title: string) => `More about ${title}`,
  states: { complete: 'Done', current: 'Next', skipped: 'Skipped', upcoming: 'Upcoming' },
  cards: {
    story: {
      title: 'What happened',
      description: 'Capture the incident in your own words.',
      detail:
        'The latest flow keeps incident pattern, description, impact, and immediate safety needs in this step. The card stays short so the survivor can start without reading the whole checklist.',
    },
    place: {
      title: 'Place and time',
      description: 'Add a place clue and optional timing details.',
      detail:
        'This step carries location, time, duration, and context. It should stay optional where exact details are unsafe or unavailable.',
    },
    evidence: {
      title: 'Evidence',
      description: 'Attach files or notes when it feels safe.',
      detail:
        'Evidence is optional. Each file shows whether it is private, whether it has been sent, and anything this phone cannot do with it.',
    },
    review: {
      title: 'Review and next step',
      description: 'Choose private save, referral, map update, or escalation.',
      detail:
        'This final step reviews the saved draft and lets her choose private save, map update, referral, or escalation. Extra questions appear only when your choice needs them.',
    },
  },
  opensTitle: 'What this card opens',
  opensLine: 'Tap the main card area to continue this step; use the info button for more about the step.',
  stepsTitle: 'Step details',
  // Adds no full stop after `description`, which should bring its own, and none after `state`:
  // 'Evidence', 'Attach files.' and 'Done' give "Evidence: Attach files. Status: Done". `optional`
  // begins with a full stop, so it can be appended directly, ending in "Status: Done. Optional."
  stepLine: (label: string, description: string, state: string) => `${label}: ${description} Status: ${state}`,
  optional: '. Optional.',
  saveTitle: 'Save and consent',
  consentLine:
    'Consent review remains the place where the app explains what stays local, queues, or leaves the device.',
  opening: 'Opening local draft.',
  saving: 'Saving changes on this device.',
  // Needs a known time; `saved` is the text that works without one.
  lastSaved: (time: string) => `Last saved ${time}`,
  saved: 'Saved locally as you work.',
} as const;
