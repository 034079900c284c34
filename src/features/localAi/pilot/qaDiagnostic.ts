// The measurement of one step of running the model. It holds no word of the person, of the model or of an error.
import type { LiteRtLmBridgeStatus } from '../assistant/modelBridge';
import type { TunedArtifactDeviceClass } from '../deviceFacts';

export { TUNED_ARTIFACT_DEVICE_CLASSES, type TunedArtifactDeviceClass } from '../deviceFacts';

export const TUNED_ARTIFACT_QA_PHASES = ['load', 'readiness-probe', 'generation'] as const;
export const TUNED_ARTIFACT_QA_BACKENDS = ['gpu', 'cpu', 'npu', 'mock', 'unknown'] as const;
export const TUNED_ARTIFACT_QA_RESULT_STATUSES = ['not-run', 'passed', 'failed', 'cancelled'] as const;

export type TunedArtifactQaPhase = (typeof TUNED_ARTIFACT_QA_PHASES)[number];
type Backend = (typeof TUNED_ARTIFACT_QA_BACKENDS)[number];
type ResultStatus = (typeof TUNED_ARTIFACT_QA_RESULT_STATUSES)[number];
type Numbers<Name extends string> = Record<Name, number | null>;
type TimingName = 'loadMs' | 'firstTokenMs' | 'totalGenerationMs';
type ThroughputName = 'estimatedOutputTokens' | 'estimatedTokensPerSecond';

export type TunedArtifactQaDiagnosticInput = {
  manifestId: string;
  artifactSha256: string;
  phase?: TunedArtifactQaPhase;
  bridgeStatus: Partial<LiteRtLmBridgeStatus> & { state: string };
  deviceClass: TunedArtifactDeviceClass;
  timings?: Partial<Numbers<TimingName>>;
  throughput?: Partial<Numbers<ThroughputName>>;
  resultStatus: ResultStatus;
  errorCode?: string | null;
  capturedAt?: Date;
};

export type TunedArtifactQaDiagnostic = {
  schema: 'com.koralune.tuned-artifact-qa-diagnostic';
  schemaVersion: 2;
  manifestId: string;
  artifactSha256: string;
  phase: TunedArtifactQaPhase;
  runtimeState: string;
  artifactValidated: boolean;
  realRuntimeLoaded: boolean;
  backend: Backend | null;
  deviceClass: TunedArtifactDeviceClass;
  timings: Numbers<TimingName>;
  throughput: Numbers<ThroughputName>;
  result: { status: ResultStatus; errorCode: string | null };
  capturedAt: string;
};

export function createTunedArtifactQaDiagnostic(input: TunedArtifactQaDiagnosticInput): TunedArtifactQaDiagnostic {
  const { manifestId, artifactSha256, bridgeStatus, timings, throughput } = input;
  if (!manifestId.trim()) throw new Error('QA diagnostic requires a manifest ID.');
  if (!/^[0-9a-f]{64}$/i.test(artifactSha256)) throw new Error('QA diagnostic requires an artifact SHA-256.');
  const speed = measured(throughput?.estimatedTokensPerSecond);
  return {
    schema: 'com.koralune.tuned-artifact-qa-diagnostic',
    schemaVersion: 2,
    manifestId,
    artifactSha256: artifactSha256.toLowerCase(),
    phase: input.phase ?? 'generation',
    runtimeState: bridgeStatus.state,
    artifactValidated: bridgeStatus.artifactValidated === true,
    realRuntimeLoaded: bridgeStatus.realRuntimeLoaded === true,
    backend: toBackend(bridgeStatus.activeBackend ?? bridgeStatus.backendLabel ?? ''),
    deviceClass: input.deviceClass,
    timings: {
      loadMs: measured(timings?.loadMs),
      firstTokenMs: measured(timings?.firstTokenMs),
      totalGenerationMs: measured(timings?.totalGenerationMs),
    },
    throughput: {
      estimatedOutputTokens: measured(throughput?.estimatedOutputTokens),
      estimatedTokensPerSecond: speed === null ? null : Math.round(speed * 10) / 10,
    },
    result: { status: input.resultStatus, errorCode: toCode(input.errorCode ?? bridgeStatus.lastErrorCode) },
    capturedAt: (input.capturedAt ?? new Date()).toISOString(),
  };
}

function toBackend(label: string): Backend | null {
  const name = label.toLowerCase();
  if (!name) return null;
  return TUNED_ARTIFACT_QA_BACKENDS.find((backend) => backend === name) ?? 'unknown';
}

function measured(value: unknown): number | null {
  return typeof value === 'number' && Number.isFinite(value) && value >= 0 ? value : null;
}

function toCode(code: string | null | undefined): string | null {
  return code
    ? code
        .toUpperCase()
        .replace(/[^A-Z0-9_]/g, '_')
        .slice(0, 80)
    : null;
}
