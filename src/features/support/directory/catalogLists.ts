// The two simple lists beside the directory: tips for survivors, and the kinds of offences in law. A saved list is used
// before the built-in one. Neither is fetched from the server yet.
import { z } from 'zod';
import { parseStored } from '~/core/storage/parseStored';
import { CATALOG_LEGAL_TAGS_KEY, CATALOG_TIPS_KEY } from '~/core/storage/storageKeys';
import builtInTags from '~/data/legalTags.json';
import builtInTips from '~/data/tips.json';
import { LEGAL_LINKS } from '~/i18n/buildFacts';
import { keyValueStore } from '~/phone/keyValueStore';
import { getProvidersWithInfo } from './supportCatalog';

export type CatalogTip = {
  id: string;
  title: string;
  body: string;
  /** As "19 Oct 2025". */
  updated: string;
  category: string;
  tags: string[];
  hasCopySteps: boolean;
  copySteps?: string[];
  /** One without an address is shown without a link. */
  sources?: { title: string; url?: string }[];
};

export type LegalTag = { id: string; tag: string; description: string; category: string };

export type CatalogListResult<Item> = { items: Item[]; source: 'cache' | 'seed'; lastUpdated: string | null };
export type CatalogListRefresh<Item> = CatalogListResult<Item> & { updated: boolean; error?: unknown };

/** When each list was last updated; `null` for one that is as built in. */
export type CatalogInfo = {
  providersLastUpdated: string | null;
  tipsLastUpdated: string | null;
  legalTagsLastUpdated: string | null;
};

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

const recordSchema = z.object({
  items: z.array(z.unknown()).catch([]),
  lastUpdated: z.string().nullable().catch(null),
});

const bundledTips: CatalogTip[] = builtInTips.map((tip) => ({
  ...tip,
  updated: formatDay(tip.updated),
  ...(tip.sources && { sources: tip.sources.map(withPrivacyPage) }),
}));

export function getBundledTips(): CatalogTip[] {
  return bundledTips;
}

/** The address of the app's own notice depends on the build and may be missing. */
function withPrivacyPage({ title, url }: { title: string; url: string }) {
  const address = url === '{privacyPage}' ? LEGAL_LINKS.privacy : url;
  return address.startsWith('http') ? { title, url: address } : { title };
}

function formatDay(text: string): string {
  // A day without an hour counts from midnight in London; read as a local time it would be the day before further west.
  const day = new Date(/^\d{4}-\d{2}-\d{2}$/.test(text) ? `${text}T12:00` : text);
  if (Number.isNaN(day.getTime())) return text;
  return [String(day.getDate()).padStart(2, '0'), MONTHS[day.getMonth()], day.getFullYear()].join(' ');
}

/** A list that can't be read counts as missing. */
async function getCached(key: string) {
  const text = await keyValueStore.get(key).catch(() => null);
  return text ? parseStored(recordSchema, text) : null;
}

async function readList<Item>(key: string, seed: Item[]): Promise<CatalogListResult<Item>> {
  const saved = await getCached(key);
  if (!saved?.items.length) return { items: seed, source: 'seed', lastUpdated: null };
  return { items: saved.items as Item[], source: 'cache', lastUpdated: saved.lastUpdated };
}

export async function getTips(): Promise<CatalogTip[]> {
  return (await readList(CATALOG_TIPS_KEY, bundledTips)).items;
}

export async function refreshTips(): Promise<CatalogListRefresh<CatalogTip>> {
  return { ...(await readList(CATALOG_TIPS_KEY, bundledTips)), updated: false };
}

export async function refreshLegalTags(): Promise<CatalogListRefresh<LegalTag>> {
  return { ...(await readList<LegalTag>(CATALOG_LEGAL_TAGS_KEY, builtInTags)), updated: false };
}

/** Fails only when the directory can't be read. */
export async function getCatalogInfo(): Promise<CatalogInfo> {
  const [providers, tips, legalTags] = await Promise.all([
    getProvidersWithInfo(),
    getCached(CATALOG_TIPS_KEY),
    getCached(CATALOG_LEGAL_TAGS_KEY),
  ]);
  return {
    providersLastUpdated: providers.lastUpdated,
    tipsLastUpdated: tips?.lastUpdated || null,
    legalTagsLastUpdated: legalTags?.lastUpdated || null,
  };
}
