/*
 * Turns the state of the catalog into one sentence by testing conditions from top to bottom and
 * returning at the first match, so moving a line changes which problem wins. Trouble with the pack
 * comes before an empty list, and an empty list before being offline.
 */
import { PROVIDER_CATALOG_COPY as COPY } from '~/i18n/referralCopy';
import { formatCatalogTimestamp } from './formatCatalogTimestamp';
import type { CatalogSource, ProviderPackSummary } from './supportProvider';

export type ProviderCatalogState = {
  isOnline: boolean;
  source: CatalogSource;
  lastUpdated?: string | null;
  providerCount: number;
  providerPack?: ProviderPackSummary | null;
};

/** The line above the list of providers: the most serious problem is shown. */
export function buildProviderCatalogStatus(state: ProviderCatalogState): string {
  const { isOnline, source, lastUpdated, providerCount, providerPack: pack } = state;
  const time = lastUpdated ? formatCatalogTimestamp(lastUpdated) : undefined;
  if (pack?.integrity === 'invalid') return COPY.invalid;
  if (pack?.freshness === 'expired') return COPY.expired;
  if (pack?.trust === 'revoked') return COPY.revoked;
  if (pack?.rollbackUsed) return COPY.rollback(time);
  if (pack?.trust === 'pending') return pack.freshness === 'stale' ? COPY.pendingStale : COPY.pending;
  if (providerCount === 0) return isOnline ? COPY.empty : COPY.emptyOffline;
  // Offline with the source 'remote' matches neither this line nor the next, and ends at the plain
  // sentence about the last update.
  if (!isOnline && (source === 'cache' || source === 'rollback')) return COPY.savedOffline(time);
  if (source === 'seed') return isOnline ? COPY.bundled : COPY.bundledOffline;
  return COPY.updated(time);
}
