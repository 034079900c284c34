// Notes for the pilot of the on-device model, on this phone only. Silent in every build but the pilot's own, and never in
// the way of the step that it observes.
import { env } from '~/core/config/env';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { AI_PILOT_DIAGNOSTICS_KEY, AI_PILOT_INFLIGHT_KEY } from '~/core/storage/storageKeys';
import { createWriteQueue } from '~/core/storage/writeQueue';
import { getCachedRamClass } from '../deviceFacts';
import { categorizeLocalAiFailure, classifyLocalAiFailure, type LocalAiFailureCode } from '../failures';
import { localAssistantConfig } from '../localAssistantConfig';
import type { AiPilotDiagnosticsStore, AiPilotEvent, AiPilotEventOf, AiPilotPhase } from './pilotRecords';
import {
  appendEvents,
  clearInFlight,
  type ModelStep,
  markInFlight,
  readStore,
  safeDuration,
  thisMinute,
  toQaEvent,
} from './pilotStore';

/** All reads and writes of both records run one after the other. */
const enqueue = createWriteQueue();

export function evaluateAiPilotDiagnosticsGate(build: {
  localAiEnabled: boolean;
  qaTunedArtifactManifestId?: string | null;
  environment: string;
}): boolean {
  return build.localAiEnabled && Boolean(build.qaTunedArtifactManifestId) && build.environment === 'staging';
}

export function isAiPilotDiagnosticsEnabled(): boolean {
  const { enabled, qaTunedArtifactManifestId } = localAssistantConfig;
  return evaluateAiPilotDiagnosticsGate({
    localAiEnabled: enabled,
    qaTunedArtifactManifestId,
    environment: env.environment,
  });
}

type DownloadOutcome = AiPilotEventOf<'download'>['outcome'];

export function recordAiPilotDownloadEvent(step: {
  outcome: DownloadOutcome;
  networkType?: AiPilotEventOf<'download'>['networkType'];
  freeStorageBucket?: AiPilotEventOf<'download'>['freeStorageBucket'];
  startPercent?: number | null;
  durationMs?: number | null;
  error?: unknown;
}): void {
  record(() => ({
    kind: 'download',
    at: thisMinute(),
    outcome: step.outcome,
    networkType: step.networkType ?? null,
    freeStorageBucket: step.freeStorageBucket ?? null,
    startPercent: Number.isFinite(step.startPercent)
      ? Math.min(100, Math.max(0, Math.round(Number(step.startPercent))))
      : null,
    durationMs: safeDuration(step.durationMs),
    failureCode: step.outcome === 'failed' ? classifyLocalAiFailure(step.error) : null,
  }));
}

export function recordAiPilotVerifyEvent(step: {
  outcome: AiPilotEventOf<'verify'>['outcome'];
  durationMs?: number;
}): void {
  record(() => ({
    kind: 'verify',
    at: thisMinute(),
    outcome: step.outcome,
    durationMs: safeDuration(step.durationMs),
  }));
}

export function recordAiPilotQaDiagnostic(step: ModelStep): void {
  record(() => toQaEvent(step));
}

export function recordAiPilotFallback(step: { failureCode: LocalAiFailureCode; attemptedLocal: boolean }): void {
  record(() => ({
    kind: 'fallback',
    at: thisMinute(),
    failureCode: step.failureCode,
    failureCategory: categorizeLocalAiFailure(step.failureCode, getCachedRamClass()),
    attemptedLocal: step.attemptedLocal,
  }));
}

export function recordAiPilotRamCheck(step: Pick<AiPilotEventOf<'ram-check'>, 'outcome' | 'ramBucket'>): void {
  record(() => ({ kind: 'ram-check', at: thisMinute(), outcome: step.outcome, ramBucket: step.ramBucket }));
}

export function recordAiPilotFeedback(value: AiPilotEventOf<'feedback'>['value']): void {
  record(() => ({ kind: 'feedback', at: thisMinute(), value }));
}

/** Records steps that an earlier run of the app had started but not finished. */
export function checkAiPilotInterruptions(): void {
  record(() => null);
}

/** Runs a step so that a crash in the middle of it is noted at the next start. */
export async function runWithAiPilotInFlight<T>(phase: AiPilotPhase, work: () => Promise<T>): Promise<T> {
  if (!isAiPilotDiagnosticsEnabled()) return work();
  await enqueue(() => markInFlight(phase)).catch(() => undefined);
  try {
    return await work();
  } finally {
    enqueue(() => clearInFlight(phase)).catch(() => undefined);
  }
}

export function getAiPilotDiagnosticsStore(): Promise<AiPilotDiagnosticsStore> {
  return enqueue(readStore);
}

/** Completes when everything recorded so far is stored or dropped. */
export async function flushAiPilotDiagnosticsWrites(): Promise<void> {
  await enqueue(async () => undefined);
}

/** Works in every build. */
export function deleteAiPilotDiagnostics(): Promise<void> {
  return enqueue(() => encryptedKeyValueStore.multiRemove([AI_PILOT_DIAGNOSTICS_KEY, AI_PILOT_INFLIGHT_KEY]));
}

/** Also stores the interruptions of earlier runs, and fails when it can't. */
export function storeInterruptions(): Promise<void> {
  return enqueue(() => appendEvents([]));
}

/** Returns at once and never fails, whatever becomes of the event. */
function record(build: () => AiPilotEvent | null) {
  if (!isAiPilotDiagnosticsEnabled()) return;
  try {
    const event = build();
    enqueue(() => appendEvents(event ? [event] : [])).catch(() => undefined);
  } catch {}
}
