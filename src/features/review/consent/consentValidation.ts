/*
 * Decides whether a report has what its next step needs, and if not, which step to open to
 * complete it. The rule for the pathway gives back one code or null, and that code picks both the
 * message and the route. Each rule tests in a fixed order, so a person is told of one gap at a
 * time.
 */
import { chosenChannel } from '~/features/drafts/record/chosenChannel';
import type { IncidentStep, ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { CONSENT_VALIDATION_COPY } from '~/i18n/consentCopy';

/**
 * The extra code is made by `validate` in the consent summary with its own copy, so it has no
 * route here.
 */
type ValidationCode = keyof typeof CONSENT_VALIDATION_COPY | 'anonymous-map-online-required';

export type ConsentValidationResult =
  | { valid: true }
  | { valid: false; code: ValidationCode; message: string; actionLabel: string; actionRoute: IncidentStep };

const ROUTES: Record<keyof typeof CONSENT_VALIDATION_COPY, IncidentStep> = {
  'draft-required': 'WhatHappened',
  'anonymous-map-location-required': 'WhereWhen',
  'anonymous-map-category-required': 'WhatHappened',
  'referral-provider-required': 'ReferralPicker',
  'referral-channel-required': 'ReferralPicker',
  'escalation-details-required': 'EscalationForm',
  'escalation-alias-required': 'EscalationForm',
};

type Subject = {
  /** `null` if it no longer exists. */
  draft?: ReportDraft | null;
  provider?: string;
  selectedChannel?: string;
};

/** Checks that the report has what its next step needs, and returns the first thing that is missing. */
export function getConsentValidation(pathway: ReportPathway, subject: Subject): ConsentValidationResult {
  // Only `null` means that the draft is gone. With `undefined`, map and escalation pass, and a
  // referral is judged by the provider and channel given.
  const code = subject.draft === null ? 'draft-required' : RULES[pathway](subject);
  return code ? { valid: false, code, ...CONSENT_VALIDATION_COPY[code], actionRoute: ROUTES[code] } : { valid: true };
}

const isBlank = (text: string | undefined) => !text?.trim();

const RULES: Record<ReportPathway, (subject: Subject) => keyof typeof ROUTES | null> = {
  'save-private': () => null,

  'anonymous-map': ({ draft }) => {
    if (!draft) return null;
    if (!hasLocation(draft)) return 'anonymous-map-location-required';
    const { patterns, acceptedSuggestions, selectedTags, customTags } = draft;
    // One filled list of the four is enough; empty and absent lists count alike.
    const hasCategory = [patterns, acceptedSuggestions, selectedTags, customTags].some((list) => list?.length);
    return hasCategory ? null : 'anonymous-map-category-required';
  },

  referral: ({ draft, provider, selectedChannel }) => {
    const selection = draft?.referralSelection;
    if (isBlank(provider ?? selection?.providerName ?? draft?.selectedProvider)) return 'referral-provider-required';
    const channel = selectedChannel ?? (draft ? chosenChannel(draft) : undefined);
    // A referral whose contact is still 'pending' passes without a channel.
    return isBlank(channel) && selection?.contactStatus !== 'pending' ? 'referral-channel-required' : null;
  },

  escalate: ({ draft }) => {
    if (!draft) return null;
    if (!draft.escalationData) return 'escalation-details-required';
    const { contactPreference, alias } = draft.escalationData;
    return contactPreference === 'alias' && isBlank(alias) ? 'escalation-alias-required' : null;
  },
};

function hasLocation({ location }: ReportDraft): boolean {
  // Without coordinates, one text that is more than spaces will do, even `type` alone.
  return Boolean(location?.coordinates) || ![location?.description, location?.address, location?.type].every(isBlank);
}
