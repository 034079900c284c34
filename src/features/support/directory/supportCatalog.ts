// The directory of support providers. What it shows comes from a checked provider pack on the phone. The server is asked
// only when a person wants a refresh and the built-in controls allow it.
import { request } from '~/core/server/request';
import {
  getProviderPackRolloutControls,
  inspectProviderPack,
  isProviderPackRemoteRefreshEligible,
  type ProviderPackAssessment,
} from '~/data/providerPack/assessProviderPack';
import { mapProviderPackToProviders } from './mapProviderPackToProviders';
import { ProviderPackCatalogError, type ProviderPackCatalogErrorCode } from './ProviderPackCatalogError';
import {
  activateProviderPack,
  canPromoteProviderPack,
  getProviderPackRolloutBucket,
  readLocalProviderPack,
} from './providerPackStore';
import type { CatalogSource, ProviderPackSummary, SupportProvider } from './supportProvider';

export type ProviderCatalogResult = {
  items: SupportProvider[];
  source: CatalogSource;
  lastUpdated: string | null;
  providerPack: ProviderPackSummary;
  /** Set if something went wrong, even if there are listings to show. */
  error?: ProviderPackCatalogError;
};
export type ProviderCatalogRefresh = ProviderCatalogResult & { updated: boolean };

/** Reads what is on the phone; it never asks the network. Fails only when the phone's own store can't be read. */
export async function getProvidersWithInfo(
  now = new Date(),
  controls = getProviderPackRolloutControls(),
): Promise<ProviderCatalogResult> {
  const { assessment, source, errorCode } = await readLocalProviderPack(now, controls);
  return toResult(assessment, source, now, errorCode);
}

export async function getProvidersLocalOnly(): Promise<SupportProvider[]> {
  return (await getProvidersWithInfo()).items;
}

/** Keeps the current listings if the refresh fails, and returns the error. */
export async function refreshProviders(
  now = new Date(),
  controls = getProviderPackRolloutControls(),
): Promise<ProviderCatalogRefresh> {
  const local = await readLocalProviderPack(now, controls);
  const active = local.assessment;
  const refused = (code: ProviderPackCatalogErrorCode) => ({
    ...toResult(active, local.source, now, code),
    updated: false,
  });
  if (controls?.activation.status !== 'enabled') return refused('rollout-disabled');
  try {
    const bucket = await getProviderPackRolloutBucket();
    if (!isProviderPackRemoteRefreshEligible(bucket, now, controls)) return refused('rollout-disabled');
    const { pack, manifest } = (await request({ path: '/provider-pack' })) as { pack?: unknown; manifest?: unknown };
    const candidate = inspectProviderPack(pack, manifest, controls, now);
    if (!candidate || !canPromoteProviderPack(active, candidate)) return refused('remote-pack-rejected');
    const isSameVersion = active?.pack.version === candidate.pack.version;
    if (isSameVersion && active.packSha256 !== candidate.packSha256) return refused('version-conflict');
    await activateProviderPack(candidate, now, controls);
    return { ...toResult(candidate, 'remote', now), updated: true };
  } catch {
    return refused('remote-unavailable');
  }
}

function toResult(
  assessment: ProviderPackAssessment | null,
  source: CatalogSource,
  now: Date,
  errorCode?: ProviderPackCatalogErrorCode,
): ProviderCatalogResult {
  return {
    items: assessment ? mapProviderPackToProviders(assessment, now) : [],
    source,
    lastUpdated: assessment?.pack.updatedAt ?? null,
    providerPack: {
      version: assessment?.pack.version ?? null,
      integrity: assessment ? 'verified' : 'invalid',
      freshness: assessment?.freshness ?? 'unknown',
      trust: assessment?.trust ?? 'invalid',
      expiresAt: assessment?.pack.expiresAt ?? null,
      rollbackUsed: source === 'rollback',
    },
    ...(errorCode && { error: new ProviderPackCatalogError(errorCode) }),
  };
}
