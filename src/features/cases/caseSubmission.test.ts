/*
 * Checks both questions the module answers: whether reports may leave now, and whether they may
 * wait. The first table hands made-up snapshots and a fixed clock straight to the decision, so no
 * server is involved. The last one plays a row of server answers through a fake fetch into the
 * config module, then asks both questions an hour later.
 */
import type * as Config from '~/core/config/runtimeConfig';
import type * as Submission from './caseSubmission';
import { getCaseSubmissionDecision, getCaseSubmissionMaxAgeMs } from './caseSubmission';

const NOW = Date.parse('2026-03-01T12:00:00Z');
const MINUTE = 60_000;
/**
 * A negative `ago` gives a time after NOW: -MINUTE / 2 lands thirty seconds ahead, within the
 * minute that is tolerated.
 */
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
  // For 60 seconds the limit is 3 * 60 * 1000 = 180,000 ms, raised to the floor of 300,000: four
  // minutes pass, six do not.
  expect(getCaseSubmissionDecision(snapshot, NOW, getCaseSubmissionMaxAgeMs(60)).reason).toBe(reason);
});

test('a slow refresh gives the switch more time', () => {
  expect([60, 600].map(getCaseSubmissionMaxAgeMs)).toEqual([5 * MINUTE, 30 * MINUTE]);
});

const answer = (isOn: boolean) => () => Response.json({ features: { caseSubmission: isOn } });
const noLine = () => Promise.reject(new TypeError('Network request failed'));
const refusal = (status: number) => () => new Response('', { status });

test.each<[string, (() => Response | Promise<Response>)[], boolean]>([
  ['was never asked', [], true],
  ['could not be reached', [noLine], true],
  ['was in trouble', [refusal(503)], true],
  ['does not know the question', [noLine, refusal(404)], false],
  ['said yes, and was never reached again', [answer(true), noLine], true],
  ['said no, and was never reached again', [answer(false), noLine], false],
  ['said no in the end', [noLine, answer(true), answer(false)], false],
])('a report may wait if nobody has said no. A server that %s', async (_what, answers, mayWait) => {
  // As at a start of the app.
  jest.resetModules();
  // Required after the reset, so that both get fresh state and share it; the imports at the top
  // still hold the earlier modules.
  const { refreshRemoteRuntimeConfig } = require('~/core/config/runtimeConfig') as typeof Config;
  const submission = require('./caseSubmission') as typeof Submission;
  for (const give of answers) {
    jest.spyOn(globalThis, 'fetch').mockImplementation(async () => give());
    await refreshRemoteRuntimeConfig().catch(() => {});
  }
  // By now even a "yes" is too old to enable anything, so the second expected value is false in
  // every row, while waiting ignores the age.
  jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 60 * MINUTE);
  expect([submission.mayReportsWait(), submission.isCaseSubmissionEnabled()]).toEqual([mayWait, false]);
  jest.restoreAllMocks();
});
