// Explains why the server refused to share a report with a partner.
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import {
  PARTNER_ROUTING_CONFLICT_REASONS,
  type PartnerReconfirmationReason,
  type PartnerRoutingConflictReason,
} from '~/features/drafts/record/partnerSharing';

export type PartnerRoutingFailure =
  | { kind: 'unavailable' }
  | { kind: 'callback_unavailable' }
  | { kind: 'conflict'; reason: PartnerRoutingConflictReason };

const PARTNER_UNAVAILABLE_REASON = 'partner_unavailable';
const PARTNER_CALLBACK_UNAVAILABLE_REASON = 'partner_callback_unavailable';

/** `null`: the failure has nothing to do with the partner. */
export function classifyPartnerRoutingFailure(error: unknown): PartnerRoutingFailure | null {
  // Anything can be thrown, so null and undefined are replaced by an empty object before they are
  // taken apart; a string merely has no status. The cast checks nothing at run time, which is why
  // both fields stay unknown until they are compared.
  const { status, details } = (error ?? {}) as { status?: unknown; details?: { reason?: unknown } | null };
  const reason = details?.reason;
  if (status === 503 && reason === PARTNER_UNAVAILABLE_REASON) return { kind: 'unavailable' };
  if (status === 503 && reason === PARTNER_CALLBACK_UNAVAILABLE_REASON) return { kind: 'callback_unavailable' };
  // Returns the listed constant rather than the server's value, which gives it the narrow type
  // without a cast. A reason such as 4 matches nothing.
  const conflict = PARTNER_ROUTING_CONFLICT_REASONS.find((known) => known === reason);
  return status === 409 && conflict ? { kind: 'conflict', reason: conflict } : null;
}

export function getPartnerRoutingConflictMessage(
  reason: PartnerReconfirmationReason,
  partnerId?: string | null,
): string {
  const { errors } = getPartnerSharingCopyFor(partnerId);
  // This reason has a key of its own in the copy; the others serve as keys themselves, so a new
  // reason needs a text under its exact name.
  return reason === 'confirmation_required' ? errors.confirmationRequired : errors[reason];
}
