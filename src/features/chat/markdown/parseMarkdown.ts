// Reads the little markdown that assistants write. It never fails: what it doesn't know stays text.

export type MarkdownSegment = {
  text: string;
  link?: string;
  bold?: true;
  italic?: true;
  code?: true;
  strike?: true;
};
export type MarkdownBlock =
  | { type: 'paragraph' | 'blockquote'; content: MarkdownSegment[] }
  | { type: 'heading'; level: number; content: MarkdownSegment[] }
  | { type: 'code'; content: string }
  | { type: 'unordered-list' | 'ordered-list'; items: MarkdownSegment[][] };

const BLANK = /^\s*$/;
const FENCE = /^\s*```/;
/**
 * Needs white space after the marks: "### Terms" is level 3, while "#tag" stays paragraph text.
 */
const HEADING = /^\s{0,3}(#{1,6})\s+(.*)$/;
const QUOTE = /^\s{0,3}>/;
const BULLET = /^\s*[-*+](?:\s|$)/;
/**
 * A letter may follow the dot directly, so "1.First" starts an item but "3.5 litres" doesn't. The
 * letter is only looked at, not taken, so it survives when `readItems` cuts the marker off.
 */
const NUMBER = /^\s*\d+\.(?:\s|$|(?=[A-Za-z]))/;
/**
 * Each pattern here has its own branch in `parseMarkdown`, so a line that reaches the paragraph
 * branch matches none of them and at least that line is taken. A pattern added here without a
 * branch would make the loop run forever.
 */
const ENDS_PARAGRAPH = [BLANK, FENCE, HEADING, QUOTE, BULLET, NUMBER];

/** At one place the forms are tried in this order. What they hold is not read again. */
const MARKS =
  /\[(?<label>[^\]]+)\]\((?<link>[^)]+)\)|\*\*(?<bold>[^*]+)\*\*|__(?<bold2>[^_]+)__|`(?<code>[^`]+)`|~~(?<strike>[^~]+)~~|\*(?<italic>[^*\s][^*]*)\*|_(?<italic2>[^_\s][^_]*)_/g;

export function parseMarkdown(text: string): MarkdownBlock[] {
  const lines = text.replaceAll('\r\n', '\n').split('\n');
  const blocks: MarkdownBlock[] = [];
  let at = 0;
  const line = () => lines[at] ?? '';
  const takeWhile = (fits: (line: string) => boolean) => {
    const start = at;
    while (at < lines.length && fits(line())) at += 1;
    return lines.slice(start, at);
  };

  // Every branch must move `at` forward, as nothing else ends this loop.
  while (at < lines.length) {
    const heading = HEADING.exec(line());
    if (BLANK.test(line())) at += 1;
    else if (FENCE.test(line())) {
      at += 1;
      // The opening line is dropped together with any language name on it. Without a closing fence
      // the code runs to the end of the text, and the step past the fence then goes beyond the
      // last line, which merely ends the loop.
      blocks.push({ type: 'code', content: takeWhile((each) => !FENCE.test(each)).join('\n') });
      at += 1;
    } else if (heading) {
      at += 1;
      const [, marks = '', title = ''] = heading;
      blocks.push({ type: 'heading', level: marks.length, content: parseInlineSegments(title.trim()) });
    } else if (QUOTE.test(line())) {
      const pieces = takeWhile((each) => QUOTE.test(each)).map((each) => each.replace(/^\s*>\s?/, ''));
      blocks.push({ type: 'blockquote', content: parseInlineSegments(join(pieces)) });
    } else if (BULLET.test(line()) || NUMBER.test(line())) {
      const isBulleted = BULLET.test(line());
      const items = readItems(isBulleted ? BULLET : NUMBER, isBulleted ? NUMBER : BULLET);
      // A lone "-" with no text after it gives no item, and a list without items is left out.
      if (items.length > 0) blocks.push({ type: isBulleted ? 'unordered-list' : 'ordered-list', items });
    } else {
      const pieces = takeWhile((each) => !ENDS_PARAGRAPH.some((pattern) => pattern.test(each)));
      blocks.push({ type: 'paragraph', content: parseInlineSegments(join(pieces)) });
    }
  }
  return blocks;

  /** A blank line after an item's text belongs to the item, so that one alone doesn't end the list. */
  function readItems(marker: RegExp, otherMarker: RegExp): MarkdownSegment[][] {
    const items: MarkdownSegment[][] = [];
    // Blank lines are missing here because the loop below treats them itself. Indentation doesn't
    // count, so an indented bullet becomes a further item of the same list.
    const endsItem = [marker, otherMarker, FENCE, HEADING, QUOTE];
    while (at < lines.length && marker.test(line())) {
      const pieces = [line().replace(marker, '').trim()].filter(Boolean);
      at += 1;
      while (at < lines.length && !endsItem.some((pattern) => pattern.test(line()))) {
        const isBlank = BLANK.test(line());
        if (!isBlank) pieces.push(line().trim());
        at += 1;
        // The blank line is already taken, so the outer loop looks at the line after it: "- a",
        // "", "- b" is one list of two items, but a second blank line ends the list. Before the
        // item has any text, blank lines are skipped, and text after them still becomes the item.
        if (isBlank && pieces.length > 0) break;
      }
      if (pieces.length > 0) items.push(parseInlineSegments(join(pieces)));
    }
    return items;
  }
}

export function parseInlineSegments(text: string): MarkdownSegment[] {
  const segments: MarkdownSegment[] = [];
  let rest = 0;
  // `matchAll` works on a copy of the pattern, so the shared global `MARKS` keeps no position
  // between calls. In "a **b** c" the match starts at 2 and is 5 long: "a " goes before it, and
  // `rest` becomes 7, which leaves " c" for the end.
  for (const match of text.matchAll(MARKS)) {
    if (match.index > rest) segments.push({ text: text.slice(rest, match.index) });
    segments.push(toSegment(match.groups ?? {}));
    rest = match.index + match[0].length;
  }
  if (rest < text.length) segments.push({ text: text.slice(rest) });
  return segments;
}

/**
 * One form matches at a time, so the groups of the others are undefined. Each form needs at least
 * one character inside, which is why testing for truth is enough and italic can be what remains.
 */
function toSegment(found: Record<string, string | undefined>): MarkdownSegment {
  const { label, link, code, strike } = found;
  const bold = found.bold ?? found.bold2;
  if (label && link) return { text: label, link };
  if (bold) return { text: bold, bold: true };
  if (code) return { text: code, code: true };
  if (strike) return { text: strike, strike: true };
  return { text: found.italic ?? found.italic2 ?? '', italic: true };
}

/**
 * Line breaks inside a paragraph, quote or item become single spaces here.
 */
function join(pieces: readonly string[]): string {
  return pieces
    .map((piece) => piece.trim())
    .join(' ')
    .trim();
}
