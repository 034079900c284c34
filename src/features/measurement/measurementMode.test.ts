/*
 * Tests when moderated measurement may be on. The controls built into the app must give a refusal;
 * an opened copy of them with a matching build must pass inside its approval window. The table
 * then breaks that passing pair row by row and expects the reason for each break.
 */
import { evaluateMeasurementMode, getMeasurementModeDecision, MODERATED_TEST_CONTROLS } from './measurementMode';

const built = MODERATED_TEST_CONTROLS;
const from = '2026-08-01T00:00:00Z';
const until = '2026-09-01T00:00:00Z';
/**
 * The roles come from the built record; status, id and both times are filled in, since a null in
 * these refuses the approval.
 */
const approval = { ...built.approval, status: 'approved', approvalId: 'a', approvedAt: from, expiresAt: until };
/**
 * A record that passes each check together with the build below; the cases start from it.
 */
const open = {
  ...built,
  capability: { status: 'enabled', reason: null },
  approval,
  consent: { ...built.consent, requiredVersion: 'c1' },
  retention: { ...built.retention, hours: 24 },
};
const build = {
  enabled: true,
  controlVersion: built.controlVersion,
  environment: 'staging',
  buildProfile: 'preview',
};

test('this build measures nobody, whatever its settings say', () => {
  const off = { enabled: false, reason: 'measurement_capability_disabled', controls: built };
  expect(getMeasurementModeDecision()).toEqual(off);
  expect(evaluateMeasurementMode(build)).toEqual(off);
});

test('an approved record and a matching build switch it on, within the window alone', () => {
  const at = (time: string) => evaluateMeasurementMode(build, open, new Date(time));
  expect(at(from)).toEqual({ enabled: true, controls: open });
  // The end itself is already outside the window, and so is the second before its start.
  for (const time of [until, '2026-07-31T23:59:59Z']) {
    expect(at(time)).toMatchObject({ reason: 'measurement_approval_missing_or_expired' });
  }
});

// Each row holds the expected reason, a change to the build and the record. The row with both a
// disabled capability and a disabled flag pins the order: the capability is reported. 169 hours is
// one above the limit, and expiresAt equal to from leaves an empty window.
test.each<[string, object, object]>([
  ['measurement_controls_invalid', {}, { ...open, note: 'x' }],
  ['measurement_controls_invalid', {}, { ...open, retention: { ...open.retention, hours: 169 } }],
  ['measurement_controls_invalid', {}, { ...open, capability: { status: 'enabled', reason: 'x' } }],
  ['measurement_controls_invalid', {}, { ...open, runtime: { ...open.runtime, productionAllowed: true } }],
  ['measurement_capability_disabled', { enabled: false }, { ...open, capability: built.capability }],
  ['measurement_build_flag_disabled', { enabled: false }, open],
  ['measurement_control_version_mismatch', { controlVersion: undefined }, open],
  ['measurement_environment_not_allowed', { environment: 'development' }, open],
  ['measurement_build_profile_not_allowed', { buildProfile: undefined }, open],
  ['measurement_approval_missing_or_expired', {}, { ...open, approval: { ...approval, approvalId: null } }],
  ['measurement_approval_missing_or_expired', {}, { ...open, approval: { ...approval, expiresAt: from } }],
  ['measurement_consent_or_retention_unapproved', {}, { ...open, retention: built.retention }],
])('%s', (reason, change, record) => {
  // Judged at the first moment of the window, so a row that leaves the approval alone can't fail
  // because of the time.
  expect(evaluateMeasurementMode({ ...build, ...change }, record, new Date(from))).toMatchObject({ reason });
});
