// The provider packs on this phone: the one in use, the one before it, and the one built into the app. Each is checked
// anew whenever it is read; one that fails stays where it is until another takes its place.
import { z } from 'zod';
import { parseStored } from '~/core/storage/parseStored';
import { PREVIOUS_PROVIDER_PACK_KEY, PROVIDER_PACK_BUCKET_KEY, PROVIDER_PACK_KEY } from '~/core/storage/storageKeys';
import {
  getBundledProviderPack,
  getProviderPackRolloutControls,
  inspectProviderPack,
  type ProviderPackAssessment,
} from '~/data/providerPack/assessProviderPack';
import type { ProviderPackRolloutControls } from '~/data/providerPack/providerPackSchemas';
import { crypto } from '~/phone/crypto';
import { keyValueStore } from '~/phone/keyValueStore';
import type { ProviderPackCatalogErrorCode } from './ProviderPackCatalogError';

const recordSchema = z.object({
  storageVersion: z.literal(1),
  pack: z.unknown(),
  manifest: z.unknown(),
  activatedAt: z.string(),
});

type Controls = ProviderPackRolloutControls | null;

export type ProviderPackSelection = {
  assessment: ProviderPackAssessment | null;
  source: 'cache' | 'rollback' | 'seed';
  errorCode?: ProviderPackCatalogErrorCode;
};

/** `null` for a record that is missing, damaged, no longer approved or expired. */
function readStoredPack(text: string | null, controls: Controls, now: Date): ProviderPackAssessment | null {
  const record = text ? parseStored(recordSchema, text) : null;
  const assessment = record && inspectProviderPack(record.pack, record.manifest, controls, now);
  return assessment?.trust === 'approved' && assessment.freshness !== 'expired' ? assessment : null;
}

export function selectProviderPackForLocalUse(
  currentText: string | null,
  previousText: string | null,
  bundled: ProviderPackAssessment | null,
  controls: Controls,
  now = new Date(),
): ProviderPackSelection {
  const current = readStoredPack(currentText, controls, now);
  if (current) return { assessment: current, source: 'cache' };
  const previous = readStoredPack(previousText, controls, now);
  const failed = { errorCode: 'cached-pack-invalid' } as const;
  if (previous) return { assessment: previous, source: 'rollback', ...(currentText && failed) };
  if (bundled) return { assessment: bundled, source: 'seed', ...((currentText || previousText) && failed) };
  return { assessment: null, source: 'seed', errorCode: 'bundled-integrity-failed' };
}

export async function readLocalProviderPack(
  now: Date,
  controls: Controls = getProviderPackRolloutControls(),
): Promise<ProviderPackSelection> {
  const [current, previous] = await Promise.all([
    keyValueStore.get(PROVIDER_PACK_KEY),
    keyValueStore.get(PREVIOUS_PROVIDER_PACK_KEY),
  ]);
  return selectProviderPackForLocalUse(current, previous, getBundledProviderPack(now), controls, now);
}

/** A random number from 0 to 99 for this install, chosen once. It decides when this phone gets a gradual release. */
export async function getProviderPackRolloutBucket(): Promise<number> {
  const stored = await keyValueStore.get(PROVIDER_PACK_BUCKET_KEY);
  if (stored && /^(?:\d|[1-9]\d)$/.test(stored)) return Number(stored);
  const bucket = (crypto.randomBytes(1)[0] ?? 0) % 100;
  await keyValueStore.set(PROVIDER_PACK_BUCKET_KEY, String(bucket));
  return bucket;
}

/** An approved pack is replaced only by a newer one, or by the very pack that it names as its fallback. */
export function canPromoteProviderPack(
  active: ProviderPackAssessment | null,
  candidate: ProviderPackAssessment,
): boolean {
  if (candidate.trust !== 'approved' || candidate.freshness === 'expired') return false;
  if (active?.trust !== 'approved') return true;
  if (candidate.pack.version === active.pack.version) return candidate.packSha256 === active.packSha256;
  if (Date.parse(candidate.pack.updatedAt) > Date.parse(active.pack.updatedAt)) return true;
  const { previousPackVersion, previousPackSha256 } = active.manifest.rollback;
  return previousPackVersion === candidate.pack.version && previousPackSha256 === candidate.packSha256;
}

/** Keeps the previous pack as a fallback if it can still be used. */
export async function activateProviderPack(
  { pack, manifest, packSha256 }: ProviderPackAssessment,
  now: Date,
  controls: Controls,
): Promise<void> {
  const text = JSON.stringify({ storageVersion: 1, pack, manifest, activatedAt: now.toISOString() });
  const currentText = await keyValueStore.get(PROVIDER_PACK_KEY);
  const current = readStoredPack(currentText, controls, now);
  const pairs: [string, string][] = [[PROVIDER_PACK_KEY, text]];
  if (currentText && current && current.packSha256 !== packSha256)
    pairs.unshift([PREVIOUS_PROVIDER_PACK_KEY, currentText]);
  await keyValueStore.setMany(pairs);
}
