// Whether moderated usability tests may note anything on this phone. The build carries the answer; nothing at run time can
// switch it on.
import { z } from 'zod';
import { env } from '~/core/config/env';

const text = z.string().min(1);
/**
 * Accepts UTC times ending in Z; by default zod refuses other offsets here.
 */
const time = z.iso.datetime();

/**
 * Strict at every level: one unknown key makes the whole record invalid. The literals do the same
 * for settings that must not vary, so a record with productionAllowed set to true is refused as a
 * whole, before any single check runs. An enabled capability must carry a null reason and a
 * disabled one a written reason.
 */
const controlsSchema = z.strictObject({
  schemaVersion: z.literal('1.0.0'),
  controlVersion: text,
  eventSchemaVersion: z.literal('measurement-event.v1'),
  capability: z.discriminatedUnion('status', [
    z.strictObject({ status: z.literal('disabled'), reason: text }),
    z.strictObject({ status: z.literal('enabled'), reason: z.null() }),
  ]),
  approval: z.strictObject({
    status: z.enum(['pending', 'approved', 'expired', 'revoked']),
    approvalId: text.nullable(),
    approvedAt: time.nullable(),
    expiresAt: time.nullable(),
    ownerRole: text,
    reviewerRole: text,
  }),
  consent: z.strictObject({
    requiredVersion: text.nullable(),
    separateFromPathwayConsent: z.literal(true),
    withdrawalDeletesLocalEvents: z.literal(true),
  }),
  runtime: z.strictObject({
    allowedEnvironments: z.array(z.enum(['test', 'staging'])).min(1),
    allowedBuildProfiles: z.array(z.enum(['test', 'preview'])).min(1),
    productionAllowed: z.literal(false),
    networkUploadAllowed: z.literal(false),
  }),
  retention: z.strictObject({
    hours: z.int().min(1).max(168).nullable(),
    maxEvents: z.int().min(1).max(2000),
    maxIssueReports: z.int().min(1).max(250),
  }),
});
export type ModeratedTestControls = z.infer<typeof controlsSchema>;

/**
 * The record that counts unless a caller passes another. Enabling the capability alone would not
 * switch measurement on: the pending approval, the null consent version and the null retention
 * hours each fail a later check.
 */
export const MODERATED_TEST_CONTROLS: ModeratedTestControls = {
  schemaVersion: '1.0.0',
  controlVersion: 'moderated-test-controls.2026-07-30.1',
  eventSchemaVersion: 'measurement-event.v1',
  capability: {
    status: 'disabled',
    reason:
      'Safeguarding protocol, measurement consent, retention, test-build, and independent privacy approvals are pending.',
  },
  approval: {
    status: 'pending',
    approvalId: null,
    approvedAt: null,
    expiresAt: null,
    ownerRole: 'product and safeguarding lead',
    reviewerRole: 'independent privacy reviewer',
  },
  consent: { requiredVersion: null, separateFromPathwayConsent: true, withdrawalDeletesLocalEvents: true },
  runtime: {
    allowedEnvironments: ['test', 'staging'],
    allowedBuildProfiles: ['test', 'preview'],
    productionAllowed: false,
    networkUploadAllowed: false,
  },
  retention: { hours: null, maxEvents: 500, maxIssueReports: 100 },
};

/**
 * What the build says about itself. It has to agree with the controls record; neither side is
 * enough alone.
 */
export type MeasurementBuildSettings = {
  enabled: boolean;
  controlVersion?: string | undefined;
  environment: string;
  buildProfile?: string | undefined;
};

/**
 * Listed in the order in which evaluateMeasurementMode tests for them.
 */
export type MeasurementDisabledReason =
  | 'measurement_controls_invalid'
  | 'measurement_capability_disabled'
  | 'measurement_build_flag_disabled'
  | 'measurement_control_version_mismatch'
  | 'measurement_environment_not_allowed'
  | 'measurement_build_profile_not_allowed'
  | 'measurement_approval_missing_or_expired'
  | 'measurement_consent_or_retention_unapproved';

/**
 * Check enabled before reading reason. The controls are null just when the record failed its
 * schema; with any other refusal they are still there.
 */
export type MeasurementModeDecision =
  | { enabled: true; controls: ModeratedTestControls }
  | { enabled: false; reason: MeasurementDisabledReason; controls: ModeratedTestControls | null };

export function getMeasurementModeDecision(now = new Date()): MeasurementModeDecision {
  const { measurement, environment, buildProfile } = env;
  const { moderatedTestMode: enabled, controlVersion } = measurement;
  // Passing undefined selects the default record, so settings from env can fail a check but can't
  // replace the controls.
  return evaluateMeasurementMode({ enabled, controlVersion, environment, buildProfile }, undefined, now);
}

/**
 * The record is taken as unknown and parsed here, so a malformed one ends in a refusal and not in
 * an exception.
 */
export function evaluateMeasurementMode(
  build: MeasurementBuildSettings,
  record: unknown = MODERATED_TEST_CONTROLS,
  now = new Date(),
): MeasurementModeDecision {
  const controls = controlsSchema.safeParse(record).data;
  if (!controls) return { enabled: false, reason: 'measurement_controls_invalid', controls: null };
  const { capability, approval, consent, runtime, retention } = controls;
  // The lists are widened to plain strings because the build's values are not limited to the
  // listed ones. A missing build profile fails like an unlisted one.
  const isListed = (list: readonly string[], value = '') => list.includes(value);

  // Checked in this order; the first failure is reported.
  const checks: [passes: boolean, MeasurementDisabledReason][] = [
    [capability.status === 'enabled', 'measurement_capability_disabled'],
    [build.enabled, 'measurement_build_flag_disabled'],
    [build.controlVersion === controls.controlVersion, 'measurement_control_version_mismatch'],
    [
      build.environment !== 'production' && isListed(runtime.allowedEnvironments, build.environment),
      'measurement_environment_not_allowed',
    ],
    [isListed(runtime.allowedBuildProfiles, build.buildProfile), 'measurement_build_profile_not_allowed'],
    [isApprovedAt(approval, now.getTime()), 'measurement_approval_missing_or_expired'],
    [consent.requiredVersion !== null && retention.hours !== null, 'measurement_consent_or_retention_unapproved'],
  ];
  // All conditions were already worked out when the array was built, which is fine as none has
  // side effects. A build in development that also lacks a profile reports the environment,
  // because that comes first.
  const failed = checks.find(([passes]) => !passes);
  return failed ? { enabled: false, reason: failed[1], controls } : { enabled: true, controls };
}

/** The period includes its first moment but not its last. */
function isApprovedAt(approval: ModeratedTestControls['approval'], now: number): boolean {
  const { status, approvalId, approvedAt, expiresAt } = approval;
  // The status alone doesn't lapse with time, so the dates have to be there as well. This also
  // rules out null before the dates are parsed.
  if (status !== 'approved' || !approvalId || !approvedAt || !expiresAt) return false;
  // Compared as milliseconds, since the same moment can be written with or without fractions of a
  // second and then differs as text.
  const [from, until] = [Date.parse(approvedAt), Date.parse(expiresAt)];
  return from <= now && from < until && now < until;
}
