// What moderated tests may note: choices from fixed lists, coarse times and versions. No field can hold anything that
// somebody wrote.
import { z } from 'zod';
import { device } from '~/phone/device';

/**
 * This list and those below serve twice: zod checks values against them at run time, and the types
 * are inferred from them. Removing an entry makes already stored records that use it fail to
 * parse.
 */
export const MEASUREMENT_EVENT_NAMES = [
  'report_start',
  'step_complete',
  'report_complete',
  'consent_review',
  'referral_select',
  'contact_action',
  'export_attempt',
  'ai_preparation',
  'error_outcome',
] as const;
export const MEASUREMENT_SCREEN_IDS = [
  'home',
  'what-happened',
  'where-when',
  'evidence-detail',
  'consent-gate',
  'referral-picker',
  'privacy-data',
  'chat-legal-aid',
  'test-measurement-consent',
  'issue-report',
  'test-session-summary',
] as const;
export const MEASUREMENT_TASK_IDS = [
  'report-flow',
  'consent-review',
  'referral-selection',
  'provider-contact',
  'privacy-export',
  'ai-setup',
] as const;
export const MEASUREMENT_OUTCOMES = ['started', 'completed', 'cancelled', 'blocked', 'failed', 'retry'] as const;
/**
 * 'not_recorded' is a value of its own: a completed report must say something about help, even
 * when nobody knows.
 */
export const MEASUREMENT_ASSISTANCE = ['none', 'moderator', 'not_recorded'] as const;
export const MEASUREMENT_ERROR_CODES = [
  'validation',
  'storage_unavailable',
  'network_unavailable',
  'permission_denied',
  'submit_failed',
  'configuration_blocked',
  'unknown_sanitized',
] as const;
export const MEASUREMENT_FEATURE_FLAGS = [
  'offline',
  'high-contrast',
  'local-ai-enabled',
  'measurement-banner-visible',
] as const;
export const MEASUREMENT_DEVICE_TIERS = ['unknown', 'small-low-end', 'standard', 'high'] as const;
export const ISSUE_CATEGORIES = [
  'navigation',
  'copy_clarity',
  'accessibility',
  'privacy_boundary',
  'offline_recovery',
  'performance',
  'unexpected_error',
] as const;
export const ISSUE_SEVERITIES = ['low', 'medium', 'high', 'critical'] as const;
export const EXPECTED_BEHAVIORS = [
  'task_completes',
  'data_stays_local',
  'clear_blocker_is_shown',
  'selection_is_saved',
  'screen_changes',
] as const;
export const ACTUAL_BEHAVIORS = [
  'control_unresponsive',
  'wrong_screen',
  'unclear_copy',
  'selection_not_saved',
  'unexpected_blocker',
  'unexpected_error',
  'slow_or_stalled',
] as const;

/**
 * Part of the stored schema as a literal, so after a change events kept under the old text no
 * longer parse. The controls schema in measurementMode repeats the same text and must change with
 * it.
 */
export const MEASUREMENT_EVENT_SCHEMA_VERSION = 'measurement-event.v1';
/** Times are only known to this precision, so that they can't be matched with what somebody saw. */
export const COARSE_TIME_BUCKET_MS = 15_000;
export const ISSUE_TIME_BUCKET_MS = COARSE_TIME_BUCKET_MS;
const HOUR = 3_600_000;
/**
 * The outcomes an error_outcome event may have. Typed as plain strings so that includes accepts
 * any outcome.
 */
const FAILED_OUTCOMES: readonly string[] = ['failed', 'blocked', 'retry'];

/**
 * Trimmed first, so blanks around the value neither fail the pattern nor count towards the 64
 * characters.
 */
const appVersion = z
  .string()
  .trim()
  .regex(/^[A-Za-z0-9._-]{1,64}$/);
/**
 * Unlike the app version, this may have spaces inside.
 */
const androidVersion = z
  .string()
  .trim()
  .regex(/^[A-Za-z0-9._ -]{1,32}$/);
const version = z.string().min(1).max(96);

/**
 * Four is the number of known flags. The schema itself would let a flag appear twice;
 * buildReviewableDiagnostics removes repeats beforehand.
 */
export const measurementDiagnosticsSchema = z.strictObject({
  appVersion,
  deviceTier: z.enum(MEASUREMENT_DEVICE_TIERS),
  androidVersion,
  featureFlags: z.array(z.enum(MEASUREMENT_FEATURE_FLAGS)).max(4),
});
export type MeasurementDiagnostics = z.infer<typeof measurementDiagnosticsSchema>;

/** What the person was shown about their phone before it was attached. */
const reviewedDiagnostics = {
  diagnostics: measurementDiagnosticsSchema.nullish(),
  diagnosticsReviewed: z.literal(true).optional(),
};

/**
 * An unknown key is refused, not dropped, so a caller that adds free text gets an error. The
 * optional fields may be left out or null; which of them belong to which event is checked in
 * createMeasurementEvent.
 */
const eventInputSchema = z.strictObject({
  name: z.enum(MEASUREMENT_EVENT_NAMES),
  screenId: z.enum(MEASUREMENT_SCREEN_IDS),
  taskId: z.enum(MEASUREMENT_TASK_IDS),
  outcome: z.enum(MEASUREMENT_OUTCOMES),
  assistance: z.enum(MEASUREMENT_ASSISTANCE).nullish(),
  errorCode: z.enum(MEASUREMENT_ERROR_CODES).nullish(),
  ...reviewedDiagnostics,
});
export type MeasurementEventInput = z.infer<typeof eventInputSchema>;

/**
 * Still strict, but the three fields that input may omit must be present here, if need be as null.
 * A stored event therefore shows openly that a value was not given.
 */
const storedEventSchema = eventInputSchema.extend({
  assistance: z.enum(MEASUREMENT_ASSISTANCE).nullable(),
  errorCode: z.enum(MEASUREMENT_ERROR_CODES).nullable(),
  diagnostics: measurementDiagnosticsSchema.nullable(),
  schemaVersion: z.literal(MEASUREMENT_EVENT_SCHEMA_VERSION),
  eventId: z.uuid(),
  sessionId: z.uuid(),
  controlVersion: version,
  consentVersion: version,
  recordedAtBucket: z.iso.datetime(),
  elapsedMsBucket: z.int().min(0),
  expiresAtBucket: z.iso.datetime(),
});
export type MeasurementEvent = z.infer<typeof storedEventSchema>;

const issueInputSchema = z.strictObject({
  category: z.enum(ISSUE_CATEGORIES),
  screenId: z.enum(MEASUREMENT_SCREEN_IDS),
  taskId: z.enum(MEASUREMENT_TASK_IDS),
  severity: z.enum(ISSUE_SEVERITIES),
  expectedBehavior: z.enum(EXPECTED_BEHAVIORS),
  actualBehavior: z.enum(ACTUAL_BEHAVIORS),
  ...reviewedDiagnostics,
});
export type IssueReportInput = z.infer<typeof issueInputSchema>;

/**
 * Unlike an event, a report carries neither a session id nor an expiry time.
 */
const storedIssueSchema = issueInputSchema.extend({
  diagnostics: measurementDiagnosticsSchema.nullable(),
  schemaVersion: z.literal('measurement-issue.v1'),
  issueId: z.uuid(),
  createdAtBucket: z.iso.datetime(),
});
export type MeasurementIssueReport = z.infer<typeof storedIssueSchema>;

/** The start of the time's bucket; both in milliseconds. */
export function floorToCoarseTimeBucket(time: number): number {
  // An invalid Date has NaN as its time and ends here, before it could reach a record.
  if (!Number.isFinite(time) || time < 0) {
    throw new Error('Measurement timestamp must be a non-negative finite number.');
  }
  // 44_000 leaves a remainder of 14_000 and becomes 30_000; a time already on a boundary stays as
  // it is.
  return time - (time % COARSE_TIME_BUCKET_MS);
}

export function toBucketText(time: Date): string {
  // Buckets start at seconds 0, 15, 30 and 45 of a UTC minute, so 10:00:14.9 becomes 10:00:00.
  return new Date(floorToCoarseTimeBucket(time.getTime())).toISOString();
}

/**
 * Builds the event to be stored in three steps: parse the input, check the rules that span several
 * fields, then add coarse times and parse the whole again. It stores nothing itself and throws at
 * the first rule that is broken.
 */
export function createMeasurementEvent({
  input,
  eventId,
  sessionId,
  sessionStartedAtBucketMs,
  controlVersion,
  consentVersion,
  retentionHours,
  now = new Date(),
}: {
  input: MeasurementEventInput;
  /**
   * Has to be a UUID, as does the session id; the final parse refuses anything else.
   */
  eventId: string;
  sessionId: string;
  /**
   * In milliseconds. It is rounded down again below, so an exact time gives the same result as its
   * bucket.
   */
  sessionStartedAtBucketMs: number;
  controlVersion: string;
  consentVersion: string;
  retentionHours: number;
  now?: Date;
}): MeasurementEvent {
  // The same limits as in the controls schema, checked again because the hours arrive here as a
  // bare number that decides the expiry.
  if (!Number.isInteger(retentionHours) || retentionHours < 1 || retentionHours > 168) {
    throw new Error('Measurement retention must be an approved whole number of hours from 1 to 168.');
  }
  // The defaults turn omitted fields into null, as the stored schema demands. diagnosticsReviewed
  // stays in event and is stored with it.
  const { assistance = null, errorCode = null, diagnostics = null, ...event } = eventInputSchema.parse(input);
  assertReviewed(diagnostics, event.diagnosticsReviewed);
  if (event.name === 'error_outcome') {
    if (!errorCode || !FAILED_OUTCOMES.includes(event.outcome)) {
      throw new Error('Error outcomes require an allowlisted error code and failed, blocked, or retry outcome.');
    }
  } else if (errorCode) {
    throw new Error('Error codes are allowed only on error_outcome events.');
  }
  // Works both ways: a completed report without assistance fails, and so does any other event that
  // has it.
  if ((event.name === 'report_complete') !== (assistance !== null)) {
    throw new Error('Report completion events require an assistance value; other events must omit it.');
  }
  // The expiry is counted from this rounded time, so it can fall almost 15 seconds short of the
  // full retention but never beyond it.
  const recordedAt = floorToCoarseTimeBucket(now.getTime());
  // Both ends are rounded before subtracting, so the difference is a multiple of 15 seconds and
  // reveals no exact time. A start at 14 s and an event at 15 s give 15_000. If the clock was set
  // back, the elapsed time becomes 0.
  const startedAt = floorToCoarseTimeBucket(sessionStartedAtBucketMs);
  return parseStoredMeasurementEvent({
    ...event,
    assistance,
    errorCode,
    diagnostics,
    schemaVersion: MEASUREMENT_EVENT_SCHEMA_VERSION,
    eventId,
    sessionId,
    controlVersion,
    consentVersion,
    recordedAtBucket: new Date(recordedAt).toISOString(),
    elapsedMsBucket: Math.max(0, recordedAt - startedAt),
    expiresAtBucket: new Date(recordedAt + retentionHours * HOUR).toISOString(),
  });
}

/** Fails for anything but a whole event. */
export function parseStoredMeasurementEvent(value: unknown): MeasurementEvent {
  // Also the last step of createMeasurementEvent, so new and stored events meet the same rules.
  return storedEventSchema.parse(value);
}

export function createIssueReport({
  input,
  issueId,
  now = new Date(),
}: {
  input: IssueReportInput;
  issueId: string;
  now?: Date;
}): MeasurementIssueReport {
  // Here the diagnostics are the one thing checked across fields; the rest is settled by the fixed
  // lists.
  const { diagnostics = null, ...issue } = issueInputSchema.parse(input);
  assertReviewed(diagnostics, issue.diagnosticsReviewed);
  return parseStoredIssueReport({
    ...issue,
    diagnostics,
    schemaVersion: 'measurement-issue.v1',
    issueId,
    createdAtBucket: toBucketText(now),
  });
}

export function parseStoredIssueReport(value: unknown): MeasurementIssueReport {
  return storedIssueSchema.parse(value);
}

/** Shown to the person, who decides whether it is attached. */
export function buildReviewableDiagnostics({
  deviceTier = 'unknown',
  featureFlags = [],
}: Partial<Pick<MeasurementDiagnostics, 'deviceTier' | 'featureFlags'>> = {}): MeasurementDiagnostics {
  // A value that doesn't fit its pattern is replaced as a whole, not cut down. 'unknown' fits both
  // patterns, so the parse below can't fail on the two versions.
  const orUnknown = (form: typeof appVersion, value: unknown) => form.safeParse(String(value)).data ?? 'unknown';
  return measurementDiagnosticsSchema.parse({
    appVersion: orUnknown(appVersion, device.appVersion() ?? ''),
    deviceTier,
    androidVersion: orUnknown(androidVersion, device.facts().osVersion ?? ''),
    featureFlags: [...new Set(featureFlags)],
  });
}

function assertReviewed(diagnostics: MeasurementDiagnostics | null, wasReviewed: true | undefined) {
  // Each needs the other: diagnostics without a confirmed review are refused, and so is a
  // confirmation with nothing attached.
  if ((diagnostics !== null) !== (wasReviewed === true)) {
    throw new Error('Optional diagnostics require an explicit user review confirmation.');
  }
}
