// The text field of one line. Everything a text entry takes passes through to it, its ref too.
import { type ReactNode, useState } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { useTheme } from '../theme/ThemeProvider';
import { spacing, typography } from '../theme/tokens';
import { AppTextInput, type AppTextInputProps } from './AppTextInput';
import { FIELD_INSET, Field, type FieldTexts, type FieldVariant, fieldFrame } from './Field';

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
  const [focused, setFocused] = useState(false);
  const { minHeight, ...text } = INPUT_SIZES[size];
  const frame = fieldFrame(colors, { variant, active: focused, hasError: Boolean(error), disabled });

  return (
    <Field label={label} error={error} helperText={helperText} style={containerStyle}>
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
          editable={editable && !disabled}
          aria-disabled={disabled}
          onFocus={(event) => {
            setFocused(true);
            onFocus?.(event);
          }}
          onBlur={(event) => {
            setFocused(false);
            onBlur?.(event);
          }}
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
