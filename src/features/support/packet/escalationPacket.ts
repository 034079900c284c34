// Builds the packet that is sent instead of the draft: a summary with a fixed form, redacted as the person chose.

import type { PartnerPathway } from '~/data/partnerProviders';
import type {
  EvidenceMediaFile,
  IncidentDateTime,
  IncidentLocation,
  RedactionLevel,
  ReportDraft,
} from '~/features/drafts/record/draftRecord';
import { summarizeEvidencePrivacyRequests } from '~/features/drafts/record/evidencePrivacy';
import { ownWordsOf } from '~/features/drafts/record/ownWords';
import { isCallWanted } from '~/features/drafts/record/partnerSharing';
import { reportFacts } from '~/features/drafts/record/reportFacts';
import { PACKET_COPY as COPY, PACKET_LEVEL_COPY, PACKET_WITHOUT_DETAILS_COPY, REDACTION_COPY } from '~/i18n/packetCopy';
import { shouldIncludeDraftBriefDetails } from '../directory/referralSelection';
import { createRedactor, type Redactor, withoutPosition } from './redaction';

/**
 * The optional keys are left out when there is nothing to tell, while capturedAt is present even
 * for an unknown time and is then empty. metadataStatus and privacyRequests describe the packet's
 * level and settings, so they are the same for each file of one packet.
 */
export type EscalationEvidence = {
  id: string;
  type: EvidenceMediaFile['type'];
  label: string;
  sizeBytes?: number;
  capturedAt: string;
  checksum?: string;
  description?: string;
  transcript?: string;
  metadataStatus: string;
  privacyRequests: string[];
};

export type EscalationPacket = {
  version: '1.0';
  generatedAt: string;
  pathway: 'escalate';
  redactionLevel: RedactionLevel;
  contact: { preference: 'none' | 'alias'; alias?: string; label: string };
  content: {
    timeRange: string;
    location: string;
    incidentDescription: string;
    statement: string;
    impactSummary?: string;
    witnessDetails?: string;
    tags: string[];
    patterns: string[];
    transportIdentifiers: string[];
  };
  evidenceManifest: EscalationEvidence[];
  /**
   * Tells the reader what was asked for and applied at the chosen level. In a full packet
   * appliedLabels starts with the level's own label, followed by the same privacy requests that
   * mediaProcessing lists.
   */
  redaction: {
    appliedLabels: string[];
    textFields: string[];
    evidenceMetadata: string;
    mediaProcessing: string[];
  };
};

type Options = { generatedAt?: Date | string };

/**
 * Builds the packet with the partner flag off, so the coordinates are included at every level but
 * "heavy".
 */
export function buildEscalationPacket(draft: ReportDraft, options: Options = {}): EscalationPacket {
  return buildPacket(draft, options, false);
}

/** For a partner organisation. It never gets the exact position, nor details that the person kept out of a referral. */
export function buildDorvaPacket(
  draft: ReportDraft,
  { pathway, ...options }: Options & { pathway: PartnerPathway },
): EscalationPacket {
  // Even a packet with details is built with the partner flag on, which drops the coordinates and
  // takes positions out of the texts.
  const packet = buildPacket(draft, options, true);
  if (pathway !== 'referral' || shouldIncludeDraftBriefDetails('referral', draft)) return packet;
  const { contact, notShared, noDetails, applied, fields } = PACKET_WITHOUT_DETAILS_COPY;
  // The content is written out anew instead of spread from the packet, so impactSummary and
  // witnessDetails drop out as well. A new optional field with personal details stays out too, as
  // long as nobody spreads packet.content here. The time, the level and the notes on evidence
  // handling are kept.
  return {
    ...packet,
    contact: { preference: 'none', label: contact },
    content: {
      timeRange: notShared,
      location: notShared,
      incidentDescription: noDetails,
      statement: noDetails,
      tags: [],
      patterns: [],
      transportIdentifiers: [],
    },
    evidenceManifest: [],
    redaction: { ...packet.redaction, appliedLabels: [applied], textFields: [fields] },
  };
}

function buildPacket(report: ReportDraft, { generatedAt }: Options, isForPartner: boolean): EscalationPacket {
  const draft = reportFacts(report);
  // A draft without a chosen level gets "light", not "none", so names and contacts are still
  // hidden.
  const level = draft.escalationData?.redactionLevel ?? 'light';
  // One redactor serves the texts below, so a place or plate taken from the draft is hidden in the
  // same way in each of them. It returns an empty text for a missing one, which is why the
  // fallbacks use || and not ??.
  const redact = createRedactor(draft, level, isForPartner);
  const { applied, metadata, fields } = PACKET_LEVEL_COPY[level];
  const mediaProcessing = summarizeEvidencePrivacyRequests(draft.privacySettings);
  const impactSummary = redact(draft.impactSummary);
  return {
    version: '1.0',
    generatedAt: toIsoText(generatedAt ?? new Date()),
    pathway: 'escalate',
    redactionLevel: level,
    contact: contactOf(draft),
    content: {
      timeRange: timeRangeOf(draft.datetime),
      location: locationOf(draft.location, level, isForPartner),
      incidentDescription: redact(draft.incidentDescription) || COPY.noDescription,
      statement: redact(ownWordsOf(draft) || draft.incidentDescription) || COPY.noStatement,
      ...(impactSummary && { impactSummary }),
      ...(draft.witnesses && { witnessDetails: redact(draft.witnessDetails) || COPY.witnesses }),
      tags: tagsOf(draft, redact),
      patterns: (draft.patterns ?? []).map(formatEscalationTagLabel),
      transportIdentifiers: transportOf(draft, level, redact),
    },
    evidenceManifest: (draft.mediaFiles ?? []).flatMap((file, index) => {
      // Missing files are skipped, but index still counts them: if the second of three files is
      // missing, the others keep positions 1 and 3.
      if (file.isMissing) return [];
      const described = describeFile(file, index + 1, level, redact);
      return { ...described, metadataStatus: metadata, privacyRequests: mediaProcessing };
    }),
    redaction: {
      appliedLabels: [applied, ...mediaProcessing],
      textFields: [...fields],
      evidenceMetadata: metadata,
      mediaProcessing,
    },
  };
}

/**
 * Whatever is not "alias", a missing preference included, counts as no contact, though the label
 * may still say that a call is wanted. An alias of nothing but spaces is trimmed away: the
 * preference stays "alias", the alias key is left out and the label says that it is missing.
 */
function contactOf({ escalationData, partnerSharing }: ReportDraft): EscalationPacket['contact'] {
  if (escalationData?.contactPreference !== 'alias') {
    return { preference: 'none', label: isCallWanted(partnerSharing) ? COPY.call : COPY.noContact };
  }
  const alias = escalationData.alias?.trim();
  return alias
    ? { preference: 'alias', alias, label: COPY.alias(alias) }
    : { preference: 'alias', label: COPY.aliasMissing };
}

function timeRangeOf(datetime: IncidentDateTime | undefined): string {
  // "--:--" stands for a time that was not filled in, so the date is then shown alone.
  const time = datetime?.time === '--:--' ? '' : datetime?.time;
  const moment = [datetime?.date?.trim(), time].filter(Boolean).join(' ');
  const accuracy = datetime?.accuracy?.trim();
  // An accuracy means nothing without a date or time, so it is dropped here. With date
  // "2024-03-05" and time "18:05" the moment is "2024-03-05 18:05", and the accuracy follows it.
  if (!moment) return COPY.notProvided;
  return accuracy ? moment + COPY.accuracy(accuracy) : moment;
}

function locationOf(location: IncidentLocation | undefined, level: RedactionLevel, isForPartner: boolean): string {
  if (!location) return COPY.notProvided;
  const type = location.type?.trim();
  // Returns before the description, address and coordinates are read, so none of them can reach a
  // "heavy" packet through this field.
  if (level === 'heavy') return type ? COPY.locationType(formatEscalationTagLabel(type)) : COPY.locationRedacted;
  const words = [location.description, location.address, type].map((text) => text?.trim());
  // The place's name stays, but it may contain a position.
  const parts = isForPartner ? words.map((text = '') => withoutPosition(text)) : words;
  const { coordinates } = location;
  // Tests the object and not its numbers, so a latitude or longitude of 0 is still shown.
  if (coordinates && !isForPartner) parts.push(COPY.coordinates(coordinates.latitude, coordinates.longitude));
  return parts.filter(Boolean).join(' | ') || COPY.notProvided;
}

/** Tags that the person wrote are redacted like text; the others come from a fixed list. */
function tagsOf({ selectedTags = [], acceptedSuggestions = [], customTags = [] }: ReportDraft, redact: Redactor) {
  // The underscores must go before redaction, because the name pattern needs white space between
  // words: "Jane_Doe" would pass, while "Jane Doe" becomes a placeholder.
  const own = customTags.map((tag) => redact(tag.replaceAll('_', ' ')));
  const labels = [...selectedTags, ...acceptedSuggestions, ...own].map(formatEscalationTagLabel);
  // Duplicates are removed after formatting, so a selected "verbal_abuse" and a custom "verbal
  // abuse" end as one "Verbal Abuse". Tags that are empty after redaction are dropped.
  return [...new Set(labels)].filter(Boolean);
}

function transportOf({ escalationData }: ReportDraft, level: RedactionLevel, redact: Redactor): string[] {
  // At "heavy" the placeholder replaces whatever is left in this field. Without that, an entry
  // such as "unknown", which the redactor does not take for a plate, would be shown as typed.
  const plate = redact(escalationData?.vehiclePlate);
  const operator = redact(escalationData?.saccoOperator);
  return [
    ...(plate ? [COPY.plate(level === 'heavy' ? REDACTION_COPY.plate : plate)] : []),
    ...(operator ? [COPY.operator(operator)] : []),
  ];
}

/**
 * At "heavy" a file is known only by its type and position, as in "photo-2". Its id, name and
 * checksum stay out, since each could tie the entry to the stored file. The description and
 * transcript are still included, redacted.
 */
function describeFile(file: EvidenceMediaFile, position: number, level: RedactionLevel, redact: Redactor) {
  const isHeavy = level === 'heavy';
  const description = redact(file.description);
  const transcript = redact(file.transcript);
  // The app names a file after its id, in which digits may look like a phone number.
  const isNamedByApp = file.fileName?.replace(/\.\w{2,5}$/, '') === `evidence-${file.id}`;
  // The conditional spreads leave a key out instead of setting it to undefined; a size of 0 is
  // left out too.
  return {
    id: isHeavy ? `${file.type}-${position}` : file.id,
    type: file.type,
    label: isHeavy
      ? COPY.evidence(formatEscalationTagLabel(file.type), position)
      : isNamedByApp
        ? file.fileName
        : redact(file.fileName || file.id || `evidence-${position}`),
    ...(file.size && { sizeBytes: file.size }),
    capturedAt: toIsoText(file.timestamp),
    ...(file.checksum && !isHeavy && { checksum: file.checksum }),
    ...(description && { description }),
    ...(transcript && { transcript }),
  };
}

/** "sexual_harassment" becomes "Sexual Harassment"; what was redacted stays as it is. */
export function formatEscalationTagLabel(text: string): string {
  // The pattern tries a whole placeholder first, then a single letter at the start of a word, so a
  // match longer than one character must be a placeholder. A placeholder with capitals or digits
  // in its words would not fit and would get its letters changed.
  return text
    .replaceAll('_', ' ')
    .replace(/\[redacted [a-z ]+\]|\b\w/g, (part) => (part.length > 1 ? part : part.toUpperCase()));
}

/** An unknown time becomes an empty text. */
function toIsoText(time: Date | string | undefined): string {
  // A text is passed on unchecked. An invalid Date must be caught below, because toISOString()
  // throws on it.
  if (typeof time === 'string') return time;
  return !time || Number.isNaN(time.getTime()) ? '' : time.toISOString();
}
