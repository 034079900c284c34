/*
 * Builds a provider pack, its manifest and the rollout controls that approve both, so that they
 * agree unless a test changes something. `releasedPack` puts the hash of the pack into the
 * manifest, and `approving` puts the hashes of pack and manifest into the controls. The order
 * matters: whatever is changed after a hash was taken no longer matches it.
 */
import type {
  PackProviderRecord,
  ProviderPack,
  ProviderPackManifest,
  ProviderPackRolloutControls,
} from '~/data/providerPack/providerPackSchemas';
import { canonicalProviderPackSha256 } from '~/data/providerPack/verifyProviderPack';

/**
 * Lies after the reviews and before `UNTIL`, so on this day the pack and its approval are in
 * force.
 */
export const RELEASE_DAY = new Date('2026-06-01T00:00:00.000Z');
/**
 * Listing, pack, reviews and controls share this end, so by default they all run out together.
 */
const UNTIL = '2026-12-01T00:00:00.000Z';
const REVISION = 'a'.repeat(40);

const verification = {
  status: 'verified',
  reviewerId: 'reviewer-1',
  reviewerRole: 'partnerships lead',
  reviewedAt: '2026-05-01T00:00:00.000Z',
} as const;
/**
 * Used for both the hours and the eligibility of a listing. Its source 'page' is the one that the
 * listing names under `sources`.
 */
const statement = { summary: 'Open 24 / 7', sourceIds: ['page'], verification };

/** A listing that may be contacted. */
export const listingRecord = (changes: Partial<PackProviderRecord> = {}): PackProviderRecord => ({
  stableId: 'ke-nairobi-help',
  name: 'Help Centre',
  serviceCategory: 'medical',
  coverage: { countryCode: 'KE', kind: 'facility', areas: ['Nairobi'], summary: 'Nairobi' },
  hours: statement,
  eligibility: { ...statement, summary: 'Anyone' },
  contacts: [{ channel: 'call', value: '0712 345 678', sourceId: 'page', verification }],
  languages: ['en'],
  services: ['Care'],
  sources: [{ sourceId: 'page', title: 'Page', publisher: 'Centre', url: 'https://example.org/', accessedAt: UNTIL }],
  status: 'active',
  updatedAt: '2026-05-01T00:00:00.000Z',
  expiresAt: UNTIL,
  ...changes,
});

/** A pack that was reviewed and released, with its manifest. */
export function releasedPack(changes: Partial<ProviderPack> = {}, manifestChanges: Partial<ProviderPackManifest> = {}) {
  // Changes replace whole fields and are not merged into them: `providers: []` gives a pack
  // without listings.
  const pack: ProviderPack = {
    schema: 'com.koralune.provider-directory-pack',
    schemaVersion: 1,
    packId: 'ke-support-directory',
    version: '2.0.0',
    jurisdiction: 'KE',
    status: 'active',
    updatedAt: '2026-05-01T00:00:00.000Z',
    expiresAt: UNTIL,
    providers: [listingRecord()],
    ...changes,
  };
  // Serves as the attestation and, with a partner's id added, as the partner's validation.
  const review = {
    status: 'approved',
    evidenceId: 'EVIDENCE',
    evidencePath: 'docs/evidence.json',
    reviewerId: 'reviewer-1',
    reviewedAt: '2026-05-01T00:00:00.000Z',
    expiresAt: UNTIL,
    artifactSha256: 'b'.repeat(64),
  } as const;
  // Id, version, hash and expiry are read from the finished pack, so a change of version to
  // '2.1.0' shows up here by itself. `manifestChanges` come last and can break that agreement on
  // purpose, for example with another `packSha256`.
  const manifest: ProviderPackManifest = {
    schema: 'com.koralune.provider-pack-manifest',
    schemaVersion: 1,
    manifestId: 'manifest',
    packId: pack.packId,
    packVersion: pack.version,
    packSha256: canonicalProviderPackSha256(pack),
    hashCanonicalization: 'sorted-json-v1',
    createdAt: '2026-05-01T00:00:00.000Z',
    expiresAt: pack.expiresAt,
    status: 'approved',
    attestation: review,
    partnerValidation: { ...review, partnerId: 'partner-1' },
    changelog: ['First release'],
    rollback: {
      strategy: 'last-known-good',
      reference: 'provider-pack-cache/previous-valid',
      previousPackVersion: null,
      previousPackSha256: null,
    },
    release: { status: 'approved', rolloutPercent: 100, immutableRevision: REVISION },
    ...manifestChanges,
  };
  return { pack, manifest };
}

type Released = ReturnType<typeof releasedPack>;

/** Controls that approve the first pack, and the others to fall back to. */
export function approving({ pack, manifest }: Released, ...older: Released[]): ProviderPackRolloutControls {
  // The hashes are computed from the objects as passed in, so a test has to finish its changes
  // before it calls this. Each older release becomes an entry with its own two hashes, and without
  // older ones the list is empty.
  return {
    schema: 'com.koralune.provider-pack-rollout',
    schemaVersion: 1,
    controlVersion: 'test',
    activation: { status: 'enabled', reason: null },
    closedLoopClaims: { providerReceipt: false, appointmentAttendance: false, reason: 'None' },
    rolloutPercent: 100,
    approvedPackId: pack.packId,
    approvedPackVersion: pack.version,
    approvedPackSha256: canonicalProviderPackSha256(pack),
    approvedManifestSha256: canonicalProviderPackSha256(manifest),
    rollbackApprovedPacks: older.map((each) => ({
      packId: each.pack.packId,
      packVersion: each.pack.version,
      packSha256: canonicalProviderPackSha256(each.pack),
      manifestSha256: canonicalProviderPackSha256(each.manifest),
      validUntil: UNTIL,
    })),
    immutableRevision: REVISION,
    validFrom: '2026-05-01T00:00:00.000Z',
    validUntil: UNTIL,
  };
}
