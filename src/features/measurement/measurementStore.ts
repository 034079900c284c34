// Everything that moderated tests keep on this phone. None of it is ever sent, and all of it goes when the person says so.
import { z } from 'zod';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { createPersonalWriteQueue } from '~/core/storage/personalWriteQueue';
import {
  MEASUREMENT_CONSENT_KEY,
  MEASUREMENT_EVENTS_KEY,
  MEASUREMENT_ISSUES_KEY,
  MEASUREMENT_SESSION_KEY,
} from '~/core/storage/storageKeys';
import { crypto } from '~/phone/crypto';
import {
  getMeasurementModeDecision,
  type MeasurementDisabledReason,
  type MeasurementModeDecision,
  type ModeratedTestControls,
} from './measurementMode';
import {
  createIssueReport,
  createMeasurementEvent,
  floorToCoarseTimeBucket,
  type IssueReportInput,
  MEASUREMENT_ASSISTANCE,
  type MeasurementEvent,
  type MeasurementEventInput,
  type MeasurementIssueReport,
  parseStoredIssueReport,
  parseStoredMeasurementEvent,
  toBucketText,
} from './measurementRecords';

/**
 * Versions must hold text, so a record stored with a blank one fails to parse and never gets as
 * far as being compared.
 */
const text = z.string().min(1);

/**
 * Strict: an unknown key or another `schemaVersion` makes the stored record fail to parse. A new
 * required member would do the same to consents already on phones. `withdrawnAtBucket` is absent
 * until consent is withdrawn.
 */
const consentSchema = z.strictObject({
  schemaVersion: z.literal('measurement-consent.v1'),
  recordId: z.uuid(),
  status: z.enum(['granted', 'withdrawn']),
  controlVersion: text,
  consentVersion: text,
  grantedAtBucket: z.iso.datetime(),
  withdrawnAtBucket: z.iso.datetime().optional(),
});
export type MeasurementConsent = z.infer<typeof consentSchema>;

/**
 * Carries its own copy of both versions, so that it can be matched against the consent. The start
 * is a number of milliseconds here, while the consent keeps its times as ISO text.
 */
const sessionSchema = z.strictObject({
  schemaVersion: z.literal('measurement-session.v1'),
  sessionId: z.uuid(),
  controlVersion: text,
  consentVersion: text,
  startedAtBucketMs: z.int().min(0),
  assistance: z.enum(MEASUREMENT_ASSISTANCE),
});
export type MeasurementSession = z.infer<typeof sessionSchema>;

export type MeasurementRecordResult =
  | { recorded: true; event: MeasurementEvent }
  | {
      recorded: false;
      reason: MeasurementDisabledReason | 'measurement_consent_missing_or_stale' | 'measurement_retention_unapproved';
    };

type Options = { decision?: MeasurementModeDecision; now?: Date };

const HOUR = 3_600_000;
export const LOCAL_ISSUE_RETENTION_HOURS = 24;
/**
 * A ceiling above the controls: they can lower the number of reports kept but not raise it.
 */
export const LOCAL_ISSUE_MAX_REPORTS = 100;

/**
 * One queue for all four keys. Lists are read, changed and written back whole, so two events
 * recorded at once would otherwise start from the same list and one would be lost. Work inside a
 * turn must not await another function that takes a turn, because that one would wait for the turn
 * it is part of.
 */
const inTurn = createPersonalWriteQueue();

/**
 * Takes no turn of its own, so queued work can call it. It also returns a withdrawn consent;
 * callers have to look at `status`.
 */
export function getMeasurementConsent(): Promise<MeasurementConsent | null> {
  return readRecord(MEASUREMENT_CONSENT_KEY, consentSchema);
}

export function getMeasurementSession(): Promise<MeasurementSession | null> {
  return readRecord(MEASUREMENT_SESSION_KEY, sessionSchema);
}

/** A consent to earlier controls or to an earlier wording counts as none. */
export function hasCurrentMeasurementAuthorization(
  decision: MeasurementModeDecision,
  consent: MeasurementConsent | null,
  session: MeasurementSession | null,
): boolean {
  // Both records are needed: a consent whose session was removed allows nothing.
  if (!decision.enabled || !consent || !session) return false;
  const { controlVersion, consent: required } = decision.controls;
  // The consent must match the controls, and the session must match the consent. With controls
  // requiring `c3`, a consent to `c2` fails even if its session says `c2` too. If the controls
  // name no version, a stored consent can't match, as its version is never empty.
  return (
    consent.status === 'granted' &&
    consent.controlVersion === controlVersion &&
    consent.consentVersion === required.requiredVersion &&
    session.controlVersion === consent.controlVersion &&
    session.consentVersion === consent.consentVersion
  );
}

/** Begins a new session without events. */
export async function grantMeasurementConsent({ decision, now }: Options = {}): Promise<MeasurementConsent> {
  // Checked before anything is queued, so a disabled mode leaves the stored records untouched.
  const { controlVersion, consent: required } = requireEnabled(decision, now);
  const consentVersion = required.requiredVersion;
  if (!consentVersion) throw new Error('Moderated-test consent version is unavailable.');
  // One moment serves both records, so the consent and the session start in the same time bucket.
  const at = now ?? new Date();
  const consent: MeasurementConsent = {
    schemaVersion: 'measurement-consent.v1',
    recordId: crypto.randomUUID(),
    status: 'granted',
    controlVersion,
    consentVersion,
    grantedAtBucket: toBucketText(at),
  };
  const session: MeasurementSession = {
    schemaVersion: 'measurement-session.v1',
    sessionId: crypto.randomUUID(),
    controlVersion,
    consentVersion,
    startedAtBucketMs: floorToCoarseTimeBucket(at.getTime()),
    assistance: 'not_recorded',
  };
  return inTurn(async () => {
    try {
      await write(MEASUREMENT_CONSENT_KEY, consent);
      await write(MEASUREMENT_SESSION_KEY, session);
      // Clears events of an earlier session, including those that a withdrawal with `deleteEvents:
      // false` had left.
      await write(MEASUREMENT_EVENTS_KEY, []);
    } catch (error) {
      // After a failed write all three go, so no half-granted consent stays; an earlier consent is
      // lost with them. A failure of this removal is swallowed, so that the caller gets the error
      // that came first.
      await encryptedKeyValueStore
        .multiRemove([MEASUREMENT_CONSENT_KEY, MEASUREMENT_SESSION_KEY, MEASUREMENT_EVENTS_KEY])
        .catch(() => undefined);
      throw error;
    }
    return consent;
  });
}

/** Works in every mode. `null` means there was no consent. */
export function withdrawMeasurementConsent({
  now,
  deleteEvents = true,
}: {
  now?: Date;
  deleteEvents?: boolean;
} = {}): Promise<MeasurementConsent | null> {
  return inTurn(async () => {
    const consent = await getMeasurementConsent();
    // Without a consent nothing is deleted either, whatever `deleteEvents` says.
    if (!consent) return null;
    const withdrawn: MeasurementConsent = {
      ...consent,
      status: 'withdrawn',
      withdrawnAtBucket: toBucketText(now ?? new Date()),
    };
    // Written before the removals: if one of those fails, the status alone already ends the
    // authorization. Withdrawing again replaces the earlier time. Issue reports are left in place.
    await write(MEASUREMENT_CONSENT_KEY, withdrawn);
    await encryptedKeyValueStore.removeItem(MEASUREMENT_SESSION_KEY);
    if (deleteEvents) await encryptedKeyValueStore.removeItem(MEASUREMENT_EVENTS_KEY);
    return withdrawn;
  });
}

export async function setMeasurementSessionAssistance(
  assistance: MeasurementSession['assistance'],
  options: Options = {},
): Promise<MeasurementSession> {
  return inSession(options, async (_controls, session) => {
    const next = { ...session, assistance };
    await write(MEASUREMENT_SESSION_KEY, next);
    return next;
  });
}

export async function recordMeasurementEvent(
  input: MeasurementEventInput,
  { now, decision = getMeasurementModeDecision(now) }: Options = {},
): Promise<MeasurementRecordResult> {
  // Refusals come back as a result here, whereas `inSession` throws.
  if (!decision.enabled) return { recorded: false, reason: decision.reason };
  const { retention } = decision.controls;
  return inTurn(async () => {
    // Looked up within the turn, so a withdrawal queued before this event is already seen.
    const session = await currentSession(decision);
    if (!session) return { recorded: false, reason: 'measurement_consent_missing_or_stale' };
    // Zero hours count as no approved retention, just like a missing value.
    if (!retention.hours) return { recorded: false, reason: 'measurement_retention_unapproved' };
    const at = now ?? new Date();
    // Old events go by the retention in force now, so shorter hours also drop events recorded
    // under longer ones. Listing goes by each event's own `expiresAtBucket` instead.
    const kept = (await readEvents()).filter(({ recordedAtBucket }) =>
      isWithin(recordedAtBucket, retention.hours ?? 0, at),
    );
    const event = createMeasurementEvent({
      input,
      eventId: crypto.randomUUID(),
      sessionId: session.sessionId,
      sessionStartedAtBucketMs: session.startedAtBucketMs,
      controlVersion: session.controlVersion,
      consentVersion: session.consentVersion,
      retentionHours: retention.hours,
      now: at,
    });
    // The newest stay: with a maximum of 3, `[a, b, c]` and a new `d` become `[b, c, d]`.
    await write(MEASUREMENT_EVENTS_KEY, [...kept, event].slice(-retention.maxEvents));
    return { recorded: true, event };
  });
}

/** Oldest first, without those that have expired. */
export function listMeasurementEvents(now = new Date()): Promise<MeasurementEvent[]> {
  // Needs a turn although it only lists, because `prune` may write. An event that expires exactly
  // now is already left out.
  return inTurn(async () =>
    prune(MEASUREMENT_EVENTS_KEY, await readEvents(), ({ expiresAtBucket }) => Date.parse(expiresAtBucket) > +now),
  );
}

export async function saveIssueReport(input: IssueReportInput, options: Options = {}): Promise<MeasurementIssueReport> {
  return inSession(options, async ({ retention }) => {
    const now = options.now ?? new Date();
    const report = createIssueReport({ input, issueId: crypto.randomUUID(), now });
    const kept = (await readIssues()).filter((issue) => isCurrentIssue(issue, now));
    // Controls that allow 500 reports give 100 here; controls that allow 20 give 20.
    const most = Math.min(retention.maxIssueReports, LOCAL_ISSUE_MAX_REPORTS);
    await write(MEASUREMENT_ISSUES_KEY, [...kept, report].slice(-most));
    return report;
  });
}

export function listIssueReports(now = new Date()): Promise<MeasurementIssueReport[]> {
  // Asks for neither consent nor an enabled mode, so reports can still be read after a withdrawal.
  return inTurn(async () => prune(MEASUREMENT_ISSUES_KEY, await readIssues(), (issue) => isCurrentIssue(issue, now)));
}

// Nothing is read first, so that a broken record can always be deleted.
export const deleteMeasurementEvents = () => remove([MEASUREMENT_EVENTS_KEY]);
export const deleteIssueReports = () => remove([MEASUREMENT_ISSUES_KEY]);
export const deleteAllLocalTestData = () =>
  remove([MEASUREMENT_CONSENT_KEY, MEASUREMENT_SESSION_KEY, MEASUREMENT_EVENTS_KEY, MEASUREMENT_ISSUES_KEY]);

function remove(keys: readonly string[]): Promise<void> {
  // Taking a turn keeps a recording already under way from writing its list back after the
  // deletion.
  return inTurn(() => encryptedKeyValueStore.multiRemove(keys));
}

function requireEnabled(given: MeasurementModeDecision | undefined, now: Date | undefined): ModeratedTestControls {
  const decision = given ?? getMeasurementModeDecision(now);
  if (decision.enabled) return decision.controls;
  throw new Error(`Moderated-test measurement is unavailable: ${decision.reason}.`);
}

/** Fails unless a test that the person agreed to is under way. */
async function inSession<T>(
  { decision, now }: Options,
  work: (controls: ModeratedTestControls, session: MeasurementSession) => Promise<T>,
): Promise<T> {
  // The mode is checked at the call, the session only when the turn comes, so `work` gets a
  // session that is still current.
  const controls = requireEnabled(decision, now);
  return inTurn(async () => {
    const session = await currentSession({ enabled: true, controls });
    if (!session) throw new Error('No current consented moderated-test session exists.');
    return work(controls, session);
  });
}

async function currentSession(decision: MeasurementModeDecision): Promise<MeasurementSession | null> {
  const [consent, session] = await Promise.all([getMeasurementConsent(), getMeasurementSession()]);
  return hasCurrentMeasurementAuthorization(decision, consent, session) ? session : null;
}

function isCurrentIssue({ createdAtBucket }: MeasurementIssueReport, now: Date): boolean {
  return isWithin(createdAtBucket, LOCAL_ISSUE_RETENTION_HOURS, now);
}

/**
 * The cut-off is floored because the stored times are bucketed. Say buckets were an hour long and
 * a report from 10:50 were stored as 10:00: next day at 10:30 an exact cut-off of 10:30 would drop
 * it too early, while the floored 10:00 keeps it.
 */
function isWithin(bucket: string, hours: number, now: Date): boolean {
  return Date.parse(bucket) >= floorToCoarseTimeBucket(Math.max(0, now.getTime() - hours * HOUR));
}

/** Stores the list anew only when something was dropped. */
async function prune<T>(key: string, stored: T[], isKept: (item: T) => boolean): Promise<T[]> {
  const kept = stored.filter(isKept);
  // Filtering can only shorten the list, so comparing lengths is enough. An emptied list loses its
  // key, which `readList` reads as `[]`.
  if (kept.length < stored.length) {
    await (kept.length > 0 ? write(key, kept) : encryptedKeyValueStore.removeItem(key));
  }
  return kept;
}

const readEvents = () =>
  readList(MEASUREMENT_EVENTS_KEY, parseStoredMeasurementEvent, 'Local measurement event storage is corrupt.');
const readIssues = () =>
  readList(MEASUREMENT_ISSUES_KEY, parseStoredIssueReport, 'Local product issue storage is corrupt.');

async function readList<T>(key: string, parse: (value: unknown) => T, corrupt: string): Promise<T[]> {
  const value = await read(key);
  if (value === undefined) return [];
  if (!Array.isArray(value)) throw new Error(corrupt);
  // One item that `parse` rejects fails the whole list; it isn't skipped.
  return value.map(parse);
}

async function readRecord<T>(key: string, schema: z.ZodType<T>): Promise<T | null> {
  const value = await read(key);
  return value === undefined ? null : schema.parse(value);
}

/** `undefined` when nothing is stored; a record that can't be trusted fails. */
async function read(key: string): Promise<unknown> {
  const stored = await encryptedKeyValueStore.getItem(key);
  return stored ? JSON.parse(stored) : undefined;
}

function write(key: string, value: unknown): Promise<void> {
  return encryptedKeyValueStore.setItem(key, JSON.stringify(value));
}
