// A small choice among many that stand side by side.
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { Touchable } from '../actions/Touchable';
import { AppText } from '../text/AppText';
import { Icon, type IconName } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { borders, feedback, spacing, touchTargets, typography } from '../theme/tokens';

export type ChipProps = {
  label: string;
  selected?: boolean;
  disabled?: boolean;
  /**
   * Without this and onLongPress the chip is a plain label. Either one alone makes it pressable.
   */
  onPress?: () => void;
  onLongPress?: () => void;
  leadingIcon?: IconName;
  leadingIconSize?: number;
  style?: StyleProp<ViewStyle>;
  textStyle?: StyleProp<TextStyle>;
  /**
   * Falls back to the visible label, so it is needed only where the label alone is unclear.
   */
  accessibilityLabel?: string;
  testID?: string;
};

/**
 * Minimum height, corner radius and the extra touch area all derive from this number, so they stay
 * matched when it changes.
 */
const HEIGHT = 40;

export function Chip({
  label,
  selected = false,
  disabled = false,
  onPress,
  onLongPress,
  leadingIcon,
  leadingIconSize = 16,
  style,
  textStyle,
  accessibilityLabel = label,
  testID,
}: ChipProps) {
  const { colors } = useTheme();
  const color = disabled ? colors.textTertiary : colors.textPrimary;
  const borderWidth = selected ? borders.emphasized : borders.standard;
  // Disabled wins over selected for the colour, but not for the width: a chip that is both keeps
  // the thicker border in the disabled colour.
  let borderColor = selected ? colors.chipSelectedBorder : colors.chipBorder;
  if (disabled) borderColor = colors.chipDisabledBorder;

  // Used by the pressable and the plain form alike, so both look the same. The horizontal padding
  // gives up what the border takes: if spacing.sm were 12, a border of 1 would leave 11 and one of
  // 2 would leave 10, and the label does not move on selection. The caller's style comes last and
  // can override all of it.
  const shared = {
    accessibilityLabel,
    accessibilityState: { selected },
    testID,
    style: [
      styles.chip,
      { borderWidth, borderColor, paddingHorizontal: spacing.sm - borderWidth },
      { backgroundColor: disabled ? colors.chipDisabledBackground : colors.surface },
      disabled && styles.disabled,
      style,
    ],
  };
  const content = (
    <>
      {leadingIcon && <Icon name={leadingIcon} size={leadingIconSize} color={color} />}
      <AppText style={[styles.label, { color }, textStyle]}>{label}</AppText>
    </>
  );

  // Nothing to press, so the chip is announced as text and not as a control. It still reports
  // whether it is selected.
  if (!onPress && !onLongPress) {
    return (
      <View accessible accessibilityRole="text" {...shared}>
        {content}
      </View>
    );
  }
  // The chip is lower than the minimum touch target, so hitSlop adds half the difference above and
  // below. With a minimum of 48 that would be 4 on each side.
  return (
    <Touchable
      onPress={onPress}
      onLongPress={onLongPress}
      disabled={disabled}
      hitSlop={{ top: (touchTargets.minimum - HEIGHT) / 2, bottom: (touchTargets.minimum - HEIGHT) / 2 }}
      pressedStyle={{ backgroundColor: colors.chipPressedOverlay }}
      {...shared}
    >
      {content}
    </Touchable>
  );
}

const styles = StyleSheet.create({
  chip: {
    minHeight: HEIGHT,
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.xs,
    paddingVertical: spacing.xxs,
    borderRadius: HEIGHT / 2,
  },
  disabled: { opacity: feedback.opacity.subtleDisabled },
  label: { ...typography.bodyS, fontWeight: '600', flexShrink: 1, textAlign: 'center' },
});
