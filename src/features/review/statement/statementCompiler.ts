// Turns a draft into one plain statement: what was written, followed by a section for each group of answers.

import { formatCaseDateTime } from '~/features/cases/caseFormats';
import type { EvidenceMediaFile, ReferralSelection, ReportDraft } from '~/features/drafts/record/draftRecord';
import type { CompiledPart } from '~/features/drafts/record/ownWords';
import { isCallWanted } from '~/features/drafts/record/partnerSharing';
import { reportFacts, timeMade } from '~/features/drafts/record/reportFacts';
import {
  STATEMENT_HEADINGS as HEADINGS,
  STATEMENT_ITEMS as ITEMS,
  STATEMENT_SOURCES as SOURCES,
} from '~/i18n/statementCopy';
import {
  countStatementWords,
  distinct,
  filled,
  formatAnswerLabel,
  formatSize,
  formatStatementTagLabel,
  getStatementReadingTime,
  toIsoText,
} from './statementLabels';

export type CompiledStatement = {
  id: string;
  content: string;
  /** Ids, not labels. */
  tags: string[];
  /**
   * One label for each section that was written, in the same order as the text.
   */
  sources: string[];
  timestamp: string;
  /**
   * True as soon as the draft has any text evidence, be it plain notes or a saved statement.
   */
  isEdited: boolean;
  wordCount: number;
  /** In minutes. */
  readingTime: number;
};

type MaybeDraft = ReportDraft | null | undefined;
/**
 * Falsy entries are dropped when a section is joined, so a section can write `condition && text`
 * without further checks.
 */
type Items = (string | false | undefined)[];
/**
 * Ties the sections to the headings: a new heading needs an entry in `SECTIONS` as well, or the
 * code does not compile.
 */
type Section = keyof typeof HEADINGS;

/** `null` when the draft says nothing. */
export function buildStatementReviewFromDraft(report: MaybeDraft): CompiledStatement | null {
  // `compiledPartsOf` starts from `reportFacts` too. Both must do so, or the stored part would
  // differ from the words in the statement.
  const draft = report && reportFacts(report);
  if (!draft || !hasSomethingToSay(draft)) return null;
  const { content, sources } = compile(draft);
  // A draft can pass the check above and still yield no text, for example with witness details but
  // no confirmed witnesses.
  if (!content) return null;
  // Without a usable change date the present time is shown.
  const updatedAt = toIsoText(draft.updatedAt);
  const wordCount = countStatementWords(content);
  return {
    id: draft.id,
    content,
    tags: buildStatementReviewTags(draft),
    sources: sources.length > 0 ? sources : [SOURCES.none],
    timestamp: formatCaseDateTime(updatedAt ? new Date(updatedAt) : new Date()),
    isEdited: filled(draft.textEvidence) !== undefined,
    wordCount,
    readingTime: getStatementReadingTime(wordCount),
  };
}

export function buildStatementReviewTags({
  selectedTags = [],
  acceptedSuggestions = [],
  patterns = [],
  customTags = [],
}: ReportDraft): string[] {
  // Compares ids, not labels, so `road_rage` and `road-rage` both stay.
  return distinct([...selectedTags, ...acceptedSuggestions, ...patterns, ...customTags]);
}

/**
 * Type, size and time do not count, since a file with nothing else has nothing to tell in a
 * statement.
 */
export function hasMeaningfulEvidence({ fileName, description, transcript, checksum }: EvidenceMediaFile): boolean {
  return [fileName, description, transcript, checksum].some(filled);
}

/**
 * Decides whether there is a statement at all, which is stricter than what may be listed in one.
 * Date, place, tags, patterns, impact level, redaction level and contact preference appear only
 * beside something that counts here. Witnesses and immediate help count when true; a plain "no"
 * does not.
 */
function hasSomethingToSay(draft: ReportDraft): boolean {
  const { vehiclePlate, saccoOperator, alias } = draft.escalationData ?? {};
  const texts = [
    draft.textEvidence,
    draft.incidentDescription,
    draft.impactSummary,
    draft.witnessDetails,
    ...Object.values(draft.followUpAnswers ?? {}),
    vehiclePlate,
    saccoOperator,
    alias,
    draft.selectedPathway,
    draft.selectedProvider,
    draft.selectedChannel,
    draft.fallbackNumber,
  ];
  return (
    texts.some(filled) ||
    draft.witnesses === true ||
    draft.immediateHelp === true ||
    Boolean(draft.referralSelection) ||
    (draft.mediaFiles ?? []).some(hasMeaningfulEvidence)
  );
}

/** If the person saved a text on the statement's screen, that text is the statement. */
const isSavedStatement = (text = '') => Object.values(HEADINGS).some((heading) => text.includes(heading));

function compile(draft: ReportDraft): { content: string; sources: string[] } {
  const text = filled(draft.textEvidence);
  // Has to come before the sections are compiled: a saved statement already contains them, and
  // they would be added again.
  if (text && isSavedStatement(text)) return { content: text, sources: [SOURCES.edited] };
  const sections = compileSections(draft);
  const all = text ? [{ text, source: SOURCES.text }, ...sections] : sections;
  return { content: all.map((each) => each.text).join('\n\n'), sources: all.map(({ source }) => source) };
}

function compileSections(draft: ReportDraft): { section: Section; text: string; source: string }[] {
  // The key order of `SECTIONS` is the order in the text. A section without items disappears
  // together with its heading and source.
  return (Object.keys(SECTIONS) as Section[]).flatMap((section) => {
    const items = SECTIONS[section](draft).filter(Boolean).join('; ');
    return items ? [{ section, text: `${HEADINGS[section]} ${items}`, source: SOURCES[section] }] : [];
  });
}

/**
 * To be stored beside the statement when it is saved, so that nobody takes these words for the person's later. The
 * description and the notes were typed. None when the statement was saved before: then it is the person's own text.
 */
export function compiledPartsOf(report: ReportDraft): CompiledPart[] {
  const draft = reportFacts(report);
  if (isSavedStatement(draft.textEvidence)) return [];
  const compiled = compileSections(draft).filter(({ section }) => section !== 'incident' && section !== 'notes');
  // The sections between the description and the notes follow each other in the statement, so
  // joined with the same blank line they form one unbroken stretch of it. A new section that is
  // left out above, but placed between the others, would break that match.
  return [{ text: compiled.map(({ text }) => text).join('\n\n'), location: draft.location }];
}

/**
 * Makes `He  hit me` and `he hit me ` equal. A missing text stays undefined.
 */
const normalized = (text: string | undefined) => text?.replace(/\s+/g, ' ').trim().toLowerCase();
/**
 * Gives undefined for a blank value, which the `??` fallbacks further down rely on.
 */
const item = (write: (value: string) => string, value: unknown) => {
  const text = filled(value);
  return text && write(text);
};
/**
 * Tells "no" from "not answered": `false` is written out, while a missing value leaves no item.
 */
const answer = (write: (value: string) => string, flag: unknown) =>
  typeof flag === 'boolean' && write(flag ? ITEMS.yes : ITEMS.no);
const labels = (ids: readonly string[]) => distinct(ids).map(formatStatementTagLabel).join(', ');

/**
 * Each function gives only the items of its section; `compileSections` drops the empty ones and
 * adds the heading.
 */
const SECTIONS: Record<Section, (draft: ReportDraft) => Items> = {
  // Leaves the description out when the notes say the same, since the notes already stand at the
  // top of the statement.
  incident: ({ incidentDescription, textEvidence }) => [
    normalized(incidentDescription) !== normalized(textEvidence) && filled(incidentDescription),
  ],

  whenWhere({ datetime, duration, isOngoing, location }) {
    const { description, address, type, coordinates } = location ?? {};
    // `--:--` is treated as no time, so such a draft reads `2026-03-01 (approximate)` with the
    // date alone.
    const time = datetime?.time === '--:--' ? undefined : filled(datetime?.time);
    const moment = [filled(datetime?.date), time].filter(Boolean).join(' ');
    const accuracy = filled(datetime?.accuracy);
    // The check is on the coordinates object, not on its numbers, so a latitude or longitude of 0
    // is still written.
    const place = [
      filled(description),
      filled(address),
      filled(type),
      coordinates && ITEMS.coordinates(coordinates.latitude, coordinates.longitude),
    ];
    return [
      moment && ITEMS.dateTime(accuracy ? `${moment} (${accuracy})` : moment),
      item(ITEMS.duration, duration),
      answer(ITEMS.ongoing, isOngoing),
      item(ITEMS.location, place.filter(Boolean).join(' | ')),
    ];
  },

  // Witness details are used only when witnesses were confirmed. If the question was left open,
  // neither of the two witness lines appears.
  impact: ({ impactLevel, impactSummary, witnesses, witnessDetails, immediateHelp }) => [
    impactLevel && ITEMS.impactLevel(impactLevel),
    item(ITEMS.impact, impactSummary),
    witnesses === true && (item(ITEMS.witnessDetails, witnessDetails) ?? ITEMS.witnessesWithoutDetails),
    witnesses === false && ITEMS.noWitnesses,
    answer(ITEMS.immediateHelp, immediateHelp),
  ],

  tags: ({ selectedTags = [], acceptedSuggestions = [], customTags = [], patterns = [] }) => [
    item(ITEMS.tags, labels([...selectedTags, ...acceptedSuggestions, ...customTags])),
    item(ITEMS.patterns, labels(patterns)),
  ],

  // Filters before numbering, so files that are left out cause no gaps. The count runs on across
  // types: `Photo evidence 1`, then `Audio evidence 2`.
  evidence: ({ mediaFiles = [] }) => mediaFiles.filter(hasMeaningfulEvidence).map(describeEvidence),

  pathway(draft) {
    const pathway = item((value) => ITEMS.pathway(formatStatementTagLabel(value)), draft.selectedPathway);
    // A referral selection takes the place of the separate provider fields; the two are not mixed,
    // even if a draft holds both.
    return [pathway, ...(draft.referralSelection ? describeSelection(draft.referralSelection) : describeChoice(draft))];
  },

  escalation({ escalationData, partnerSharing }) {
    const { redactionLevel, vehiclePlate, saccoOperator, contactPreference, alias } = escalationData ?? {};
    return [
      item(ITEMS.redaction, redactionLevel),
      item(ITEMS.plate, vehiclePlate),
      item(ITEMS.operator, saccoOperator),
      // "None" is untrue of somebody who wants the partner to call.
      !(contactPreference === 'none' && isCallWanted(partnerSharing)) && item(ITEMS.preference, contactPreference),
      item(ITEMS.alias, alias),
    ];
  },

  // Answers keep the order in which the draft holds them, and blank ones are skipped. A key such
  // as `felt__unsafe` becomes `Felt Unsafe`.
  notes: ({ followUpAnswers = {} }) =>
    Object.entries(followUpAnswers).map(([key, text]) => item((value) => `${formatAnswerLabel(key)}: ${value}`, text)),
};

/**
 * The checksum and the transcript are only mentioned, not quoted: the text says that a checksum is
 * recorded and how many words the transcript has. A size of 0 or an unreadable date is left out.
 */
function describeEvidence(file: EvidenceMediaFile, index: number): string {
  const transcript = filled(file.transcript);
  const captured = toIsoText(timeMade(file));
  return [
    ITEMS.evidence(formatStatementTagLabel(file.type), index + 1),
    item(ITEMS.file, file.fileName),
    Number.isFinite(file.size) && file.size > 0 && ITEMS.size(formatSize(file.size)),
    captured && ITEMS.captured(captured),
    item(ITEMS.description, file.description),
    filled(file.checksum) && ITEMS.checksum,
    transcript && ITEMS.transcript(countStatementWords(transcript)),
  ]
    .filter(Boolean)
    .join(', ');
}

const channelItem = (channel: string) => ITEMS.channel(formatStatementTagLabel(channel));

function describeSelection(selection: ReferralSelection): Items {
  const { providerName, providerType, selectedChannel, includeBrief, serviceScope = [], coverage } = selection;
  const type = filled(providerType);
  // Name and type can each be missing: both give `Help Centre (Hotline)`, the type alone gives
  // `(Hotline)`, and neither gives no item.
  return [
    item(ITEMS.provider, [filled(providerName), type && `(${type})`].filter(Boolean).join(' ')),
    item(channelItem, selectedChannel) ?? ITEMS.noChannel,
    answer(ITEMS.brief, includeBrief),
    item(ITEMS.services, serviceScope.join(', ')),
    item(ITEMS.coverage, coverage),
  ];
}

/** The form in older drafts. */
function describeChoice({ selectedProvider, selectedChannel, includeBrief, fallbackNumber }: ReportDraft): Items {
  // Unlike a referral selection, a missing channel is passed over in silence here.
  return [
    item(ITEMS.selectedProvider, selectedProvider),
    item(channelItem, selectedChannel),
    answer(ITEMS.brief, includeBrief),
    item(ITEMS.fallback, fallbackNumber),
  ];
}

const MOST_SUGGESTIONS = 8;
/**
 * In characters, without the spaces around the sentence; exactly 20 is enough.
 */
const SHORTEST_SUGGESTION = 20;

/** Complete sentences from the saved transcripts, which the person can add to the statement. */
export function buildTranscriptSuggestions({ mediaFiles = [] }: ReportDraft): string[] {
  // The lookbehind leaves the mark with its sentence. The split also needs white space after the
  // mark, so a number like `3.5` stays in one piece.
  const sentences = mediaFiles.flatMap(({ transcript }) => filled(transcript)?.split(/(?<=[.!?])\s+/) ?? []);
  // Repeats are removed before the cut, so they do not use up any of the eight places.
  return distinct(sentences.filter((sentence) => sentence.trim().length >= SHORTEST_SUGGESTION)).slice(
    0,
    MOST_SUGGESTIONS,
  );
}
