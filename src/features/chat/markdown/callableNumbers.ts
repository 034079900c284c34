import { KENYA_SUPPORT_RESOURCES } from '~/i18n/helpLines';
import type { MarkdownSegment } from './parseMarkdown';

/** Only the help lines that the app knows itself: a number that an assistant made up must not be called by a tap. */
const NUMBERS = Object.values(KENYA_SUPPORT_RESOURCES).flatMap(({ phoneNumbers }) => phoneNumbers);
const HELP_LINE = new RegExp(`(?<![\\w+-])(${NUMBERS.join('|')})(?![\\w-])`);

/** The same text, where each help line's number is a link that opens the dialler. */
export function withCallableNumbers(segment: MarkdownSegment): MarkdownSegment[] {
  if (segment.link || segment.code) return [segment];
  // Every second piece is a number.
  return segment.text
    .split(HELP_LINE)
    .map((text, place) => (place % 2 === 1 ? { text, link: `tel:${text}` } : { ...segment, text }))
    .filter(({ text }) => text !== '');
}
