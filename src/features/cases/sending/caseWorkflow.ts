// Builds what is sent to the server: for a referral only what the provider needs, for an escalation the packet that the
// person has checked.

import { getPartnerConsentEntry } from '~/data/partnerConsents';
import { chosenChannel } from '~/features/drafts/record/chosenChannel';
import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import type { PartnerSharing } from '~/features/drafts/record/partnerSharing';
import { reportFacts } from '~/features/drafts/record/reportFacts';
import { shouldIncludeDraftBriefDetails } from '~/features/support/directory/referralSelection';
import {
  buildDorvaPacket,
  buildEscalationPacket,
  type EscalationPacket,
} from '~/features/support/packet/escalationPacket';
import { hasPartnerConsentAgreement } from '~/features/support/partners/partnerChoice';
import { getRequestedPartnerSharing } from '~/features/support/partners/requestedPartnerSharing';
import { PartnerRoutingConflictError } from '../submissionErrors';

/** The contact channel if the partner itself takes up the referral. */
export const PARTNER_DASHBOARD = 'partner_dashboard';
/**
 * Applied after repeats are removed, so duplicates don't use up places.
 */
const MOST_CATEGORIES = 12;

type BriefFields = {
  incidentCategories?: string[];
  timeContext?: { date: string; accuracy?: string | undefined };
  locationType?: string;
  isOngoing?: boolean;
};
/**
 * Typed over all keys of `BriefFields`, so a field added there doesn't compile until it has a name
 * here. The names can't be derived: `isOngoing` is sent as `ongoing_status`.
 */
const FIELD_NAMES: Record<keyof BriefFields, string> = {
  incidentCategories: 'incident_categories',
  timeContext: 'time_context',
  locationType: 'location_type',
  isOngoing: 'ongoing_status',
};

export type ReferralWorkflow = {
  schemaVersion: '1.0';
  workflowType: 'referral';
  providerId: string;
  channel: string;
  supportBrief: { included: boolean; selectedFields: string[] } & BriefFields;
  /**
   * `normalizeCaseSummaryPayload` opens the packet only for the consent version it knows. If the
   * version changes here, the reader has to change with it.
   */
  partnerPacket?: { consentVersion: string | undefined; packet: EscalationPacket };
};
export type EscalationWorkflow = {
  schemaVersion: '1.0';
  workflowType: 'submitted-case';
  pathway: 'escalation';
  submission: { schemaVersion: '1.0'; workflowType: 'escalation'; packet: EscalationPacket };
};
export type CaseWorkflowPayload = ReferralWorkflow | EscalationWorkflow;

/**
 * Throws instead of returning a partial payload: for a pathway other than the two handled here,
 * and for a referral without a usable provider and channel.
 */
export function buildCaseSummary(draft: ReportDraft, pathway: ReportPathway): CaseWorkflowPayload {
  // Taken from the draft and not from the clock, so building the same report again passes on the
  // same time. Without a consent the draft's creation date stands in.
  const generatedAt = draft.pathwayConsent?.grantedAt ?? draft.createdAt.toISOString();
  const sharing = getAgreedPartnerSharing(draft, pathway);
  if (pathway === 'escalate') {
    // An agreement to partner sharing decides which packet is built; without one the general
    // escalation packet is sent.
    const packet = sharing
      ? buildDorvaPacket(draft, { pathway, generatedAt })
      : buildEscalationPacket(draft, { generatedAt });
    return {
      schemaVersion: '1.0',
      workflowType: 'submitted-case',
      pathway: 'escalation',
      submission: { schemaVersion: '1.0', workflowType: 'escalation', packet },
    };
  }
  if (pathway !== 'referral') throw new Error(`${pathway} does not create an account-linked case payload.`);
  return {
    schemaVersion: '1.0',
    workflowType: 'referral',
    ...chosenContact(draft, sharing),
    supportBrief: buildSupportBrief(draft),
    ...(sharing && {
      partnerPacket: {
        consentVersion: sharing.followUpConsent?.version,
        packet: buildDorvaPacket(draft, { pathway, generatedAt }),
      },
    }),
  };
}

/**
 * What the person agreed to share, if the text they agreed to is still the current one for this build and the partner.
 */
function getAgreedPartnerSharing(draft: ReportDraft, pathway: ReportPathway): PartnerSharing | null {
  const sharing = getRequestedPartnerSharing(draft, pathway);
  const isAgreed = (pathway === 'referral' || pathway === 'escalate') && hasPartnerConsentAgreement(sharing, pathway);
  return isAgreed ? sharing : null;
}

/**
 * A channel that was chosen wins. The dashboard stands in only if the provider is a partner and
 * sharing was agreed.
 */
function chosenContact(draft: ReportDraft, sharing: PartnerSharing | null): { providerId: string; channel: string } {
  const providerId = draft.referralSelection?.providerId ?? draft.selectedProvider;
  const isPartner = getPartnerConsentEntry(providerId) !== null;
  const channel = chosenChannel(draft) ?? (sharing && isPartner ? PARTNER_DASHBOARD : undefined);
  if (providerId && channel) return { providerId, channel };
  // A partner without channel or agreement gets its own error, which callers can tell from an
  // incomplete selection. It must come before the general error below.
  if (providerId && isPartner) throw new PartnerRoutingConflictError('confirmation_required', providerId);
  throw new Error('A selected provider and channel are required for referral submission.');
}

/** Nothing may be told of some reports. Their referral leaves all the same, or nobody learns that help was asked for. */
function buildSupportBrief(draft: ReportDraft): ReferralWorkflow['supportBrief'] {
  const fields = shouldIncludeDraftBriefDetails('referral', draft) ? minimizedFields(draft) : {};
  // Derived from the fields that are really present, so the list can't name something that isn't
  // sent. With no fields the brief is `{ included: false, selectedFields: [] }`.
  const selectedFields = (Object.keys(fields) as (keyof BriefFields)[]).map((field) => FIELD_NAMES[field]);
  return { included: selectedFields.length > 0, selectedFields, ...fields };
}

/**
 * Takes the date without the time of day, and the kind of place without its description. Missing
 * facts are left out entirely, but `isOngoing: false` is an answer and is sent.
 */
function minimizedFields(draft: ReportDraft): BriefFields {
  const {
    patterns = [],
    selectedTags = [],
    acceptedSuggestions = [],
    customTags = [],
    datetime,
    location,
    isOngoing,
  } = reportFacts(draft);
  // The order decides what the limit cuts: patterns come first, custom tags last. With 5 patterns,
  // 6 selected tags and 4 custom tags, all different, 15 are collected and the last 3 custom tags
  // are dropped.
  const categories = [...new Set([...patterns, ...selectedTags, ...acceptedSuggestions, ...customTags])];
  return {
    ...(categories.length > 0 && { incidentCategories: categories.slice(0, MOST_CATEGORIES) }),
    ...(datetime?.date && { timeContext: { date: datetime.date, accuracy: datetime.accuracy } }),
    ...(location?.type && { locationType: location.type }),
    ...(typeof isOngoing === 'boolean' && { isOngoing }),
  };
}
