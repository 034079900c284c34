// Turns a report into anonymous signals for the safety map: a coarse area, a rough time and a kind of incident. Nothing
// else of the report is used.

import { request } from '~/core/server/request';
import type {
  AnonymousAggregateConsentCheckpoint,
  IncidentDateTime,
  ReportDraft,
} from '~/features/drafts/record/draftRecord';
import { reportFacts } from '~/features/drafts/record/reportFacts';
import { requireOwnedApiToken } from '~/features/session/ownedApiToken';
import { type AnonymousSignalConfig, getMobileRsiSignalDecision, UNDEFINED_AREAS } from './signalDecision';

/**
 * In signals built here configVersion and policyVersion are equal, since a difference is refused.
 * timeBucket is the start of the bucket, written with a "Z" although it is the local clock time.
 */
export type AnonymousSignal = {
  schemaVersion: '1.0';
  configVersion: string;
  policyVersion: string;
  consentVersion: string;
  area: { type: 'coarse_cell'; id: string };
  timeBucket: string;
  category: string;
};

/**
 * The draft is handed to reportFacts for the place and the time, while the last three fields are
 * read directly as kinds of incident.
 */
export type SignalDraft = Pick<
  ReportDraft,
  'location' | 'datetime' | 'answered' | 'patterns' | 'selectedTags' | 'acceptedSuggestions'
>;

/** Must never occur anywhere in what is sent for the map. */
const ANONYMOUS_SIGNAL_FORBIDDEN_KEYS: readonly string[] = [
  'narrative',
  'incidentDescription',
  'textEvidence',
  'evidence',
  'mediaFiles',
  'userId',
  'ownerId',
  'accountId',
  'contact',
  'phone',
  'email',
  'latitude',
  'longitude',
  'coordinates',
  'caseId',
  'draftId',
];

/**
 * Applied after repeats and kinds that aren't allowed are gone, so neither uses up a place.
 */
const MAX_SIGNALS = 8;
const MINUTE_MS = 60_000;
const DAY_MINUTES = 24 * 60;

/** One signal for each kind of incident. Throws rather than name an area or a time that nobody approved. */
export function buildAnonymousSignals(draft: SignalDraft, config: AnonymousSignalConfig): AnonymousSignal[] {
  const { configVersion, policyVersion, consentVersion, areaDefinitionVersion } = config;
  // Checked again although submitting has already looked at the decision, because this function
  // can also be called directly with any config.
  if (!config.enabled || !config.privacyApprovalId || !consentVersion || areaDefinitionVersion === UNDEFINED_AREAS) {
    throw new Error('Anonymous signal ingestion is disabled pending privacy approval.');
  }
  if (!configVersion || configVersion !== policyVersion) {
    throw new Error('Anonymous signal control versions are missing or inconsistent.');
  }
  const { location, datetime } = reportFacts(draft);
  if (!location?.coordinates) {
    throw new Error('Anonymous signal requires a location that can be transformed on-device.');
  }
  if (!datetime?.date) throw new Error('Anonymous signal requires an incident date.');
  // The id must equal an allowed one character for character. Allowed cells therefore belong to
  // one cell size: with another size the same place gets other numbers, and the list no longer
  // fits.
  const id = cellOf(location.coordinates, config.cellSizeDegrees);
  if (!config.allowedAreaIds.includes(id)) {
    throw new Error('Anonymous signal location is outside the approved area definitions.');
  }
  // A Set keeps the first occurrence of each kind, so a kind told both as a pattern and as a tag
  // gives one signal, in the place where it came first.
  const told = [...(draft.patterns ?? []), ...(draft.selectedTags ?? []), ...(draft.acceptedSuggestions ?? [])];
  const categories = [...new Set(told)].filter((category) => config.allowedCategories.includes(category));
  if (categories.length === 0) throw new Error('Anonymous signal has no approved category.');
  const timeBucket = timeBucketOf(datetime, config.timeBucketMinutes);
  return categories.slice(0, MAX_SIGNALS).map((category) => ({
    schemaVersion: '1.0',
    configVersion,
    policyVersion,
    consentVersion,
    area: { type: 'coarse_cell', id },
    timeBucket,
    category,
  }));
}

/**
 * Adding 90 and 180 makes both numbers zero or more before the division. At 0.05 degrees, latitude
 * -1.29 gives 88.71 / 0.05, rounded down to 1774. A NaN coordinate fails the comparisons and is
 * refused like one off the globe.
 */
function cellOf({ latitude, longitude }: { latitude: number; longitude: number }, size: number): string {
  const isPlace = Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180;
  if (!isPlace) throw new Error('Saved coordinates are invalid.');
  // 0.01 degrees of latitude is a little over a kilometre. Zero, negative, infinite and NaN sizes
  // are refused here too.
  if (!Number.isFinite(size) || size < 0.01) throw new Error('Anonymous signal cell size is not privacy-safe.');
  return `cell-${Math.floor((latitude + 90) / size)}-${Math.floor((longitude + 180) / size)}`;
}

/** Uses the local time without its time zone: a zone would reveal something about the person. */
function timeBucketOf({ date, time }: IncidentDateTime, minutes: number): string {
  // A length that divides the day evenly makes the buckets start at the same clock times on each
  // date; the longest, 1440 minutes, leaves only the date.
  if (!Number.isInteger(minutes) || minutes < 30 || DAY_MINUTES % minutes !== 0) {
    throw new Error('Anonymous signal time bucket is not privacy-safe.');
  }
  // A missing or unreadable time becomes midnight, so the signal still tells the day. "25:10" has
  // the right form but can't be parsed, and throws below.
  const clock = /^\d\d:\d\d$/.test(time ?? '') ? time : '00:00';
  // Reading the text as UTC keeps the result independent of the phone's zone and lines the buckets
  // up with midnight: 14:45 in buckets of 30 minutes becomes 14:30.
  const at = Date.parse(`${date}T${clock}:00.000Z`);
  if (Number.isNaN(at)) throw new Error('Saved incident time is invalid.');
  const length = minutes * MINUTE_MS;
  return new Date(Math.floor(at / length) * length).toISOString();
}

/** Where forbidden fields stand, such as "$.signals[0].area.latitude". */
export function getAnonymousSignalForbiddenPaths(value: unknown, path = '$'): string[] {
  // Must come before the test for objects, because an array is an object too and its indexes would
  // be written as keys.
  if (Array.isArray(value)) {
    return value.flatMap((item, index) => getAnonymousSignalForbiddenPaths(item, `${path}[${index}]`));
  }
  if (typeof value !== 'object' || value === null) return [];
  // Goes on below a forbidden key as well, so the error names each place. Keys have to match the
  // list exactly; values are not compared.
  return Object.entries(value).flatMap(([key, inner]) => {
    const here = `${path}.${key}`;
    const deeper = getAnonymousSignalForbiddenPaths(inner, here);
    return ANONYMOUS_SIGNAL_FORBIDDEN_KEYS.includes(key) ? [here, ...deeper] : deeper;
  });
}

/** Returns how many signals the server accepted. */
export async function submitApprovedAnonymousSignals(
  { draft, aggregateConsent }: { draft: SignalDraft; aggregateConsent: AnonymousAggregateConsentCheckpoint },
  { enabled, reason, config } = getMobileRsiSignalDecision(),
): Promise<{ accepted: true; count: number }> {
  // The order matters: decision, consent, building and the search for forbidden fields all come
  // before the token and the request, so a refusal by one of them sends nothing.
  if (!enabled) throw new Error(`Anonymous signal ingestion is unavailable: ${reason}`);
  const { recordId, purpose, version, ingestionId } = aggregateConsent;
  // Consent to an older wording doesn't count: its version must equal the one in the present
  // config.
  if (purpose !== 'anonymous_aggregate' || version !== config.consentVersion) {
    throw new Error('Explicit anonymous aggregate consent is required before sharing.');
  }
  const signals = buildAnonymousSignals(draft, config);
  // The consent is copied field by field, so grantedAt stays behind.
  const body = { consent: { recordId, purpose, version }, ingestionId, signals };
  const forbidden = getAnonymousSignalForbiddenPaths(body);
  if (forbidden.length > 0)
    throw new Error(`Anonymous signal holds fields that must not leave: ${forbidden.join(', ')}`);
  await requireOwnedApiToken();
  const reply = (await request({ path: '/rsi/signals/batch', method: 'POST', body })) as Partial<
    Record<'accepted' | 'count', unknown>
  > | null;
  // Fewer confirmed signals than were sent is an error, and so is a null reply.
  if (reply?.accepted !== true || reply.count !== signals.length) {
    throw new Error('Anonymous signal service returned an invalid acknowledgement.');
  }
  return { accepted: true, count: signals.length };
}
