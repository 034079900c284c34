// A saved statement holds what the person wrote, and what the app had put together from the report as it was then: the old
// place, the alias, the names of files. Whoever shows a report says these things as they are now.
import { STATEMENT_HEADINGS } from '~/i18n/statementCopy';
import type { IncidentLocation, ReportDraft } from './draftRecord';

/** What the app put into a statement, without the description and the notes, and the place that it named there. */
export type CompiledPart = { text: string; location?: IncidentLocation };

const HEADINGS = Object.values(STATEMENT_HEADINGS).join('|');
/** "Clean format" puts everything on one line, and then only the headings part it. */
const BETWEEN_LINES = new RegExp(`(?<=\\n)|(?=${HEADINGS})`);
const HEADING = new RegExp(`^\\s*(?:${HEADINGS})`);

/** A saved statement keeps the description that it was made from. Somebody may have corrected one of the two since. */
export function hasOtherWordsInStatement({ textEvidence = '', incidentDescription }: ReportDraft): boolean {
  const words = signsOf(incidentDescription ?? '');
  return textEvidence.includes(STATEMENT_HEADINGS.incident) && !signsOf(textEvidence).includes(words);
}

export const withCompiledParts = (parts: readonly CompiledPart[] = [], added: readonly CompiledPart[]) => [
  ...parts,
  ...added.filter(({ text }) => !parts.some((part) => part.text === text)),
];

/** What the person wrote in a statement, beside the description. A piece that they changed or added to is theirs as a whole. */
export function ownWordsOf({
  textEvidence = '',
  incidentDescription = '',
  compiledParts = [],
}: Pick<ReportDraft, 'textEvidence' | 'incidentDescription' | 'compiledParts'>): string {
  if (compiledParts.length === 0) return textEvidence.trim();
  const known = new Set([...compiledParts.map(({ text }) => text), incidentDescription].flatMap(signsOfPieces));
  const isKnown = (piece: string) => piece.trim() !== '' && known.has(signsOf(piece));
  return textEvidence
    .split(BETWEEN_LINES)
    .map((line) => {
      const pieces = line.split(';');
      const own = pieces.filter((piece) => piece.trim() !== '' && !isKnown(piece));
      if (own.length > 0 && !pieces.some(isKnown)) return line;
      const end = own.length > 0 ? /\s*$/ : /\n?$/;
      return own.join(';').trim() + (end.exec(line)?.[0] ?? '');
    })
    .join('')
    .replace(/\n\s*\n/g, '\n\n')
    .trim();
}

/** "Clean format" changes spaces and capitals. */
const signsOf = (piece: string) => piece.replace(HEADING, '').replace(/\s+/g, '').toLowerCase();

/** With its lines apart, and as "Clean format" joins them. A heading alone says nothing. */
const signsOfPieces = (text: string) =>
  [text, text.replace(/\s+/g, ' ')].flatMap((each) =>
    each.split(BETWEEN_LINES).flatMap((line) => ['', ...line.split(';').map(signsOf)]),
  );
