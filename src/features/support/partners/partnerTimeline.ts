// What a partner organisation did with a report, from the events of its case, in the partner's own words.
import { getPartnerCopy } from '~/data/partnerConsents';
import { formatCopy } from '~/i18n/formatCopy';
import { NEUTRAL_PARTNER_COPY, PARTNER_SHARING_COPY, type PartnerCopy, withPartnerName } from '~/i18n/partnerCopy';

/**
 * One list feeds both the type and the check at run time, so a status added here reaches both.
 */
export const PARTNER_REFERRAL_STATUSES = ['new', 'acknowledged', 'in_progress', 'referred_onward', 'closed'] as const;
export type PartnerReferralStatus = (typeof PARTNER_REFERRAL_STATUSES)[number];
/**
 * Wider than the referral statuses: it also has states that no partner reports, such as 'pending'
 * or 'withdrawn'.
 */
export type PartnerSharingState = keyof PartnerCopy['status'];

/** The fields of a server case's event that are used here. */
export type PartnerEvent = {
  eventType: string;
  createdAt: string | Date;
  payload?: Readonly<Record<string, unknown>> | null;
};

export type PartnerCaseEventEntry = {
  title: string;
  body: string;
  partnerStatus: PartnerReferralStatus;
  reference: string | null;
};

/**
 * When this is the name, `named` leaves the text alone and so keeps its capital or small letter.
 */
const NEUTRAL_NAME = NEUTRAL_PARTNER_COPY.partnerShortName;
/** The maker's test partner. */
const TEST_PARTNER = { id: 'test-partner', name: 'Test partner' };

/**
 * `satisfies` makes a status without a body text fail to compile, while `as const` keeps the exact
 * keys for the lookup.
 */
const STATUS_BODY = {
  new: 'newBody',
  acknowledged: 'acknowledgedBody',
  in_progress: 'inProgressBody',
  referred_onward: 'referredOnwardBody',
  closed: 'closedBody',
} as const satisfies Record<PartnerReferralStatus, keyof PartnerCopy['timeline']>;

export function isPartnerReferralStatus(value: unknown): value is PartnerReferralStatus {
  return PARTNER_REFERRAL_STATUSES.some((status) => status === value);
}

/**
 * `null` means that the app can't name this partner, and its events are then not told.
 */
export function getPartnerDisplayName(partnerId: unknown): string | null {
  return getPartnerCopy(partnerId)?.partnerShortName ?? (partnerId === TEST_PARTNER.id ? TEST_PARTNER.name : null);
}

/** A partner without texts of its own gets the neutral ones, with its name put in. */
const named = (text: string, name: string) =>
  text.replace(/this partner/gi, (neutral) => (name === NEUTRAL_NAME ? neutral : name));

export function getPartnerSharingStateLabel(
  state: PartnerSharingState,
  name: string = PARTNER_SHARING_COPY.partnerShortName,
  partnerId?: string | null,
): string {
  // Without an id, the name is put into the default texts.
  if (!partnerId) return withPartnerName(PARTNER_SHARING_COPY.status[state], name);
  // A partner's own label is used as it is and `name` is ignored; only the neutral label takes the
  // name.
  return getPartnerCopy(partnerId)?.status[state] ?? named(NEUTRAL_PARTNER_COPY.status[state], name);
}

/** `null` for an event that no partner had a part in. */
export function describePartnerCaseEvent({ eventType, payload }: PartnerEvent): PartnerCaseEventEntry | null {
  // A missing payload becomes an empty object, which then ends at the name check.
  const { partner, partner_status, reference, actor } = payload ?? {};
  const name = getPartnerDisplayName(partner);
  if (!name) return null;
  const own = getPartnerCopy(partner);
  const { timeline } = own ?? NEUTRAL_PARTNER_COPY;
  // Own texts already name their partner, so only the neutral ones need the name put in.
  const say = (text: string) => (own ? text : named(text, name));
  const status = isPartnerReferralStatus(partner_status) ? partner_status : null;

  if (eventType === 'partner_routed') {
    // Without a usable reference its whole sentence is cut, with the space before it, so that
    // `{reference}` never shows.
    const known = typeof reference === 'string' ? reference : null;
    const routed =
      known === null
        ? timeline.routedBody.replace(/\s*Your reference is \{reference\}\./, '')
        : formatCopy(timeline.routedBody, { reference: known });
    // Routing alone is enough for an entry: a missing or unknown status counts as 'new', and the
    // body joins the routing text with that status's text.
    return {
      title: say(timeline.routedTitle),
      body: say(`${routed} ${timeline[STATUS_BODY[status ?? 'new']]}`),
      partnerStatus: status ?? 'new',
      reference: known,
    };
  }
  // A change of status is stricter. It needs the partner as actor and a status from the list, so
  // 'paused' gives no entry.
  if (eventType !== 'status_change' || actor !== 'partner' || !status) return null;
  return {
    title: getPartnerSharingStateLabel(status, name, typeof partner === 'string' ? partner : null),
    body: say(timeline[STATUS_BODY[status]]),
    partnerStatus: status,
    reference: null,
  };
}
