// Nothing in the app uses this at present.
// The kit's text label, its ready-made forms, and a label together with its control.
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { Touchable } from '../actions/Touchable';
import { AppText } from '../text/AppText';
import { useTheme } from '../theme/ThemeProvider';
import { spacing, typography } from '../theme/tokens';

/**
 * Builds text labels from lookup tables for size, weight and colour. Label renders a plain text,
 * or a pressable row if it gets onPress, and the short forms below merely preset some of its
 * properties. BadgeLabel sets a Label on a coloured background. LabeledField stacks a FormLabel,
 * the control and either an ErrorLabel or a HelperLabel.
 */
const SIZES = { sm: typography.caption, md: typography.bodyS, lg: typography.bodyM };
/**
 * Without as const these would be plain strings, which the fontWeight of a TextStyle doesn't
 * accept.
 */
const WEIGHTS = { normal: '400', medium: '500', semibold: '600', bold: '700' } as const;
/**
 * The values are names of tones for AppText, not colours themselves.
 */
const COLORS = {
  default: 'foreground',
  secondary: 'textSecondary',
  muted: 'textTertiary',
  destructive: 'destructive',
  success: 'success',
} as const;

export type LabelProps = {
  children?: ReactNode;
  size?: keyof typeof SIZES;
  variant?: keyof typeof COLORS;
  weight?: keyof typeof WEIGHTS;
  required?: boolean;
  disabled?: boolean;
  /**
   * Its presence alone makes the label pressable.
   */
  onPress?: () => void;
  style?: StyleProp<TextStyle>;
  accessibilityLabel?: string;
};

export function Label({
  children,
  size = 'md',
  variant = 'default',
  weight = 'medium',
  required = false,
  disabled = false,
  onPress,
  style,
  accessibilityLabel,
}: LabelProps) {
  // If the label isn't required this is false, which React renders as nothing. The mark follows
  // the label's size but keeps the destructive tone, whatever the variant.
  const mark = required && (
    <AppText tone="destructive" style={SIZES[size]}>
      {' '}
      *
    </AppText>
  );

  // Here the mark is nested in the text and wraps along with its last words.
  if (!onPress) {
    return (
      <AppText
        accessibilityRole="text"
        accessibilityLabel={accessibilityLabel}
        tone={disabled ? 'textTertiary' : COLORS[variant]}
        style={[SIZES[size], { fontWeight: WEIGHTS[weight] }, disabled && styles.disabled, style]}
      >
        {children}
        {mark}
      </AppText>
    );
  }
  // Here the mark stands beside the text. The pressable style lets the text shrink, so that a long
  // label wraps instead of pushing the mark out of the row, and it comes after the caller's style
  // so that this can't be switched off.
  return (
    <Touchable
      onPress={onPress}
      disabled={disabled}
      accessibilityLabel={accessibilityLabel}
      accessibilityHint={KIT_COPY.pressHint}
      style={styles.row}
    >
      <AppText
        tone={disabled ? 'textTertiary' : COLORS[variant]}
        style={[SIZES[size], { fontWeight: WEIGHTS[weight] }, disabled && styles.disabled, style, styles.pressable]}
      >
        {children}
      </AppText>
      {mark}
    </Touchable>
  );
}

export const FormLabel = (props: LabelProps) => <Label weight="medium" {...props} />;
/**
 * A caller's value replaces the preset, even an explicit undefined: with size undefined, Label's
 * own default of md applies, not sm.
 */
export const FieldLabel = (props: LabelProps) => <Label size="sm" weight="medium" {...props} />;
export const SectionLabel = (props: LabelProps) => <Label size="lg" weight="semibold" {...props} />;
export const HelperLabel = (props: LabelProps) => <Label size="sm" variant="muted" {...props} />;
export const ErrorLabel = (props: LabelProps) => <Label size="sm" variant="destructive" {...props} />;
export const SuccessLabel = (props: LabelProps) => <Label size="sm" variant="success" {...props} />;

/** `htmlFor` has no effect on a phone. */
export const InlineLabel = ({ htmlFor: _, ...props }: LabelProps & { htmlFor?: string }) => <Label {...props} />;

export function BadgeLabel({
  backgroundColor,
  color,
  style,
  ...label
}: LabelProps & { backgroundColor?: string; color?: string }) {
  // Needed for the fallbacks: without colours from the caller, the badge uses the theme's muted
  // and foreground. The text colour goes in ahead of the caller's style, so a color in that style
  // wins.
  const { colors } = useTheme();
  return (
    <View style={[styles.badge, { backgroundColor: backgroundColor ?? colors.muted }]}>
      <Label {...label} style={[{ color: color ?? colors.foreground }, style]} />
    </View>
  );
}

export type LabeledFieldProps = {
  children?: ReactNode;
  label: string;
  required?: boolean;
  disabled?: boolean;
  error?: string;
  /** Shown only while there is no error. */
  helperText?: string;
  /**
   * Spread after required and disabled, so the same names in here win over the field's own.
   * Children in here have no effect, because the label's text is nested and takes their place.
   */
  labelProps?: LabelProps;
  style?: StyleProp<ViewStyle>;
};

/**
 * Both required and disabled reach only the label; the control in children is rendered untouched,
 * so the caller has to disable it separately.
 */
export function LabeledField({
  children,
  label,
  required = false,
  disabled = false,
  error,
  helperText,
  labelProps,
  style,
}: LabeledFieldProps) {
  // An empty error counts as none and lets the helper text through.
  return (
    <View style={[styles.field, style]}>
      <View style={styles.fieldLabel}>
        <FormLabel required={required} disabled={disabled} {...labelProps}>
          {label}
        </FormLabel>
      </View>
      {children}
      {(error || helperText) && (
        <View style={styles.note}>
          {error ? <ErrorLabel>{error}</ErrorLabel> : <HelperLabel>{helperText}</HelperLabel>}
        </View>
      )}
    </View>
  );
}

/**
 * The badge's flex-start keeps it as wide as its text; a column would otherwise stretch it across
 * the parent.
 */
const styles = StyleSheet.create({
  disabled: { opacity: 0.6 },
  row: { flexDirection: 'row', alignItems: 'center' },
  pressable: { flexShrink: 1 },
  badge: { alignSelf: 'flex-start', borderRadius: 12, paddingHorizontal: spacing.xs, paddingVertical: 2 },
  field: { marginBottom: spacing.md },
  fieldLabel: { marginBottom: 6 },
  note: { marginTop: spacing.xxs },
});
