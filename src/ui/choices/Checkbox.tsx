/*
 * Draws a box that is empty, ticked or partly chosen, and tells the parent which state a press
 * asks for. It holds no checked state of its own: a press calls onCheckedChange, and the box
 * changes only when the parent passes a new value back. One progress value then drives fill,
 * border and mark together, while a separate pulse answers the press itself.
 */
import { Animated, StyleSheet } from 'react-native';
import { colorBetween, useMarkProgress, usePressPulse } from '../brand/markMotion';
import { type MarkedControlProps, MarkedRow } from '../rows/MarkedRow';
import { Icon } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { borders } from '../theme/tokens';

export type CheckboxProps = MarkedControlProps & {
  /**
   * 'indeterminate' can only come from the parent; a press never reports it.
   */
  checked: boolean | 'indeterminate';
  onCheckedChange: (checked: boolean) => void;
  variant?: 'default' | 'primary' | 'destructive';
  accessibilityHint?: string;
};

export function Checkbox({ checked, onCheckedChange, variant = 'default', ...row }: CheckboxProps) {
  // Read from row without being removed, so MarkedRow still receives both along with the other
  // props.
  const { disabled = false, size = 'md' } = row;
  const { colors } = useTheme();
  // A partly chosen box counts as marked. Going from 'indeterminate' to true therefore keeps the
  // fill and only swaps the dash for a tick.
  const progress = useMarkProgress(checked !== false);
  const { scale, pulse } = usePressPulse();
  const { box, glyph, borderRadius } = BOX_SIZES[size];

  const accent = variant === 'destructive' ? colors.destructive : colors.primary;
  const onAccent = variant === 'destructive' ? colors.destructiveForeground : colors.primaryForeground;
  // A disabled box that is marked gets the muted fill in every variant, 'destructive' included.
  const filled = disabled ? colors.primaryMuted : accent;

  return (
    <MarkedRow
      {...row}
      role="checkbox"
      checked={checked === 'indeterminate' ? 'mixed' : checked}
      onPress={() => {
        pulse();
        // A partly chosen box becomes fully chosen: 'indeterminate' and false both report true,
        // and true reports false.
        onCheckedChange(checked === 'indeterminate' || !checked);
      }}
      labelColor={variant === 'default' ? colors.foreground : accent}
      markWidth={box}
    >
      <Animated.View
        style={[
          styles.box,
          { width: box, height: box, borderRadius, transform: [{ scale }] },
          {
            backgroundColor: colorBetween(progress, colors.surface, filled),
            borderColor: colorBetween(progress, colors.input, disabled ? colors.input : accent),
          },
          disabled && styles.disabled,
        ]}
      >
        {checked !== false && (
          <Animated.View
            style={{
              opacity: progress,
              transform: [{ scale: progress.interpolate({ inputRange: [0, 1], outputRange: [0.5, 1] }) }],
            }}
          >
            <Icon
              name={checked === 'indeterminate' ? 'remove' : 'checkmark'}
              size={glyph}
              color={disabled ? colors.textSecondary : onAccent}
            />
          </Animated.View>
        )}
      </Animated.View>
    </MarkedRow>
  );
}

/**
 * The glyph is smaller than the box at each size, which leaves a rim around it: 16 inside 24 for
 * 'md'.
 */
const BOX_SIZES = {
  sm: { box: 20, borderRadius: 6, glyph: 12 },
  md: { box: 24, borderRadius: 8, glyph: 16 },
  lg: { box: 28, borderRadius: 8, glyph: 18 },
};

const styles = StyleSheet.create({
  box: { borderWidth: borders.emphasized, alignItems: 'center', justifyContent: 'center' },
  disabled: { opacity: 0.6 },
});
