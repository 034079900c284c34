// The three documents behind the directory: the pack of listings, the manifest that vouches for it, and the controls that
// say which packs may be used. A member more or less refuses the document, so that a digest covers all that counts.
import { z } from 'zod';

/**
 * The number is the least length: `text(5)` just admits a version such as "1.0.0".
 */
const text = (length: number) => z.string().min(length);
/** Of the seconds too, which the library leaves to choice. */
const timestamp = z.iso.datetime().regex(/T\d\d:\d\d:\d\d/);
/**
 * Lower case only, because digests are compared as plain strings and need a single spelling.
 */
const sha256 = z.string().regex(/^[0-9a-f]{64}$/);
const revision = z.string().regex(/^[0-9a-f]{40}$/);
/**
 * Checks the form alone; no list of countries is consulted.
 */
const country = z.string().regex(/^[A-Z]{2}$/);
/**
 * Whole numbers, to be compared with install buckets from 0 to 99: a bucket below the percentage
 * is in.
 */
const percent = z.int().min(0).max(100);

/**
 * The reviewer and the date may be `null` whatever the status says. Code that relies on "verified"
 * has to look at the reviewer as well, as `isProviderRecordActionable` does.
 */
const verification = z.strictObject({
  status: z.enum(['pending', 'verified', 'expired', 'revoked']),
  reviewerId: text(3).nullable(),
  reviewerRole: text(3),
  reviewedAt: timestamp.nullable(),
});

/**
 * At least one source has to be named, but whether that id occurs among the sources of the listing
 * is not settled by the form.
 */
const statement = z.strictObject({ summary: text(1), sourceIds: z.array(text(3)).min(1), verification });

/**
 * An id has 3 to 80 characters and starts with a letter or digit; unlike a partner id it may hold
 * two hyphens in a row. Contacts may be empty, while areas, languages, services and sources may
 * not.
 */
const providerRecordSchema = z.strictObject({
  stableId: z.string().regex(/^[a-z0-9][a-z0-9-]{2,79}$/),
  name: text(2),
  serviceCategory: z.enum(['hotline', 'gbv_center', 'legal_aid', 'medical', 'psychosocial', 'shelter', 'other']),
  coverage: z.strictObject({
    countryCode: country,
    kind: z.enum(['national', 'county', 'subcounty', 'facility', 'remote']),
    areas: z.array(text(1)).min(1),
    summary: text(1),
  }),
  hours: statement,
  eligibility: statement,
  contacts: z.array(
    z.strictObject({
      channel: z.enum(['call', 'sms', 'whatsapp', 'email', 'web', 'in_person']),
      value: text(1),
      sourceId: text(3),
      verification,
    }),
  ),
  languages: z.array(z.string().regex(/^[a-z]{2,3}$/)).min(1),
  services: z.array(text(1)).min(1),
  sources: z
    .array(
      z.strictObject({
        sourceId: text(3),
        title: text(1),
        publisher: text(1),
        url: z.url().startsWith('https://'),
        accessedAt: timestamp,
      }),
    )
    .min(1),
  status: z.enum(['pending_verification', 'active', 'suspended', 'expired', 'removed']),
  updatedAt: timestamp,
  expiresAt: timestamp,
});

/**
 * An empty directory is refused. The order of the two dates is not compared here, and a past
 * expiry passes: `assessProviderPack` judges that against the time.
 */
export const packSchema = z.strictObject({
  schema: z.literal('com.koralune.provider-directory-pack'),
  schemaVersion: z.literal(1),
  packId: text(3),
  version: text(5),
  jurisdiction: country,
  status: z.enum(['candidate', 'active', 'revoked']),
  updatedAt: timestamp,
  expiresAt: timestamp,
  providers: z.array(providerRecordSchema).min(1),
});

/**
 * Plain fields rather than a schema, so that the partner's review can spread them and add its
 * `partnerId`. A review that is still open leaves reviewer, dates and digest `null`; an approved
 * one with such gaps has the right form too, and is turned down by `isApprovedReview`.
 */
const reviewFields = {
  status: z.enum(['pending', 'approved', 'rejected', 'expired', 'revoked']),
  evidenceId: text(3),
  /** Where the review is filed; the app never opens it. */
  evidencePath: text(3),
  reviewerId: text(3).nullable(),
  reviewedAt: timestamp.nullable(),
  expiresAt: timestamp.nullable(),
  artifactSha256: sha256.nullable(),
};
/**
 * Strict, so a `partnerId` in the attestation refuses the manifest.
 */
const reviewSchema = z.strictObject(reviewFields);

/**
 * Pack id, version and digest tie the manifest to one pack. The revision and the percentage under
 * `release` have to equal those of the controls before a pack is approved, so a change of rollout
 * touches both documents.
 */
export const manifestSchema = z.strictObject({
  schema: z.literal('com.koralune.provider-pack-manifest'),
  schemaVersion: z.literal(1),
  manifestId: text(3),
  packId: text(3),
  packVersion: text(5),
  packSha256: sha256,
  hashCanonicalization: z.literal('sorted-json-v1'),
  createdAt: timestamp,
  expiresAt: timestamp,
  status: z.enum(['candidate', 'approved', 'revoked']),
  attestation: reviewSchema,
  partnerValidation: z.strictObject({ ...reviewFields, partnerId: text(3).nullable() }),
  changelog: z.array(text(1)).min(1),
  rollback: z.strictObject({
    strategy: z.literal('last-known-good'),
    reference: z.literal('provider-pack-cache/previous-valid'),
    previousPackVersion: text(5).nullable(),
    previousPackSha256: sha256.nullable(),
  }),
  release: z.strictObject({
    status: z.enum(['blocked', 'approved', 'revoked']),
    rolloutPercent: percent,
    immutableRevision: revision.nullable(),
  }),
});

export const rolloutControlsSchema = z
  .strictObject({
    schema: z.literal('com.koralune.provider-pack-rollout'),
    schemaVersion: z.literal(1),
    controlVersion: text(3),
    activation: z.strictObject({ status: z.enum(['disabled', 'enabled', 'revoked']), reason: text(1).nullable() }),
    /** Nothing tells whether a provider got a referral or somebody came: no document may claim it. */
    closedLoopClaims: z.strictObject({
      providerReceipt: z.literal(false),
      appointmentAttendance: z.literal(false),
      reason: text(1),
    }),
    rolloutPercent: percent,
    approvedPackId: text(3).nullable(),
    approvedPackVersion: text(5).nullable(),
    approvedPackSha256: sha256.nullable(),
    approvedManifestSha256: sha256.nullable(),
    rollbackApprovedPacks: z.array(
      z.strictObject({
        packId: text(3),
        packVersion: text(5),
        packSha256: sha256,
        manifestSha256: sha256,
        validUntil: timestamp,
      }),
    ),
    immutableRevision: revision.nullable(),
    validFrom: timestamp.nullable(),
    validUntil: timestamp.nullable(),
  })
  .refine(({ activation, rolloutPercent, rollbackApprovedPacks, ...controls }) => {
    // Enabled and revoked controls may keep their approvals. Revoked ones still have no effect,
    // because `areInForce` asks for "enabled".
    if (activation.status !== 'disabled') return true;
    // The list is written out by hand: a new field that approves something has to be added, or
    // disabled controls could carry it.
    const approvals = [
      controls.approvedPackId,
      controls.approvedPackVersion,
      controls.approvedPackSha256,
      controls.approvedManifestSha256,
      controls.immutableRevision,
      controls.validFrom,
      controls.validUntil,
    ];
    // A `validFrom` alone is enough to refuse disabled controls, and so is one pack left in the
    // rollback list.
    const approvesNothing = approvals.every((value) => value === null) && rollbackApprovedPacks.length === 0;
    // The reason may be `null` in the other states, but switching off has to be explained.
    return activation.reason !== null && rolloutPercent === 0 && approvesNothing;
  }, 'Disabled controls give a reason and approve nothing');

/**
 * The types are derived from the schemas, so a field changed above changes here without a second
 * edit.
 */
export type PackProviderRecord = z.infer<typeof providerRecordSchema>;
export type ProviderPack = z.infer<typeof packSchema>;
export type ProviderPackManifest = z.infer<typeof manifestSchema>;
export type PackReview = z.infer<typeof reviewSchema>;
export type ProviderPackRolloutControls = z.infer<typeof rolloutControlsSchema>;
