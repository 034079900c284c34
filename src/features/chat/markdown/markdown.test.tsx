import { fireEvent, render, screen } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { ToastProvider } from '~/ui/states/Toast';
import { MarkdownText } from './MarkdownText';
import { type MarkdownSegment, parseInlineSegments, parseMarkdown } from './parseMarkdown';

const inApp = { wrapper: ToastProvider };

/** Blocks in short: a letter for the kind, then the words, items apart by "|". */
const words = (segments: MarkdownSegment[]) => segments.map(({ text }) => text).join('');
/**
 * "- a" and "- b" on two lines become `-:a|b`. Paragraphs and quotes are named by the first letter
 * of their type, `p` and `b`.
 */
const short = (text: string) =>
  parseMarkdown(text).map((block) => {
    // Code comes first because its content is a plain string, which `words` could not join.
    if (block.type === 'code') return `code:${block.content}`;
    if ('items' in block) return `${block.type === 'ordered-list' ? '1' : '-'}:${block.items.map(words).join('|')}`;
    return `${block.type === 'heading' ? `h${block.level}` : block.type[0]}:${words(block.content)}`;
  });

test.each([
  ['', []],
  [' \n-\n', []],
  ['# Title', ['h1:Title']],
  ['   ###### Small', ['h6:Small']],
  ['####### no', ['p:####### no']],
  ['#no', ['p:#no']],
  ['a\r\nb\n\nc', ['p:a b', 'p:c']],
  ['- a\n\n* b\n   + c\nmore\n1. x', ['-:a|b|c more', '1:x']],
  ['3. a\n7. b\n\n\n1. c', ['1:a|b', '1:c']],
  ['1.Call now\n\n3.5 kg', ['1:Call now', 'p:3.5 kg']],
  ['```ts\n  a\n\nb', ['code:  a\n\nb']],
  ['```\na\n```\nb', ['code:a', 'p:b']],
  ['> a\n>b\n>> c', ['b:a b > c']],
])('%j', (text, blocks) => {
  // The notation drops bold, links and the like; the next table covers those. List numbers are
  // lost as well, so "3. a" and "7. b" give `1:a|b`.
  expect(short(text)).toEqual(blocks);
});

test.each<[string, MarkdownSegment[]]>([
  ['2 * 3 * 4', [{ text: '2 * 3 * 4' }]],
  ['a **b** c', [{ text: 'a ' }, { text: 'b', bold: true }, { text: ' c' }]],
  ['`a **b**`', [{ text: 'a **b**', code: true }]],
  ['![x](y)', [{ text: '!' }, { text: 'x', link: 'y' }]],
  [
    '~~a~~*b*',
    [
      { text: 'a', strike: true },
      { text: 'b', italic: true },
    ],
  ],
  ['snake_case_name', [{ text: 'snake' }, { text: 'case', italic: true }, { text: 'name' }]],
])('%s', (text, segments) => {
  // `toEqual` takes an undefined mark for a missing one, but a mark set to false would fail.
  expect(parseInlineSegments(text)).toEqual(segments);
});

test('a link opens a page or the dialler, and nothing else', async () => {
  const targets = ['https://a.example', 'tel:1195', 'intent://x', 'javascript:x', 'koralune://settings', 'file:///x'];
  await render(<MarkdownText content={targets.map((target) => `[${target}](${target})`).join(' ')} />, inApp);
  for (const target of targets) await fireEvent.press(screen.getByText(target));
  // All six targets are pressed, yet two calls are expected. The `tel:` one takes the way through
  // the contact hook and ends in `links.open` too.
  expect(phone.calls('links.open').flat()).toEqual(['https://a.example', 'tel:1195']);
});

test('a help line in a reply can be called, any other number stays text', async () => {
  await render(
    <MarkdownText content={'Call 999 / 112 or **1195** within 72 hours, not 0700 111 2.\n- GBV: 1195 (24/7)'} />,
    inApp,
  );
  for (const link of screen.getAllByRole('link')) await fireEvent.press(link);
  // 1195 is expected twice, once from the bold text and once from the list. 72 and the long number
  // give no link, or there would be more calls.
  expect(phone.calls('links.open').flat()).toEqual(['tel:999', 'tel:112', 'tel:1195', 'tel:1195']);
});

test('items without a word are not shown, and what is no markdown shows as it is', async () => {
  await render(<MarkdownText content={'1. ` `\n2. Go'} />, inApp);
  // The first item holds only a blank in code and is dropped, so "Go" moves up from 2 to 1.
  expect(screen.getByText('1.')).toBeTruthy();
  expect(screen.queryByText('2.')).toBeNull();
  await screen.rerender(<MarkdownText content="-" />);
  expect(screen.getByText('-')).toBeTruthy();
});
