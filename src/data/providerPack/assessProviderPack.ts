// How far a verified pack can be trusted: whether it is still fresh, and whether somebody answers for its numbers. What is
// missing counts as refused.

import manifestDocument from './manifest.json';
import packDocument from './pack.json';
import {
  type PackProviderRecord,
  type PackReview,
  type ProviderPackRolloutControls,
  rolloutControlsSchema,
} from './providerPackSchemas';
import controlsDocument from './rolloutControls.json';
import { type VerifiedProviderPack, verifyProviderPack } from './verifyProviderPack';

/**
 * A judgement for the moment passed as `now`. It doesn't age by itself, so a kept one has to be
 * made again to notice an expiry.
 */
export type ProviderPackAssessment = VerifiedProviderPack & {
  freshness: 'current' | 'stale' | 'expired';
  trust: 'approved' | 'pending' | 'revoked';
  /** Exactly while `trust` is "approved". */
  contactActionsAllowed: boolean;
  /** The approval is one of those kept for falling back to an older pack. */
  approvedAsRollback: boolean;
};

/**
 * A pack counts as stale during its last seven days.
 */
const STALE_MS = 7 * 24 * 60 * 60 * 1000;

/** `null` for controls that break their rules: then nothing is approved and nothing is fetched. */
export function parseProviderPackRolloutControls(document: unknown): ProviderPackRolloutControls | null {
  // A failed parse has no `data`, which becomes `null` here instead of an exception.
  return rolloutControlsSchema.safeParse(document).data ?? null;
}

export function getProviderPackRolloutControls(): ProviderPackRolloutControls | null {
  return parseProviderPackRolloutControls(controlsDocument);
}

/**
 * Strict, while `isReached` includes the moment itself: a period holds from its first millisecond
 * and is over at its end. Both answer false for `null`, so a missing date opens nothing.
 */
const isAfter = (time: string | null, now: Date) => time !== null && Date.parse(time) > now.getTime();
const isReached = (time: string | null, now: Date) => time !== null && Date.parse(time) <= now.getTime();

export function assessProviderPack(
  verified: VerifiedProviderPack,
  controlsDocument: unknown = getProviderPackRolloutControls(),
  now = new Date(),
): ProviderPackAssessment {
  const { pack, manifest } = verified;
  const { release } = manifest;
  // The argument may be any document, so it is parsed here even when the default has already been.
  const controls = parseProviderPackRolloutControls(controlsDocument);
  const freshness = freshnessOf(pack.expiresAt, now);
  const approval = controls && approvalBy(controls, verified, now);
  // One revocation among the three is enough, and it outranks expiry and approval.
  const isRevoked = [pack.status, manifest.status, release.status].includes('revoked');
  // Without controls the comparison of revisions fails, since undefined equals neither a string
  // nor `null`; the next line can therefore read `controls` directly. Two revisions that are both
  // `null` would match, but then `approvalBy` gives `null`.
  const isApproved =
    !isRevoked &&
    freshness !== 'expired' &&
    pack.status === 'active' &&
    manifest.status === 'approved' &&
    release.status === 'approved' &&
    release.immutableRevision === controls?.immutableRevision &&
    release.rolloutPercent === controls.rolloutPercent &&
    isApprovedReview(manifest.attestation, now) &&
    isApprovedReview(manifest.partnerValidation, now) &&
    manifest.partnerValidation.partnerId !== null &&
    approval !== null;
  // "pending" takes in all that is neither revoked nor approved, an expired pack or a rejected
  // review included.
  return {
    ...verified,
    freshness,
    trust: isRevoked ? 'revoked' : isApproved ? 'approved' : 'pending',
    contactActionsAllowed: isApproved,
    approvedAsRollback: isApproved && approval === 'rollback',
  };
}

function freshnessOf(expiresAt: string, now: Date): ProviderPackAssessment['freshness'] {
  // With exactly seven days left the pack is stale, with one millisecond more it is current, and
  // at the expiry itself it is expired.
  const left = Date.parse(expiresAt) - now.getTime();
  if (left <= 0) return 'expired';
  return left <= STALE_MS ? 'stale' : 'current';
}

function approvalBy(
  controls: ProviderPackRolloutControls,
  { pack, packSha256, manifestSha256 }: VerifiedProviderPack,
  now: Date,
): 'direct' | 'rollback' | null {
  // Controls outside their period, at 0 percent or without a revision approve no pack, not even
  // one to fall back to.
  if (!areInForce(controls, now) || controls.rolloutPercent < 1 || controls.immutableRevision === null) return null;
  // All four have to match. A `null` in the controls matches nothing, because the values of a
  // verified pack are strings.
  const isThisPack = (approved: {
    packId: string | null;
    packVersion: string | null;
    packSha256: string | null;
    manifestSha256: string | null;
  }) =>
    approved.packId === pack.packId &&
    approved.packVersion === pack.version &&
    approved.packSha256 === packSha256 &&
    approved.manifestSha256 === manifestSha256;
  // Brings the fields into the form of a rollback entry, so that one comparison serves both.
  const direct = {
    packId: controls.approvedPackId,
    packVersion: controls.approvedPackVersion,
    packSha256: controls.approvedPackSha256,
    manifestSha256: controls.approvedManifestSha256,
  };
  if (isThisPack(direct)) return 'direct';
  const older = controls.rollbackApprovedPacks;
  // A rollback entry has an end of its own, besides that of the controls.
  return older.some((entry) => isThisPack(entry) && isAfter(entry.validUntil, now)) ? 'rollback' : null;
}

function areInForce({ activation, validFrom, validUntil }: ProviderPackRolloutControls, now: Date): boolean {
  return activation.status === 'enabled' && isReached(validFrom, now) && isAfter(validUntil, now);
}

/**
 * A review without an expiry date is not approved, as `isAfter` refuses `null`.
 */
function isApprovedReview(review: PackReview, now: Date): boolean {
  const { status, reviewerId, reviewedAt, artifactSha256, expiresAt } = review;
  return status === 'approved' && Boolean(reviewerId && reviewedAt && artifactSha256) && isAfter(expiresAt, now);
}

/** `null` when the pack fails its checks. */
export function inspectProviderPack(
  pack: unknown,
  manifest: unknown,
  controls: unknown = getProviderPackRolloutControls(),
  now = new Date(),
): ProviderPackAssessment | null {
  // The reason for a refusal is lost here; callers who need the code have to call
  // `verifyProviderPack` themselves.
  const verification = verifyProviderPack(pack, manifest);
  return verification.ok ? assessProviderPack(verification.value, controls, now) : null;
}

export function getBundledProviderPack(now = new Date()): ProviderPackAssessment | null {
  // `undefined` brings in the built-in controls; `null` would mean that there are none.
  return inspectProviderPack(packDocument, manifestDocument, undefined, now);
}

/** Whether this install may ask the server for a pack. Its bucket, 0 to 99, spreads a release over the installs. */
export function isProviderPackRemoteRefreshEligible(
  bucket: number,
  now = new Date(),
  controlsDocument: unknown = getProviderPackRolloutControls(),
): boolean {
  const controls = parseProviderPackRolloutControls(controlsDocument);
  // At 1 percent only bucket 0 gets through, at 100 all from 0 to 99, at 0 none. Raising the
  // percentage keeps the installs that were already in.
  return controls !== null && areInForce(controls, now) && bucket >= 0 && bucket < controls.rolloutPercent;
}

/** Whether a listing may be contacted at all; each of its numbers has to be verified besides. */
export function isProviderRecordActionable(
  { status, expiresAt, hours, eligibility }: PackProviderRecord,
  { contactActionsAllowed }: ProviderPackAssessment,
  now = new Date(),
): boolean {
  // The schema allows "verified" without a reviewer, so both are checked.
  const isVerified = ({ verification }: PackProviderRecord['hours']) =>
    verification.status === 'verified' && verification.reviewerId !== null;
  // The pack is judged by the assessment as it was made; `now` is used only for the expiry of the
  // listing.
  return (
    contactActionsAllowed &&
    status === 'active' &&
    isAfter(expiresAt, now) &&
    isVerified(hours) &&
    isVerified(eligibility)
  );
}
