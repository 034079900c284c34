// The text field of one line. Everything a text entry takes passes through to it, its ref too.
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { appearance } from '~/phone/appearance';
import { useTheme } from '../theme/ThemeProvider';
import { spacing, touchTargets, typography } from '../theme/tokens';
import { AppTextInput, type AppTextInputProps } from './AppTextInput';
import { FIELD_INSET, Field, type FieldTexts, type FieldVariant, fieldFrame, useFieldFocus } from './Field';
import { hintFits } from './hintFits';

export type InputProps = AppTextInputProps &
  FieldTexts & {
    variant?: FieldVariant;
    size?: 'sm' | 'md' | 'lg';
    disabled?: boolean;
    /** An element before the text, such as a search glyph. */
    startAdornment?: ReactNode;
    /** An element after the text, such as a button that clears it. */
    endAdornment?: ReactNode;
    containerStyle?: StyleProp<ViewStyle>;
    inputStyle?: StyleProp<TextStyle>;
  };

export function Input({
  label,
  error,
  helperText,
  variant = 'default',
  size = 'md',
  disabled = false,
  startAdornment,
  endAdornment,
  containerStyle,
  inputStyle,
  style,
  editable = true,
  onFocus,
  onBlur,
  ...entry
}: InputProps) {
  const { colors } = useTheme();
  const { isFocused, listeners } = useFieldFocus({ onFocus, onBlur });
  const { minHeight, ...text } = INPUT_SIZES[size];
  const frame = fieldFrame(colors, { variant, active: isFocused, hasError: Boolean(error), disabled });
  // A secret has a button in its field that shows or hides it.
  const eye = entry.secureTextEntry === undefined ? 0 : touchTargets.minimum;
  // A hint that is too long for the field's one line stands above it, where it also stays while somebody writes.
  const wrapsHint = !hintFits(entry.placeholder, appearance.useWindow(), BESIDE_HINT + eye);

  return (
    <Field
      label={label}
      hint={wrapsHint ? entry.placeholder : undefined}
      error={error}
      helperText={helperText}
      style={containerStyle}
    >
      <View
        style={[
          styles.frame,
          { minHeight },
          frame,
          variant === 'outlined' && !disabled && styles.transparent,
          startAdornment != null && { paddingLeft: FIELD_INSET },
          endAdornment != null && { paddingRight: FIELD_INSET - spacing.xs },
        ]}
      >
        {startAdornment != null && <View style={styles.start}>{startAdornment}</View>}
        <AppTextInput
          accessibilityLabel={label}
          {...entry}
          {...(wrapsHint && { placeholderTextColor: 'transparent' })}
          editable={editable && !disabled}
          aria-disabled={disabled}
          {...listeners}
          style={[
            text,
            styles.entry,
            // Fills the frame, so that a touch anywhere in the field reaches the text.
            { minHeight: minHeight - 4 },
            startAdornment == null && { paddingLeft: FIELD_INSET - 1 },
            endAdornment == null && { paddingRight: FIELD_INSET - 1 },
            { color: disabled ? colors.textTertiary : colors.foreground },
            inputStyle,
            style,
          ]}
        />
        {endAdornment != null && <View style={styles.end}>{endAdornment}</View>}
      </View>
    </Field>
  );
}

/** The width that the margins of the screen and of the field take from a hint. */
const BESIDE_HINT = 100;

const INPUT_SIZES = {
  sm: { ...typography.bodyS, minHeight: 48, paddingVertical: spacing.xs },
  md: { ...typography.bodyM, minHeight: 52, paddingVertical: spacing.xs },
  lg: { ...typography.bodyM, minHeight: 56, paddingVertical: spacing.sm },
};

const styles = StyleSheet.create({
  frame: { flexDirection: 'row', alignItems: 'center' },
  transparent: { backgroundColor: 'transparent' },
  start: { marginRight: spacing.xs },
  end: { marginLeft: spacing.xxs },
  // The frame shows the focus.
  entry: { flex: 1, minWidth: 0, outlineStyle: 'solid', outlineColor: 'transparent' },
});
