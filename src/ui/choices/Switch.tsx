/*
 * Draws an on/off switch as the mark inside a `MarkedRow`. The switch holds no value of its own: a
 * press reports the opposite of `value`, and the caller has to pass that back in.
 * `useMarkProgress` turns `value` into one progress between 0 (off) and 1 (on), and the track
 * colour, border, thumb colour and thumb position are all read from it, so they change together.
 */
import { Animated, StyleSheet } from 'react-native';
import { colorBetween, useMarkProgress } from '../brand/markMotion';
import { type MarkedControlProps, MarkedRow } from '../rows/MarkedRow';
import { useTheme } from '../theme/ThemeProvider';
import { borders } from '../theme/tokens';

export type SwitchProps = MarkedControlProps & {
  value: boolean;
  onValueChange: (value: boolean) => void;
  /**
   * Either side may be left out and then comes from the theme. A given `true` colour also fills
   * the track while the switch is disabled.
   */
  trackColor?: { true?: string; false?: string };
  thumbColor?: string;
  accessibilityHint?: string;
};

export function Switch({ value, onValueChange, trackColor, thumbColor, ...row }: SwitchProps) {
  // Read from `row` rather than taken out of it, because `MarkedRow` needs both as well. The
  // defaults apply here only; an omitted one reaches the row still unset.
  const { disabled = false, size = 'md' } = row;
  const { colors } = useTheme();
  const progress = useMarkProgress(value);
  const { width, height, thumb, end } = TRACK_SIZES[size];
  const on = trackColor?.true ?? (disabled ? colors.primaryMuted : colors.primary);

  // `row` is spread first, so the role, checked state and press handler set here win over the same
  // names in it.
  return (
    <MarkedRow
      {...row}
      role="switch"
      checked={value}
      onPress={() => onValueChange(!value)}
      labelColor={colors.foreground}
      markWidth={width}
    >
      <Animated.View
        style={[
          styles.track,
          { width, height, borderRadius: height / 2 },
          {
            backgroundColor: colorBetween(progress, trackColor?.false ?? colors.surfaceAlt, on),
            borderColor: colorBetween(progress, trackColor?.false ?? colors.input, disabled ? colors.input : on),
          },
          disabled && styles.disabled,
        ]}
      >
        <Animated.View
          style={[
            {
              width: thumb,
              height: thumb,
              borderRadius: thumb / 2,
              // The thumb is dark on a pale track when off, and pale on a dark track when on, so nobody has to tell the
              // track colours apart.
              backgroundColor:
                thumbColor ?? colorBetween(progress, colors.input, disabled ? colors.input : colors.surface),
              transform: [{ translateX: progress.interpolate({ inputRange: [0, 1], outputRange: [2, end] }) }],
            },
          ]}
        />
      </Animated.View>
    </MarkedRow>
  );
}

// `end` is how far the thumb moves to the right.
const TRACK_SIZES = {
  sm: { width: 36, height: 20, thumb: 16, end: 14 },
  md: { width: 44, height: 24, thumb: 20, end: 18 },
  lg: { width: 56, height: 32, thumb: 28, end: 22 },
};

const styles = StyleSheet.create({
  track: { justifyContent: 'center', borderWidth: borders.standard },
  disabled: { opacity: 0.6 },
});
