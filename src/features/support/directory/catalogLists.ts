// The two simple lists beside the directory: tips for survivors, and the kinds of offences in law. A saved list is used
// before the built-in one. The server is asked only when a person wants a refresh.
import { z } from 'zod';
import { readTime } from '~/core/readTime';
import { request } from '~/core/server/request';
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

export type CatalogListResult<Item> = {
  items: Item[];
  /** `remote` only for what a refresh has just fetched. */
  source: 'remote' | 'cache' | 'seed';
  lastUpdated: string | null;
};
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

const words = z.string().regex(/\S/);

const tipRowSchema = z.object({
  id: words,
  title: words,
  body: words,
  updated_label: z.string().nullish(),
  updated_at: z.string(),
  category: z.string().nullish(),
  tags: z.array(z.string()).nullish(),
  has_copy_steps: z.boolean().nullish(),
  copy_steps: z.array(z.string()).nullish(),
  sources: z.array(z.object({ title: z.string(), url: z.string().nullish() })).nullish(),
});

const legalTagRowSchema = z.object({
  id: words,
  tag: words,
  description: z.string().nullish(),
  category: z.string().nullish(),
});

/** An id that came twice would leave cards on the screen that no search found. */
const fullListOf = <Row extends { id: string }>(row: z.ZodType<Row>) =>
  z
    .array(row)
    .min(1)
    .refine((rows) => new Set(rows.map(({ id }) => id)).size === rows.length);

const bundledTips: CatalogTip[] = builtInTips.map((tip) => ({
  ...tip,
  updated: formatDay(tip.updated),
  ...(tip.sources && { sources: tip.sources.map(withPrivacyPage) }),
}));

const newestBuiltInTip = new Date(Math.max(...builtInTips.map(({ updated }) => Date.parse(updated))));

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
  const day = /^\d{4}-\d{2}-\d{2}$/.test(text) ? new Date(`${text}T12:00`) : readTime(text);
  if (!day || Number.isNaN(day.getTime())) return text;
  return [String(day.getDate()).padStart(2, '0'), MONTHS[day.getMonth()], day.getFullYear()].join(' ');
}

/** A list that can't be read counts as missing, and so do tips from before the newest ones that are built in. */
async function getCached(key: string) {
  const text = await keyValueStore.get(key).catch(() => null);
  const saved = text ? parseStored(recordSchema, text) : null;
  const savedAt = readTime(saved?.lastUpdated);
  const isOutdated = key === CATALOG_TIPS_KEY && savedAt && savedAt < newestBuiltInTip;
  return isOutdated ? null : saved;
}

export async function readLocalCatalogInfo<Item>(seed: Item[], key: string): Promise<CatalogListResult<Item>> {
  const saved = await getCached(key);
  if (!saved?.items.length) return { items: seed, source: 'seed', lastUpdated: null };
  return { items: saved.items as Item[], source: 'cache', lastUpdated: saved.lastUpdated };
}

/** Keeps the list on this phone if the server's can't be had, is empty or holds a wrong entry. */
async function fetchWithFallbackInfo<Item>(
  fetcher: () => Promise<Item[]>,
  seed: Item[],
  key: string,
): Promise<CatalogListRefresh<Item>> {
  try {
    const items = await fetcher();
    const lastUpdated = new Date().toISOString();
    await keyValueStore.set(key, JSON.stringify({ items, lastUpdated }));
    return { items, source: 'remote', lastUpdated, updated: true };
  } catch (error) {
    return { ...(await readLocalCatalogInfo(seed, key)), updated: false, error };
  }
}

async function fetchTipsFromApi(): Promise<CatalogTip[]> {
  const answer = z.object({ tips: fullListOf(tipRowSchema) }).parse(await request({ path: '/tips' }));
  return answer.tips.map(mapTip);
}

async function fetchLegalTagsFromApi(): Promise<LegalTag[]> {
  const answer = z.object({ tags: fullListOf(legalTagRowSchema) }).parse(await request({ path: '/legal-tags' }));
  return answer.tags.map(mapLegalTag);
}

function mapTip(row: z.infer<typeof tipRowSchema>): CatalogTip {
  return {
    id: row.id,
    title: row.title,
    body: row.body,
    updated: row.updated_label?.trim() ? row.updated_label : formatDay(row.updated_at),
    category: row.category ?? 'General',
    tags: row.tags ?? [],
    hasCopySteps: row.has_copy_steps ?? Boolean(row.copy_steps?.length),
    ...(row.copy_steps && { copySteps: row.copy_steps }),
    ...(row.sources && {
      sources: row.sources.map(({ title, url }) => (url?.startsWith('https://') ? { title, url } : { title })),
    }),
  };
}

function mapLegalTag({ id, tag, description, category }: z.infer<typeof legalTagRowSchema>): LegalTag {
  return { id, tag, description: description ?? '', category: category ?? '' };
}

export function getTipsWithInfo(): Promise<CatalogListResult<CatalogTip>> {
  return readLocalCatalogInfo(bundledTips, CATALOG_TIPS_KEY);
}

export async function getTips(): Promise<CatalogTip[]> {
  return (await getTipsWithInfo()).items;
}

export function refreshTips(): Promise<CatalogListRefresh<CatalogTip>> {
  return fetchWithFallbackInfo(fetchTipsFromApi, bundledTips, CATALOG_TIPS_KEY);
}

export function refreshLegalTags(): Promise<CatalogListRefresh<LegalTag>> {
  return fetchWithFallbackInfo(fetchLegalTagsFromApi, builtInTags, CATALOG_LEGAL_TAGS_KEY);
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
