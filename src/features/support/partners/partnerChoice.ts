// How a person chooses to share a report with a partner organisation, and agrees to exact wordings. Each function gives a
// new record, and a new choice never takes over an old agreement.

import {
  DORVA_PARTNER_STABLE_ID,
  getPartnerCallbackTextId,
  getPartnerConsentEntry,
  getPartnerFollowUpTextIds,
} from '~/data/partnerConsents';
import type { PartnerPathway } from '~/data/partnerProviders';
import {
  isCallWanted,
  isSharingWanted,
  type PartnerCallback,
  type PartnerReconfirmationReason,
  type PartnerSharing,
} from '~/features/drafts/record/partnerSharing';
import { formatKenyanMobileForDisplay, normalizeKenyanMobile } from '~/i18n/kenyanMobile';

/** What may be offered for one partner; never `callback` without `routing`. */
export type PartnerSharingAvailability = { routing: boolean; callback: boolean };

/** The settings on the card; the number is kept as typed. */
export type PartnerSharingFormState = { requested: boolean; callbackRequested: boolean; phoneInput: string };

type Stored = PartnerSharing | null | undefined;

/** What was taken back is off. */
export function getPartnerSharingFormState(sharing: Stored): PartnerSharingFormState {
  const requested = isSharingWanted(sharing);
  return {
    requested,
    callbackRequested: requested && isCallWanted(sharing),
    phoneInput: formatKenyanMobileForDisplay(sharing?.callback?.phoneNumber ?? ''),
  };
}

/** A number that is typed but not wanted makes no difference. */
export function isSameDecision(a: PartnerSharingFormState, b: PartnerSharingFormState): boolean {
  return a.requested === b.requested && a.callbackRequested === b.callbackRequested;
}

export type PartnerSharingChoice =
  { ok: true; sharing: PartnerSharing } | { ok: false; error: 'invalid_callback_number' };

/** Choosing the same again keeps the agreements; any other choice asks for them again. */
export function buildPartnerSharingChoice(
  previous: Stored,
  form: PartnerSharingFormState,
  availability: PartnerSharingAvailability,
  partnerStableId: string = DORVA_PARTNER_STABLE_ID,
): PartnerSharingChoice {
  const requested = availability.routing && form.requested;
  const wantsCallback = requested && availability.callback && form.callbackRequested;
  const phoneNumber = wantsCallback ? normalizeKenyanMobile(form.phoneInput) : undefined;
  if (phoneNumber === null) return { ok: false, error: 'invalid_callback_number' };

  const isSame =
    previous?.partnerStableId === partnerStableId &&
    !previous.withdrawnAt &&
    previous.requested === requested &&
    (previous.callback?.requested === true) === wantsCallback &&
    previous.callback?.phoneNumber === phoneNumber;
  const { followUpConsent, callback } = isSame ? previous : {};
  return {
    ok: true,
    sharing: {
      partnerStableId,
      requested,
      ...(followUpConsent && { followUpConsent }),
      ...(phoneNumber && {
        callback: { requested: true, phoneNumber, ...(callback?.consent && { consent: callback.consent }) },
      }),
    },
  };
}

/**
 * Each confirmation is a new agreement, and the earlier ones are removed together with the server's records of them.
 */
export function withPartnerConsentAgreement(
  sharing: PartnerSharing,
  pathway: PartnerPathway,
  at = new Date(),
): PartnerSharing {
  const { partnerStableId, requested } = sharing;
  const entry = getPartnerConsentEntry(partnerStableId);
  const textIds = getPartnerFollowUpTextIds(partnerStableId);
  if (!entry || !textIds) return { partnerStableId, requested };
  const agreedAt = at.toISOString();
  const callback = requestedCallback(sharing);
  const textId = getPartnerCallbackTextId(partnerStableId);
  const consent = entry.callbackVersion && textId ? { version: entry.callbackVersion, textId, agreedAt } : undefined;
  return {
    partnerStableId,
    requested,
    followUpConsent: { version: entry.followUpVersion, textId: textIds[pathway], agreedAt },
    ...(callback && { callback: { ...callback, ...(consent && { consent }) } }),
  };
}

/** Whether the person agreed to the current text for this way of sharing, and to a callback if they asked for one. */
export function hasPartnerConsentAgreement(sharing: Stored, pathway: PartnerPathway): boolean {
  if (!sharing || !isSharingWanted(sharing)) return false;
  const { partnerStableId, followUpConsent, callback } = sharing;
  const entry = getPartnerConsentEntry(partnerStableId);
  if (!entry || followUpConsent?.version !== entry.followUpVersion) return false;
  if (followUpConsent.textId !== getPartnerFollowUpTextIds(partnerStableId)?.[pathway]) return false;
  if (callback?.requested !== true) return true;
  return (
    entry.callbackVersion !== null &&
    callback.consent?.version === entry.callbackVersion &&
    callback.consent.textId === getPartnerCallbackTextId(partnerStableId) &&
    !callback.withdrawnAt &&
    normalizeKenyanMobile(callback.phoneNumber) !== null
  );
}

/** Keeps only the wish to share: nothing is sent to the partner until the person confirms again. */
export function requirePartnerReconfirmation(
  sharing: PartnerSharing,
  reason: PartnerReconfirmationReason,
  at = new Date(),
): PartnerSharing {
  const { partnerStableId, requested } = sharing;
  const callback = requestedCallback(sharing);
  const outcome = { status: 'needs_confirmation', reason, at: at.toISOString() } as const;
  return { partnerStableId, requested, ...(callback && { callback }), outcome };
}

function requestedCallback({ callback }: PartnerSharing): PartnerCallback | undefined {
  if (callback?.requested !== true) return undefined;
  return { requested: true, ...(callback.phoneNumber && { phoneNumber: callback.phoneNumber }) };
}
