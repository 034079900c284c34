// Withdrawing a consent that the server may hold too: first on this phone, where it holds at once, then there.
import { ApiError } from '~/core/server/request';
import { withStartupFallback } from '~/core/startupTiming';
import {
  type ConsentRecord,
  confirmRemoteConsentWithdrawal,
  isConsentRecord,
  listPrivacyHistory,
  requiresRemoteWithdrawal,
  withdrawConsent,
} from './consentLedger';
import { withdrawServerConsent } from './serverConsents';

const LAST_TRY_MS = 4000;

export type WithdrawalResult = { consent: ConsentRecord; remote: 'not_applicable' | 'confirmed' };

/**
 * The consent is withdrawn on this phone, but the server has not confirmed it. Trying again repeats only the server's
 * part.
 */
export class RemoteConsentWithdrawalPendingError extends Error {
  override name = 'RemoteConsentWithdrawalPendingError';

  constructor(cause: unknown) {
    super('Local future processing is stopped, but remote withdrawal is not yet confirmed.', { cause });
  }
}

/** Only the account that gave the consent can withdraw it on the server. */
export const isOfAnotherAccount = (error: unknown) =>
  error instanceof RemoteConsentWithdrawalPendingError && error.cause instanceof ApiError && error.cause.status === 404;

export async function withdrawConsentForFutureProcessing(id: string): Promise<WithdrawalResult> {
  const consent = await withdrawConsent(id);
  if (!requiresRemoteWithdrawal(consent.purpose)) return { consent, remote: 'not_applicable' };
  if (consent.remoteWithdrawalStatus === 'confirmed') return { consent, remote: 'confirmed' };
  try {
    await withdrawServerConsent(id);
    return { consent: await confirmRemoteConsentWithdrawal(id), remote: 'confirmed' };
  } catch (error) {
    throw new RemoteConsentWithdrawalPendingError(error);
  }
}

/** Returns how many withdrawals the server still has to hear of. Never rejects, and takes a few seconds at most. */
export async function retryPendingWithdrawals(): Promise<number> {
  const pending = await listPendingWithdrawals().catch(() => []);
  let left = pending.length;
  const tries = pending.map(async (id) => {
    await withdrawConsentForFutureProcessing(id);
    left -= 1;
  });
  await withStartupFallback(Promise.allSettled(tries), LAST_TRY_MS, undefined);
  return left;
}

/** The consents that the server still takes for given. */
export async function listPendingWithdrawals(): Promise<string[]> {
  const history = await listPrivacyHistory();
  return history
    .filter((entry) => isConsentRecord(entry) && entry.remoteWithdrawalStatus === 'pending')
    .map(({ id }) => id);
}

/** For when the ledger is gone: true if the server has heard of all of them. Never rejects, and takes a few seconds at most. */
export async function withdrawAllOnServer(ids: readonly string[], token: string): Promise<boolean> {
  const tries = Promise.all(ids.map((id) => withdrawServerConsent(id, token)));
  const hasHeard = tries.then(
    () => true,
    () => false,
  );
  return withStartupFallback(hasHeard, LAST_TRY_MS, false);
}

/** Also for a consent that was given on another phone, and on a phone that is too full to note it: then only the server can hear. */
export async function withdrawPartnerConsent(id: string): Promise<void> {
  try {
    await withdrawConsentForFutureProcessing(id);
  } catch (error) {
    if (error instanceof RemoteConsentWithdrawalPendingError) throw error;
    await withdrawServerConsent(id);
  }
}
