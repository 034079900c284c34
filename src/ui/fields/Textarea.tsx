/*
 * A text field of several lines, built from the same `Field` frame and focus tracking as the
 * one-line input. The caller's focus handlers go through `useFieldFocus`, which notes the focus
 * for the frame and then calls them. The field starts at the height of `rows` lines and may grow
 * with its text.
 */
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { appearance } from '~/phone/appearance';
import { useTheme } from '../theme/ThemeProvider';
import { spacing, typography } from '../theme/tokens';
import { AppTextInput, type AppTextInputProps } from './AppTextInput';
import { FIELD_INSET, Field, type FieldTexts, type FieldVariant, fieldFrame, useFieldFocus } from './Field';
import { growsWithText } from './growsWithText';

/**
 * `multiline` is fixed here, and text styles come in through `inputStyle`, which is applied last
 * and so can override the rest.
 */
export type TextareaProps = Omit<AppTextInputProps, 'style' | 'multiline'> &
  FieldTexts & {
    variant?: FieldVariant;
    size?: 'sm' | 'md' | 'lg';
    /**
     * Greys the field and blocks typing. `editable={false}` alone blocks typing but leaves the
     * normal look.
     */
    disabled?: boolean;
    /** The least height, in lines. */
    rows?: number;
    /** With "none" the text doesn't scroll inside the field. */
    resize?: 'none' | 'vertical';
    containerStyle?: StyleProp<ViewStyle>;
    inputStyle?: StyleProp<TextStyle>;
  };

export function Textarea({
  label,
  error,
  helperText,
  variant = 'default',
  size = 'md',
  disabled = false,
  rows = 4,
  resize = 'vertical',
  containerStyle,
  inputStyle,
  editable = true,
  onFocus,
  onBlur,
  ...entry
}: TextareaProps) {
  const { colors } = useTheme();
  const { isFocused, listeners } = useFieldFocus({ onFocus, onBlur });
  const text = TEXTAREA_SIZES[size];
  // The least height has to follow the phone's text size, or enlarged text would get fewer lines
  // than `rows` asks for. With 4 rows and a scale of 1.5 it is six unscaled line heights, plus the
  // padding above and below.
  const { fontScale } = appearance.useWindow();

  return (
    <Field label={label} error={error} helperText={helperText} style={containerStyle}>
      <View style={fieldFrame(colors, { variant, active: isFocused, hasError: Boolean(error), disabled })}>
        <AppTextInput
          accessibilityLabel={label}
          {...entry}
          multiline
          scrollEnabled={resize !== 'none'}
          editable={editable && !disabled}
          aria-disabled={disabled}
          {...listeners}
          style={[
            styles.entry,
            growsWithText,
            text,
            { minHeight: styles.entry.lineHeight * fontScale * rows + 2 * text.paddingVertical },
            { color: disabled ? colors.textTertiary : colors.foreground },
            inputStyle,
          ]}
        />
      </View>
    </Field>
  );
}

/**
 * Sizes change the letters and the padding but not the line height, which the least height is
 * worked out from.
 */
const TEXTAREA_SIZES = {
  sm: { fontSize: 14, paddingVertical: spacing.xs },
  md: { fontSize: 16, paddingVertical: spacing.sm },
  lg: { fontSize: 16, paddingVertical: spacing.md },
};

const styles = StyleSheet.create({
  // The frame shows the focus.
  entry: {
    lineHeight: typography.bodyM.lineHeight,
    paddingHorizontal: FIELD_INSET - 1,
    textAlignVertical: 'top',
    outlineStyle: 'solid',
    outlineColor: 'transparent',
  },
});
