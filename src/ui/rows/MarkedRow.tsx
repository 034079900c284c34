// What checkbox, switch and radio share: a small mark in a large touch area, and the texts beside it.
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { appearance } from '~/phone/appearance';
import { Touchable } from '../actions/Touchable';
import { AppText } from '../text/AppText';
import { useTheme } from '../theme/ThemeProvider';
import { spacing, touchTargets, typography } from '../theme/tokens';

/**
 * Draws a mark handed in by the caller inside a touch area of at least the minimum size, and sets
 * a label and a description beside it. Only the mark takes presses and carries the role, state and
 * name for screen readers. Without texts, the mark stands alone.
 */
export type MarkedControlProps = {
  disabled?: boolean;
  size?: 'sm' | 'md' | 'lg';
  label?: string;
  description?: string;
  /**
   * The side on which the texts stand; "left" reverses the row and so moves the mark to the right.
   */
  labelPosition?: 'left' | 'right';
  style?: StyleProp<ViewStyle>;
  /**
   * Falls back to `label`, so a control without a visible label needs it to have a name.
   */
  accessibilityLabel?: string;
};

type MarkedRowProps = MarkedControlProps & {
  role: 'checkbox' | 'radio' | 'switch';
  checked: boolean | 'mixed';
  onPress: () => void;
  accessibilityHint?: string;
  /**
   * Used only while the control is enabled; a disabled one takes the theme's tertiary text colour.
   */
  labelColor: string;
  /** The drawn mark, and how wide it is. */
  children: ReactNode;
  /**
   * Has to match the drawn mark, since the alignment with the column's edge is worked out from it.
   */
  markWidth: number;
};

export function MarkedRow({
  role,
  checked,
  onPress,
  disabled = false,
  size = 'md',
  label,
  description,
  labelPosition = 'right',
  labelColor,
  accessibilityLabel = label,
  accessibilityHint,
  style,
  markWidth,
  children,
}: MarkedRowProps) {
  const { colors } = useTheme();
  const { fontScale } = appearance.useWindow();
  // Empty strings count as no text.
  const hasTexts = Boolean(label || description);
  const labelType = size === 'sm' ? typography.bodyS : typography.bodyM;
  // The height that the first line really takes with the person's font size; without a label, the
  // description is the first line.
  const firstLine = (label ? labelType : typography.caption).lineHeight * fontScale;

  // If the mark is 20 wide and the minimum 48, the margin is -14 on each side, which cancels the
  // empty part of the touch area. The limit of 0 keeps a wider mark from being pushed inwards.
  const mark = (
    <Touchable
      onPress={onPress}
      disabled={disabled}
      hitSlop={10}
      accessibilityRole={role}
      accessibilityLabel={accessibilityLabel}
      accessibilityHint={accessibilityHint}
      accessibilityState={{ checked }}
      // The mark is aligned with the column's edge, and its touch area reaches beyond it.
      style={[styles.touch, hasTexts && { marginHorizontal: Math.min(0, (markWidth - touchTargets.minimum) / 2) }]}
    >
      {children}
    </Touchable>
  );
  if (!hasTexts) return <View style={style}>{mark}</View>;

  // If the minimum is 48, a first line of 24 gets 12 points above it and is centred on the mark.
  // At twice the font size it fills the 48 itself and gets none.
  return (
    <View style={[styles.row, labelPosition === 'left' && styles.reversed, style]}>
      {mark}
      {/* The first line is level with the mark in every type size. */}
      <View style={[styles.texts, { paddingTop: Math.max(0, (touchTargets.minimum - firstLine) / 2) }]}>
        {label && (
          // The mark already bears this name.
          <AppText
            importantForAccessibility="no"
            style={[labelType, styles.label, { color: disabled ? colors.textTertiary : labelColor }]}
          >
            {label}
          </AppText>
        )}
        {description && (
          <AppText type={size === 'lg' ? 'bodyS' : 'caption'} tone="textSecondary">
            {description}
          </AppText>
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-start', gap: spacing.sm, minHeight: touchTargets.minimum },
  reversed: { flexDirection: 'row-reverse' },
  touch: {
    minWidth: touchTargets.minimum,
    minHeight: touchTargets.minimum,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
  },
  texts: { flex: 1, gap: spacing.xxs },
  label: { fontWeight: '500' },
});
