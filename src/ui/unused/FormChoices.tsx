// Nothing in the app uses this at present.
// Checkboxes, radio buttons and switches that keep their state themselves, and those that stand in a group or a form.
import { Children, cloneElement, isValidElement, type ReactElement, type ReactNode, useState } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Checkbox, type CheckboxProps } from '../choices/Checkbox';
import { RadioGroup, type RadioGroupProps } from '../choices/RadioGroup';
import { Switch, type SwitchProps } from '../choices/Switch';
import { AppText } from '../text/AppText';
import { spacing, typography } from '../theme/tokens';

/**
 * Adapts Checkbox, RadioGroup and Switch to different owners of their state. The Controlled
 * components keep the value themselves, starting from a default, and report each change to an
 * optional callback. CheckboxGroup leaves the value with its parent and clones its items with
 * properties worked out from it. The Form components hold no state and only add spacing, texts or
 * children around a control.
 */
export type ControlledCheckboxProps = Omit<CheckboxProps, 'checked' | 'onCheckedChange'> & {
  defaultChecked?: boolean | 'indeterminate';
  onCheckedChange?: (checked: boolean) => void;
};

export function ControlledCheckbox({ defaultChecked = false, onCheckedChange, ...checkbox }: ControlledCheckboxProps) {
  // The default is read on the first render only, so a later change of defaultChecked has no
  // effect. The state can start as 'indeterminate', but change takes a boolean, so it never
  // returns there.
  const [checked, setChecked] = useState(defaultChecked);
  const change = (next: boolean) => {
    setChecked(next);
    onCheckedChange?.(next);
  };
  // The box gets change and not the caller's callback, as otherwise the state here would never
  // move.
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
  // The item's value is taken out as _ so that it isn't passed on to Checkbox. Outside a group,
  // and with no properties of its own, the item is unchecked and its handler does nothing.
  return <Checkbox {...checkbox} checked={checked} onCheckedChange={onCheckedChange} />;
}

export type CheckboxGroupProps = {
  /**
   * Holds the values of the checked items. The group doesn't alter this array; it hands a new one
   * to onValueChange.
   */
  value: readonly string[];
  onValueChange: (value: string[]) => void;
  /**
   * Disables all items at once; when false, each item's own disabled still counts.
   */
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
  /** Only direct children that are items belong to the group; everything else is shown unchanged. */
  children?: ReactNode;
};

/**
 * Keeps no state, so the items' checked marks change only when the parent passes the new array
 * back in.
 */
export function CheckboxGroup({ value, onValueChange, disabled = false, style, children }: CheckboxGroupProps) {
  return (
    <View style={style}>
      {Children.map(children, (child) => {
        // Compares the component itself, so an item wrapped in a View isn't recognised and gets
        // nothing from the group. Text and null are stopped by isValidElement before their type is
        // read.
        if (!isValidElement(child) || child.type !== CheckboxGroupItem) return child;
        const item = child as ReactElement<CheckboxGroupItemProps>;
        const own = item.props.value;
        // Replaces these three properties and keeps the item's others, so a checked or
        // onCheckedChange written on the item itself is lost.
        return cloneElement(item, {
          checked: value.includes(own),
          disabled: disabled || item.props.disabled,
          // A newly checked value goes to the end, so the array is in the order of checking, not
          // of the children: ['b'] with 'a' checked becomes ['b', 'a'], and unchecking 'b' then
          // leaves ['a'].
          onCheckedChange: (checked) =>
            onValueChange(checked ? [...value, own] : value.filter((other) => other !== own)),
        });
      })}
    </View>
  );
}

export function FormCheckbox({ children, ...checkbox }: CheckboxProps & { children?: ReactNode }) {
  return (
    <View style={styles.marked}>
      <Checkbox {...checkbox} />
      {children}
    </View>
  );
}

export type FormRadioGroupProps = RadioGroupProps & { title?: string; description?: string; error?: string };

/**
 * The error is a polite live region, meant for Android's screen reader to announce without cutting
 * off what it is saying.
 */
export function FormRadioGroup({ title, description, error, ...group }: FormRadioGroupProps) {
  return (
    <View style={styles.form}>
      {title && (
        <AppText tone="foreground" style={styles.title}>
          {title}
        </AppText>
      )}
      {description && (
        <AppText tone="mutedForeground" style={styles.description}>
          {description}
        </AppText>
      )}
      <RadioGroup {...group} />
      {error && (
        <AppText accessibilityLiveRegion="polite" tone="destructive" style={styles.error}>
          {error}
        </AppText>
      )}
    </View>
  );
}

export type ControlledRadioGroupProps = Omit<RadioGroupProps, 'value' | 'onValueChange'> & {
  defaultValue?: string;
  onValueChange?: (value: string) => void;
};

export function ControlledRadioGroup({ defaultValue = '', onValueChange, ...group }: ControlledRadioGroupProps) {
  // Read once, like the checkbox's default; a parent that wants to reset the choice has to remount
  // the component, for instance with a new key.
  const [value, setValue] = useState(defaultValue);
  const change = (next: string) => {
    setValue(next);
    onValueChange?.(next);
  };
  return <RadioGroup {...group} value={value} onValueChange={change} />;
}

export type ControlledSwitchProps = Omit<SwitchProps, 'value' | 'onValueChange'> & {
  defaultValue?: boolean;
  onValueChange?: (value: boolean) => void;
};

export function ControlledSwitch({ defaultValue = false, onValueChange, ...props }: ControlledSwitchProps) {
  const [value, setValue] = useState(defaultValue);
  // Updates the state and then tells the caller, who can't refuse the change: the callback's
  // result isn't used.
  const change = (next: boolean) => {
    setValue(next);
    onValueChange?.(next);
  };
  return <Switch {...props} value={value} onValueChange={change} />;
}

export function FormSwitch({ children, ...props }: SwitchProps & { children?: ReactNode }) {
  return (
    <View style={styles.marked}>
      <Switch {...props} />
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  marked: { paddingVertical: spacing.sm },
  form: { paddingVertical: spacing.xs },
  title: { ...typography.bodyM, fontWeight: '500', marginBottom: spacing.xs },
  description: { ...typography.bodyS, marginBottom: spacing.sm },
  error: { ...typography.caption, marginTop: spacing.xs },
});
