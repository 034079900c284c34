import { STATEMENT_HEADINGS } from '~/i18n/statementCopy';
import type { ReportDraft } from './draftRecord';

const { incident, ...compiled } = STATEMENT_HEADINGS;
const anyOf = (headings: object) => Object.values(headings).join('|');
/** Up to the next heading or blank line. */
const COMPILED_PART = new RegExp(`(?:${anyOf(compiled)})[^]*?(?=${anyOf(STATEMENT_HEADINGS)}|\\n\\s*\\n|$)`, 'g');
const INCIDENT_HEADING = new RegExp(`${incident}[ \\t]*`, 'g');

/** A saved statement keeps the description that it was made from. Somebody may have corrected one of the two since. */
export function hasOtherWordsInStatement({ textEvidence = '', incidentDescription }: ReportDraft): boolean {
  const words = incidentDescription?.trim();
  return Boolean(words) && textEvidence.includes(incident) && !textEvidence.includes(words ?? '');
}

/**
 * What the person wrote in a saved statement, beside the description. The rest was put together from the report as it was
 * then: the old place, the alias, the names of files. Whoever shows a report says these things as they are now.
 */
export function ownWordsOf({
  textEvidence = '',
  incidentDescription,
}: Pick<ReportDraft, 'textEvidence' | 'incidentDescription'>): string {
  const written = textEvidence.replace(COMPILED_PART, '');
  const known = incidentDescription?.trim() && `${incident} ${incidentDescription.trim()}`;
  return (known ? written.replace(known, () => '') : written)
    .replace(INCIDENT_HEADING, '')
    .replace(/\n\s*\n/g, '\n\n')
    .trim();
}
