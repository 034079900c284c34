// The text field of one line. Everything a text entry takes passes through to it, its ref too.
import { type ReactNode, useState } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { appearance } from '../../phone/appearance';
import { AppText } from '../text/AppText';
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
  // In large type a hint rarely fits on the field's one line: it is drawn behind the field then, on as many as it needs.
  const { fontScale } = appearance.useWindow();
  const wrapsHint = fontScale > 1.3 && Boolean(entry.placeholder) && entry.value !== undefined;
  const look = [
    text,
    styles.entry,
    // Fills the frame, so that a touch anywhere in the field reaches the text.
    { minHeight: minHeight - 4 },
    startAdornment == null && { paddingLeft: FIELD_INSET - 1 },
    endAdornment == null && { paddingRight: FIELD_INSET - 1 },
    { color: disabled ? colors.textTertiary : colors.foreground },
    inputStyle,
    style,
  ];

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
        <View style={styles.place}>
          {wrapsHint && (
            <AppText
              aria-hidden
              style={[look, styles.hint, { color: colors.textTertiary }, Boolean(entry.value) && styles.isTyped]}
            >
              {entry.placeholder}
            </AppText>
          )}
          <AppTextInput
            accessibilityLabel={label}
            {...entry}
            {...(wrapsHint && { placeholderTextColor: 'transparent' })}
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
            style={[look, wrapsHint && styles.overHint]}
          />
        </View>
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
  place: { flex: 1, justifyContent: 'center' },
  // The frame shows the focus.
  entry: { minWidth: 0, outlineStyle: 'solid', outlineColor: 'transparent' },
  hint: { minHeight: 0 },
  /** Keeps its room, so that nothing moves at the first letter. */
  isTyped: { opacity: 0 },
  overHint: StyleSheet.absoluteFill,
});
