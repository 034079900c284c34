// What the app says about drafts and the evidence in them.

/** The steps of a report: the four that people see, and the finer ones behind them. */
export const REPORT_WIZARD_COPY = {
  steps: {
    'what-happened': {
      label: 'What happened',
      description: 'Start with the pattern, a brief note, impact, and immediate safety needs.',
    },
    'where-when': {
      label: 'Place and time',
      description: 'Add a safe place clue, then optional timing if you remember it.',
    },
    evidence: { label: 'Evidence', description: 'Optional files, audio, text notes, and evidence status.' },
    'review-next-step': {
      label: 'Review and next step',
      description: 'Review the draft, choose what happens next, and confirm only what should leave the phone.',
    },
  },
  details: {
    'what-happened': {
      label: 'What happened',
      description: 'Incident pattern, description, impact, and immediate safety needs.',
    },
    'where-when': { label: 'Place and time', description: 'General place, optional time, duration, and context.' },
    evidence: { label: 'Evidence', description: 'Optional files, audio, text notes, and evidence status.' },
    'review-next-step': {
      label: 'Review and next step',
      description: 'Final review, pathway choice, and consent if something leaves the phone.',
    },
    completion: {
      label: 'Saved state',
      description: 'Local save, queued submission, or submitted case state.',
    },
  },
} as const;

/** These tell what really happens to a file. None of the three treatments is done by this build. */
export const EVIDENCE_PRIVACY_COPY = {
  faceBlur: {
    label: 'Blur',
    notRequested: 'Face blur was not requested for this evidence item.',
    requested: 'Face blur was requested, but this build does not transform photo or video pixels.',
  },
  metadataRemoval: {
    label: 'Metadata',
    notRequested: 'Metadata removal was not requested for this evidence item.',
    requested: 'Metadata removal was requested, but raw evidence files are not stripped before local storage.',
  },
  fileEncryption: {
    label: 'Encrypt',
    notRequested: 'File encryption was not requested for this evidence item.',
    requested: 'File encryption was requested, but raw evidence files are not file-encrypted in this build.',
  },
  faceBlurUnavailable: 'Face blur only applies to photo or video evidence.',
  statusWords: {
    not_requested: 'not requested',
    requested: 'requested',
    unavailable: 'unavailable',
    processing: 'processing',
    processed: 'processed',
    failed: 'failed',
  },
  upload: {
    notIncluded: {
      label: 'Upload not included',
      description: 'This pathway or preference does not include this evidence file for upload.',
    },
    failed: { label: 'Upload failed', description: 'The evidence upload did not complete.' },
    completed: {
      label: 'Upload completed',
      description: 'The case service reported this evidence file as uploaded.',
    },
    pending: {
      label: 'Not sent',
      description: 'This evidence can be uploaded only after consent and a successful sync.',
    },
  },
  // Both values go in exactly as passed, so 'photo' and 2 give "photo evidence 2": the type is
  // neither capitalised nor translated, and the position is not shifted. A caller that counts from
  // zero has to add one itself, or the first item reads "evidence 0". An empty type would leave a
  // leading space, as in " evidence 1"; the fixed title below covers an item without a type. As
  // this member is a function, the object as a whole cannot pass through JSON without losing it.
  itemTitle: (type: string, position: number) => `${type} evidence ${position}`,
  itemWithoutType: 'Evidence',
} as const;

/**
 * Each sentence is a complete message with no placeholder, so it cannot tell which of several
 * files failed; a screen that needs that has to show the name beside it. The first two speak of
 * the chosen file, one that cannot be had and one that has no content, and picking another file
 * may help there. The third speaks of the storage on the phone, where another file changes
 * nothing, so keep it apart from the others. The const assertion makes the keys and texts readonly
 * for the compiler only; nothing is frozen while the app runs.
 */
export const EVIDENCE_FILE_ERROR_COPY = {
  unavailable: 'Selected evidence file is unavailable.',
  empty: 'Selected evidence file is empty.',
  noStorage: 'Persistent evidence storage is unavailable.',
} as const;

/** The question about a draft whose saved copy cannot be opened stands in `REPORT_OFFLINE_COPY`. */
export const DRAFT_COPY = {
  /** The note on evidence of the earliest versions. */
  importedEvidence: 'Imported from SecureStore',
  savedTitle: 'Draft saved',
  savedMessage: 'Your report is saved on this device.',
  loadFailed: 'Failed to load draft data',
  saveFailed: 'Failed to save draft',
  phoneFull: 'This phone is full. Free some space, then try again.',
  deleteFailed: 'Failed to delete draft',
  listFailed: 'Failed to load drafts',
  createFailed: 'Failed to create new draft',
  gone: 'This local draft is no longer available on this phone.',
  noneActive: 'No local draft is active.',
  notOpened: 'Local draft could not be opened.',
  notFound: 'Local draft not found',
} as const;
