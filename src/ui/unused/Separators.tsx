// Nothing in the app uses this at present.
// Lines with a text or with ready measures, and fixed gaps.
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { AppText } from '../text/AppText';
import { Separator, type SeparatorProps } from '../text/Separator';
import { useTheme } from '../theme/ThemeProvider';
import { spacing as space, typography } from '../theme/tokens';

/**
 * The prop is optional, so undefined has to be taken out of its type.
 */
type Orientation = NonNullable<SeparatorProps['orientation']>;

/**
 * `length` is left out because the lines take whatever space the text leaves.
 */
export type SeparatorWithTextProps = Omit<SeparatorProps, 'length'> & {
  children?: ReactNode;
  /**
   * The side on which the text stands; the line on that side is dropped. "left" gives the text and
   * then one line, "center" a line on both sides.
   */
  textPosition?: 'left' | 'center' | 'right';
  textStyle?: StyleProp<TextStyle>;
};

/**
 * The same `line` element is used before and after the text, and equal flex shares keep a centred
 * text in the middle. The text is painted on the canvas colour, so on another background
 * `textStyle`, which is applied last, has to replace it. The `spacing` prop hides the token of
 * that name, hence the import as `space`.
 */
export function SeparatorWithText({
  children,
  textPosition = 'center',
  textStyle,
  orientation = 'horizontal',
  thickness = 1,
  color,
  variant = 'solid',
  spacing = space.md,
  style,
}: SeparatorWithTextProps) {
  const { colors } = useTheme();
  const isVertical = orientation === 'vertical';
  const line = (
    <View style={styles.share}>
      <Separator orientation={orientation} thickness={thickness} color={color ?? colors.border} variant={variant} />
    </View>
  );
  return (
    <View
      style={[
        isVertical ? [styles.column, { marginHorizontal: spacing }] : [styles.row, { marginVertical: spacing }],
        style,
      ]}
    >
      {textPosition !== 'left' && line}
      <AppText
        tone="textSecondary"
        style={[
          styles.text,
          isVertical ? styles.textInColumn : styles.textInRow,
          { backgroundColor: colors.canvas },
          textStyle,
        ]}
      >
        {children}
      </AppText>
      {textPosition !== 'right' && line}
    </View>
  );
}

/**
 * In these ready-made forms the fixed props come after the spread, so they win over what the
 * caller passes.
 */
export const HorizontalSeparator = (props: SeparatorProps) => <Separator {...props} orientation="horizontal" />;
export const VerticalSeparator = (props: SeparatorProps) => <Separator {...props} orientation="vertical" />;
export const DividerWithText = (props: SeparatorWithTextProps) => (
  <SeparatorWithText {...props} orientation="horizontal" />
);
export const CardSeparator = (props: SeparatorProps) => (
  <Separator {...props} orientation="horizontal" spacing={space.md} />
);
/**
 * `spacing` and `thickness` are fixed here too; a caller who needs other measures has to use
 * Separator itself.
 */
export const ListSeparator = (props: SeparatorProps) => (
  <Separator {...props} orientation="horizontal" spacing={space.xs} thickness={0.5} />
);

/**
 * The gap runs along `orientation` and is 1 wide across it: the defaults give a box 1 wide and 16
 * high. `style` comes last and can change both.
 */
export function Spacer({
  size = 16,
  orientation = 'vertical',
  style,
}: {
  size?: number;
  orientation?: Orientation;
  style?: StyleProp<ViewStyle>;
}) {
  return (
    <View style={[orientation === 'horizontal' ? { width: size, height: 1 } : { width: 1, height: size }, style]} />
  );
}

export type SectionSeparatorProps = {
  title?: string;
  subtitle?: string;
  spacing?: number;
  showLine?: boolean;
  /**
   * Spread after the default colour, so a `color` given here replaces it.
   */
  lineProps?: SeparatorProps;
  style?: StyleProp<ViewStyle>;
  titleStyle?: StyleProp<TextStyle>;
  subtitleStyle?: StyleProp<TextStyle>;
};

/**
 * `spacing` is applied both above and below the whole block. The heading is drawn if there is a
 * title or a subtitle, and keeps a distance below itself only when a line follows. Without texts
 * and line, just the two margins remain.
 */
export function SectionSeparator({
  title,
  subtitle,
  spacing = space.section,
  showLine = true,
  lineProps,
  style,
  titleStyle,
  subtitleStyle,
}: SectionSeparatorProps) {
  const { colors } = useTheme();
  return (
    <View style={[{ marginVertical: spacing }, style]}>
      {(title || subtitle) && (
        <View style={[styles.heading, showLine && styles.aboveLine]}>
          {title && (
            <AppText tone="foreground" style={[styles.title, titleStyle]}>
              {title}
            </AppText>
          )}
          {subtitle && (
            <AppText tone="mutedForeground" style={[styles.subtitle, subtitleStyle]}>
              {subtitle}
            </AppText>
          )}
        </View>
      )}
      {showLine && <Separator color={colors.border} {...lineProps} />}
    </View>
  );
}

/**
 * `flexShrink` on `text` makes a long text wrap within the row instead of running past its end.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  column: { alignItems: 'center' },
  share: { flex: 1 },
  text: { fontSize: typography.bodyS.fontSize, fontWeight: '500', flexShrink: 1 },
  textInRow: { paddingHorizontal: space.sm },
  textInColumn: { paddingVertical: space.sm },
  heading: { gap: space.xxs },
  aboveLine: { marginBottom: space.sm },
  title: { fontSize: 18, lineHeight: 24, fontWeight: '600' },
  subtitle: { fontSize: 14, lineHeight: 20 },
});
