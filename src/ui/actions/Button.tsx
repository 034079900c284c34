/*
 * Draws a button from a title, an icon or children of the caller's own. The size chooses measures
 * from two tables, and the variant chooses colours through buttonLook. Button lays these over each
 * other with its flags and the caller's style, and hands the result to Touchable, which takes care
 * of pressing and focus. While loading, the content gives way to a spinner and presses are
 * blocked.
 */
import { Children, type ReactNode } from 'react';
import { ActivityIndicator, type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { AppText } from '../text/AppText';
import { useTheme } from '../theme/ThemeProvider';
import { borders, radii, spacing, type ThemeColorSet, typography } from '../theme/tokens';
import { Touchable } from './Touchable';

type ButtonVariant = 'primary' | 'default' | 'secondary' | 'outline' | 'ghost' | 'link' | 'destructive';
type ButtonSize = 'icon' | 'xs' | 'sm' | 'md' | 'lg' | 'xl';

export type ButtonProps = {
  title?: string;
  onPress?: () => void;
  /** "default" is another name for "primary". */
  variant?: ButtonVariant;
  size?: ButtonSize;
  disabled?: boolean;
  /**
   * Blocks presses like disabled, but keeps the colours and opacity of a working button.
   */
  loading?: boolean;
  fullWidth?: boolean;
  icon?: ReactNode;
  iconPosition?: 'left' | 'right';
  /** Shown instead of the title. The title is then only read aloud by screen readers. */
  children?: ReactNode;
  /** Whether it is the chosen one, where buttons are a choice. */
  selected?: boolean;
  /** What it acts on, for those who don't see where it stands: several on a screen may have the same title. */
  about?: string;
  /** Its label begins at the same edge as the texts around it. */
  flush?: boolean;
  /**
   * Takes the place of the label made from title and about.
   */
  accessibilityLabel?: string;
  accessibilityHint?: string;
  style?: StyleProp<ViewStyle>;
  testID?: string;
};

/**
 * Without a label from the caller, title "Remove" and about "Photo 2" are read as "Remove: Photo
 * 2". The title alone is read when there is no about.
 */
export function Button({
  title,
  onPress,
  variant = 'primary',
  size = 'md',
  disabled = false,
  loading = false,
  fullWidth = false,
  icon,
  iconPosition = 'left',
  children,
  selected,
  about,
  flush = false,
  accessibilityLabel = about ? `${title}: ${about}` : title,
  accessibilityHint,
  style,
  testID,
}: ButtonProps) {
  const { colors } = useTheme();
  const look = buttonLook(variant, disabled, colors);
  const { minHeight, fontSize } = SIZES[size];
  // A button of size "icon" that has no text is as wide as its minHeight, 48 by 48. With a title
  // or children its width follows the content.
  const isSquare = size === 'icon' && !title && !children;

  // The key matters only where labels are made from a list of children.
  const label = (text: ReactNode, key?: number) => (
    <AppText key={key} style={[styles.label, { fontSize }, look.label]}>
      {text}
    </AppText>
  );

  let content: ReactNode;
  // Goes before children and icon, so both disappear while loading. The title stays beside the
  // spinner.
  if (loading) {
    content = (
      <>
        <ActivityIndicator size="small" color={look.label.color} aria-hidden />
        {title ? label(title) : null}
      </>
    );
  } else if (children) {
    // React Native allows bare text only inside a text element, so strings and numbers are wrapped
    // in a label. With a count of 3, the children "{count} new" arrive as 3 and " new" and become
    // two labels with the keys 0 and 1. Elements pass through as they are, with the keys that
    // toArray gives them.
    content = Children.toArray(children).map((child, index) =>
      typeof child === 'string' || typeof child === 'number' ? label(child, index) : child,
    );
  } else {
    content = (
      <>
        {iconPosition === 'left' && icon}
        {title ? label(title) : null}
        {iconPosition === 'right' && icon}
      </>
    );
  }

  // Later styles win, so the order matters: the variant's frame can undo the padding of the size,
  // as "link" does, flush undoes it for every variant, and the caller's style has the last word.
  return (
    <Touchable
      onPress={onPress}
      disabled={disabled || loading}
      accessibilityLabel={accessibilityLabel}
      accessibilityHint={accessibilityHint}
      accessibilityState={{ busy: loading, selected }}
      testID={testID}
      style={[
        styles.button,
        { minHeight },
        FRAMES[size],
        look.frame,
        flush && styles.flush,
        isSquare && { width: minHeight },
        fullWidth && styles.fullWidth,
        disabled && styles.disabled,
        style,
      ]}
    >
      <View style={styles.content}>{content}</View>
    </Touchable>
  );
}

/**
 * These are minimum heights, so a title that wraps makes the button taller. Sizes up to "md" share
 * 48 and differ in font size, padding or corners.
 */
const SIZES: Record<ButtonSize, { minHeight: number; fontSize: number }> = {
  icon: { minHeight: 48, fontSize: typography.button.fontSize },
  xs: { minHeight: 48, fontSize: typography.bodyS.fontSize },
  sm: { minHeight: 48, fontSize: typography.bodyS.fontSize },
  md: { minHeight: 48, fontSize: typography.button.fontSize },
  lg: { minHeight: 52, fontSize: typography.button.fontSize },
  xl: { minHeight: 56, fontSize: typography.button.fontSize },
};

// A style sheet, because in the preview a plain object would win over the caller's style.
const FRAMES = StyleSheet.create({
  icon: { paddingHorizontal: 0, borderRadius: radii.button },
  xs: { paddingHorizontal: spacing.md, borderRadius: radii.chip },
  sm: { paddingHorizontal: spacing.md, borderRadius: radii.button },
  md: { paddingHorizontal: spacing.lg, borderRadius: radii.button },
  lg: { paddingHorizontal: spacing.lg, borderRadius: radii.button },
  xl: { paddingHorizontal: spacing.xl, borderRadius: radii.button },
});

/**
 * The label's colour is required because the spinner is drawn in it too.
 */
type ButtonLook = { frame: ViewStyle; label: TextStyle & { color: string } };

/**
 * Covers disabled but not loading. The faded opacity of a disabled button is added separately in
 * Button, on top of these colours.
 */
function buttonLook(variant: ButtonVariant, disabled: boolean, colors: ThemeColorSet): ButtonLook {
  const outlined = (borderColor: string): ViewStyle => ({ borderWidth: borders.standard, borderColor });
  switch (variant) {
    case 'destructive':
      return {
        frame: { backgroundColor: disabled ? colors.dangerMuted : colors.destructive },
        // The normal text colour would be unreadable on the pale disabled fill.
        label: { color: disabled ? colors.destructive : colors.destructiveForeground, fontWeight: '600' },
      };
    case 'secondary':
      return {
        frame: { backgroundColor: colors.surface, ...outlined(colors.divider) },
        label: { color: disabled ? colors.textTertiary : colors.textPrimary, fontWeight: '600' },
      };
    // Has no fill, so whatever lies behind the button shows through.
    case 'outline':
      return {
        frame: outlined(disabled ? colors.divider : colors.textSecondary),
        label: { color: disabled ? colors.textTertiary : colors.textPrimary, fontWeight: '600' },
      };
    case 'ghost':
      return { frame: {}, label: { color: disabled ? colors.textTertiary : colors.primary, fontWeight: '600' } };
    case 'link':
      return {
        frame: { paddingHorizontal: 0 },
        label: {
          color: disabled ? colors.textTertiary : colors.primary,
          fontWeight: '700',
          textDecorationLine: 'underline',
          // On two lines it would drift away from its icon and from the texts around it.
          textAlign: 'left',
        },
      };
    // Serves both "primary" and "default". The border is there in both states, in the colour of
    // the fill while enabled, so disabling the button doesn't change its size.
    default:
      return {
        frame: {
          backgroundColor: disabled ? colors.surfaceAlt : colors.primary,
          ...outlined(disabled ? colors.border : colors.primary),
        },
        label: { color: disabled ? colors.textSecondary : colors.primaryForeground, fontWeight: '700' },
      };
  }
}

/**
 * The label's flexShrink and the maxWidth of content and button let a long title wrap beside its
 * icon instead of running out of the button.
 */
const styles = StyleSheet.create({
  flush: { paddingHorizontal: 0 },
  button: {
    alignSelf: 'flex-start',
    maxWidth: '100%',
    alignItems: 'center',
    justifyContent: 'center',
    paddingVertical: spacing.xxs,
  },
  fullWidth: { alignSelf: 'stretch' },
  disabled: { opacity: 0.7 },
  content: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: spacing.xs, maxWidth: '100%' },
  label: { ...typography.button, textAlign: 'center', flexShrink: 1 },
});
