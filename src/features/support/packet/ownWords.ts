import { STATEMENT_HEADINGS } from '~/i18n/statementCopy';

const { incident, ...compiled } = STATEMENT_HEADINGS;
const anyOf = (headings: object) => Object.values(headings).join('|');
/** Up to the next heading or blank line. */
const COMPILED_PART = new RegExp(`(?:${anyOf(compiled)})[^]*?(?=${anyOf(STATEMENT_HEADINGS)}|\\n\\s*\\n|$)`, 'g');

/**
 * What the person wrote in a saved statement. The rest was put together from the report as it was then: the old place, the
 * alias, the names of files. A packet says these things itself, as the person wants them told now.
 */
export function ownWordsOf(statement: string | undefined): string {
  return (statement ?? '')
    .replace(COMPILED_PART, '')
    .replace(new RegExp(`${incident}[ \\t]*`, 'g'), '')
    .replace(/\n\s*\n/g, '\n\n')
    .trim();
}
