// The rows of the review: what the chosen next step saves or sends.

import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { ownWordsOf } from '~/features/drafts/record/ownWords';
import { missingFileWords, wordFor } from '~/features/drafts/record/reportWords';
import { buildProviderConsentDetails } from '~/features/support/directory/referralDetails';
import type { EscalationPacket } from '~/features/support/packet/escalationPacket';
import {
  CONSENT_FACT_COPY,
  CONSENT_LOCAL_COPY,
  CONSENT_SENDING_COPY,
  CONSENT_SIGNAL_COPY,
  CONSENT_ROW_COPY as COPY,
} from '~/i18n/consentCopy';
import { CHANNEL_LABELS, REFERRAL_DETAILS_COPY } from '~/i18n/referralCopy';
import { REPORT_STATE_COPY } from '~/i18n/reportStateCopy';
import { cut, narrativeFact, patternLabels, present, tagLabels, whenFact, whereFact } from './consentFacts';
import { type ConsentSummaryRow, row } from './consentRow';
import type { ConsentSubject } from './consentSubject';

const LONGEST_DESCRIPTION = 140;
const LONGEST_STATEMENT = 160;
/**
 * The details of a packet file show the first 16 characters of its checksum. A shorter one is
 * shown whole.
 */
const CHECKSUM_START = 16;

/**
 * The pathway alone picks the rows, and nothing is checked here: a draft that lacks a date or
 * place still gets its rows, filled with words such as COPY.notSpecified.
 */
export function buildChecklist(subject: ConsentSubject): ConsentSummaryRow[] {
  return CHECKLISTS[subject.pathway](subject);
}

/**
 * As a Record over ReportPathway it does not compile until a new pathway has its entry. It may
 * stand below buildChecklist because it is read when that function is called, not when the module
 * loads.
 */
const CHECKLISTS: Record<ReportPathway, (subject: ConsentSubject) => ConsentSummaryRow[]> = {
  'save-private'({ draft, evidence }) {
    const narrative = narrativeFact(draft);
    const written = ownWordsOf(draft);
    const missing = missingFileWords(draft);
    const here = present([evidence.value, written && COPY.writtenEvidence]).join(', ');
    // Missing files follow as a sentence of their own: with one photo here and a.jpg elsewhere the
    // row reads "1 Photo. Not on this phone: a.jpg." With neither part this is '', so the row
    // below needs || and not ?? to reach COPY.none.
    const files = present([here, missing.length > 0 && REPORT_STATE_COPY.notHere(missing)]).join('. ');
    return [
      ...whenAndWhere(draft),
      row('document-text', COPY.whatHappened, narrative.value ?? COPY.noDescription, narrative.details),
      tagsRow(COPY.tags, tagLabels(draft), patternLabels(draft)),
      row('camera', COPY.evidence, files || COPY.none, [...present([written]), ...evidence.details]),
    ];
  },

  'anonymous-map'({ draft, sharesSignals }) {
    const patterns = patternLabels(draft);
    // The Set compares labels, not stored keys, so a tag and a pattern that read the same show
    // once. Tags come first, as a Set keeps the order of insertion.
    const categories = [...new Set([...tagLabels(draft), ...patterns])];
    const { limits } = sharesSignals ? CONSENT_SIGNAL_COPY : CONSENT_LOCAL_COPY.map;
    return [
      ...whenAndWhere(draft),
      row('pricetag', COPY.category, categories.join(', ') || COPY.notSelected, patterns),
      row('shield-checkmark', COPY.limits, COPY.limitsValue, limits),
    ];
  },

  referral(subject) {
    const { fallbackNumber } = subject.draft;
    const { sharesWith: partner, hasBrief } = subject;
    // Stays falsy without a partner, and the next line then takes the plain wording. With a
    // partner, hasBrief decides whether the brief goes to it or is kept from it.
    const forPartner = partner && (hasBrief ? COPY.briefForPartner(partner) : COPY.briefKeptFrom(partner));
    const brief = forPartner || (hasBrief ? COPY.briefIncluded : COPY.briefExcluded);
    return [
      row('business', COPY.provider, subject.provider ?? COPY.notSelected, providerDetails(subject)),
      row('chatbubble', COPY.channel, subject.channel ?? (partner ? COPY.channelOfPartner : COPY.noChannel), [
        fallbackNumber ? COPY.fallbackContact(fallbackNumber) : '',
      ]),
      row('document-text', COPY.brief, brief.value, brief.details),
    ];
  },

  // Both 'report' and 'files' count as sent, so the whole packet is listed even if just some files
  // are still to go. A null packet gives no rows instead of failing.
  escalate: ({ draft, packet, sends }) => (packet ? packetRows(packet, draft, sends !== 'nothing') : []),
};

function whenAndWhere(draft: ConsentSubject['draft']): ConsentSummaryRow[] {
  const when = whenFact(draft);
  const where = whereFact(draft);
  return [
    row('time', COPY.when, when.value ?? COPY.notSpecified, when.details),
    row('location', COPY.where, where.value ?? COPY.notSpecified, where.details),
  ];
}

/** Without tags it shows what the person ticked, and nothing opens under it that would say the same. */
function tagsRow(label: string, tags: readonly string[], patterns: readonly string[]): ConsentSummaryRow {
  // Once tags fill the value, the patterns would no longer be seen, so they move into the details.
  if (tags.length > 0) return row('pricetag', label, tags.join(', '), patterns);
  return row('pricetag', label, patterns.join(', ') || COPY.notTagged);
}

/** Older drafts hold only the provider's id; the other details come from the directory. */
function providerDetails({ draft, catalogProvider, hasBrief }: ConsentSubject): string[] {
  const { referralSelection, selectedChannel, selectedProvider } = draft;
  if (referralSelection) return buildProviderConsentDetails(referralSelection, catalogProvider);
  // The empty object lets a null or undefined provider be taken apart: each field is then
  // undefined, and present drops its line.
  const { phone, services, address, hours, metadata } = catalogProvider ?? {};
  // An empty services list gives 0 here, which present drops too, so no scope line without words
  // appears. The last line shows only if the draft names a provider and no directory entry came
  // with it.
  return present([
    selectedChannel && REFERRAL_DETAILS_COPY.channel(CHANNEL_LABELS[selectedChannel]),
    hasBrief ? REFERRAL_DETAILS_COPY.brief : REFERRAL_DETAILS_COPY.noBrief,
    phone && REFERRAL_DETAILS_COPY.phone(phone),
    services?.length && REFERRAL_DETAILS_COPY.scope(services.join(', ')),
    address && REFERRAL_DETAILS_COPY.coverage(address),
    hours && REFERRAL_DETAILS_COPY.availability(hours),
    metadata?.reviewStatus && REFERRAL_DETAILS_COPY.note(metadata.reviewStatus),
    !catalogProvider && selectedProvider && CONSENT_FACT_COPY.providerUnavailable,
  ]);
}

/** If a packet is sent, all its contents are listed. */
function packetRows(packet: EscalationPacket, draft: ReportDraft, isSent: boolean): ConsentSummaryRow[] {
  const { contact, content, redactionLevel } = packet;
  const { incidentDescription, statement, transportIdentifiers, impactSummary, witnessDetails } = content;
  const evidence = packetEvidence(packet, isSent, missingFileWords(draft));
  // These two rows appear only when the packet is sent and the text is not empty. Otherwise the
  // review leaves them out altogether.
  const sentRows = isSent
    ? [
        ...(impactSummary ? [row('pulse', COPY.impact, impactSummary)] : []),
        ...(witnessDetails ? [row('people', COPY.witnesses, witnessDetails)] : []),
      ]
    : [];
  // Cut texts go into the details in full, so that nothing in them can be read only in part before
  // the person agrees. An empty text opens no details, because row drops empty lines. The tags
  // come from the packet when it is sent, and from the draft's own labels when it is not.
  return [
    row('person', COPY.identity, contact.label),
    row('shield', COPY.redaction, wordFor('redaction', redactionLevel)),
    row('time', COPY.when, content.timeRange),
    row('location', COPY.where, content.location),
    tagsRow(COPY.offenceTags, isSent ? content.tags : tagLabels(draft), content.patterns),
    row('document-text', COPY.whatHappened, cut(incidentDescription, LONGEST_DESCRIPTION), [incidentDescription]),
    row('mic', COPY.statement, cut(statement, LONGEST_STATEMENT), [statement]),
    ...sentRows,
    row('car', COPY.transport, transportIdentifiers.length > 0 ? COPY.included : COPY.none, transportIdentifiers),
    row('camera', COPY.evidence, evidence.value, evidence.details),
  ];
}

function packetEvidence({ evidenceManifest }: EscalationPacket, isSent: boolean, missing: readonly string[]) {
  const { packetEvidence: count, checksum, noPacketEvidence, noPacketEvidenceDetail } = CONSENT_FACT_COPY;
  // False when no file is missing, which lets present drop it from the value at the end.
  const left = missing.length > 0 && REPORT_STATE_COPY.missingFiles(missing);
  // Has to be asked before the next case: a report whose files are all missing has an empty
  // manifest as well, and would otherwise read as one without evidence.
  if (evidenceManifest.length === 0 && left) return { value: left, details: [] };
  if (evidenceManifest.length === 0) return { value: noPacketEvidence, details: [noPacketEvidenceDetail] };
  // Each file gives one line, with label and status first, then the start of the checksum and the
  // privacy requests if there are any. When the packet is sent, its description and transcript
  // follow as lines of their own, hence flatMap.
  const details = evidenceManifest.flatMap((entry) => [
    present([
      `${entry.label}: ${entry.metadataStatus}`,
      entry.checksum && checksum(entry.checksum.slice(0, CHECKSUM_START)),
      entry.privacyRequests.join('; '),
    ]).join('; '),
    ...(isSent ? present([entry.description, entry.transcript]) : []),
  ]);
  // With two files in the manifest and one missing, the value is the count text for 2, then ". "
  // and the words for the missing one.
  return {
    value: present([count(evidenceManifest.length), left]).join('. '),
    details: isSent ? [...details, CONSENT_SENDING_COPY.fileFacts] : details,
  };
}
