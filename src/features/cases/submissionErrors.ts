// The ways in which sending a report can fail.
import type { PartnerReconfirmationReason } from '~/features/drafts/record/partnerSharing';
import { isAuthNetworkError } from '~/features/session/authErrors';
import { getPartnerRoutingConflictMessage } from '~/features/support/partners/partnerRoutingFailure';

/** The person is deleting everything: running work stops and leaves its state unchanged. */
export class PrivacyDeleteSyncCancelledError extends Error {
  override name = 'PrivacyDeleteSyncCancelledError';

  constructor() {
    super('Offline sync paused for privacy delete.');
  }
}

/** The report was deleted, closed or cancelled while it was being sent. The person needs no message. */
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
  /** Only the connection failed. */
  readonly isUnreachable: boolean;

  constructor(caseId: string, failedCount: number, { isUnreachable = false } = {}) {
    super(evidenceFailureMessage(failedCount));
    this.caseId = caseId;
    this.failedCount = failedCount;
    this.isUnreachable = isUnreachable;
  }
}

/** Something that sending needs can't be reached at the moment. The report itself is fine. */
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

/** The server needs a sign-in. */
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

/** Only the person can resolve this, by confirming the sharing with the partner again or turning it off. */
export class PartnerRoutingConflictError extends Error {
  override name = 'PartnerRoutingConflictError';
  readonly reason: PartnerReconfirmationReason;
  readonly partnerId: string | undefined;

  constructor(reason: PartnerReconfirmationReason, partnerId?: string) {
    super(getPartnerRoutingConflictMessage(reason, partnerId));
    this.reason = reason;
    this.partnerId = partnerId;
  }
}
