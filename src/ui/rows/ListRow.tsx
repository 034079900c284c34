// The kit's general row: a title with texts and icons, pressable if it leads somewhere.
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Touchable } from '../actions/Touchable';
import { AppText } from '../text/AppText';
import { Icon, type IconName } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { borders, feedback, radii, spacing, touchTargets, typography } from '../theme/tokens';
import { getTonePalette, type SemanticTone } from '../theme/tonePalette';

/**
 * Builds one block of icon, texts and trailing element, and puts it into one of two shells: a
 * pressable one if there is an `onPress`, otherwise a plain view. Both shells share the same style
 * and the same screen reader hint, so a row looks alike either way apart from the arrow.
 */
export type ListRowProps = {
  title: string;
  description?: string;
  /** A short text beside the title, such as a time. */
  meta?: string;
  /** Wins over `leadingIcon`. */
  leading?: ReactNode;
  leadingIcon?: IconName;
  /** Shown instead of the arrow. */
  trailing?: ReactNode;
  /** Moves it below the texts on phones where it would squeeze them. */
  trailingBelow?: boolean;
  /**
   * Its presence alone makes the row pressable and, if there is no `trailing`, adds the arrow.
   */
  onPress?: () => void;
  disabled?: boolean;
  selected?: boolean;
  /**
   * Colours the icon's disc, and the background and border only while the row is selected.
   */
  tone?: SemanticTone;
  density?: keyof typeof MIN_HEIGHTS;
  /**
   * Replaces the title as the name of a pressable row; a plain row becomes a single element for
   * screen readers only when this is set.
   */
  accessibilityLabel?: string;
  /**
   * Replaces the hint built from the other texts. Without it, a meta of "10:30" and a description
   * of "Paid" are read as "10:30. Paid", and with neither there is no hint.
   */
  accessibilityHint?: string;
  style?: StyleProp<ViewStyle>;
};

export function ListRow({
  title,
  description,
  meta,
  leading,
  leadingIcon,
  trailing,
  trailingBelow = false,
  onPress,
  disabled = false,
  selected = false,
  tone = 'neutral',
  density = 'regular',
  accessibilityLabel,
  accessibilityHint,
  style,
}: ListRowProps) {
  const { colors } = useTheme();
  const palette = getTonePalette(colors, tone);
  // Screen readers also read the texts that the label doesn't contain.
  const hint = accessibilityHint ?? ([meta, description].filter(Boolean).join('. ') || undefined);
  // Later entries win, so the caller's `style` can override everything before it. Both states set
  // just colours, and the border keeps its width, so selecting a row doesn't shift its content.
  const rowStyle = [
    styles.row,
    { minHeight: MIN_HEIGHTS[density] },
    selected
      ? { backgroundColor: palette.muted, borderColor: palette.border }
      : { backgroundColor: colors.surface, borderColor: colors.divider },
    disabled && styles.disabled,
    style,
  ];

  // `leading` gives way to the icon only when null or undefined, so `false` leaves the place
  // empty. `trailing` is tested for truth, so `false` there brings back the arrow of a pressable
  // row.
  const content = (
    <>
      <View style={styles.main}>
        {leading ??
          (leadingIcon && (
            <View style={[styles.disc, { backgroundColor: palette.muted, borderColor: palette.border }]}>
              <Icon name={leadingIcon} size={18} color={palette.color} />
            </View>
          ))}
        <View style={styles.texts}>
          <View style={styles.titleLine}>
            <AppText tone={disabled ? 'textTertiary' : 'foreground'} style={styles.title}>
              {title}
            </AppText>
            {meta && (
              <AppText tone="textSecondary" style={styles.meta}>
                {meta}
              </AppText>
            )}
          </View>
          {description && (
            <AppText type="bodyS" tone="textSecondary">
              {description}
            </AppText>
          )}
        </View>
      </View>
      {trailing ? (
        <View style={trailingBelow ? styles.below : styles.trailing}>{trailing}</View>
      ) : (
        onPress && <Icon name="chevron-forward" size={18} color={colors.textTertiary} />
      )}
    </>
  );

  // The arrow and the press feedback belong to pressable rows, so this shell has neither.
  if (!onPress) {
    // Without a label, screen readers read the texts in the row.
    return (
      <View
        accessible={accessibilityLabel !== undefined}
        accessibilityRole="text"
        accessibilityLabel={accessibilityLabel}
        accessibilityHint={hint}
        accessibilityState={{ selected }}
        style={rowStyle}
      >
        {content}
      </View>
    );
  }
  // The name is the title alone, and the hint adds the meta text and the description that the name
  // leaves out.
  return (
    <Touchable
      onPress={onPress}
      disabled={disabled}
      accessibilityLabel={accessibilityLabel ?? title}
      accessibilityHint={hint}
      accessibilityState={{ selected }}
      pressedStyle={{ backgroundColor: colors.surfaceAlt }}
      style={rowStyle}
    >
      {content}
    </Touchable>
  );
}

/**
 * Lower limits, not fixed heights: longer or larger texts still make a row grow.
 */
const MIN_HEIGHTS = { compact: touchTargets.row, regular: 64, spacious: 76 };

/**
 * `main` asks for 180 points, so a trailing element that doesn't fit beside that wraps, and its
 * automatic margin keeps it at the right edge. `below` takes the full width to force the wrap, and
 * is indented by the disc and the gap to line up with the texts.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    // If the texts had too little room, the element at the end moves below them.
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    gap: spacing.sm,
    padding: spacing.sm,
    borderRadius: radii.card,
    borderWidth: borders.standard,
  },
  disabled: { opacity: feedback.opacity.subtleDisabled },
  main: { flexGrow: 1, flexShrink: 1, flexBasis: 180, flexDirection: 'row', alignItems: 'center', gap: spacing.sm },
  disc: {
    width: touchTargets.minimum,
    height: touchTargets.minimum,
    borderRadius: radii.round,
    borderWidth: borders.standard,
    alignItems: 'center',
    justifyContent: 'center',
  },
  texts: { flex: 1, gap: spacing.xxs },
  titleLine: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: spacing.xs },
  title: { ...typography.bodyM, fontWeight: '600', flexShrink: 1 },
  meta: { ...typography.caption, maxWidth: 96 },
  trailing: { flexShrink: 0, maxWidth: '100%', alignItems: 'flex-end', marginLeft: 'auto' },
  below: { flexBasis: '100%', paddingLeft: touchTargets.minimum + spacing.sm },
});
