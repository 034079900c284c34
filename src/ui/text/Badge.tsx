// Short labels that mark a status or a category. None of them can be pressed.
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useTheme } from '../theme/ThemeProvider';
import { borders, radii, spacing, type ThemeColorSet } from '../theme/tokens';
import { getTonePalette, type SemanticTone } from '../theme/tonePalette';
import { AppText } from './AppText';
import { Icon, type IconName } from './Icon';

/**
 * A look without `fill` leaves the background undefined, so what lies behind shows through;
 * `outline` is that case.
 */
type BadgeLook = { fill?: keyof ThemeColorSet; text: keyof ThemeColorSet };

/**
 * `satisfies` checks the colour names but keeps the keys literal, so a look added here becomes an
 * allowed `variant` by itself.
 */
const BADGE_LOOKS = {
  default: { fill: 'primaryMuted', text: 'primary' },
  secondary: { fill: 'surfaceAlt', text: 'textSecondary' },
  destructive: { fill: 'destructive', text: 'destructiveForeground' },
  success: { fill: 'successMuted', text: 'success' },
  warning: { fill: 'warningMuted', text: 'warning' },
  info: { fill: 'infoMuted', text: 'info' },
  outline: { text: 'textPrimary' },
} satisfies Record<string, BadgeLook>;

export type BadgeProps = {
  children?: ReactNode;
  variant?: keyof typeof BADGE_LOOKS;
  size?: 'sm' | 'md' | 'lg';
  shape?: 'rounded' | 'pill' | 'square';
  dot?: boolean;
  style?: StyleProp<ViewStyle>;
};

export function Badge({
  children,
  variant = 'default',
  size = 'md',
  shape = 'rounded',
  dot = false,
  style,
}: BadgeProps) {
  const { colors } = useTheme();
  // The fallback catches a variant that gets past the types at run time. The wider type lets
  // `fill` be read although `outline` has none.
  const look: BadgeLook = BADGE_LOOKS[variant] ?? BADGE_LOOKS.default;
  const backgroundColor = look.fill && colors[look.fill];
  const borderRadius = shape === 'square' ? 4 : radii.badge;

  // A dot returns before any text is drawn: `children` are dropped, so its meaning has to be told
  // beside it.
  if (dot) {
    // Declared further down, but read while rendering, when the whole module has run.
    const diameter = DOT_DIAMETERS[size];
    return <View style={[{ width: diameter, height: diameter, borderRadius, backgroundColor }, style]} />;
  }
  return (
    <View
      style={[
        styles.badge,
        BADGE_SIZES[size],
        { borderRadius, backgroundColor },
        variant === 'outline' && { borderWidth: borders.standard, borderColor: colors.divider },
        style,
      ]}
    >
      <AppText type={size === 'lg' ? 'bodyS' : 'caption'} tone={look.text} style={styles.badgeText}>
        {children}
      </AppText>
    </View>
  );
}

const DOT_DIAMETERS = { sm: 8, md: 12, lg: 16 };

/**
 * Least heights, not fixed ones: a label of several lines or in larger type can grow.
 */
const BADGE_SIZES = {
  sm: { minHeight: 20, paddingHorizontal: spacing.sm },
  md: { minHeight: 24, paddingHorizontal: spacing.sm },
  lg: { minHeight: 36, paddingHorizontal: spacing.md },
};

export type StatePillProps = {
  label: string;
  tone?: SemanticTone;
  icon?: IconName;
  size?: 'sm' | 'md';
  /** Filled with the tone's strong colour, not the pale one. */
  emphasized?: boolean;
  /**
   * Read out in place of the visible label, since the pill is one accessible element. Left out, it
   * is the label itself.
   */
  accessibilityLabel?: string;
  style?: StyleProp<ViewStyle>;
};

export function StatePill({
  label,
  tone = 'neutral',
  icon,
  size = 'md',
  emphasized = false,
  accessibilityLabel = label,
  style,
}: StatePillProps) {
  const { colors } = useTheme();
  const palette = getTonePalette(colors, tone);
  // The neutral tone has no text colour for its strong fill.
  const inverse = tone === 'neutral' ? colors.textInverse : palette.foreground;
  // Emphasized text lies on `palette.color` and needs the inverse; otherwise `palette.color` is
  // the text colour, on the muted fill. The icon shares the result.
  const color = emphasized ? inverse : palette.color;
  return (
    <View
      accessible
      accessibilityRole="text"
      accessibilityLabel={accessibilityLabel}
      style={[
        styles.pill,
        size === 'sm' ? styles.pillSmall : styles.pillMedium,
        emphasized
          ? { backgroundColor: palette.color, borderColor: palette.color }
          : { backgroundColor: palette.muted, borderColor: palette.border },
        style,
      ]}
    >
      {icon && <Icon name={icon} size={size === 'sm' ? 13 : 14} color={color} />}
      <AppText type={size === 'sm' ? 'caption' : 'bodyS'} style={[styles.pillText, { color }]}>
        {label}
      </AppText>
    </View>
  );
}

/**
 * `alignSelf` keeps a label as wide as its content in a stretching column, `maxWidth` stops it at
 * the parent's width, and `flexShrink` lets the pill's text wrap beside the icon.
 */
const styles = StyleSheet.create({
  badge: {
    alignSelf: 'flex-start',
    maxWidth: '100%',
    alignItems: 'center',
    justifyContent: 'center',
    // Only a text of several lines needs it.
    paddingVertical: 2,
  },
  badgeText: { fontWeight: '600', textAlign: 'center' },
  pill: {
    alignSelf: 'flex-start',
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.xxs,
    borderRadius: radii.chip,
    borderWidth: borders.standard,
  },
  pillSmall: { minHeight: 24, paddingHorizontal: spacing.xs },
  pillMedium: { minHeight: 28, paddingHorizontal: spacing.sm },
  pillText: { fontWeight: '700', flexShrink: 1 },
});
