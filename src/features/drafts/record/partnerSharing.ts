// What a report says about being shared with a partner organisation.

/** The agreement to one exact text. */
export type ConsentStamp = {
  version: string;
  textId: string;
  agreedAt: string;
  /** The id of the consent at the maker's server. */
  recordId?: string;
};

export type PartnerCallback = {
  requested: boolean;
  /** Starts with "+254". Deleted as soon as nobody needs it any more. */
  phoneNumber?: string;
  consent?: ConsentStamp;
  withdrawnAt?: string;
};

export const PARTNER_ROUTING_CONFLICT_REASONS = [
  'partner_not_accepting',
  'partner_consent_missing',
  'callback_consent_missing',
] as const;
export type PartnerRoutingConflictReason = (typeof PARTNER_ROUTING_CONFLICT_REASONS)[number];
export type PartnerReconfirmationReason = PartnerRoutingConflictReason | 'confirmation_required';

export type PartnerRoutingOutcome =
  | { status: 'unavailable'; at: string }
  | { status: 'needs_confirmation'; reason: PartnerReconfirmationReason; at: string }
  | {
      status: 'routed';
      reference: string;
      partnerStatus: string;
      callbackShared: boolean;
      callbackNotShared?: true;
      at: string;
    };

export type PartnerSharing = {
  partnerStableId: string;
  requested: boolean;
  followUpConsent?: ConsentStamp;
  /** Set only while a callback is requested. */
  callback?: PartnerCallback;
  withdrawnAt?: string;
  /** True if the partner could not accept the callback when the report was sent. */
  callbackDropped?: boolean;
  outcome?: PartnerRoutingOutcome;
};

/** Whether the person still wants the report shared. */
export function isSharingWanted(sharing: PartnerSharing | null | undefined): boolean {
  return sharing?.requested === true && !sharing.withdrawnAt;
}

export function isCallWanted(sharing: PartnerSharing | null | undefined): boolean {
  return sharing?.callback?.requested === true && !sharing.callback.withdrawnAt;
}

/** The report without the wish for a call, for whoever doesn't get the number. */
export function withoutCall<Report extends { partnerSharing?: PartnerSharing }>(report: Report): Report {
  return { ...report, partnerSharing: report.partnerSharing && { ...report.partnerSharing, callback: undefined } };
}

/** The ids of the server's consents: first for sharing, then for the callback. */
export function getPartnerConsentRecordIds(sharing: PartnerSharing | null | undefined): string[] {
  return [sharing?.followUpConsent?.recordId, sharing?.callback?.consent?.recordId].filter((id) => !!id) as string[];
}

/** The answer to the sending got lost: the partner may have the report, though this phone knows of no case. */
export function mayBeWithPartner({
  partnerSharing,
  unansweredConsentId,
}: {
  partnerSharing?: PartnerSharing;
  unansweredConsentId?: string;
}): boolean {
  return unansweredConsentId !== undefined && getPartnerConsentRecordIds(partnerSharing).length > 0;
}

/** Whether the partner got the report, or may have. */
export function wasWithPartner(report: { partnerSharing?: PartnerSharing; unansweredConsentId?: string }): boolean {
  return report.partnerSharing?.outcome?.status === 'routed' || mayBeWithPartner(report);
}

/** The partner takes no reports at present: confirming again would change nothing. */
export function isPartnerClosed(sharing: PartnerSharing | undefined): boolean {
  const { outcome } = sharing ?? {};
  return outcome?.status === 'needs_confirmation' && outcome.reason === 'partner_not_accepting';
}

/** Keeps the time of the first withdrawal. The agreements are kept too, because they say what was withdrawn. */
export function markPartnerSharingWithdrawn(
  sharing: PartnerSharing,
  scope: 'follow_up' | 'callback',
  now = new Date(),
): PartnerSharing {
  const stamp = now.toISOString();
  const next = { ...sharing };
  if (sharing.callback) {
    const { phoneNumber: _, ...callback } = sharing.callback;
    next.callback = { ...callback, withdrawnAt: callback.withdrawnAt ?? stamp };
  }
  if (scope === 'follow_up') next.withdrawnAt = sharing.withdrawnAt ?? stamp;
  return next;
}
