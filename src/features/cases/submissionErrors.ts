// The ways in which sending a report can fail.
import { ApiError } from '~/core/server/request';
import { isPhoneFull } from '~/core/storage/isPhoneFull';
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

/**
 * What a failed attempt means for the next one; the first that applies to any part of the report. What can pass comes first, so
 * that one refused file doesn't keep the others here.
 */
const FAILURE_KINDS = ['signed_out', 'busy', 'unreachable', 'refused', 'too_large'] as const;
export type FailureKind = (typeof FAILURE_KINDS)[number];

/** The case exists, but some of its files are still on this phone alone. */
export class CaseEvidenceUploadError extends Error {
  override name = 'CaseEvidenceUploadError';
  readonly caseId: string;
  readonly failedCount: number;
  readonly kind: FailureKind;
  readonly retryAfterMs: number | undefined;

  constructor(caseId: string, failures: readonly unknown[]) {
    super(evidenceFailureMessage(failures.length));
    this.caseId = caseId;
    this.failedCount = failures.length;
    const kinds = failures.map(kindOfFailure);
    this.kind = FAILURE_KINDS.find((kind) => kinds.includes(kind)) ?? 'refused';
    this.retryAfterMs = Math.max(...failures.map(retryAfterOf)) || undefined;
  }
}

/** Something that sending needs can't be reached at the moment: the server, or this phone's own stores. */
export class UnreachableError extends Error {
  override name = 'UnreachableError';

  constructor(cause?: unknown) {
    super('Network request failed', { cause });
  }
}

const BUSY_STATUSES = [429, 502, 503, 504];

export function kindOfFailure(error: unknown): FailureKind {
  if (error instanceof CaseEvidenceUploadError) return error.kind;
  const isFullHere = !(error instanceof ApiError) && isPhoneFull(error);
  if (error instanceof UnreachableError || isAuthNetworkError(error) || isFullHere) return 'unreachable';
  if (isAuthMissingError(error)) return 'signed_out';
  const status = error instanceof ApiError ? (error.status ?? 0) : 0;
  if (status === 413) return 'too_large';
  return BUSY_STATUSES.includes(status) ? 'busy' : 'refused';
}

/** How long the server wants to be left alone. */
export function retryAfterOf(error: unknown): number {
  return ((error instanceof ApiError || error instanceof CaseEvidenceUploadError) && error.retryAfterMs) || 0;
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

  constructor(message = 'The report was changed after the consent was given.') {
    super(message);
  }
}

/** Its person has withdrawn the consent: it is not sent, and not asked about again. */
export class ConsentWithdrawnError extends ConsentOutdatedError {
  override name = 'ConsentWithdrawnError';
  readonly consentId: string;

  constructor(consentId: string) {
    super('The consent was withdrawn.');
    this.consentId = consentId;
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
