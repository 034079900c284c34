// A square button with only an icon, so it always needs a label.
import type { ReactNode } from 'react';
import { ActivityIndicator, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { Icon, type IconName } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { borders, feedback, radii, type ThemeColorSet, touchTargets } from '../theme/tokens';
import { Touchable } from './Touchable';

type IconButtonVariant = 'primary' | 'secondary' | 'outline' | 'ghost' | 'destructive';

export type IconButtonProps = {
  /**
   * A string is taken as the name of a glyph. Anything else is drawn as it is, so it brings its
   * own size and colour.
   */
  icon: IconName | Exclude<ReactNode, string>;
  accessibilityLabel: string;
  accessibilityHint?: string;
  /** Without it the button is disabled. */
  onPress?: () => void;
  variant?: IconButtonVariant;
  /**
   * Changes the glyph alone, not the area that can be pressed.
   */
  size?: 'sm' | 'md' | 'lg';
  disabled?: boolean;
  loading?: boolean;
  style?: StyleProp<ViewStyle>;
  testID?: string;
};

export function IconButton({
  icon,
  accessibilityLabel,
  accessibilityHint,
  onPress,
  variant = 'ghost',
  size = 'md',
  disabled = false,
  loading = false,
  style,
  testID,
}: IconButtonProps) {
  const { colors } = useTheme();
  const { backgroundColor, borderColor, color } = iconButtonLook(variant, colors);
  // Also decides the look: a button that is loading or has no onPress is dimmed just like a
  // disabled one.
  const blocked = disabled || loading || !onPress;

  // The spinner goes before any icon and takes the variant's colour, as a named glyph does. The
  // button has a fixed size, so it doesn't jump when loading begins or ends.
  let content: ReactNode = icon;
  if (loading) content = <ActivityIndicator size="small" color={color} aria-hidden />;
  else if (typeof icon === 'string') content = <Icon name={icon as IconName} size={GLYPH_SIZES[size]} color={color} />;

  // The pressed style replaces the stronger fade that Touchable uses by default. The caller's
  // style comes after the dimming and can override it.
  return (
    <Touchable
      onPress={onPress}
      disabled={blocked}
      accessibilityLabel={accessibilityLabel}
      accessibilityHint={accessibilityHint}
      accessibilityState={{ busy: loading }}
      testID={testID}
      pressedStyle={styles.pressed}
      style={[styles.button, { backgroundColor, borderColor }, blocked && styles.disabled, style]}
    >
      {content}
    </Touchable>
  );
}

/**
 * With size "sm" the glyph is 18, yet the button still measures touchTargets.minimum on both
 * sides.
 */
const GLYPH_SIZES = { sm: 18, md: 20, lg: 22 };

/**
 * Gives a border colour for each variant, if only "transparent" or that of the fill, because the
 * shared style always draws a border. That way all variants have the same room inside.
 */
function iconButtonLook(variant: IconButtonVariant, colors: ThemeColorSet) {
  switch (variant) {
    case 'primary':
      return { backgroundColor: colors.primary, borderColor: colors.primary, color: colors.primaryForeground };
    case 'secondary':
      return { backgroundColor: colors.surfaceAlt, borderColor: colors.divider, color: colors.foreground };
    case 'outline':
      return { backgroundColor: 'transparent', borderColor: colors.border, color: colors.foreground };
    case 'destructive':
      return { backgroundColor: colors.dangerMuted, borderColor: colors.dangerMuted, color: colors.destructive };
    // This is "ghost", the variant used when the caller names none.
    default:
      return { backgroundColor: 'transparent', borderColor: 'transparent', color: colors.textSecondary };
  }
}

const styles = StyleSheet.create({
  button: {
    width: touchTargets.minimum,
    height: touchTargets.minimum,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.button,
    borderWidth: borders.standard,
  },
  pressed: { opacity: feedback.opacity.pressed },
  disabled: { opacity: feedback.opacity.subtleDisabled },
});
