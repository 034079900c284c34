// Which partner organisations a report may be shared with right now. The maker's server names them, and one counts only
// when it accepts the very wording that this phone carries.

import {
  DORVA_PARTNER_STABLE_ID,
  getPartnerConsentEntry,
  getPartnerCopy,
  PARTNER_CALLBACK_CONSENT_VERSION,
  PARTNER_FOLLOW_UP_CONSENT_VERSION,
} from '~/data/partnerConsents';
import { type PartnerPathway, type PartnerProviderEntry, parsePartnerProviders } from '~/data/partnerProviders';
import { PARTNER_SHARING_COPY } from '~/i18n/partnerCopy';
import type { PartnerSharingAvailability } from './partnerChoice';

export type OfferedPartner = {
  stableId: string;
  /** Short, as in "DORVA". */
  name: string;
  /**
   * Comes from the server's entry, unlike name, which comes from the copy on this phone. For an
   * entry built from the flags it is the short name.
   */
  displayName: string;
  /**
   * Holds for the partner as a whole, not for a single pathway.
   */
  callback: boolean;
  /** Never empty. */
  pathways: PartnerPathway[];
};

type Flags = {
  features?: Readonly<Record<string, boolean>>;
  partnerConsentVersions?: Readonly<Record<string, string | null>>;
};

const PARTNER_ROUTING_FEATURE = 'partnerRouting';
const PARTNER_CALLBACK_FEATURE = 'partnerCallback';
const BOTH: PartnerPathway[] = ['referral', 'escalate'];

/** What the older feature flags say; they only exist for DORVA. */
export function getPartnerSharingAvailability({
  features = {},
  partnerConsentVersions: versions = {},
}: Flags): PartnerSharingAvailability {
  // Both comparisons are strict, so a missing flag, a missing version and a different version all
  // leave routing off.
  const routing =
    features[PARTNER_ROUTING_FEATURE] === true && versions.partner_follow_up === PARTNER_FOLLOW_UP_CONSENT_VERSION;
  // Builds on routing, which keeps the rule that a call-back is not offered without sharing.
  const callback =
    routing &&
    features[PARTNER_CALLBACK_FEATURE] === true &&
    versions.partner_callback === PARTNER_CALLBACK_CONSENT_VERSION;
  return { routing, callback };
}

/** DORVA comes first. An entry from the server overrides the flags, also when it withdraws DORVA. */
export function getOfferedPartners({
  partnerProviders,
  ...flags
}: Flags & { partnerProviders?: unknown }): OfferedPartner[] {
  const dorva = getPartnerSharingAvailability(flags);
  const listed = parsePartnerProviders(partnerProviders);
  // Looks at the list before offer filters it. A DORVA entry with no pathways or with another
  // wording therefore still blocks the entry from the flags; checking the filtered list instead
  // would bring a withdrawn DORVA back.
  const isListed = listed.some(({ stableId }) => stableId === DORVA_PARTNER_STABLE_ID);
  const candidates = dorva.routing && !isListed ? [dorvaEntry(dorva), ...listed] : listed;
  // A null from offer becomes an empty array, which flatMap flattens to nothing, so refused
  // candidates leave no gaps.
  const offered = candidates.flatMap((candidate) => offer(candidate, dorva) ?? []);
  // True counts as 1: with DORVA as a and another partner as b the result is 0 - 1 = -1, which
  // puts DORVA first. The others compare as 0 and keep their order, as the sort is stable. It
  // sorts in place, but on the new array from flatMap.
  return offered.sort((a, b) => Number(isDorva(b)) - Number(isDorva(a)));
}

const isDorva = ({ stableId }: { stableId: string }) => stableId === DORVA_PARTNER_STABLE_ID;

/**
 * Gives the flags the shape of a server entry, so that both sources pass the same checks in offer.
 * Without the call-back flag the version is null, which cannot count as a match there.
 */
const dorvaEntry = ({ callback }: PartnerSharingAvailability): PartnerProviderEntry => ({
  stableId: DORVA_PARTNER_STABLE_ID,
  displayName: PARTNER_SHARING_COPY.partnerShortName,
  followUpVersion: PARTNER_FOLLOW_UP_CONSENT_VERSION,
  callbackVersion: callback ? PARTNER_CALLBACK_CONSENT_VERSION : null,
  pathways: BOTH,
});

function offer(candidate: PartnerProviderEntry, dorva: PartnerSharingAvailability): OfferedPartner | null {
  const { stableId, displayName, pathways } = candidate;
  const known = getPartnerConsentEntry(stableId);
  const copy = getPartnerCopy(stableId);
  // The phone needs both a consent entry and copy for the partner, and the follow-up versions must
  // be equal: v2 from the server against v1 here gives null. An entry without pathways is refused
  // too, which keeps OfferedPartner.pathways filled.
  if (!known || !copy || candidate.followUpVersion !== known.followUpVersion || pathways.length === 0) return null;
  const flags = isDorva(candidate) ? dorva : { routing: false, callback: false };
  // Two missing call-back versions would compare as equal, so the null check keeps a partner
  // without call-back wording from being offered for calls. The pathways are copied so that a
  // caller who changes them does not alter BOTH.
  return {
    stableId,
    name: copy.partnerShortName,
    displayName,
    callback: flags.callback || (known.callbackVersion !== null && known.callbackVersion === candidate.callbackVersion),
    pathways: [...(flags.routing ? BOTH : pathways)],
  };
}

/**
 * Without a pathway, being offered at all is enough. An id that is null, undefined or not offered
 * matches no entry, and both answers are false.
 */
export function getPartnerAvailabilityFor(
  offered: readonly OfferedPartner[],
  partnerId: string | null | undefined,
  pathway?: PartnerPathway,
): PartnerSharingAvailability {
  const partner = offered.find(
    ({ stableId, pathways }) => stableId === partnerId && (!pathway || pathways.includes(pathway)),
  );
  return { routing: partner !== undefined, callback: partner?.callback ?? false };
}

export function shouldOfferPartnerSharingForProvider(
  provider: { id: string } | null | undefined,
  offered: readonly OfferedPartner[],
  pathway: PartnerPathway = 'referral',
): boolean {
  // A missing provider gives an undefined id, which equals no stableId, so the answer is false.
  return getPartnerAvailabilityFor(offered, provider?.id, pathway).routing;
}

/** The partner that is preselected if the person has not chosen one. */
export function getDefaultEscalationPartner(
  offered: readonly OfferedPartner[],
  preferredId?: string | null,
): string | null {
  const ids = offered.filter(({ pathways }) => pathways.includes('escalate')).map(({ stableId }) => stableId);
  // Tries the preferred partner, then DORVA, then the first that takes escalations. A preferred
  // "stranger" falls through to DORVA if DORVA is among the ids, and an empty list ends in null.
  // The check on id skips a preference that is null or undefined.
  return [preferredId, DORVA_PARTNER_STABLE_ID].find((id) => id && ids.includes(id)) ?? ids[0] ?? null;
}
