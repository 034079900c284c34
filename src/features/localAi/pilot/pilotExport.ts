// The pilot's notes as one document that the person may share: days instead of times, totals instead of replies.
import { env } from '~/core/config/env';
import { AI_PILOT_EXPORT_EXCLUDED_FIELDS, AI_PILOT_EXPORT_INCLUDED_FIELDS } from '~/i18n/localAiCopy';
import { LOCAL_AI_MIN_RAM_GB, type LocalAiFreeStorageBucket, readLocalAiFreeStorageBucket } from '../deviceFacts';
import { getAiPilotDiagnosticsStore, storeInterruptions } from './pilotDiagnostics';
import {
  AI_PILOT_MAX_EVENTS,
  AI_PILOT_RETENTION_DAYS,
  type AiPilotDiagnosticsStore,
  type AiPilotEvent,
  type AiPilotEventOf,
  applyRetention,
} from './pilotRecords';
import { currentDeviceSnapshot } from './pilotStore';
import type { TunedArtifactQaPhase } from './qaDiagnostic';

export { AI_PILOT_EXPORT_EXCLUDED_FIELDS, AI_PILOT_EXPORT_INCLUDED_FIELDS } from '~/i18n/localAiCopy';
export const AI_PILOT_EXPORT_SCHEMA = 'com.koralune.ai-pilot-diagnostics-export';
export const AI_PILOT_EXPORT_CONSENT_VERSION = 'ai-pilot-export-consent.v3';
/**
 * Limits only the list of single events; the totals are taken from all events that were kept.
 */
export const AI_PILOT_EXPORT_RECENT_EVENTS = 200;

export type AiPilotExportRequest = {
  consentConfirmedAt: Date;
  appVersion: string | null;
  manifestId: string | null;
  artifactSha256: string | null;
};

/**
 * The clock and the facts about the build are passed in, so that building the document reads
 * nothing from the phone and the same input gives the same result.
 */
export type AiPilotExportContext = AiPilotExportRequest & {
  now: Date;
  environment: string | null;
  buildProfile: string | null;
  freeStorageBucket: LocalAiFreeStorageBucket;
};

/**
 * Derived from the builder, so a change to the document there changes this type too.
 */
export type AiPilotDiagnosticsExport = ReturnType<typeof buildAiPilotDiagnosticsExport>;

/** Ready to share; fails when what was cut off earlier can't be stored. */
export async function createAiPilotDiagnosticsExport(request: AiPilotExportRequest): Promise<string> {
  const freeStorageBucket = await readLocalAiFreeStorageBucket();
  // Has to come before the read below, or a step that was cut off earlier would be missing from
  // the document. If the write fails, the whole export fails here.
  await storeInterruptions();
  const store = await getAiPilotDiagnosticsStore();
  // The notes may hold no device yet. Then the phone is looked at now, and if that fails too, the
  // document is made without a device.
  const device = store.device ?? (await currentDeviceSnapshot().catch(() => null));
  const document = buildAiPilotDiagnosticsExport(
    { ...store, device },
    {
      ...request,
      now: new Date(),
      environment: env.environment,
      buildProfile: env.buildProfile ?? null,
      freeStorageBucket,
    },
  );
  return JSON.stringify(document, null, 2);
}

/** The order of the fields is part of the document. */
export function buildAiPilotDiagnosticsExport(stored: AiPilotDiagnosticsStore, context: AiPilotExportContext) {
  const { now, consentConfirmedAt, appVersion, environment, buildProfile, manifestId, artifactSha256 } = context;
  // Applied again here because events may have passed the age limit while they lay in storage.
  // Everything below, including `storedEvents`, counts only what is left.
  const { device, events } = applyRetention(stored, now.getTime());
  // The device fields are named one by one, so a field added to the stored snapshot isn't shared
  // until it is added here too. Without a device the whole part is `null`.
  return {
    schema: AI_PILOT_EXPORT_SCHEMA,
    schemaVersion: 2,
    contentFree: true,
    generatedOn: dayOf(now),
    consent: {
      version: AI_PILOT_EXPORT_CONSENT_VERSION,
      confirmedOn: dayOf(consentConfirmedAt),
      included: [...AI_PILOT_EXPORT_INCLUDED_FIELDS],
      excluded: [...AI_PILOT_EXPORT_EXCLUDED_FIELDS],
      automaticUpload: false,
    },
    app: { appVersion, environment, buildProfile, manifestId, artifactSha256 },
    device: device && {
      manufacturer: device.manufacturer,
      model: device.model,
      androidVersion: device.androidVersion,
      apiLevel: device.apiLevel,
      ramClassGb: device.ramClassGb,
      ramBucket: device.ramBucket,
      deviceClass: device.deviceClass,
      thermalState: device.thermalState,
      capturedOn: dayOf(device.capturedAt),
      freeStorageBucketAtExport: context.freeStorageBucket,
      minimumRamGb: LOCAL_AI_MIN_RAM_GB,
    },
    retention: { days: AI_PILOT_RETENTION_DAYS, maxEvents: AI_PILOT_MAX_EVENTS, storedEvents: events.length },
    summary: summarize(events),
    recentEvents: events.slice(-AI_PILOT_EXPORT_RECENT_EVENTS).map(toExportEvent),
  };
}

function summarize(events: readonly AiPilotEvent[]) {
  const downloads = eventsOf(events, 'download');
  const verifications = eventsOf(events, 'verify');
  const steps = eventsOf(events, 'qa');
  const fallbacks = eventsOf(events, 'fallback');
  const interruptions = eventsOf(events, 'interrupted');
  const feedback = countOf(eventsOf(events, 'feedback').map(({ value }) => value));
  const outcomes = countOf(downloads.map(({ outcome }) => outcome));
  // Only a start or a resumption counts towards the network types, so one attempt isn't counted
  // again when it pauses or completes.
  const begun = downloads.filter(({ outcome }) => outcome === 'started' || outcome === 'resumed');
  // Everything else closes an attempt and brings its duration. The comparison is by object
  // identity, which works because both lists hold the same event objects.
  const ended = downloads.filter((download) => !begun.includes(download));
  // Speeds, lengths and reply signals come from passed generations only; failed and cancelled ones
  // show up just in the counts of the phase.
  const replies = steps.filter(isPassedReply);
  const throughput = replies.map(({ diagnostic }) => diagnostic.throughput);
  const speeds = throughput.map(({ estimatedTokensPerSecond }) => estimatedTokensPerSecond);
  // `activeDurationMs` adds up all ended attempts, while `lastCompletedAttemptMs` is the newest
  // completed one alone: a pause after 5 ms and a completion after 7 give 12 and 7. Checks that
  // ended in a read error are counted among the outcomes but left out of the median. The reply
  // signals leave the phone only as the two totals here.
  return {
    download: {
      outcomes,
      pauses: outcomes.paused ?? 0,
      resumes: outcomes.resumed ?? 0,
      failureCodes: countOf(downloads.map(({ failureCode }) => failureCode)),
      networkTypes: countOf(begun.map(({ networkType }) => networkType)),
      activeDurationMs: ended.reduce((sum, { durationMs }) => sum + (durationMs ?? 0), 0),
      lastCompletedAttemptMs: downloads.findLast(({ outcome }) => outcome === 'completed')?.durationMs ?? null,
      note: 'Attempt durations include the final checksum verification.',
    },
    verify: {
      outcomes: countOf(verifications.map(({ outcome }) => outcome)),
      medianMs: percentile(
        verifications.filter(({ outcome }) => outcome !== 'read-error').map(({ durationMs }) => durationMs),
        0.5,
      ),
    },
    load: summarizePhase(steps, 'load'),
    readinessProbe: summarizePhase(steps, 'readiness-probe'),
    generation: {
      ...summarizePhase(steps, 'generation'),
      timeToFirstTokenMs: 'not-exposed: the LiteRT-LM bridge returns whole replies',
      medianEstimatedTokensPerSecond: percentile(speeds, 0.5),
      p10EstimatedTokensPerSecond: percentile(speeds, 0.1),
      medianEstimatedOutputTokens: percentile(
        throughput.map(({ estimatedOutputTokens }) => estimatedOutputTokens),
        0.5,
      ),
      refusalLikeReplies: replies.filter(({ replySignals }) => replySignals?.refusalLike).length,
      emergencyGuidanceLikeReplies: replies.filter(({ replySignals }) => replySignals?.emergencyGuidanceLike).length,
      signalNote: 'Totals only: keyword heuristics on replies. Reply text and per-reply flags are not exported.',
    },
    fallbacks: {
      total: fallbacks.length,
      byCode: countOf(fallbacks.map(({ failureCode }) => failureCode)),
      byCategory: countOf(fallbacks.map(({ failureCategory }) => failureCategory)),
    },
    interruptions: {
      total: interruptions.length,
      byPhase: countOf(interruptions.map(({ phase }) => phase)),
      note: 'The app ended during this step: crash, out-of-memory kill, force-close, or swipe-away.',
    },
    ramChecks: countOf(eventsOf(events, 'ram-check').map(({ outcome }) => outcome)),
    feedback: { helpful: feedback.helpful ?? 0, notHelpful: feedback['not-helpful'] ?? 0 },
    thermal: 'not-exposed: the native module does not report thermal state',
  };
}

function summarizePhase(all: readonly AiPilotEventOf<'qa'>[], phase: TunedArtifactQaPhase) {
  const steps = all.filter(({ diagnostic }) => diagnostic.phase === phase);
  const statuses = countOf(steps.map(({ diagnostic }) => diagnostic.result.status));
  // Failed and cancelled steps would distort the durations, so they are left out. The load time is
  // used if there is one, even 0, and the generation time only if it is `null`.
  const durations = steps
    .filter(({ diagnostic }) => diagnostic.result.status === 'passed')
    .map(({ diagnostic: { timings } }) => timings.loadMs ?? timings.totalGenerationMs);
  // A cancelled generation is turned into `null`, which `countOf` skips, so that it isn't listed
  // among the failures.
  return {
    attempts: steps.length,
    passed: statuses.passed ?? 0,
    failed: statuses.failed ?? 0,
    cancelled: statuses.cancelled ?? 0,
    medianMs: percentile(durations, 0.5),
    p90Ms: percentile(durations, 0.9),
    failureCodes: countOf(
      steps.map(({ failureCode }) => (failureCode === 'GENERATION_CANCELLED' ? null : failureCode)),
    ),
    backends: countOf(steps.map(({ diagnostic }) => diagnostic.backend)),
  };
}

function toExportEvent(event: AiPilotEvent) {
  // Takes the exact time out of `rest`, so that the copy at the end can't bring it back next to
  // the day.
  const { kind, at, ...rest } = event;
  const base = { kind, date: dayOf(at) };
  if (event.kind === 'qa') {
    // The diagnostic has a time of its own, which has to go as well. `replySignals` is left out by
    // naming the fields, since flags of a single reply aren't shared.
    const { capturedAt: _, ...diagnostic } = event.diagnostic;
    return { ...base, diagnostic, failureCode: event.failureCode, failureCategory: event.failureCategory };
  }
  // Has to be handled before the general case, which would pass on `startedAt` with its time of
  // day.
  if (event.kind === 'interrupted') return { ...base, phase: event.phase, startedOn: dayOf(event.startedAt) };
  // Copies all other fields as they are. A new kind of event that holds a time or text needs its
  // own case above.
  return { ...base, ...rest };
}

function isPassedReply({ diagnostic }: AiPilotEventOf<'qa'>): boolean {
  return diagnostic.phase === 'generation' && diagnostic.result.status === 'passed';
}

function eventsOf<Kind extends AiPilotEvent['kind']>(events: readonly AiPilotEvent[], kind: Kind) {
  // Keeps the stored order, on which the search for the last completed download relies.
  return events.filter((event): event is AiPilotEventOf<Kind> => event.kind === kind);
}

/** How often each value occurs, in the order in which they first do. */
function countOf<Value extends string>(values: readonly (Value | null)[]): Partial<Record<Value, number>> {
  const counts: Partial<Record<Value, number>> = {};
  // `null` stands for nothing to count, such as a download without a failure. A value that never
  // occurs has no key at all, which is why callers add `?? 0`.
  for (const value of values) if (value !== null) counts[value] = (counts[value] ?? 0) + 1;
  return counts;
}

/** Uses the nearest-rank method. */
function percentile(values: readonly (number | null)[], part: number): number | null {
  // Filtering makes a new array, so sorting it leaves the caller's values in place. The comparison
  // is needed because the default order is that of text, with 100 before 20.
  const sorted = values.filter((value) => value !== null).sort((a, b) => a - b);
  // For four values, a part of 0.5 gives rank 2 and 0.1 gives rank 1. Without values the rank is
  // 0, so the lookup finds nothing and the result is `null` instead of a misleading 0.
  const rank = Math.min(sorted.length, Math.max(1, Math.ceil(part * sorted.length)));
  const value = sorted[rank - 1];
  // Rounds to one decimal, such as 12.34 to 12.3.
  return value === undefined ? null : Math.round(value * 10) / 10;
}

/** In UTC. */
function dayOf(time: Date | string): string {
  // The ISO text starts with the ten characters of the date, so 22:00 UTC on 10 April gives
  // `1970-04-10` in any time zone. An invalid date throws here and makes the export fail.
  return new Date(time).toISOString().slice(0, 10);
}
