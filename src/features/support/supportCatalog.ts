// The directory of support providers. This build carries no listings yet; the national help lines stand in
// `data/helpLines` and never depend on it.
export type SupportProvider = { id: string; name: string };
export type CatalogSource = 'seed' | 'cache' | 'rollback' | 'remote';
export type ProviderCatalogResult = {
  items: SupportProvider[];
  source: CatalogSource;
  lastUpdated?: Date;
  /** Set when the listings on the phone could not be used. */
  error?: Error;
};

/** Reads what is on the phone; it never asks the network. */
export async function getProvidersWithInfo(): Promise<ProviderCatalogResult> {
  return { items: [], source: 'seed' };
}
