// The text a person reads before agreeing to a next step. Exactly what it names leaves the phone, and nothing else.

import { chosenChannel } from '~/features/drafts/record/chosenChannel';
import type { IncidentStep, ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { normalizeEvidencePrivacySettings } from '~/features/drafts/record/evidencePrivacy';
import {
  CONSENT_LOCAL_COPY,
  CONSENT_PATHWAY_COPY,
  CONSENT_ROW_COPY,
  CONSENT_SENDING_COPY,
  CONSENT_SENT_COPY,
  CONSENT_SIGNAL_COPY,
  CONSENT_SUMMARY_COPY as COPY,
} from '~/i18n/consentCopy';
import { REDACTION_LIMIT } from '~/i18n/escalationCopy';
import { buildChecklist } from './consentChecklist';
import { present, whereFact } from './consentFacts';
import { type ConsentSummaryRow, row } from './consentRow';
import { type ConsentSending, evidenceToSend, hasArrived } from './consentSending';
import {
  type AnonymousSignalSharing,
  type ConsentSubject,
  type ConsentSummaryInput,
  readConsentSubject,
} from './consentSubject';
import { type ConsentValidationResult, getConsentValidation } from './consentValidation';

export type ConsentEditAction = { id: string; label: string; route: IncidentStep };

/**
 * Optional fields are left out, not set to an empty value: the redaction fields come only when
 * there are chips to show, and `offlineBadge` only while the phone is offline.
 */
export type PathwayConsentSummary = {
  title: string;
  subtitle: string;
  checklistTitle: string;
  primaryButtonLabel: string;
  consentStatement: string;
  keyPoints: ConsentSummaryRow[];
  checklistItems: ConsentSummaryRow[];
  editActions: ConsentEditAction[];
  redactionChips?: string[];
  redactionLimit?: string;
  redactionAction?: ConsentEditAction;
  retentionNoticeTitle: string;
  retentionNotice: string;
  offlineBadge?: string;
  validation: ConsentValidationResult;
  /** What the text above says is sent. A person who agrees to it agrees to this and no more. */
  sends: ConsentSending;
};

/**
 * Used when the caller passes no signal setting, so an absent setting counts as switched off.
 */
const NO_SIGNALS: AnonymousSignalSharing = { enabled: false, consentVersion: null };

/**
 * Lays texts over each other: the general copy of the pathway first, then what `describePathway`
 * finds for this report. `sends` comes from the same subject that chose the wording, so both must
 * keep being read from `subject`.
 */
export function buildConsentSummary(input: ConsentSummaryInput): PathwayConsentSummary {
  const { draft, pathway, anonymousSignalSharing = NO_SIGNALS } = input;
  // The setting counts on the map pathway only. With it enabled and the pathway 'referral', this
  // is false and the usual button label stays.
  const sharesSignals = pathway === 'anonymous-map' && anonymousSignalSharing.enabled;
  const names = { ...CONSENT_PATHWAY_COPY[pathway], ...(sharesSignals && { button: CONSENT_SIGNAL_COPY.button }) };
  if (!draft) return missingDraftSummary(pathway, names);

  const subject = readConsentSubject({ ...input, draft, sharesSignals });
  // The later spread wins, so a `button` from `describePathway` replaces the one in `names`.
  const texts = { ...names, ...describePathway(subject) };
  // Follows the chosen pathway, not what was sent before. A report that has arrived and is now
  // kept private still gets the private titles; the earlier sending is mentioned in `retention`.
  const isPrivate = pathway === 'save-private';
  return {
    title: names.title,
    subtitle: texts.subtitle ?? (isPrivate ? '' : COPY.subtitle),
    checklistTitle: texts.checklistTitle ?? (isPrivate ? COPY.checklistTitlePrivate : COPY.checklistTitle),
    primaryButtonLabel: texts.button,
    consentStatement: texts.consentStatement,
    keyPoints: [
      row('git-branch', COPY.keyPoints.pathway, names.label),
      row('business', COPY.keyPoints.recipient, texts.recipient),
      row('list', COPY.keyPoints.categories, texts.categories.join(', ')),
      row('location', COPY.keyPoints.location, texts.location),
      { ...row('cloud-upload', COPY.keyPoints.evidence, texts.evidence), details: subject.evidence.details },
      row('swap-horizontal', COPY.keyPoints.outcome, texts.outcome),
      row('cloud-offline', COPY.keyPoints.offline, texts.offline),
      row('refresh', COPY.keyPoints.reversibility, texts.reversibility),
    ],
    checklistItems: buildChecklist(subject),
    editActions: editActions(subject),
    ...redaction(subject),
    retentionNoticeTitle: isPrivate ? COPY.retentionTitlePrivate : COPY.retentionTitle,
    retentionNotice: texts.retention,
    ...(!input.isOnline && { offlineBadge: texts.offlineBadge }),
    validation: validate(subject, draft),
    sends: subject.sends,
  };
}

/**
 * Keeps the title and button of the pathway, but has no facts to list. The explicit `draft: null`
 * matters: `getConsentValidation` answers it with 'draft-required', whereas an undefined draft
 * would go on to the pathway's rule. `sends` is 'nothing', so agreeing here covers no sending.
 */
function missingDraftSummary(
  pathway: ReportPathway,
  { title, button }: { title: string; button: string },
): PathwayConsentSummary {
  const { subtitle, checklistTitle, consentStatement, action, retentionTitle, retention } = COPY.missing;
  return {
    title,
    subtitle,
    checklistTitle,
    primaryButtonLabel: button,
    consentStatement,
    keyPoints: [],
    checklistItems: [],
    editActions: [{ id: 'pathway', label: action, route: 'ConsentGate' }],
    retentionNoticeTitle: retentionTitle,
    retentionNotice: retention,
    validation: getConsentValidation(pathway, { draft: null }),
    sends: 'nothing',
  };
}

/**
 * The required texts have to be complete once `describePathway` has merged its layers. The three
 * optional ones fall back to general copy in `buildConsentSummary`.
 */
type PathwayTexts = {
  recipient: string;
  categories: readonly string[];
  location: string;
  evidence: string;
  outcome: string;
  offline: string;
  reversibility: string;
  consentStatement: string;
  retention: string;
  offlineBadge: string;
  button?: string;
  subtitle?: string;
  checklistTitle?: string;
};

/**
 * Starts from the texts for a report that stays on the phone, then replaces those that a sending,
 * now or earlier, makes untrue.
 */
function describePathway(subject: ConsentSubject): PathwayTexts {
  const { draft, sends } = subject;
  const evidence = draft.mediaFiles?.length ? COPY.evidenceNotIncluded : COPY.noEvidenceFiles;
  const local = { evidence, ...DESCRIBE[subject.pathway](subject) };
  // Comes before the `hasArrived` check, so what is about to be sent is described even if the
  // server already has the report.
  if (sends === 'report' || sends === 'files') return { ...local, ...describeSending(subject) };
  if (!hasArrived(draft)) return local;
  // The server already has the report, whatever is chosen now.
  const { notice, ...sent } = CONSENT_SENT_COPY;
  const isSendingPathway = subject.pathway === 'referral' || subject.pathway === 'escalate';
  // For referral and escalation the sent copy replaces the local texts. On the map and private
  // pathways the local texts stay, and the notice is added to the retention text: choosing
  // "private" now doesn't take back what has arrived.
  return isSendingPathway ? { ...local, ...sent } : { ...local, retention: `${local.retention} ${notice}` };
}

/**
 * The `Record` type demands an entry for each pathway, so a new one doesn't compile until it has
 * texts. `evidence` is omitted because `describePathway` supplies it.
 */
const DESCRIBE: Record<ReportPathway, (subject: ConsentSubject) => Omit<PathwayTexts, 'evidence'>> = {
  'save-private': ({ draft }) => ({ ...CONSENT_LOCAL_COPY.savePrivate, location: whereFact(draft).precision }),

  'anonymous-map'({ draft, sharesSignals, anonymousSignalSharing }) {
    // Here `consentStatement` is a function of the consent version, while the result needs a
    // string, so it is taken out before the rest is spread.
    const { consentStatement, ...signal } = CONSENT_SIGNAL_COPY;
    if (sharesSignals) {
      return { ...signal, consentStatement: consentStatement(anonymousSignalSharing?.consentVersion ?? '') };
    }
    const { exactCoordinates, locationText, ...local } = CONSENT_LOCAL_COPY.map;
    // Coordinates decide over any written place: with them the text speaks of exact coordinates,
    // without them it gives the precision that `whereFact` finds.
    const location = draft.location?.coordinates ? exactCoordinates : `${whereFact(draft).precision} ${locationText}`;
    return { ...local, location };
  },

  // Provider, channel and brief each change the text on their own. Without a channel the
  // connection makes no difference: `outcome` and `offline` both take their channel-less wording,
  // online or not.
  referral({ provider, channel, hasBrief, isOnline, sharesWith }) {
    const texts = CONSENT_LOCAL_COPY.referral;
    const categories = CONSENT_ROW_COPY.referralCategories;
    const recipient = channel ? texts.recipient : texts.recipientWithoutChannel;
    const outcome = isOnline ? texts.outcome : texts.outcomeOffline;
    const offline = isOnline ? texts.offline : texts.offlineNow;
    // Takes effect only when the brief goes along. Without a brief the location row is the same,
    // whether or not a partner gets the report.
    const locationWithBrief = sharesWith
      ? CONSENT_ROW_COPY.locationForPartner(sharesWith)
      : CONSENT_ROW_COPY.referralLocationWithBrief;
    return {
      ...texts,
      recipient: provider ? recipient(provider) : texts.recipientUnknown,
      categories: [
        categories.provider,
        channel ? categories.channel : categories.noChannel,
        ...(hasBrief ? categories.brief : [categories.preference]),
      ],
      location: hasBrief ? locationWithBrief : CONSENT_ROW_COPY.referralLocation,
      outcome: channel ? outcome : texts.outcomeWithoutChannel,
      offline: channel ? offline : texts.offlineWithoutChannel,
    };
  },

  escalate({ draft, packet, isOnline }) {
    const texts = CONSENT_LOCAL_COPY.escalate;
    const categories = CONSENT_ROW_COPY.escalationCategories;
    // A condition that fails leaves undefined, 0 or an empty string in the list, such as 0 for an
    // empty manifest. `present` has to take these out, because the categories are later joined
    // with commas.
    return {
      ...texts,
      categories: present([
        ...categories.always,
        packet?.evidenceManifest.length && categories.evidence,
        draft.textEvidence && categories.statement,
        categories.packet,
      ]),
      location: CONSENT_ROW_COPY.packetLocation(packet?.content.location ?? ''),
      outcome: isOnline ? texts.outcome : texts.outcomeOffline,
      offline: isOnline ? texts.offline : texts.offlineNow,
    };
  },
};

/**
 * Returns only the texts that differ when something is sent; `describePathway` lays them over the
 * local ones, and what is missing here keeps its local wording.
 */
function describeSending({ draft, pathway, sends, provider, isOnline }: ConsentSubject): Partial<PathwayTexts> {
  const { referral, escalate, files, ...shared } = CONSENT_SENDING_COPY;
  // Counts what is still to be sent, which is not the same as the length of `mediaFiles`. The
  // number in the evidence row and in the consent statement must be this one.
  const count = evidenceToSend(draft).length;
  const evidence = count > 0 ? escalate.evidence(count) : escalate.noEvidence;
  // Checked before the pathway: when only files go, the wording is the same for any pathway.
  if (sends === 'files') {
    const { recipient, outcome, consentStatement } = files;
    return { ...shared, recipient, evidence, outcome: outcome(count), consentStatement: consentStatement(count) };
  }
  if (pathway === 'referral') {
    const { recipient, providerUnknown, consentStatement } = referral;
    return {
      ...shared,
      consentStatement,
      recipient: recipient(provider ?? providerUnknown),
      evidence: referral.evidence,
      outcome: isOnline ? referral.outcome : referral.outcomeOffline,
    };
  }
  // Whatever is not a referral is described as an escalation, so a further pathway that sends
  // reports needs its own branch above.
  return {
    ...shared,
    recipient: escalate.recipient,
    evidence,
    outcome: isOnline ? escalate.outcome : escalate.outcomeOffline,
    consentStatement: escalate.consentStatement(count),
  };
}

const action = (id: keyof typeof COPY.editActions, route: IncidentStep): ConsentEditAction => ({
  id,
  label: COPY.editActions[id],
  route,
});

function editActions({ draft, pathway }: ConsentSubject): ConsentEditAction[] {
  // Evidence can be edited from here on these two pathways only, and only if there are files.
  const showsEvidence = pathway === 'save-private' || pathway === 'escalate';
  return [
    action('incident', 'WhatHappened'),
    action('location-time', 'WhereWhen'),
    ...(showsEvidence && draft.mediaFiles?.length ? [action('evidence', 'EvidenceDetail')] : []),
    ...(pathway === 'referral' ? [action('provider', 'ReferralPicker')] : []),
    ...(pathway === 'escalate' ? [action('escalation', 'EscalationForm')] : []),
  ];
}

const REQUESTS = ['blurFaces', 'removeMetadata', 'encryptFiles'] as const;
/**
 * Referral has no entry, so it can show chips without a button to change them.
 */
const REDACTION_ACTIONS: Partial<Record<ReportPathway, ConsentEditAction>> = {
  escalate: action('redaction', 'EscalationForm'),
  'save-private': action('evidence-privacy', 'EvidenceDetail'),
};

/**
 * Shows what was applied if there is a packet, and otherwise what the person asked for. With no
 * chips the limit and the action are left out too.
 */
function redaction({ draft, pathway, packet }: ConsentSubject) {
  if (pathway === 'anonymous-map') return {};
  const settings = normalizeEvidencePrivacySettings(draft.privacySettings);
  const requested = REQUESTS.filter((request) => settings[request]).map((request) => COPY.privacyRequests[request]);
  // `??` keeps an empty list: a packet with no applied labels gives no chips, even if `blurFaces`
  // was requested, so a request is not shown as done.
  const redactionChips = packet?.redaction.appliedLabels ?? requested;
  if (redactionChips.length === 0) return {};
  const redactionAction = REDACTION_ACTIONS[pathway];
  return {
    redactionChips,
    ...(packet && packet.redactionLevel !== 'none' && { redactionLimit: REDACTION_LIMIT }),
    ...(redactionAction && { redactionAction }),
  };
}

/** By the report as it is stored: a general area alone is a place for the map. */
function validate(
  { pathway, provider, isOnline, sharesSignals }: ConsentSubject,
  draft: ReportDraft,
): ConsentValidationResult {
  const selectedChannel = chosenChannel(draft);
  const validation = getConsentValidation(pathway, { draft, provider, selectedChannel });
  // The usual check goes first, so a missing category is reported before a missing connection.
  // Only shared signals need the phone to be online.
  if (!validation.valid || !sharesSignals || isOnline) return validation;
  return {
    valid: false,
    code: 'anonymous-map-online-required',
    ...CONSENT_SIGNAL_COPY.onlineRequired,
    actionRoute: 'ConsentGate',
  };
}
