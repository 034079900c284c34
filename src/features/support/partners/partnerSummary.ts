// The state of a case at the partner organisation that it was shared with.
import { DORVA_PARTNER_STABLE_ID } from '~/data/partnerConsents';
import type { PartnerSharing } from '~/features/drafts/record/partnerSharing';
import { NEUTRAL_PARTNER_COPY } from '~/i18n/partnerCopy';
import { getPartnerRoutingConflictMessage } from './partnerRoutingFailure';
import {
  describePartnerCaseEvent,
  getPartnerDisplayName,
  getPartnerSharingStateLabel,
  isPartnerReferralStatus,
  type PartnerEvent,
  type PartnerSharingState,
} from './partnerTimeline';

export type PartnerSharingSummary = {
  state: PartnerSharingState;
  label: string;
  reference: string | null;
  callbackShared: boolean;
  /** "all_reports": this phone can't tell which consent is this report's, so only all of them can be withdrawn. */
  stopSharing: 'available' | 'all_reports' | 'not_applicable';
  /** Why the person has to confirm sharing again. */
  attentionMessage: string | null;
};

/**
 * Either side can be missing: a phone that lost its record has only events, and a report that
 * still waits has only `sharing`.
 */
type PartnerCase = { sharing?: PartnerSharing | null; events: readonly PartnerEvent[] };

/** `null` when there is nothing to tell. */
export function summarizePartnerSharing({ sharing, events }: PartnerCase): PartnerSharingSummary | null {
  const entries = events
    .flatMap((event) => {
      // Events that no nameable partner had a part in give `null` and drop out here, so they can
      // set neither state nor reference.
      const entry = describePartnerCaseEvent(event);
      // An unreadable date gives NaN, which would break the sort; as 0 it counts as the oldest.
      return entry ? [{ entry, event, at: new Date(event.createdAt).getTime() || 0 }] : [];
    })
    .sort((a, b) => a.at - b.at);
  // The earliest routing, since the entries are sorted by now.
  const routed = entries.find(({ event }) => event.eventType === 'partner_routed');
  const outcome = sharing?.outcome;
  const result = outcome?.status === 'routed' ? outcome : null;
  // The sort is stable, so of two events at the same moment the one later in the list decides the
  // state.
  const state = stateOf(sharing, entries.at(-1)?.entry.partnerStatus);
  if (!state) return null;

  // `||` and not `??`, so that an empty id also falls back to the event's partner.
  const partnerId = sharing?.partnerStableId || partnerOf(routed?.event);
  // An id without a known name gets the neutral name. With no id at all the name stays undefined,
  // and the label uses its default.
  const name = getPartnerDisplayName(partnerId) ?? (partnerId ? NEUTRAL_PARTNER_COPY.partnerShortName : undefined);
  // Either source is enough, as the event may be there without the phone's record, or the record
  // before the event.
  const wasCallbackShared = routed?.event.payload?.callback_shared === true || result?.callbackShared === true;
  const canStopThis = Boolean(sharing?.followUpConsent?.recordId);
  return {
    state,
    label: getPartnerSharingStateLabel(state, name, partnerId),
    reference: routed?.entry.reference ?? result?.reference ?? null,
    callbackShared: state !== 'withdrawn' && !sharing?.callback?.withdrawnAt && wasCallbackShared,
    stopSharing: !isPartnerReferralStatus(state) ? 'not_applicable' : canStopThis ? 'available' : 'all_reports',
    attentionMessage:
      outcome?.status === 'needs_confirmation' && state !== 'withdrawn'
        ? getPartnerRoutingConflictMessage(outcome.reason, partnerId)
        : null,
  };
}

/**
 * The order is the rule: a withdrawal beats every event, and an event beats the outcome that the
 * phone stored.
 */
function stateOf(
  sharing: PartnerSharing | null | undefined,
  latest: PartnerSharingState | undefined,
): PartnerSharingState | null {
  if (sharing?.withdrawnAt) return 'withdrawn';
  if (latest) return latest;
  const outcome = sharing?.outcome;
  // A stored status that isn't in the list, such as 'escalated', reads as 'new'.
  if (outcome?.status === 'routed')
    return isPartnerReferralStatus(outcome.partnerStatus) ? outcome.partnerStatus : 'new';
  if (outcome?.status === 'unavailable') return 'unavailable';
  if (outcome?.status === 'needs_confirmation') return 'needsAttention';
  return sharing?.requested ? 'pending' : null;
}

/**
 * The payload's values are unchecked, so anything but a non-empty string counts as no partner.
 */
function partnerOf(event: PartnerEvent | undefined): string | undefined {
  const partner = event?.payload?.partner;
  return typeof partner === 'string' && partner ? partner : undefined;
}

/** The partner whose texts the case screen uses. */
export function getPartnerStableIdForCase({ sharing, events }: PartnerCase): string {
  // Takes the first routing in the order given, with no sorting and without asking whether the
  // partner has a name.
  const routed = events.find(({ eventType }) => eventType === 'partner_routed');
  return sharing?.partnerStableId || partnerOf(routed) || DORVA_PARTNER_STABLE_ID;
}
