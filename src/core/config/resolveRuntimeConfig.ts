// Applies a configuration document to the configuration in use.
import { type PartnerProviderEntry, parsePartnerProviders } from '~/data/partnerProviders';
import type { TunedArtifactControls } from '~/data/tunedArtifactControls';
import type { Endpoints } from './endpointPolicy';
import type { LocalAiRuntimeControl, RuntimeConfigDocument } from './runtimeConfigSchema';
import type { AppConfig } from './runtimeEnv';

export type RuntimeConfigSnapshot = Readonly<
  Endpoints & {
    apiTimeoutMs: number;
    features: Readonly<Record<string, boolean>>;
    partnerConsentVersions: Readonly<Record<string, string | null>>;
    partnerProviders: readonly PartnerProviderEntry[];
    onlineAssistantConsentVersion: string | null;
    localAi: Readonly<LocalAiRuntimeControl>;
    source: 'bundled' | 'override' | 'remote';
    refreshedAt?: string;
    /**
     * When it was applied; missing for the built-in configuration. Code that sends something checks that it isn't too
     * old.
     */
    appliedAt?: string;
  }
>;

const SWITCHED_OFF = {
  enabled: false,
  activeManifestId: null,
  activeManifestSha256: null,
  rolloutPercent: 0,
} as const;

/** A remote document that doesn't mention one of these switches it off. */
const REMOTE_ONLY_FEATURES = ['caseSubmission', 'onlineAssistant'];

export function buildBundledSnapshot(app: AppConfig, controls: TunedArtifactControls): RuntimeConfigSnapshot {
  const { activation } = controls;
  return {
    environment: app.environment,
    apiBaseUrl: app.api.baseUrl,
    apiTimeoutMs: app.api.timeoutMs,
    wsBaseUrl: app.websocket.baseUrl,
    authBaseUrl: app.auth.baseUrl,
    storageBaseUrl: app.storage.baseUrl,
    features: {},
    partnerConsentVersions: {},
    partnerProviders: [],
    onlineAssistantConsentVersion: null,
    localAi: {
      ...SWITCHED_OFF,
      reasonCode: activation.reasonCode,
      controlId: controls.controlId,
      minimumAppVersion: activation.minimumAppVersion,
      remoteDisableSupported: true,
      revokedManifestIds: [...activation.revokedManifestIds],
      revokedArtifactSha256: [...activation.revokedArtifactSha256],
      rollbackTargetManifestId: controls.rollback.targetManifestId,
      expiresAt: controls.expiresAt,
    },
    source: 'bundled',
  };
}

/** Lays the document over the current snapshot; throws when it would switch on a model that this build doesn't allow. */
export function resolveRuntimeConfig(
  document: RuntimeConfigDocument,
  source: 'override' | 'remote',
  current: RuntimeConfigSnapshot,
  controls: TunedArtifactControls,
  now: number,
): RuntimeConfigSnapshot {
  const isRemote = source === 'remote';
  // A remote document speaks for all of these, an override only for what it names.
  const unnamed = isRemote
    ? { partnerConsentVersions: {}, partnerProviders: [], onlineAssistantConsentVersion: null }
    : current;
  const features: Record<string, boolean> = { ...current.features, ...document.features };
  if (isRemote) {
    for (const name of REMOTE_ONLY_FEATURES) features[name] = document.features?.[name] === true;
  }
  const appliedAt = new Date(now).toISOString();
  return {
    environment: document.environment ?? current.environment,
    apiBaseUrl: document.apiBaseUrl ?? current.apiBaseUrl,
    apiTimeoutMs: current.apiTimeoutMs,
    wsBaseUrl: document.wsBaseUrl ?? current.wsBaseUrl,
    authBaseUrl: document.authBaseUrl ?? current.authBaseUrl,
    storageBaseUrl: document.storageBaseUrl ?? current.storageBaseUrl,
    features,
    partnerConsentVersions: document.partnerConsentVersions ?? unnamed.partnerConsentVersions,
    partnerProviders:
      document.partnerProviders === undefined
        ? unnamed.partnerProviders
        : parsePartnerProviders(document.partnerProviders),
    onlineAssistantConsentVersion: document.onlineAssistantConsentVersion ?? unnamed.onlineAssistantConsentVersion,
    localAi: resolveLocalAi(document.localAi, isRemote, current.localAi, controls, now),
    source,
    refreshedAt: document.refreshedAt ?? appliedAt,
    appliedAt,
  };
}

function resolveLocalAi(
  wanted: LocalAiRuntimeControl | undefined,
  isRemote: boolean,
  current: LocalAiRuntimeControl,
  controls: TunedArtifactControls,
  now: number,
): LocalAiRuntimeControl {
  if (!wanted) {
    return isRemote && current.enabled
      ? { ...current, ...SWITCHED_OFF, reasonCode: 'remote-config-missing-local-ai-control' }
      : current;
  }
  // A model that was revoked once can't be allowed again.
  const { activation } = controls;
  const revoked = {
    revokedManifestIds: unique(current.revokedManifestIds, activation.revokedManifestIds, wanted.revokedManifestIds),
    revokedArtifactSha256: unique(
      current.revokedArtifactSha256,
      activation.revokedArtifactSha256,
      wanted.revokedArtifactSha256,
    ),
  };
  if (!wanted.enabled) return { ...wanted, ...SWITCHED_OFF, ...revoked };
  if (!mayEnable(wanted, revoked.revokedManifestIds, controls, now)) {
    throw new Error(
      'Remote runtime config cannot enable an unbundled, expired, mismatched, or revoked tuned artifact.',
    );
  }
  return { ...wanted, ...revoked };
}

/** Only the very model that this build names, for no more people and no longer than it allows. */
function mayEnable(
  wanted: LocalAiRuntimeControl,
  revokedManifestIds: readonly string[],
  controls: TunedArtifactControls,
  now: number,
): boolean {
  const { activation, download, rollback } = controls;
  return (
    activation.enabled &&
    download.enabled &&
    wanted.controlId === controls.controlId &&
    wanted.activeManifestId !== null &&
    wanted.activeManifestId === activation.activeManifestId &&
    wanted.activeManifestSha256 !== null &&
    wanted.activeManifestSha256 === activation.activeManifestSha256 &&
    wanted.rolloutPercent <= activation.rolloutPercent &&
    wanted.minimumAppVersion === activation.minimumAppVersion &&
    wanted.rollbackTargetManifestId === rollback.targetManifestId &&
    wanted.expiresAt === controls.expiresAt &&
    !isExpired(wanted.expiresAt, now) &&
    !revokedManifestIds.includes(wanted.activeManifestId)
  );
}

/** The same snapshot, or one whose on-device model was switched off because its time is over. */
export function withExpiryEnforced(snapshot: RuntimeConfigSnapshot, now: number): RuntimeConfigSnapshot {
  const { localAi } = snapshot;
  if (!localAi.enabled || !isExpired(localAi.expiresAt, now)) return snapshot;
  return { ...snapshot, localAi: { ...localAi, ...SWITCHED_OFF, reasonCode: 'remote-control-expired' } };
}

/** No time, or none that can be read, counts as over. */
function isExpired(expiresAt: string | null, now: number): boolean {
  return !(Date.parse(expiresAt ?? '') >= now);
}

function unique(...lists: (readonly string[])[]): string[] {
  return [...new Set(lists.flat())];
}
