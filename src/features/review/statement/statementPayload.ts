// The data file of a statement. Other programs rely on its field names and structure.

import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { reportFacts, timeMade } from '~/features/drafts/record/reportFacts';
import { STATEMENT_EXPORT_COPY as COPY } from '~/i18n/statementCopy';
import { StatementExportError } from './StatementExportError';
import { buildStatementReviewFromDraft, type CompiledStatement } from './statementCompiler';
import { countStatementWords, filled, toIsoText } from './statementLabels';

/**
 * Both fields may be left out. `generatedAt` ends up in the metadata and in the file name, so a
 * fixed value makes both predictable.
 */
export type StatementExportOptions = {
  generatedAt?: string;
  /** The text on the screen. Without it the draft is compiled. */
  statement?: CompiledStatement;
};
/**
 * Derived from the function, so a field changed there changes the type at once, and the printed
 * page that reads it no longer compiles if the two disagree.
 */
export type StatementExportPayload = ReturnType<typeof buildStatementExportPayload>;

/**
 * Blank text becomes null rather than undefined, because JSON drops undefined fields and the key
 * would vanish from the data file.
 */
const textOrNull = (text: unknown) => filled(text) ?? null;
/**
 * A plain `||` would turn the answer "no" into null; checking the type keeps false as an answer.
 */
const flagOrNull = (flag: unknown) => (typeof flag === 'boolean' ? flag : null);

/**
 * The defaults are worked out on each call and also apply when the options are passed on as
 * undefined, as the export functions do.
 */
export function buildStatementExportPayload(
  draft: ReportDraft | null | undefined,
  { generatedAt = new Date().toISOString(), statement: shown }: StatementExportOptions = {},
) {
  // This refusal and the next share one code and differ in their text, so the person learns
  // whether the draft or its words are missing.
  if (!draft) throw new StatementExportError('missing_draft_data', COPY.errors.noDraft);
  const statement = shown ?? buildStatementReviewFromDraft(draft);
  if (!statement) throw new StatementExportError('missing_draft_data', COPY.errors.noStatement);
  const told = reportFacts(draft);
  const { datetime, location } = told;
  // Optional answers are written as null to keep the structure the same for sparse and full
  // drafts. Coordinates are copied field by field, so anything else stored with them stays out.
  // The manifest is a list of chosen fields for the same reason: it leaves out the file's location
  // and reports a transcript only by its presence and word count. A transcript of blanks gives
  // false and 0.
  return {
    exportMetadata: {
      schema: 'com.koralune.statement-export',
      version: '1.0.0',
      generatedAt,
      exportType: 'statement',
      localOnly: true,
      shareBehavior: COPY.shareBehavior,
      reviewNote: COPY.reviewNote,
    },
    draft: {
      id: draft.id,
      createdAt: toIsoText(draft.createdAt),
      updatedAt: toIsoText(draft.updatedAt),
      status: draft.status ?? null,
      currentStep: draft.currentStep ?? null,
    },
    statement: {
      text: statement.content,
      wordCount: statement.wordCount,
      readingTimeMinutes: statement.readingTime,
      sources: statement.sources,
      tags: statement.tags,
    },
    incident: {
      description: textOrNull(told.incidentDescription),
      impactLevel: told.impactLevel ?? null,
      impactSummary: textOrNull(told.impactSummary),
      witnesses: flagOrNull(told.witnesses),
      witnessDetails: textOrNull(told.witnessDetails),
      immediateHelp: flagOrNull(told.immediateHelp),
      date: textOrNull(datetime?.date),
      time: textOrNull(datetime?.time),
      timeAccuracy: datetime?.accuracy ?? null,
      duration: textOrNull(told.duration),
      isOngoing: flagOrNull(told.isOngoing),
      location: {
        description: textOrNull(location?.description),
        address: textOrNull(location?.address),
        type: textOrNull(location?.type),
        coordinates: location?.coordinates
          ? { latitude: location.coordinates.latitude, longitude: location.coordinates.longitude }
          : null,
      },
    },
    evidenceManifest: (told.mediaFiles ?? []).map((item) => ({
      id: item.id,
      type: item.type,
      fileName: item.fileName,
      size: item.size,
      capturedAt: toIsoText(timeMade(item)),
      description: textOrNull(item.description),
      mimeType: textOrNull(item.mimeType),
      checksum: textOrNull(item.checksum),
      hasTranscript: filled(item.transcript) !== undefined,
      transcriptWordCount: countStatementWords(item.transcript ?? ''),
    })),
    privacySettings: draft.privacySettings ?? null,
  };
}
