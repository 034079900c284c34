// Nothing in the app uses this at present.
import { CATALOG_LEGAL_TAGS_KEY } from '~/core/storage/storageKeys';
import builtInTags from '~/data/legalTags.json';
import { type CatalogListResult, type LegalTag, readLocalCatalogInfo } from '../catalogLists';

export function getLegalTagsWithInfo(): Promise<CatalogListResult<LegalTag>> {
  return readLocalCatalogInfo(builtInTags, CATALOG_LEGAL_TAGS_KEY);
}

/**
 * Keeps only the items of the result and drops the rest; nothing is caught here, so a failed read
 * rejects this promise too.
 */
export async function getLegalTags(): Promise<LegalTag[]> {
  return (await getLegalTagsWithInfo()).items;
}
