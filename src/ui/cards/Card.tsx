/*
 * Draws cards as two nested views: an outer one for shadow, fading and placement, and an inner
 * surface for fill, border and content. `splitCardStyle` divides the caller's style between the
 * two. With `onPress` the outer view becomes a button, and without it a plain view. The header,
 * content and footer parts only add spacing and are put together by the caller, or by `TitledCard`
 * for the common case.
 */
import type { ReactNode } from 'react';
import {
  type AccessibilityRole,
  type AccessibilityState,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { Touchable } from '../actions/Touchable';
import { AppText } from '../text/AppText';
import { shadow } from '../theme/shadow';
import { useTheme } from '../theme/ThemeProvider';
import { borders, radii, spacing, type ThemeColorSet, typography } from '../theme/tokens';
import { splitCardStyle } from './cardStyle';

type CardVariant = 'default' | 'elevated' | 'outlined' | 'filled';

/**
 * The accessibility props take effect only together with `onPress`; a card without it is a plain
 * view that passes none of them on.
 */
export type CardProps = {
  children?: ReactNode;
  /** Makes the whole card one pressable element. */
  onPress?: () => void;
  variant?: CardVariant;
  /**
   * Changes only the corner radius: "sm" gets the small one, while "md" and "lg" look alike.
   */
  size?: 'sm' | 'md' | 'lg';
  /**
   * Fades the card with or without `onPress`; with it, the state also goes to the button.
   */
  disabled?: boolean;
  selected?: boolean;
  /**
   * Draws a thin strip along one edge. A filled card shows none, whatever the colour.
   */
  accentColor?: string;
  accentPosition?: 'top' | 'left';
  hideAccent?: boolean;
  accessibilityLabel?: string;
  accessibilityHint?: string;
  accessibilityRole?: AccessibilityRole;
  accessibilityState?: AccessibilityState;
  style?: StyleProp<ViewStyle>;
  /** Laid over the visible surface last. */
  surfaceStyle?: StyleProp<ViewStyle>;
};

export function Card({
  children,
  onPress,
  variant = 'default',
  size = 'md',
  disabled = false,
  selected = false,
  accentColor,
  accentPosition = 'top',
  hideAccent = false,
  accessibilityLabel,
  accessibilityHint = KIT_COPY.openHint,
  accessibilityRole = 'button',
  accessibilityState,
  style,
  surfaceStyle,
}: CardProps) {
  const { colors } = useTheme();
  // The surface clips its content to the rounded corners. A shadow on that same view could be
  // clipped with it, so it goes on the outer one.
  const { outer, surface } = splitCardStyle(style);
  const look = cardLook(variant, colors);
  const borderRadius = size === 'sm' ? radii.xs : radii.card;
  // The caller's outer style comes last and so wins over the radius, the shadow and the fading.
  const outerStyle = [{ borderRadius }, shadow(look.shadow), disabled && styles.disabled, outer];

  // Later styles win: the selected border replaces the variant's, and the caller's surface styles
  // can replace both. The accent comes before the children, so they are painted over it where they
  // overlap. It is positioned absolutely and takes no room from them.
  const content = (
    <View
      style={[
        styles.surface,
        { borderRadius, backgroundColor: look.fill, borderColor: look.border },
        selected && { borderWidth: borders.focus, borderColor: colors.focusRing },
        surface,
        surfaceStyle,
      ]}
    >
      {accentColor && !hideAccent && variant !== 'filled' && (
        <View
          style={[
            styles.accent,
            accentPosition === 'top' ? styles.accentTop : styles.accentLeft,
            { backgroundColor: accentColor },
            disabled && styles.disabled,
          ]}
        />
      )}
      {children}
    </View>
  );

  if (!onPress) return <View style={outerStyle}>{content}</View>;

  // The caller's `accessibilityState` is spread last, so it can change what is announced as
  // selected or disabled. The `disabled` passed to the button itself isn't affected by it.
  return (
    <Touchable
      onPress={onPress}
      disabled={disabled}
      accessibilityRole={accessibilityRole}
      accessibilityLabel={accessibilityLabel}
      accessibilityHint={accessibilityHint}
      accessibilityState={{ selected, disabled, ...accessibilityState }}
      pressedStyle={styles.pressed}
      style={outerStyle}
    >
      {content}
    </Touchable>
  );
}

/**
 * Pairs each variant with a shadow, a fill and a border. `as const` keeps the shadow names literal
 * for `shadow`. The default branch serves the "default" variant, and would also take a new variant
 * that has no case yet.
 */
function cardLook(variant: CardVariant, colors: ThemeColorSet) {
  switch (variant) {
    case 'elevated':
      return { shadow: 'raised', fill: colors.card, border: colors.border } as const;
    case 'outlined':
      return { shadow: 'none', fill: colors.surface, border: colors.divider } as const;
    case 'filled':
      return { shadow: 'none', fill: colors.surfaceAlt, border: colors.divider } as const;
    default:
      return { shadow: 'card', fill: colors.surface, border: colors.border } as const;
  }
}

/**
 * The parts know nothing of the card around them. Their `style` comes after the built-in spacing
 * and can replace it.
 */
type CardPartProps = { children?: ReactNode; style?: StyleProp<ViewStyle> };

export function CardHeader({ children, style }: CardPartProps) {
  return <View style={[styles.header, style]}>{children}</View>;
}

export function CardContent({ children, style }: CardPartProps) {
  return <View style={[styles.content, style]}>{children}</View>;
}

export function CardFooter({ children, style }: CardPartProps) {
  return <View style={[styles.footer, style]}>{children}</View>;
}

type CardTextProps = { children?: ReactNode; style?: StyleProp<TextStyle> };

export function CardTitle({
  children,
  variant = 'default',
  style,
}: CardTextProps & { variant?: 'default' | 'large' | 'small' }) {
  // Announced as a heading, so screen reader users can jump from card to card. The caller's style
  // follows the variant's typography and wins over it.
  return (
    <AppText accessibilityRole="header" tone="foreground" style={[TITLE_STYLES[variant], style]}>
      {children}
    </AppText>
  );
}

export function CardDescription({ children, style }: CardTextProps) {
  return (
    <AppText type="bodyS" tone="textSecondary" style={style}>
      {children}
    </AppText>
  );
}

/**
 * `onPress` isn't among the picked props, so a titled card is never a button.
 */
type TitledCardProps = Pick<CardProps, 'children' | 'variant' | 'style'> & {
  title: string;
  description?: string;
  contentStyle?: StyleProp<ViewStyle>;
};

/** A card with its title above what it holds. */
export function TitledCard({ title, description, contentStyle, children, variant, style }: TitledCardProps) {
  // An outlined card gets the small title and the other variants the medium one. Without children
  // the content part is left out, and its padding with it.
  return (
    <Card variant={variant} style={style}>
      <CardHeader>
        <CardTitle variant={variant === 'outlined' ? 'small' : 'default'}>{title}</CardTitle>
        {description && <CardDescription>{description}</CardDescription>}
      </CardHeader>
      {children && <CardContent style={contentStyle}>{children}</CardContent>}
    </Card>
  );
}

/**
 * The keys are the variants of `CardTitle`, which looks its style up here directly.
 */
const TITLE_STYLES = {
  default: typography.titleMedium,
  large: typography.headlineSmall,
  small: typography.titleSmall,
};

/**
 * The surface grows, so it fills a card whose outer style sets a height. The accent is pinned to
 * the top left corner; `accentTop` adds the right edge and `accentLeft` the bottom one, which
 * stretches a strip of 3 along that side.
 */
const styles = StyleSheet.create({
  surface: { flexGrow: 1, flexShrink: 1, borderWidth: borders.hairline, overflow: 'hidden' },
  disabled: { opacity: 0.6 },
  pressed: { opacity: 0.82 },
  accent: { position: 'absolute', top: 0, left: 0, pointerEvents: 'none' },
  accentTop: { right: 0, height: 3 },
  accentLeft: { bottom: 0, width: 3 },
  header: { gap: spacing.xs, paddingHorizontal: spacing.md, paddingTop: spacing.md, paddingBottom: spacing.xs },
  content: { paddingHorizontal: spacing.md, paddingVertical: spacing.sm },
  footer: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: spacing.md,
    paddingTop: spacing.xs,
    paddingBottom: spacing.md,
  },
});
