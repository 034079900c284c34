// A boxed notice inside a form or a card. It never hides itself: the caller removes it in onDismiss.
import { type ReactNode, useEffect } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { Touchable } from '../actions/Touchable';
import { AppText } from '../text/AppText';
import { Icon, type IconName } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { borders, radii, spacing, type ThemeColorSet, touchTargets, typography } from '../theme/tokens';

type AlertLook = {
  fill: keyof ThemeColorSet;
  border: keyof ThemeColorSet;
  glyph: IconName;
  glyphColor: keyof ThemeColorSet;
};

/**
 * `satisfies` checks the entries but keeps their names, from which the `variant` prop gets its
 * type. A new look added here can be used at once.
 */
const ALERT_LOOKS = {
  default: { fill: 'muted', border: 'border', glyph: 'alert-circle-outline', glyphColor: 'mutedForeground' },
  destructive: { fill: 'dangerMuted', border: 'destructive', glyph: 'alert-circle', glyphColor: 'destructive' },
  success: { fill: 'successMuted', border: 'success', glyph: 'checkmark-circle', glyphColor: 'success' },
  warning: { fill: 'warningMuted', border: 'warning', glyph: 'warning', glyphColor: 'warning' },
  info: { fill: 'infoMuted', border: 'info', glyph: 'information-circle', glyphColor: 'info' },
} satisfies Record<string, AlertLook>;

/**
 * `glyph` sizes both the icon at the start and the closing cross.
 */
const ALERT_SIZES = {
  // Fully round corners suit one line; several lines would run into them.
  sm: { frame: { padding: spacing.sm, borderRadius: radii.sheet, gap: spacing.xs }, glyph: 16 },
  md: { frame: { padding: spacing.sm, borderRadius: radii.card, gap: spacing.xs }, glyph: 20 },
  lg: { frame: { padding: spacing.lg, borderRadius: radii.card, gap: spacing.md }, glyph: 24 },
};

export type AlertProps = {
  /** Usually an AlertTitle and an AlertDescription. */
  children?: ReactNode;
  variant?: keyof typeof ALERT_LOOKS;
  size?: keyof typeof ALERT_SIZES;
  /**
   * If false, an icon passed in `icon` is hidden too.
   */
  showIcon?: boolean;
  /**
   * Replaces the look's own glyph. Null counts as not given, so use `showIcon` to have no icon.
   */
  icon?: ReactNode;
  /**
   * Has an effect only together with `onDismiss`: without it there is neither a cross nor a timer.
   */
  dismissible?: boolean;
  onDismiss?: () => void;
  /**
   * Zero, the default, means no timer. The notice must be dismissible as well.
   */
  autoDismissMs?: number;
  dismissLabel?: string;
  /**
   * Applied last, so it can override the colours and the frame of the chosen size.
   */
  style?: StyleProp<ViewStyle>;
};

export function Alert({
  children,
  variant = 'default',
  size = 'md',
  showIcon = true,
  icon,
  dismissible = false,
  onDismiss,
  autoDismissMs = 0,
  dismissLabel = KIT_COPY.closeNotice,
  style,
}: AlertProps) {
  const { colors } = useTheme();
  // The types rule out unknown names; the fallbacks here and for the size cover a value that
  // arrives unchecked at run time, which would otherwise break the drawing.
  const look: AlertLook = ALERT_LOOKS[variant] ?? ALERT_LOOKS.default;
  const { frame, glyph } = ALERT_SIZES[size] ?? ALERT_SIZES.md;

  // The countdown starts again whenever one of the three values changes. A caller that passes a
  // new function on each render keeps restarting it, so `onDismiss` should stay the same function
  // between renders.
  useEffect(() => {
    // Written as "not above zero" so that NaN is turned away too.
    if (!dismissible || !onDismiss || !(autoDismissMs > 0)) return;
    const timer = setTimeout(onDismiss, autoDismissMs);
    // Also runs when the notice is removed, so a notice closed by hand doesn't call `onDismiss` a
    // second time later.
    return () => clearTimeout(timer);
  }, [autoDismissMs, dismissible, onDismiss]);

  // The cross gets a negative margin that shrinks its touch area to the glyph in the layout. If
  // the minimum target were 48, a glyph of 20 would give (20 - 48) / 2 = -14 on each side, and 48
  // - 28 = 20.
  return (
    <View
      style={[styles.alert, frame, { backgroundColor: colors[look.fill], borderColor: colors[look.border] }, style]}
    >
      {showIcon && (icon ?? <Icon name={look.glyph} size={glyph} color={colors[look.glyphColor]} />)}
      <View style={styles.content}>{children}</View>
      {dismissible && onDismiss && (
        <Touchable
          onPress={onDismiss}
          accessibilityLabel={dismissLabel}
          style={[styles.dismiss, { margin: (glyph - touchTargets.minimum) / 2 }]}
        >
          <Icon name="close" size={glyph} color={colors.mutedForeground} />
        </Touchable>
      )}
    </View>
  );
}

type AlertTextProps = { children?: ReactNode; style?: StyleProp<TextStyle> };

export function AlertTitle({ children, style }: AlertTextProps) {
  return (
    <AppText tone="foreground" style={[styles.title, style]}>
      {children}
    </AppText>
  );
}

export function AlertDescription({ children, style }: AlertTextProps) {
  return (
    <AppText type="bodyS" tone="textSecondary" style={style}>
      {children}
    </AppText>
  );
}

/**
 * In `title` the weight and margin come after the spread, so they win over whatever `bodyM` sets.
 */
const styles = StyleSheet.create({
  alert: { flexDirection: 'row', alignItems: 'flex-start', borderWidth: borders.standard },
  content: { flex: 1 },
  // A larger touch area; the margin keeps it from taking more space.
  dismiss: {
    width: touchTargets.minimum,
    height: touchTargets.minimum,
    alignItems: 'center',
    justifyContent: 'center',
  },
  title: { ...typography.bodyM, fontWeight: '600', marginBottom: spacing.xxs },
});
