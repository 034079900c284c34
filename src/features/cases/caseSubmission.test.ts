import { getCaseSubmissionDecision, getCaseSubmissionMaxAgeMs } from './caseSubmission';

const NOW = Date.parse('2026-03-01T12:00:00Z');
const MINUTE = 60_000;
const applied = (ago: number) => new Date(NOW - ago).toISOString();
const on = { caseSubmission: true };

test.each([
  ['said four minutes ago', { source: 'remote', appliedAt: applied(4 * MINUTE), features: on }, 'enabled'],
  ['said six minutes ago', { source: 'remote', appliedAt: applied(6 * MINUTE), features: on }, 'config_stale'],
  ['a little ahead of the clock', { source: 'remote', appliedAt: applied(-MINUTE / 2), features: on }, 'enabled'],
  ['far ahead of the clock', { source: 'remote', appliedAt: applied(-2 * MINUTE), features: on }, 'config_stale'],
  ['at no readable time', { source: 'remote', appliedAt: 'soon', features: on }, 'config_stale'],
  ['only stored on the phone', { source: 'override', appliedAt: applied(0), features: on }, 'config_missing'],
  ['only built in', { source: 'bundled', features: on }, 'config_missing'],
  ['without the switch', { source: 'remote', appliedAt: applied(0), features: {} }, 'flag_off'],
] as const)('a configuration %s: %j gives %s', (_what, snapshot, reason) => {
  expect(getCaseSubmissionDecision(snapshot, NOW, getCaseSubmissionMaxAgeMs(60)).reason).toBe(reason);
});

test('a slow refresh gives the switch more time', () => {
  expect([60, 600].map(getCaseSubmissionMaxAgeMs)).toEqual([5 * MINUTE, 30 * MINUTE]);
});
