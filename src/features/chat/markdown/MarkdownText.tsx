/*
 * Draws a chat reply written in Markdown as native text and views. `parseMarkdown` turns the
 * content into blocks, `draw` picks the look of each block, and `write` turns the segments inside
 * it into text, after `withCallableNumbers` has made links of known help lines. Code blocks skip
 * that step and appear as they are. A tap on a link goes through `openMarkdownLink`, which decides
 * whether and how the target is opened. Colours that the caller doesn't give come from the theme.
 */
import { Fragment, useMemo } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { links } from '~/phone/links';
import { useContactLink } from '~/ui/actions/useContactLink';
import { useRoomForPictures } from '~/ui/hooks/useRoomForPictures';
import { AppText } from '~/ui/text/AppText';
import { breakAtSlash } from '~/ui/text/breakAtSlash';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { radii, spacing } from '~/ui/theme/tokens';
import { withCallableNumbers } from './callableNumbers';
import { type MarkdownBlock, type MarkdownSegment, parseMarkdown } from './parseMarkdown';

export type MarkdownTextProps = {
  content: string;
  textStyle?: StyleProp<TextStyle>;
  containerStyle?: StyleProp<ViewStyle>;
  linkColor?: string;
  codeBackgroundColor?: string;
  codeTextColor?: string;
  quoteBorderColor?: string;
};

/** A reply may have been written by anyone: a link in it opens a page or the dialler, and nothing else. */
const SAFE_TARGET = /^(?:https?:\/\/|tel:)/i;

/** Errors are ignored, because the address is readable in the reply. */
async function openMarkdownLink(target: string, contact: ReturnType<typeof useContactLink>): Promise<void> {
  const url = target.trim();
  if (!SAFE_TARGET.test(url)) return;
  try {
    if (!(await links.canOpen(url))) return;
    // Phone numbers go through the contact hook, web pages straight to `links`. The letter case
    // doesn't matter, so `TEL:` is treated like `tel:`.
    await (/^tel:/i.test(url) ? contact(url, null) : links.open(url));
  } catch {}
}

export function MarkdownText({ content, textStyle, containerStyle, ...colorsGiven }: MarkdownTextProps) {
  const { colors } = useTheme();
  const contact = useContactLink();
  const hasRoom = useRoomForPictures();
  // Parsed again only when the content changes, not when merely the theme or the room does.
  const blocks = useMemo(() => parseMarkdown(content), [content]);
  // Content without a block, such as a lone "-", is shown unchanged, so that a message is not left
  // blank.
  if (blocks.length === 0) return <AppText style={textStyle}>{content}</AppText>;

  const { linkColor = colors.primary, codeBackgroundColor = colors.surfaceAlt, codeTextColor } = colorsGiven;
  const code = [styles.code, { backgroundColor: codeBackgroundColor }, codeTextColor && { color: codeTextColor }];
  const quote = { borderColor: colorsGiven.quoteBorderColor ?? colors.border };

  // The parts of a reply never change their order, so the position can be the key.
  const writeSegment = ({ text, link, ...marks }: MarkdownSegment, place: number) => {
    // A link comes before all marks: a segment that is both bold and a link gets the link's look
    // only.
    if (link) {
      return (
        <AppText
          key={place}
          accessibilityRole="link"
          onPress={() => void openMarkdownLink(link, contact)}
          style={[styles.link, { color: linkColor }]}
        >
          {text}
        </AppText>
      );
    }
    // What is left in `marks` after `text` and `link` were taken out decides. The parser must
    // therefore leave out marks that don't apply, since a key set to false would count too.
    if (Object.keys(marks).length === 0) return <Fragment key={place}>{breakAtSlash(text)}</Fragment>;
    // Only one look is used, the first that applies in this order. Text that is bold and struck
    // through appears bold.
    const look = marks.code ? code : marks.bold ? styles.bold : marks.italic ? styles.italic : styles.strike;
    return (
      <AppText key={place} style={look}>
        {text}
      </AppText>
    );
  };
  // Split before the keys are given, so each piece has its own position: "Call 1195 now" becomes
  // three pieces with the keys 0, 1 and 2, the middle one a link.
  const write = (segments: readonly MarkdownSegment[]) => segments.flatMap(withCallableNumbers).map(writeSegment);

  const drawItem = (item: readonly MarkdownSegment[], place: number, marker: string) => (
    <View key={place} style={styles.item}>
      <AppText style={[textStyle, hasRoom && styles.marker]}>{marker}</AppText>
      <AppText style={[textStyle, styles.itemText]}>{write(item)}</AppText>
    </View>
  );

  const draw = (block: MarkdownBlock) => {
    switch (block.type) {
      case 'code':
        return (
          <View style={[styles.codeBox, { backgroundColor: codeBackgroundColor }]}>
            <AppText style={[textStyle, code]}>{block.content}</AppText>
          </View>
        );
      case 'blockquote':
        return (
          <View style={[styles.quote, quote]}>
            <AppText style={[textStyle, styles.quoteText]}>{write(block.content)}</AppText>
          </View>
        );
      case 'heading':
        return (
          <AppText accessibilityRole="header" style={[textStyle, styles.bold, block.level <= 2 && styles.title]}>
            {write(block.content)}
          </AppText>
        );
      case 'paragraph':
        return <AppText style={textStyle}>{write(block.content)}</AppText>;
      default:
        // Empty items are dropped before counting, so the numbers have no gaps: of an empty first
        // item and "Go", only "1. Go" remains. The numbers written in the reply are not used.
        return block.items
          .filter((item) => item.some(({ text }) => text.trim() !== ''))
          .map((item, place) => drawItem(item, place, block.type === 'ordered-list' ? `${place + 1}.` : '•'));
    }
  };
  const drawBlock = (block: MarkdownBlock, place: number) => (
    <View key={place} style={styles.block}>
      {draw(block)}
    </View>
  );

  return <View style={[styles.blocks, containerStyle]}>{blocks.map(drawBlock)}</View>;
}

const styles = StyleSheet.create({
  blocks: { gap: spacing.sm },
  block: { width: '100%' },
  bold: { fontWeight: '600' },
  italic: { fontStyle: 'italic' },
  strike: { textDecorationLine: 'line-through' },
  link: { textDecorationLine: 'underline' },
  title: { fontSize: 19, lineHeight: 26 },
  code: { fontFamily: 'monospace' },
  codeBox: { padding: spacing.sm, borderRadius: radii.input },
  quote: { borderLeftWidth: 3, paddingLeft: spacing.sm },
  quoteText: { opacity: 0.85 },
  item: { flexDirection: 'row', alignItems: 'flex-start', gap: spacing.xs },
  marker: { minWidth: 22, textAlign: 'right' },
  itemText: { flex: 1, minWidth: 0 },
});
