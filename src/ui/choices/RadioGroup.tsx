// One choice among several, each with its own mark.
import { Children, cloneElement, isValidElement, type ReactElement, type ReactNode } from 'react';
import { Animated, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { colorBetween, useMarkProgress, usePressPulse } from '../brand/markMotion';
import { type MarkedControlProps, MarkedRow } from '../rows/MarkedRow';
import { useTheme } from '../theme/ThemeProvider';
import { borders, spacing } from '../theme/tokens';

export type RadioGroupItemProps = MarkedControlProps & {
  /** Identifies the item within its group. */
  value?: string;
  /**
   * Inside a RadioGroup, this and onSelect are set by the group, and values given on the item are
   * replaced. An item used alone needs both from its parent.
   */
  selected?: boolean;
  onSelect?: () => void;
  variant?: 'default' | 'primary' | 'destructive';
};

/**
 * The value is taken out under an unused name so that it does not travel on to MarkedRow with the
 * rest; the item itself has no need of it.
 */
export function RadioGroupItem({
  value: _,
  selected = false,
  onSelect,
  variant = 'default',
  ...row
}: RadioGroupItemProps) {
  const { disabled = false, size = 'md' } = row;
  const { colors } = useTheme();
  const progress = useMarkProgress(selected);
  const { scale, pulse } = usePressPulse();
  const diameter = DIAMETERS[size];
  const accent = variant === 'destructive' ? colors.destructive : colors.primary;

  // The dot is always mounted and scaled by progress, from nothing at 0 to half the ring's
  // diameter at 1. For 'md' that is a dot of 12 in a ring of 24. It can therefore shrink away when
  // another item is chosen, which removing it would cut short.
  return (
    <MarkedRow
      {...row}
      role="radio"
      checked={selected}
      onPress={() => {
        pulse();
        // Called on every press, even if the item is already selected, so a group may report the
        // value it already has.
        onSelect?.();
      }}
      labelColor={variant === 'default' ? colors.foreground : accent}
      markWidth={diameter}
    >
      <Animated.View
        style={[
          styles.circle,
          { width: diameter, height: diameter, borderRadius: diameter / 2, transform: [{ scale }] },
          {
            backgroundColor: colors.surface,
            borderColor: colorBetween(progress, colors.input, disabled ? colors.input : accent),
          },
          disabled && styles.disabled,
        ]}
      >
        <Animated.View
          style={{
            width: diameter / 2,
            height: diameter / 2,
            borderRadius: diameter / 4,
            backgroundColor: disabled ? colors.input : accent,
            transform: [{ scale: progress }],
          }}
        />
      </Animated.View>
    </MarkedRow>
  );
}

export type RadioGroupProps = {
  /**
   * The group stores nothing. If the parent does not pass the reported value back, the old item
   * stays marked.
   */
  value: string;
  onValueChange: (value: string) => void;
  disabled?: boolean;
  orientation?: 'vertical' | 'horizontal';
  style?: StyleProp<ViewStyle>;
  /** Only direct children that are items belong to the group; everything else is shown unchanged. */
  children?: ReactNode;
};

export function RadioGroup({
  value,
  onValueChange,
  disabled = false,
  orientation = 'vertical',
  style,
  children,
}: RadioGroupProps) {
  return (
    <View accessibilityRole="radiogroup" style={[orientation === 'horizontal' ? styles.row : styles.column, style]}>
      {Children.map(children, (child) => {
        // The comparison is by component type. An item wrapped in a View, a fragment or another
        // component is not recognised: it is returned as it is and gets neither selection nor
        // callback from the group.
        if (!isValidElement(child) || child.type !== RadioGroupItem) return child;
        const item = child as ReactElement<RadioGroupItemProps>;
        // Values must differ within a group. Two items with the value "a" would both be marked
        // while the group's value is "a".
        const own = item.props.value ?? '';
        // Cloning lays these props over the item's own and leaves its label, size and variant
        // alone. Disabling the group disables every item in it; a single item can be disabled in
        // an enabled group, but not the other way round.
        return cloneElement(item, {
          selected: value === own,
          disabled: disabled || item.props.disabled,
          onSelect: () => onValueChange(own),
        });
      })}
    </View>
  );
}

const DIAMETERS = { sm: 20, md: 24, lg: 28 };

const styles = StyleSheet.create({
  circle: { borderWidth: borders.emphasized, alignItems: 'center', justifyContent: 'center' },
  disabled: { opacity: 0.6 },
  column: { gap: spacing.sm },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.md },
});
