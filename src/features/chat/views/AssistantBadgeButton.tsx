/*
 * Draws a small pill that names the current source of replies and calls onPress when touched. The
 * kind of the badge decides everything shown: the icon comes from a table, the colours from
 * whether the source is settled, and the words from describe(), which the visible text and the
 * accessibility label share.
 */
import { StyleSheet } from 'react-native';
import type { OnlineAssistantCopy } from '~/i18n/onlineAssistantCopy';
import { Touchable } from '~/ui/actions/Touchable';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { radii, spacing } from '~/ui/theme/tokens';
import type { AssistantBadge } from '../setup/assistantSourceChoice';

/**
 * The Record type makes a new badge kind without an icon a type error.
 */
const ICONS: Record<AssistantBadge['kind'], IconName> = {
  online: 'cloud-outline',
  phone: 'phone-portrait-outline',
  downloading: 'cloud-download-outline',
  paused: 'cloud-download-outline',
  preparing: 'hourglass-outline',
  'local-error': 'alert-circle-outline',
  choose: 'options-outline',
  basic: 'information-circle-outline',
};

type AssistantBadgeButtonProps = {
  badge: AssistantBadge;
  copy: OnlineAssistantCopy['chat']['model'];
  onPress: () => void;
};

/** Where replies come from now, and the way to change it. */
export function AssistantBadgeButton({ badge, copy, onPress }: AssistantBadgeButtonProps) {
  const { colors } = useTheme();
  // Only these two kinds mean that a source is in place; every other one, including a download
  // under way, gets the warning colours.
  const isSettled = badge.kind === 'phone' || badge.kind === 'online';
  const color = isSettled ? colors.success : colors.warning;
  const text = describe(badge, copy.badge);
  // The pill is at least 28 high, and the hit slop adds 10 above and below, which makes 48 to
  // touch.
  return (
    <Touchable
      onPress={onPress}
      accessibilityLabel={`${text}. ${copy.badgeHint}`}
      hitSlop={{ top: 10, bottom: 10 }}
      style={[styles.pill, { backgroundColor: isSettled ? colors.successMuted : colors.warningMuted }]}
    >
      <Icon name={ICONS[badge.kind]} size={14} color={color} />
      <AppText type="labelSmall" style={[styles.text, { color }]}>
        {text}
      </AppText>
      <Icon name="chevron-down" size={14} color={color} />
    </Touchable>
  );
}

function describe(badge: AssistantBadge, copy: OnlineAssistantCopy['chat']['model']['badge']): string {
  switch (badge.kind) {
    case 'downloading':
    case 'paused':
      // These two texts are functions, because they include the percentage.
      return copy[badge.kind](badge.percent);
    case 'local-error':
      return copy.localError;
    default:
      // The remaining kinds have the same names as their texts. Only 'local-error' is spelled
      // differently there, so it needs its own case.
      return copy[badge.kind];
  }
}

const styles = StyleSheet.create({
  pill: {
    minHeight: 28,
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.xxs,
    paddingHorizontal: spacing.xs,
    paddingVertical: spacing.xxs,
    borderRadius: radii.sheet,
  },
  text: { flexShrink: 1 },
});
