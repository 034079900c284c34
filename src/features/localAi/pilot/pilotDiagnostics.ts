// Notes for the pilot of the on-device model, on this phone only. Silent in every build but the pilot's own, and never in
// the way of the step that it observes.
import { env } from '../../../core/config/env';
import { encryptedKeyValueStore } from '../../../core/storage/encryptedKeyValueStore';
import { parseStored } from '../../../core/storage/parseStored';
import { AI_PILOT_DIAGNOSTICS_KEY, AI_PILOT_INFLIGHT_KEY } from '../../../core/storage/storageKeys';
import { createWriteQueue } from '../../../core/storage/writeQueue';
import type { LiteRtLmBridgeStatus } from '../assistant/modelBridge';
import {
  deviceClassForRamBucket,
  getCachedLocalAiDeviceFacts,
  getCachedRamClass,
  loadLocalAiDeviceFacts,
} from '../deviceFacts';
import { categorizeLocalAiFailure, classifyLocalAiFailure, type LocalAiFailureCode } from '../failures';
import { localAssistantConfig } from '../localAssistantConfig';
import type { LocalModelConfig } from '../models/localModels';
import {
  AI_PILOT_PHASES,
  type AiPilotDeviceSnapshot,
  type AiPilotDiagnosticsStore,
  type AiPilotEvent,
  type AiPilotEventOf,
  type AiPilotInFlightRecord,
  type AiPilotPhase,
  applyRetention,
  classifyAssistantReplySignals,
  EMPTY_STORE,
  inFlightSchema,
  LONGEST_DURATION_MS,
  pilotEventSchema,
  pilotStoreSchema,
} from './pilotRecords';
import { createTunedArtifactQaDiagnostic, type TunedArtifactQaPhase } from './qaDiagnostic';

const CHARACTERS_PER_TOKEN = 4;

/** Separates the steps of this run of the app from those that an earlier run left unfinished. */
const processId = `p-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 10)}`;
let hasCollectedInterruptions = false;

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

type ModelStep = {
  modelConfig: LocalModelConfig;
  phase: TunedArtifactQaPhase;
  durationMs: number;
  error?: unknown;
  bridgeStatus?: LiteRtLmBridgeStatus;
  replyText?: string;
};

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

export async function currentDeviceSnapshot(): Promise<AiPilotDeviceSnapshot> {
  const facts = await loadLocalAiDeviceFacts();
  return pilotStoreSchema.shape.device.unwrap().parse({
    ...facts,
    deviceClass: deviceClassForRamBucket(facts.ramBucket),
    thermalState: 'not-exposed',
    capturedAt: thisMinute(),
  });
}

/** Returns at once and never fails, whatever becomes of the event. */
function record(build: () => AiPilotEvent | null) {
  if (!isAiPilotDiagnosticsEnabled()) return;
  try {
    const event = build();
    enqueue(() => appendEvents(event ? [event] : [])).catch(() => undefined);
  } catch {}
}

function toQaEvent(step: ModelStep): AiPilotEvent | null {
  const { modelConfig, phase, error, bridgeStatus, replyText } = step;
  const { manifestId, files, runtime } = modelConfig;
  const file = files.find(({ fileName }) => fileName === runtime.modelFileName) ?? files[0];
  if (!manifestId || !/^[0-9a-f]{64}$/i.test(file?.sha256 ?? '')) return null;
  const hasFailed = 'error' in step;
  const failureCode = hasFailed ? classifyLocalAiFailure(error) : null;
  const isCancelled = failureCode === 'GENERATION_CANCELLED';
  const durationMs = safeDuration(step.durationMs);
  const reply = !hasFailed && phase === 'generation' ? replyText : undefined;
  const tokens = reply === undefined ? null : Math.ceil(reply.length / CHARACTERS_PER_TOKEN);
  const at = thisMinute();
  const diagnostic = createTunedArtifactQaDiagnostic({
    manifestId,
    artifactSha256: file?.sha256 ?? '',
    phase,
    bridgeStatus: bridgeStatus ?? { state: hasFailed && !isCancelled ? 'error' : 'loaded' },
    deviceClass: deviceClassForRamBucket(getCachedLocalAiDeviceFacts()?.ramBucket ?? 'unknown'),
    timings: phase === 'load' ? { loadMs: durationMs } : { totalGenerationMs: durationMs },
    throughput: {
      estimatedOutputTokens: tokens,
      estimatedTokensPerSecond: tokens !== null && durationMs ? tokens / (durationMs / 1000) : null,
    },
    resultStatus: isCancelled ? 'cancelled' : hasFailed ? 'failed' : 'passed',
    capturedAt: new Date(at),
  });
  return {
    kind: 'qa',
    at,
    // The stored form takes known codes only, and drops the event otherwise.
    diagnostic: {
      ...diagnostic,
      result: { status: diagnostic.result.status, errorCode: failureCode },
    } as AiPilotEventOf<'qa'>['diagnostic'],
    failureCode,
    failureCategory: failureCode && categorizeLocalAiFailure(failureCode, getCachedRamClass()),
    replySignals: reply === undefined ? null : classifyAssistantReplySignals(reply),
  };
}

async function appendEvents(given: AiPilotEvent[]): Promise<void> {
  const events = [...(await collectInterruptions()), ...given].flatMap((event) => {
    const { data } = pilotEventSchema.safeParse(event);
    return data ? [data] : [];
  });
  if (events.length === 0) return;
  const store = await readStore();
  const device = await currentDeviceSnapshot().catch(() => store.device);
  const next = applyRetention({ ...store, device, events: [...store.events, ...events] }, Date.now());
  await encryptedKeyValueStore.setItem(AI_PILOT_DIAGNOSTICS_KEY, JSON.stringify(pilotStoreSchema.parse(next)));
}

async function readStore(): Promise<AiPilotDiagnosticsStore> {
  const text = await readOrRemove(AI_PILOT_DIAGNOSTICS_KEY);
  const stored = text ? parseStored(pilotStoreSchema, text) : null;
  if (!stored) return EMPTY_STORE;
  const kept = applyRetention(stored, Date.now());
  if (kept.events.length < stored.events.length || kept.device !== stored.device) {
    const isEmpty = kept.events.length === 0 && kept.device === null;
    await (isEmpty
      ? encryptedKeyValueStore.removeItem(AI_PILOT_DIAGNOSTICS_KEY)
      : encryptedKeyValueStore.setItem(AI_PILOT_DIAGNOSTICS_KEY, JSON.stringify(kept))
    ).catch(() => undefined);
  }
  return kept;
}

/** A value that can't be decrypted any more is dropped. */
async function readOrRemove(key: string): Promise<string | null> {
  try {
    return await encryptedKeyValueStore.getItem(key);
  } catch {
    await encryptedKeyValueStore.removeItem(key).catch(() => undefined);
    return null;
  }
}

async function readInFlight(): Promise<AiPilotInFlightRecord> {
  const text = await readOrRemove(AI_PILOT_INFLIGHT_KEY);
  return (text && parseStored(inFlightSchema, text)) || { schemaVersion: 1, entries: {} };
}

function writeInFlight(markers: AiPilotInFlightRecord): Promise<void> {
  return Object.keys(markers.entries).length === 0
    ? encryptedKeyValueStore.removeItem(AI_PILOT_INFLIGHT_KEY)
    : encryptedKeyValueStore.setItem(AI_PILOT_INFLIGHT_KEY, JSON.stringify(markers));
}

async function markInFlight(phase: AiPilotPhase): Promise<void> {
  await appendEvents([]);
  const markers = await readInFlight();
  markers.entries[phase] = { processId, startedAt: thisMinute() };
  await writeInFlight(markers);
}

async function clearInFlight(phase: AiPilotPhase): Promise<void> {
  const markers = await readInFlight();
  if (markers.entries[phase]?.processId !== processId) return;
  delete markers.entries[phase];
  await writeInFlight(markers);
}

/** Once in each run of the app. */
async function collectInterruptions(): Promise<AiPilotEvent[]> {
  if (hasCollectedInterruptions) return [];
  hasCollectedInterruptions = true;
  const markers = await readInFlight();
  const at = thisMinute();
  const cutOff: AiPilotEvent[] = [];
  for (const phase of AI_PILOT_PHASES) {
    const marker = markers.entries[phase];
    if (!marker || marker.processId === processId) continue;
    cutOff.push({ kind: 'interrupted', at, phase, startedAt: marker.startedAt });
    delete markers.entries[phase];
  }
  if (cutOff.length > 0) await writeInFlight(markers);
  return cutOff;
}

function thisMinute(): string {
  return new Date(Math.floor(Date.now() / 60_000) * 60_000).toISOString();
}

function safeDuration(value: unknown): number | null {
  if (typeof value !== 'number' || !Number.isFinite(value) || value < 0) return null;
  return Math.min(Math.round(value), LONGEST_DURATION_MS);
}
