// Whether reports may leave: only if the maker's server has allowed it recently. Built-in or stored settings never switch
// it on. And whether they may wait for that.
import { appConfig } from '~/core/config/env';
import {
  getRuntimeConfigSnapshot,
  isRuntimeConfigHydrated,
  isRuntimeConfigUnanswered,
  type RuntimeConfigSnapshot,
  refreshRemoteRuntimeConfig,
  subscribeToRuntimeConfigHydrated,
} from '~/core/config/runtimeConfig';
import { noteFailure } from '~/core/diagnostics/noteFailure';

export const CASE_SUBMISSION_FEATURE = 'caseSubmission';
const SHORTEST_MAX_AGE_MS = 300_000;
/** The phone's clock may have been set back since then. */
const MAX_AHEAD_MS = 60_000;

export type CaseSubmissionDecision =
  { enabled: true; reason: 'enabled' } | { enabled: false; reason: 'config_missing' | 'config_stale' | 'flag_off' };

export function isCaseSubmissionEnabled(now = Date.now()): boolean {
  return getCaseSubmissionDecision(getRuntimeConfigSnapshot(), now).enabled;
}

/** What the server said last since the app was opened, however long ago. */
function lastAnswer(): boolean | undefined {
  const { source, features } = getRuntimeConfigSnapshot();
  return source === 'remote' ? features[CASE_SUBMISSION_FEATURE] === true : undefined;
}

/** Whether a report that somebody agrees to send may wait until it can go. A server that has not answered has not refused it. */
export const mayReportsWait = () => lastAnswer() ?? isRuntimeConfigUnanswered();

export const areReportsRefused = () => lastAnswer() === false;

export function getCaseSubmissionDecision(
  { source, appliedAt, features }: Pick<RuntimeConfigSnapshot, 'source' | 'appliedAt' | 'features'>,
  now = Date.now(),
  maxAgeMs = getCaseSubmissionMaxAgeMs(),
): CaseSubmissionDecision {
  if (source !== 'remote' || !appliedAt) return { enabled: false, reason: 'config_missing' };
  const age = now - Date.parse(appliedAt);
  if (!(age <= maxAgeMs && age >= -MAX_AHEAD_MS)) return { enabled: false, reason: 'config_stale' };
  return features[CASE_SUBMISSION_FEATURE] === true
    ? { enabled: true, reason: 'enabled' }
    : { enabled: false, reason: 'flag_off' };
}

/** Asks the server anew unless it has said yes lately. */
export async function askWhetherReportsMayLeave(): Promise<boolean> {
  if (!isCaseSubmissionEnabled()) {
    await refreshRemoteRuntimeConfig().catch((error) => noteFailure('whether reports may be sent is unknown', error));
  }
  return isCaseSubmissionEnabled();
}

let renewal: Promise<void> | undefined;

/** Asks the server again if its last answer was lost or has grown too old. */
export function renewCaseSubmissionDecision(): Promise<void> {
  renewal ??= renew().finally(() => {
    renewal = undefined;
  });
  return renewal;
}

async function renew(): Promise<void> {
  // The answer to the question at the start may still come.
  if (!isRuntimeConfigHydrated()) await new Promise<void>((go) => void subscribeToRuntimeConfigHydrated(go));
  // Here a fresh "no" is good enough, too.
  const { reason } = getCaseSubmissionDecision(getRuntimeConfigSnapshot());
  if (reason !== 'flag_off') await askWhetherReportsMayLeave();
}

/** The time of three missed refreshes, but at least five minutes. */
export function getCaseSubmissionMaxAgeMs(refreshSeconds = appConfig.remoteConfig.refreshSeconds): number {
  return Math.max(SHORTEST_MAX_AGE_MS, 3 * Math.max(1, refreshSeconds) * 1000);
}
