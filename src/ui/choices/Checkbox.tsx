// A box to tick, alone, in a group, or keeping its state itself.
import { Children, cloneElement, isValidElement, type ReactElement, type ReactNode, useState } from 'react';
import { Animated, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { colorBetween, useMarkProgress, usePressPulse } from '../brand/markMotion';
import { type MarkedControlProps, MarkedRow } from '../rows/MarkedRow';
import { Icon } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { borders, spacing } from '../theme/tokens';

export type CheckboxProps = MarkedControlProps & {
  checked: boolean | 'indeterminate';
  onCheckedChange: (checked: boolean) => void;
  variant?: 'default' | 'primary' | 'destructive';
  accessibilityHint?: string;
};

export function Checkbox({ checked, onCheckedChange, variant = 'default', ...row }: CheckboxProps) {
  const { disabled = false, size = 'md' } = row;
  const { colors } = useTheme();
  const progress = useMarkProgress(checked !== false);
  const { scale, pulse } = usePressPulse();
  const { box, glyph, borderRadius } = BOX_SIZES[size];

  const accent = variant === 'destructive' ? colors.destructive : colors.primary;
  const onAccent = variant === 'destructive' ? colors.destructiveForeground : colors.primaryForeground;
  const filled = disabled ? colors.primaryMuted : accent;

  return (
    <MarkedRow
      {...row}
      role="checkbox"
      checked={checked === 'indeterminate' ? 'mixed' : checked}
      onPress={() => {
        pulse();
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

export type ControlledCheckboxProps = Omit<CheckboxProps, 'checked' | 'onCheckedChange'> & {
  defaultChecked?: boolean | 'indeterminate';
  onCheckedChange?: (checked: boolean) => void;
};

export function ControlledCheckbox({ defaultChecked = false, onCheckedChange, ...checkbox }: ControlledCheckboxProps) {
  const [checked, setChecked] = useState(defaultChecked);
  const change = (next: boolean) => {
    setChecked(next);
    onCheckedChange?.(next);
  };
  return <Checkbox {...checkbox} checked={checked} onCheckedChange={change} />;
}

export type CheckboxGroupItemProps = Omit<CheckboxProps, 'checked' | 'onCheckedChange'> & {
  /** Identifies the item within its group. */
  value: string;
  checked?: boolean | 'indeterminate';
  onCheckedChange?: (checked: boolean) => void;
};

/** Its group sets these properties. */
export function CheckboxGroupItem({
  value: _,
  checked = false,
  onCheckedChange = () => {},
  ...checkbox
}: CheckboxGroupItemProps) {
  return <Checkbox {...checkbox} checked={checked} onCheckedChange={onCheckedChange} />;
}

export type CheckboxGroupProps = {
  value: readonly string[];
  onValueChange: (value: string[]) => void;
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
  /** Only direct children that are items belong to the group; everything else is shown unchanged. */
  children?: ReactNode;
};

export function CheckboxGroup({ value, onValueChange, disabled = false, style, children }: CheckboxGroupProps) {
  return (
    <View style={style}>
      {Children.map(children, (child) => {
        if (!isValidElement(child) || child.type !== CheckboxGroupItem) return child;
        const item = child as ReactElement<CheckboxGroupItemProps>;
        const own = item.props.value;
        return cloneElement(item, {
          checked: value.includes(own),
          disabled: disabled || item.props.disabled,
          onCheckedChange: (checked) =>
            onValueChange(checked ? [...value, own] : value.filter((other) => other !== own)),
        });
      })}
    </View>
  );
}

export function FormCheckbox({ children, ...checkbox }: CheckboxProps & { children?: ReactNode }) {
  return (
    <View style={styles.form}>
      <Checkbox {...checkbox} />
      {children}
    </View>
  );
}

const BOX_SIZES = {
  sm: { box: 20, borderRadius: 6, glyph: 12 },
  md: { box: 24, borderRadius: 8, glyph: 16 },
  lg: { box: 28, borderRadius: 8, glyph: 18 },
};

const styles = StyleSheet.create({
  box: { borderWidth: borders.emphasized, alignItems: 'center', justifyContent: 'center' },
  disabled: { opacity: 0.6 },
  form: { paddingVertical: spacing.sm },
});
