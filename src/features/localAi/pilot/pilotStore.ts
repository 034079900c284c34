// What the pilot of the on-device model keeps on this phone. Only the pilot's own builds carry this file: pilotDiagnostics.ts
// stands in front of it, and lets one call through at a time.
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { parseStored } from '~/core/storage/parseStored';
import { AI_PILOT_DIAGNOSTICS_KEY, AI_PILOT_INFLIGHT_KEY } from '~/core/storage/storageKeys';
import type { LiteRtLmBridgeStatus } from '../assistant/modelBridge';
import {
  deviceClassForRamBucket,
  getCachedLocalAiDeviceFacts,
  getCachedRamClass,
  loadLocalAiDeviceFacts,
} from '../deviceFacts';
import { categorizeLocalAiFailure, classifyLocalAiFailure } from '../failures';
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

export type ModelStep = {
  modelConfig: LocalModelConfig;
  phase: TunedArtifactQaPhase;
  durationMs: number;
  error?: unknown;
  bridgeStatus?: LiteRtLmBridgeStatus;
  replyText?: string;
};

export function toQaEvent(step: ModelStep): AiPilotEvent | null {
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

export async function appendEvents(given: AiPilotEvent[]): Promise<void> {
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

export async function readStore(): Promise<AiPilotDiagnosticsStore> {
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

export async function markInFlight(phase: AiPilotPhase): Promise<void> {
  await appendEvents([]);
  const markers = await readInFlight();
  markers.entries[phase] = { processId, startedAt: thisMinute() };
  await writeInFlight(markers);
}

export async function clearInFlight(phase: AiPilotPhase): Promise<void> {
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

export async function currentDeviceSnapshot(): Promise<AiPilotDeviceSnapshot> {
  const facts = await loadLocalAiDeviceFacts();
  return pilotStoreSchema.shape.device.unwrap().parse({
    ...facts,
    deviceClass: deviceClassForRamBucket(facts.ramBucket),
    thermalState: 'not-exposed',
    capturedAt: thisMinute(),
  });
}

export function thisMinute(): string {
  return new Date(Math.floor(Date.now() / 60_000) * 60_000).toISOString();
}

export function safeDuration(value: unknown): number | null {
  if (typeof value !== 'number' || !Number.isFinite(value) || value < 0) return null;
  return Math.min(Math.round(value), LONGEST_DURATION_MS);
}
