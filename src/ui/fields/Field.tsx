// What the text fields and the select share: a label above, a hint or an error below, and the frame's look.
import { type ReactNode, useState } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { BroughtIntoView } from '../screens/BroughtIntoView';
import { AppText } from '../text/AppText';
import { borders, radii, spacing, type ThemeColorSet, typography } from '../theme/tokens';
import type { AppTextInputProps } from './AppTextInput';

export type FieldTexts = {
  label?: string;
  /** Shown instead of the helper text. */
  error?: string;
  helperText?: string;
};

type FieldProps = FieldTexts & {
  /** A placeholder that has no room in the field. Screen readers have it from the field itself. */
  hint?: string;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
};

export function Field({ label, hint, error, helperText, style, children }: FieldProps) {
  const note = (error || helperText) && (
    <AppText
      accessibilityLiveRegion={error ? 'polite' : 'none'}
      tone={error ? 'destructive' : 'textSecondary'}
      style={styles.note}
    >
      {error || helperText}
    </AppText>
  );
  return (
    <View style={style}>
      {label && (
        // The field itself bears this name.
        <AppText importantForAccessibility="no" tone="textSecondary" style={styles.label}>
          {label}
        </AppText>
      )}
      {hint && (
        <AppText aria-hidden tone="textSecondary" style={styles.hint}>
          {hint}
        </AppText>
      )}
      {children}
      {error ? <BroughtIntoView>{note}</BroughtIntoView> : note}
    </View>
  );
}

type FocusListeners = Pick<AppTextInputProps, 'onFocus' | 'onBlur'>;

/** Whether the person is writing in the field, and what has to pass through its text entry to know. */
export function useFieldFocus({ onFocus, onBlur }: FocusListeners) {
  const [isFocused, setFocused] = useState(false);
  const listeners: FocusListeners = {
    onFocus(event) {
      setFocused(true);
      onFocus?.(event);
    },
    onBlur(event) {
      setFocused(false);
      onBlur?.(event);
    },
  };
  return { isFocused, listeners };
}

/** The space between frame and text is the same in every field, so that a form has one edge. */
export const FIELD_INSET = spacing.md;

export type FieldVariant = 'default' | 'filled' | 'outlined';

type FieldState = {
  variant: FieldVariant;
  /** Focused, or with its list open. */
  active: boolean;
  hasError: boolean;
  disabled: boolean;
};

export function fieldFrame(colors: ThemeColorSet, { variant, active, hasError, disabled }: FieldState) {
  const emphasized = hasError || active || variant === 'outlined';
  let borderColor = colors.input;
  if (hasError) borderColor = colors.destructive;
  else if (disabled) borderColor = colors.divider;
  else if (emphasized) borderColor = colors.focusRing;
  const borderWidth = emphasized ? borders.focus : borders.standard;
  return {
    borderRadius: radii.input,
    borderWidth,
    // The padding shrinks as the border grows, so that the text doesn't move when the field gets the focus.
    padding: borders.focus - borderWidth,
    borderColor,
    backgroundColor: disabled || variant === 'filled' ? colors.surfaceAlt : colors.surface,
    opacity: disabled ? 0.7 : 1,
  };
}

const styles = StyleSheet.create({
  label: { ...typography.label, marginBottom: spacing.xs },
  hint: { ...typography.bodyS, marginBottom: spacing.xs },
  note: { ...typography.caption, marginTop: spacing.xs },
});
