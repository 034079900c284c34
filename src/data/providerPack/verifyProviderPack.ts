/*
 * Checks a provider pack against its manifest in steps that each rest on the one before. Both
 * documents are parsed by their schemas, then compared by id, version and expiry, then by hash,
 * and last the source references inside the pack are followed. The first failing step decides the
 * code; a full pass returns the parsed documents with both hashes.
 */
import { crypto } from '~/phone/crypto';
import { canonicalProviderPackJson } from './canonicalProviderPackJson';
import {
  manifestSchema,
  type PackProviderRecord,
  type ProviderPack,
  type ProviderPackManifest,
  packSchema,
} from './providerPackSchemas';

export type VerifiedProviderPack = {
  pack: ProviderPack;
  manifest: ProviderPackManifest;
  packSha256: string;
  manifestSha256: string;
};

export type ProviderPackVerification =
  | { ok: true; value: VerifiedProviderPack }
  | { ok: false; code: 'invalid-shape' | 'identity-mismatch' | 'hash-mismatch' | 'invalid-references' };

export function canonicalProviderPackSha256(value: unknown): string {
  return crypto.sha256(canonicalProviderPackJson(value));
}

/** Whether the pack is the very one that the manifest speaks of, and its listings name their own sources. */
export function verifyProviderPack(packDocument: unknown, manifestDocument: unknown): ProviderPackVerification {
  // A failed safeParse leaves data undefined, which the shape test below relies on.
  const pack = packSchema.safeParse(packDocument).data;
  const manifest = manifestSchema.safeParse(manifestDocument).data;
  if (!pack || !manifest) return { ok: false, code: 'invalid-shape' };
  const { packId, packVersion, expiresAt } = manifest;
  if (packId !== pack.packId || packVersion !== pack.version || expiresAt !== pack.expiresAt) {
    return { ok: false, code: 'identity-mismatch' };
  }
  // The parsed pack is hashed, not the raw document, so the manifest's hash must be made from that
  // same canonical form.
  const packSha256 = canonicalProviderPackSha256(pack);
  if (packSha256 !== manifest.packSha256) return { ok: false, code: 'hash-mismatch' };
  const ids = pack.providers.map(({ stableId }) => stableId);
  // A repeated stableId and a source reference that leads nowhere share one code.
  if (!areDistinct(ids) || !pack.providers.every(namesItsSources)) return { ok: false, code: 'invalid-references' };
  return { ok: true, value: { pack, manifest, packSha256, manifestSha256: canonicalProviderPackSha256(manifest) } };
}

function namesItsSources({ sources, hours, eligibility, contacts }: PackProviderRecord): boolean {
  const known = sources.map(({ sourceId }) => sourceId);
  // With sources a and b, a contact naming c fails, while a source that nothing names is allowed.
  const named = [...hours.sourceIds, ...eligibility.sourceIds, ...contacts.map(({ sourceId }) => sourceId)];
  return areDistinct(known) && named.every((id) => known.includes(id));
}

const areDistinct = (ids: string[]) => new Set(ids).size === ids.length;
