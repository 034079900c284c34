// Whether anonymous map signals may be sent. The built-in control document says no; one that says yes must be approved in
// every part, or it counts as no.
import { z } from 'zod';
import builtInControls from '~/data/rsiPrivacyControls.json';

/**
 * Empty texts are refused, so an empty version, reason or approval id makes the whole document
 * invalid.
 */
const text = z.string().min(1);

/**
 * Loose objects accept further keys and strict ones do not. The literals are conditions in
 * themselves: a document that says raw coordinates are transmitted does not parse at all, whatever
 * its approval says. "enabled" must come with a null reason and "disabled" with a text, which is
 * later handed on as the reason for the refusal.
 */
const controlsSchema = z.looseObject({
  controlVersion: text,
  activation: z.looseObject({
    signalIngestion: z.discriminatedUnion('status', [
      z.strictObject({ status: z.literal('enabled'), reason: z.null() }),
      z.strictObject({ status: z.literal('disabled'), reason: text }),
    ]),
  }),
  approval: z.looseObject({
    status: z.enum(['pending', 'approved', 'expired', 'revoked']),
    approvalId: text.nullable(),
    expiresAt: z.iso.datetime().nullable(),
  }),
  fixedBuckets: z.looseObject({
    areaDefinitionVersion: text,
    allowedAreaIds: z.array(z.string().regex(/^(?:cell-\d+-\d+|corridor-[a-z0-9-]+)$/)),
    timeBucketMinutes: z.int().min(30).max(1440),
    categories: z
      .array(z.string().regex(/^[a-z0-9_]+$/))
      .min(1)
      .max(100),
  }),
  spatialTransform: z.strictObject({
    status: z.enum(['pending_approval', 'approved', 'revoked']),
    executionBoundary: z.literal('on_device'),
    implementationVersion: text,
    coarseCellSizeDegrees: z.number().min(0.01).max(10).nullable(),
    rawCoordinatesTransmitted: z.literal(false),
  }),
  consent: z.strictObject({ requiredPurpose: z.literal('anonymous_aggregate'), requiredVersion: text.nullable() }),
});

export type AnonymousSignalConfig = {
  enabled: boolean;
  configVersion: string;
  policyVersion: string;
  consentVersion: string | null;
  areaDefinitionVersion: string;
  privacyApprovalId: string | null;
  cellSizeDegrees: number;
  timeBucketMinutes: number;
  allowedAreaIds: string[];
  allowedCategories: string[];
};

export type AnonymousSignalDecision = {
  enabled: boolean;
  /** Why not. */
  reason?: string;
  config: AnonymousSignalConfig;
};

/** Empty until areas are defined that are safe to name. */
export const UNDEFINED_AREAS = 'pending-privacy-review';

/**
 * Serves as the whole answer for an invalid document and as the base for a valid one, so fields
 * that are not overwritten keep these closed values.
 */
export const DISABLED_ANONYMOUS_SIGNAL_CONFIG: AnonymousSignalConfig = {
  enabled: false,
  configVersion: 'anonymous-signal.pending-privacy-review.1',
  policyVersion: 'anonymous-signal.pending-privacy-review.1',
  consentVersion: null,
  areaDefinitionVersion: UNDEFINED_AREAS,
  privacyApprovalId: null,
  cellSizeDegrees: 0.05,
  timeBucketMinutes: 60,
  allowedAreaIds: [],
  allowedCategories: [],
};

/**
 * The checks run from validity to activation, approval and areas, and the first that fails gives
 * the reason. The parameters let a caller decide for another moment or another document.
 */
export function getMobileRsiSignalDecision(
  now = new Date(),
  document: unknown = builtInControls,
): AnonymousSignalDecision {
  // safeParse() does not throw; data is undefined when the document does not fit.
  const controls = controlsSchema.safeParse(document).data;
  if (!controls) {
    return { enabled: false, reason: 'rsi_mobile_controls_invalid', config: DISABLED_ANONYMOUS_SIGNAL_CONFIG };
  }
  const { controlVersion, activation, approval, fixedBuckets, spatialTransform, consent } = controls;
  // Only versions and the time bucket are taken over here. A refused decision therefore still has
  // enabled set to false, no approval id and empty lists of areas and categories.
  const config: AnonymousSignalConfig = {
    ...DISABLED_ANONYMOUS_SIGNAL_CONFIG,
    configVersion: controlVersion,
    policyVersion: controlVersion,
    areaDefinitionVersion: fixedBuckets.areaDefinitionVersion,
    timeBucketMinutes: fixedBuckets.timeBucketMinutes,
  };
  const refused = (reason: string) => ({ enabled: false, reason, config });
  if (activation.signalIngestion.status !== 'enabled') return refused(activation.signalIngestion.reason);

  const cellSizeDegrees = spatialTransform.coarseCellSizeDegrees;
  // The expiry must lie after now: an approval that expires at this very millisecond no longer
  // counts.
  const isApproved =
    approval.status === 'approved' &&
    approval.approvalId !== null &&
    approval.expiresAt !== null &&
    Date.parse(approval.expiresAt) > now.getTime() &&
    spatialTransform.status === 'approved' &&
    consent.requiredVersion !== null;
  // The cell size is tested by itself so that TypeScript knows it as a number in the config below.
  if (!isApproved || cellSizeDegrees === null) return refused('rsi_mobile_approval_missing_or_expired');

  // The schema also accepts corridors, but only cells are used: "cell-3-7" and "corridor-a" leave
  // just "cell-3-7". A list of corridors alone ends in the refusal below.
  const allowedAreaIds = fixedBuckets.allowedAreaIds.filter((id) => id.startsWith('cell-'));
  if (allowedAreaIds.length === 0) return refused('rsi_mobile_coarse_area_allowlist_empty');
  return {
    enabled: true,
    config: {
      ...config,
      enabled: true,
      consentVersion: consent.requiredVersion,
      privacyApprovalId: approval.approvalId,
      cellSizeDegrees,
      allowedAreaIds,
      allowedCategories: fixedBuckets.categories,
    },
  };
}
