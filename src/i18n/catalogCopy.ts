// What the app says about its lists of providers, tips and rights: where they came from, and whether a refresh helped.
export const CATALOG_STATUS_COPY = {
  unnamed: 'Catalog',
  unavailable: 'unavailable; no saved or bundled entries loaded.',
  empty: 'no entries available.',
  // The time is optional: '10:42' gives "refreshed 10:42.", while undefined or an empty string
  // falls back to the wording without a time.
  refreshed: (time?: string) => (time ? `refreshed ${time}.` : 'refreshed from the service.'),
  // Without a time the " from" goes too, leaving "showing saved entries." with its full stop.
  saved: (time?: string) => `showing saved entries${time ? ` from ${time}` : ''}.`,
  updateFailed: 'update failed; bundled entries are shown.',
  bundled: 'showing bundled entries until an online refresh succeeds.',
} as const;

export const CATALOG_REFRESH_COPY = {
  notChecked: 'Catalog status unavailable',
  notCheckedMessage: 'Catalog status could not be checked right now.',
  unavailable: 'Catalogs unavailable',
  refreshed: 'Catalogs refreshed',
  savedShown: 'Saved catalogs shown',
  notRefreshed: 'Catalogs not refreshed',
  updated: 'Catalog status updated',
} as const;

export const CATALOG_DATES_COPY = {
  bundled: 'Using bundled support, tips, and rights catalogs until an online refresh succeeds.',
  // `dates` arrives as one finished string. The three functions below return fragments without
  // capital or full stop, such as "tips 10:42", that fit inside this sentence.
  saved: (dates: string) =>
    `Saved catalog timestamps: ${dates}. Bundled entries are used where no saved update exists.`,
  providers: (time: string) => `providers ${time}`,
  tips: (time: string) => `tips ${time}`,
  rightsTags: (time: string) => `rights tags ${time}`,
} as const;
