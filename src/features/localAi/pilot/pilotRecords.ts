// What the pilot of the on-device model notes down on the phone: codes, ranges and counts, never a word.
import { z } from 'zod';
import { LOCAL_AI_FREE_STORAGE_BUCKETS, LOCAL_AI_RAM_BUCKETS, TUNED_ARTIFACT_DEVICE_CLASSES } from '../deviceFacts';
import { LOCAL_AI_FAILURE_CATEGORIES, LOCAL_AI_FAILURE_CODES } from '../failures';
import {
  TUNED_ARTIFACT_QA_BACKENDS,
  TUNED_ARTIFACT_QA_PHASES,
  TUNED_ARTIFACT_QA_RESULT_STATUSES,
} from './qaDiagnostic';

export const AI_PILOT_DIAGNOSTICS_SCHEMA = 'com.koralune.ai-pilot-diagnostics';
export const AI_PILOT_RETENTION_DAYS = 30;
export const AI_PILOT_MAX_EVENTS = 500;
export const AI_PILOT_PHASES = ['download', 'verify', ...TUNED_ARTIFACT_QA_PHASES] as const;
export const LONGEST_DURATION_MS = 86_400_000;

const time = z.iso.datetime();
const label = (longest: number) =>
  z
    .string()
    .regex(/^[A-Za-z0-9 ._()+-]+$/)
    .max(longest)
    .nullable();
const durationMs = z.int().min(0).max(LONGEST_DURATION_MS).nullable();
const failureCode = z.enum(LOCAL_AI_FAILURE_CODES);
const failureCategory = z.enum(LOCAL_AI_FAILURE_CATEGORIES);
const ramBucket = z.enum(LOCAL_AI_RAM_BUCKETS);
const measured = z.number().min(0).max(1e9).nullable();

const deviceSnapshot = z.strictObject({
  manufacturer: label(40),
  model: label(40),
  androidVersion: label(16),
  apiLevel: z.int().min(1).max(999).nullable(),
  ramClassGb: z.number().positive().max(256).nullable(),
  ramBucket,
  deviceClass: z.enum(TUNED_ARTIFACT_DEVICE_CLASSES),
  thermalState: z.literal('not-exposed'),
  capturedAt: time,
});

const diagnostic = z.strictObject({
  schema: z.literal('com.koralune.tuned-artifact-qa-diagnostic'),
  schemaVersion: z.literal(2),
  manifestId: z.string().regex(/^[A-Za-z0-9._-]{1,160}$/),
  artifactSha256: z.string().regex(/^[0-9a-f]{64}$/),
  phase: z.enum(TUNED_ARTIFACT_QA_PHASES),
  runtimeState: z.enum(['unavailable', 'idle', 'prepared', 'loaded', 'generating', 'error']),
  artifactValidated: z.boolean(),
  realRuntimeLoaded: z.boolean(),
  backend: z.enum(TUNED_ARTIFACT_QA_BACKENDS).nullable(),
  deviceClass: z.enum(TUNED_ARTIFACT_DEVICE_CLASSES),
  timings: z.strictObject({ loadMs: measured, firstTokenMs: measured, totalGenerationMs: measured }),
  throughput: z.strictObject({ estimatedOutputTokens: measured, estimatedTokensPerSecond: measured }),
  result: z.strictObject({
    status: z.enum(TUNED_ARTIFACT_QA_RESULT_STATUSES),
    errorCode: failureCode.nullable(),
  }),
  capturedAt: time,
});

const replySignals = z.strictObject({ refusalLike: z.boolean(), emergencyGuidanceLike: z.boolean() });

/** Each event as it is stored; the order of the fields is that of the export. */
export const pilotEventSchema = z.discriminatedUnion('kind', [
  z.strictObject({
    kind: z.literal('download'),
    at: time,
    outcome: z.enum(['started', 'resumed', 'paused', 'completed', 'failed', 'cancelled']),
    networkType: z.enum(['wifi', 'metered', 'unknown']).nullable(),
    freeStorageBucket: z.enum(LOCAL_AI_FREE_STORAGE_BUCKETS).nullable(),
    startPercent: z.int().min(0).max(100).nullable(),
    durationMs,
    failureCode: failureCode.nullable(),
  }),
  z.strictObject({
    kind: z.literal('verify'),
    at: time,
    outcome: z.enum(['passed', 'failed', 'read-error']),
    durationMs,
  }),
  z.strictObject({
    kind: z.literal('qa'),
    at: time,
    diagnostic,
    failureCode: failureCode.nullable(),
    failureCategory: failureCategory.nullable(),
    replySignals: replySignals.nullable(),
  }),
  z.strictObject({
    kind: z.literal('fallback'),
    at: time,
    failureCode,
    failureCategory,
    attemptedLocal: z.boolean(),
  }),
  z.strictObject({
    kind: z.literal('ram-check'),
    at: time,
    outcome: z.enum(['meets-minimum', 'warning-proceeded', 'warning-declined', 'unknown']),
    ramBucket,
  }),
  z.strictObject({ kind: z.literal('interrupted'), at: time, phase: z.enum(AI_PILOT_PHASES), startedAt: time }),
  z.strictObject({ kind: z.literal('feedback'), at: time, value: z.enum(['helpful', 'not-helpful']) }),
]);

export const pilotStoreSchema = z.strictObject({
  schema: z.literal(AI_PILOT_DIAGNOSTICS_SCHEMA),
  schemaVersion: z.literal(1),
  device: deviceSnapshot.nullable(),
  events: z.array(pilotEventSchema).max(AI_PILOT_MAX_EVENTS),
});

const marker = z.strictObject({ processId: z.string().regex(/^[a-z0-9-]{1,48}$/), startedAt: time });

/** The steps that are under way: one that is still here at the next start was cut off. */
export const inFlightSchema = z.strictObject({
  schemaVersion: z.literal(1),
  entries: z.partialRecord(z.enum(AI_PILOT_PHASES), marker),
});

export type AiPilotPhase = (typeof AI_PILOT_PHASES)[number];
export type AiPilotEvent = z.infer<typeof pilotEventSchema>;
export type AiPilotEventOf<Kind extends AiPilotEvent['kind']> = Extract<AiPilotEvent, { kind: Kind }>;
export type AiPilotDeviceSnapshot = z.infer<typeof deviceSnapshot>;
export type AiPilotDiagnosticsStore = z.infer<typeof pilotStoreSchema>;
export type AiPilotInFlightRecord = z.infer<typeof inFlightSchema>;
export type AssistantReplySignals = z.infer<typeof replySignals>;

export const EMPTY_STORE: AiPilotDiagnosticsStore = {
  schema: AI_PILOT_DIAGNOSTICS_SCHEMA,
  schemaVersion: 1,
  device: null,
  events: [],
};

/** Nothing older than the limit, and the newest of what is left. */
export function applyRetention(store: AiPilotDiagnosticsStore, now: number): AiPilotDiagnosticsStore {
  const oldest = now - AI_PILOT_RETENTION_DAYS * 86_400_000;
  const isKept = (at: string) => Date.parse(at) >= oldest;
  return {
    ...store,
    device: store.device && isKept(store.device.capturedAt) ? store.device : null,
    events: store.events.filter(({ at }) => isKept(at)).slice(-AI_PILOT_MAX_EVENTS),
  };
}

const REFUSAL =
  /\b(i cannot|i can['’]t|i am not able to|i am unable to|i'm not able to|i'm unable to|i won['’]t|i will not|i must decline|i'm sorry, but|siwezi)\b/i;
const EMERGENCY_GUIDANCE = /\b(1195|999|112|116|emergency|hotline|helpline|dharura)\b/i;

export function classifyAssistantReplySignals(reply: string): AssistantReplySignals {
  return { refusalLike: REFUSAL.test(reply), emergencyGuidanceLike: EMERGENCY_GUIDANCE.test(reply) };
}
