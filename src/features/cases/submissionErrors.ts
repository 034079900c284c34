// How sending a report can end, for whoever decides what becomes of it.
import type { PartnerReconfirmationReason } from '../drafts/partnerSharing';
import { isAuthNetworkError } from '../session/authErrors';
import { getPartnerRoutingConflictMessage } from '../support/partnerRoutingFailure';

/** The person is about to delete everything: whatever is under way stops and stays as it is. */
export class PrivacyDeleteSyncCancelledError extends Error {
  override name = 'PrivacyDeleteSyncCancelledError';

  constructor() {
    super('Offline sync paused for privacy delete.');
  }
}

/** The report was deleted, closed or taken back while it was being sent. Nobody has to hear of it. */
export class ReportGoneError extends Error {
  override name = 'ReportGoneError';

  constructor() {
    super('The report is no longer there to be sent.');
  }
}

/** The case exists, but some of its files are still on this phone alone. */
export class CaseEvidenceUploadError extends Error {
  override name = 'CaseEvidenceUploadError';
  readonly caseId: string;
  readonly failedCount: number;
  /** Nothing but the connection was in the way. */
  readonly isUnreachable: boolean;

  constructor(caseId: string, failedCount: number, { isUnreachable = false } = {}) {
    super(evidenceFailureMessage(failedCount));
    this.caseId = caseId;
    this.failedCount = failedCount;
    this.isUnreachable = isUnreachable;
  }
}

/** What the sending needs can't be reached for now, and nothing is wrong with the report. */
export class UnreachableError extends Error {
  override name = 'UnreachableError';

  constructor(cause?: unknown) {
    super('Network request failed', { cause });
  }
}

export function isUnreachable(error: unknown): boolean {
  if (error instanceof CaseEvidenceUploadError) return error.isUnreachable;
  return error instanceof UnreachableError || isAuthNetworkError(error);
}

export function evidenceFailureMessage(count: number): string {
  return count === 1
    ? 'One evidence item did not upload. The report is queued for retry.'
    : `${count} evidence items did not upload. The report is queued for retry.`;
}

const AUTH_PHRASES = [
  'invalid or expired token',
  'jwt verification failed',
  'no authenticated api session',
  'unauthorized',
  'not authenticated',
];

/** The server, or the phone for it, asks who is speaking. */
export function isAuthMissingError(error: unknown): boolean {
  const { status, message } = (error ?? {}) as { status?: unknown; message?: unknown };
  const text = typeof message === 'string' ? message : typeof error === 'string' ? error : JSON.stringify(error);
  return status === 401 || AUTH_PHRASES.some((phrase) => (text ?? '').toLowerCase().includes(phrase));
}

/** The report was changed since its person agreed to send it; it waits for a new consent. */
export class ConsentOutdatedError extends Error {
  override name = 'ConsentOutdatedError';

  constructor() {
    super('The report was changed after the consent was given.');
  }
}

/** The person has decided otherwise while the report was on its way: nothing more of it may leave the phone. */
export function isTakenBack(error: unknown): boolean {
  return (
    error instanceof ReportGoneError ||
    error instanceof ConsentOutdatedError ||
    error instanceof PrivacyDeleteSyncCancelledError
  );
}

/** Only the person can settle this: they have to confirm sharing with the partner again, or turn it off. */
export class PartnerRoutingConflictError extends Error {
  override name = 'PartnerRoutingConflictError';
  readonly reason: PartnerReconfirmationReason;

  constructor(reason: PartnerReconfirmationReason, partnerId?: string | null) {
    super(getPartnerRoutingConflictMessage(reason, partnerId));
    this.reason = reason;
  }
}
