// The text field of one line. Everything a text entry takes passes through to it, its ref too.
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { appearance } from '../../phone/appearance';
import { AppText } from '../text/AppText';
import { useTheme } from '../theme/ThemeProvider';
import { spacing, typography } from '../theme/tokens';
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
  // A hint that is too long for the field's one line is drawn behind the field, on as many lines as it needs.
  const window = appearance.useWindow();
  const wrapsHint = entry.value !== undefined && !hintFits(entry.placeholder, window, BESIDE_HINT);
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
            {...listeners}
            style={[look, wrapsHint && styles.overHint]}
          />
        </View>
        {endAdornment != null && <View style={styles.end}>{endAdornment}</View>}
      </View>
    </Field>
  );
}

/** What stands beside a hint on most screens. */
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
  place: { flex: 1, justifyContent: 'center' },
  // The frame shows the focus.
  entry: { minWidth: 0, outlineStyle: 'solid', outlineColor: 'transparent' },
  hint: { minHeight: 0 },
  /** Keeps its room, so that nothing moves at the first letter. */
  isTyped: { opacity: 0 },
  overHint: StyleSheet.absoluteFill,
});
