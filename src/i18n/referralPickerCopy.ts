// Texts for choosing a support provider. Those about the directory are in `referralCopy.ts`, those about the helpline
// in `supportCopy.ts`.

export const REFERRAL_PICKER_COPY = {
  header: {
    eyebrow: 'Referral',
    title: 'Get help',
    provider: 'Provider',
    channel: 'Channel',
    catalog: 'Catalog',
    set: 'Set',
    need: 'Need',
    review: 'Review',
    loading: 'Loading',
  },
  find: {
    title: 'Find a provider',
    placeholder: 'Search provider, service, county, or language',
    clear: 'Clear provider search',
    refresh: 'Refresh',
    loading: 'Loading',
    loadingListings: 'Loading listings.',
    chips: {
      open: 'Open now',
      counselling: 'Counselling',
    },
    pack: {
      expired: 'Expired',
      pending: 'Review pending',
      previous: 'Previous verified',
      verified: 'Verified pack',
    },
  },
  list: {
    loadingTitle: 'Loading providers',
    loading: 'Checking saved listings.',
    noMatch: 'No provider matches',
    unavailable: 'Provider list unavailable',
    fallback: 'Save a fallback number for your notes.',
    fallbackPlaceholder: 'Save fallback contact number',
  },
  catalogErrors: {
    'rollout-disabled': 'Updates are locked until partner validation and release attestation pass.',
    'cached-pack-invalid': 'A saved update failed checks; a verified fallback was used.',
    'remote-pack-rejected': 'The update failed integrity or release checks and was not activated.',
    'version-conflict': 'The update failed integrity or release checks and was not activated.',
    'bundled-integrity-failed': 'Provider pack integrity failed. Contact actions are unavailable.',
    other: 'The provider update is unavailable. Existing verified listings were kept.',
  },
  chooseFirst: { title: 'Choose provider first', message: 'Choose a provider, and a way to reach it if it lists any.' },
  channelUnavailable: { title: 'Channel unavailable', message: 'Choose a listed contact method before consent.' },
  /** Where nobody can be chosen, the card with the number to call stands far below. */
  callInstead: (number: string) => ({
    title: 'You can still get help now',
    message: `To talk to somebody now, call ${number}. It is free.`,
  }),
  // The number comes in as text and is shown as given, with no formatting here. `callInstead`
  // builds its message the same way, so both should get the same number.
  callNow: (number: string) => `Call ${number}`,
  reviewNext: 'Consent review comes next.',
  continue: 'Continue to review',
  saveNumber: 'Save number',
  toasts: {
    loadFailed: 'Failed to load providers',
    listUnavailable: 'Provider list unavailable.',
    updated: 'Providers updated',
    notActivated: 'Update not activated',
    updateFailed: 'Update failed',
    selected: 'Provider selected',
    // For a provider chosen together with a channel: 'Provider A' and 'Phone call' give "Provider
    // A via Phone call". Both arguments are strings, so swapping them compiles.
    selectedWith: (provider: string, channel: string) => `${provider} via ${channel}`,
    // Says outright that no contact action was enabled, so it fits only a choice without a usable
    // channel; `selectedForCall` leaves that clause out.
    selectedWithout: (provider: string) => `${provider} saved for review; no contact action was enabled.`,
    selectedForCall: (provider: string) => `${provider} saved for review.`,
    channel: 'Channel selected',
    // Returns title and message together, so that both name the same partner. The message says
    // "below", which holds only while the sharing choice stands under this notice.
    sharingNeeded: (partner: string) => ({
      title: `Turn on sharing with ${partner}`,
      message: `To send this report, turn on sharing with ${partner} below.`,
    }),
    invalidNumber: { title: 'Invalid number', message: 'Please enter a valid contact number.' },
    numberSaved: { title: 'Number saved', message: 'Choose a provider when the catalog is available before consent.' },
    saveFailed: { title: 'Save failed', message: 'Please try again.' },
  },
} as const;

/**
 * `status` covers four review states, but `source` has only `cache` and `rollback`: looking up
 * `seed` or `remote` there gives undefined, so the caller needs a case for them. `brief.message`
 * lists what is shared and what never is; it has to change together with the contents of the
 * brief.
 */
export const PROVIDER_CARD_COPY = {
  selectHint: 'Selects this support provider and shows contact channel choices.',
  status: { verified: 'Contact verified', expired: 'Expired', revoked: 'Revoked', pending: 'Review pending' },
  source: { cache: 'Cached', rollback: 'Previous verified' },
  chooseChannel: 'Choose contact channel',
  // The order is channel, state, provider: 'Phone call', 'available' and 'Provider A' give "Phone
  // call, available for Provider A". `state` takes a text from `channelStates`, not its key.
  channelLabel: (channel: string, state: string, provider: string) => `${channel}, ${state} for ${provider}`,
  channelStates: { available: 'available', offline: 'requires internet', notListed: 'not listed for this provider' },
  phoneVisible: 'Phone may be visible.',
  details: 'Details',
  brief: {
    label: 'Include support brief',
    title: 'Support brief',
    message:
      'Shares only the selected incident categories, date accuracy, general location type, and ongoing status when available. It never includes narrative, exact location, evidence, contact details, or the full provider record.',
  },
} as const;

/**
 * Unlike the card, `privacy.sources` has a text for `remote` and `seed` as well as for `cache` and
 * `rollback`. The top-level `sources` is a plain heading, so the two must not be mixed up.
 * `coverage.phone` is only a label, whereas `noPhone` is a whole sentence to show where no number
 * can be offered.
 */
export const PROVIDER_DETAILS_COPY = {
  scope: {
    title: 'Service scope',
    services: 'Services',
    languages: 'Languages',
    safetyPhrase: 'Safety phrase',
  },
  coverage: {
    title: 'Coverage and availability',
    location: 'Location or coverage',
    hours: 'Hours',
    eligibility: 'Eligibility',
    phone: 'Phone',
    noPhone: 'No verified phone action is available from this listing.',
  },
  privacy: {
    title: 'Privacy and catalog notes',
    note: 'Provider may see your phone number if you call or message. Ask the provider what confidentiality rules apply before sharing details.',
    review: 'Review status',
    catalogNote: 'Catalog note',
    pack: 'Pack version',
    expires: 'Listing expires',
    source: 'Catalog source',
    sources: {
      cache: 'Saved listing',
      rollback: 'Previous verified listing',
      remote: 'Updated catalog',
      seed: 'Bundled listing',
    },
  },
  sources: 'Sources',
  close: 'Close',
  call: 'Call',
  select: 'Select',
  selected: 'Selected',
} as const;

/** After a referral was confirmed: the person may open the app that reaches the provider. */
export const CONTACT_READY_COPY = {
  withChannel:
    'Your choice is saved. Opening the contact app does not send your report, evidence, or a provider receipt.',
  withoutChannel:
    'Your provider choice is saved. Contact actions remain unavailable until this listing completes review.',
  // Label of the action; give the same `channel` to `question`, so that the button and the
  // question agree.
  open: (channel: string) => `Open ${channel}`,
  // Asked before another app opens. The `message` that goes with it promises that only the
  // provider number is used, so whatever is opened must carry no report text.
  question: (channel: string) => `Open ${channel}?`,
  message: 'KoraLune will open another app using only the provider number. No report details or evidence are added.',
  cancel: 'Cancel',
  confirm: 'Open',
  unavailable: {
    title: 'Contact unavailable',
    message: 'This listing does not have a usable number for that channel.',
  },
  failed: {
    title: 'Could not open contact app',
    message: 'Try another listed channel or contact the provider manually.',
  },
} as const;
