// Nothing in the app uses this at present.
// The large row that leads to something that keeps a person safe.
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { Touchable } from '../actions/Touchable';
import { AppText } from '../text/AppText';
import { Icon, type IconName } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { borders, feedback, radii, spacing, touchTargets } from '../theme/tokens';
import { getTonePalette, type SemanticTone } from '../theme/tonePalette';

export type SafetyActionProps = {
  title: string;
  description?: string;
  statusLabel?: string;
  icon: IconName;
  tone?: SemanticTone;
  /**
   * A row without it counts as disabled, whatever `disabled` says.
   */
  onPress?: () => void;
  disabled?: boolean;
  /**
   * Null or undefined gives the chevron of a row that can be pressed; `false` leaves the end
   * empty. A given node stays even when the row is blocked.
   */
  trailing?: ReactNode;
  /**
   * Replaces the whole spoken text, including the part that says the row is unavailable.
   */
  accessibilityLabel?: string;
  accessibilityHint?: string;
  style?: StyleProp<ViewStyle>;
};

export function SafetyAction({
  title,
  description,
  statusLabel,
  icon,
  tone = 'safety',
  onPress,
  disabled = false,
  trailing,
  accessibilityLabel,
  accessibilityHint,
  style,
}: SafetyActionProps) {
  const { colors } = useTheme();
  const palette = getTonePalette(colors, tone);
  // One flag drives the disabled touch, the faded look, the missing chevron and the composed
  // spoken text, so these cannot disagree.
  const blocked = disabled || !onPress;
  // `filter(Boolean)` drops absent texts and the `false` of a row that can be pressed, so no stray
  // separators are left. Title "Call" and status "Ready" without a handler give "Call. Ready. "
  // followed by the unavailable text.
  const spoken = [title, description, statusLabel, blocked && KIT_COPY.unavailable].filter(Boolean).join('. ');
  return (
    <Touchable
      onPress={onPress}
      disabled={blocked}
      accessibilityLabel={accessibilityLabel ?? spoken}
      accessibilityHint={accessibilityHint}
      pressedStyle={{ backgroundColor: palette.muted }}
      style={[
        styles.row,
        { backgroundColor: colors.surface, borderColor: palette.border },
        blocked && styles.disabled,
        style,
      ]}
    >
      <View style={[styles.disc, { backgroundColor: palette.muted }]}>
        <Icon name={icon} size={22} color={palette.color} />
      </View>
      <View style={styles.texts}>
        <AppText type="bodyM" style={styles.bold}>
          {title}
        </AppText>
        {description && (
          <AppText type="bodyS" tone="textSecondary">
            {description}
          </AppText>
        )}
        {statusLabel && (
          <AppText type="caption" style={[styles.bold, { color: palette.color }]}>
            {statusLabel}
          </AppText>
        )}
      </View>
      {trailing ?? (!blocked && <Icon name="chevron-forward" size={18} color={colors.textTertiary} />)}
    </Touchable>
  );
}

/**
 * `texts` takes the width that the disc and the trailing part leave, so long texts wrap instead of
 * pushing the chevron out. The disc's radius is half of its side of 48, which makes it a circle.
 */
const styles = StyleSheet.create({
  row: {
    minHeight: touchTargets.action,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    padding: spacing.sm,
    borderRadius: radii.card,
    borderWidth: borders.standard,
  },
  disabled: { opacity: feedback.opacity.subtleDisabled },
  disc: { width: 48, height: 48, borderRadius: 24, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, gap: 2 },
  bold: { fontWeight: '700' },
});
