import { StyleSheet } from 'react-native';
import { REPORT_OFFLINE_COPY } from '../../i18n/productCopy';
import { Touchable } from '../../ui/actions/Touchable';
import { useInsets } from '../../ui/screens/useInsets';
import { AppText } from '../../ui/text/AppText';
import { Icon } from '../../ui/text/Icon';
import { useTheme } from '../../ui/theme/ThemeProvider';
import { spacing, touchTargets, typography } from '../../ui/theme/tokens';

/** Tells a local guest that everything stays on the phone, and leads out of that. */
export function LocalOnlyIndicator({ onPress }: { onPress: () => void }) {
  const { colors } = useTheme();
  // It is the topmost thing on the screen.
  const { top } = useInsets();
  const { localOnlyIndicator: text, localOnlyIndicatorHint: hint } = REPORT_OFFLINE_COPY;
  return (
    <Touchable
      onPress={onPress}
      accessibilityLabel={text}
      accessibilityHint={hint}
      style={[
        styles.strip,
        { minHeight: touchTargets.minimum + top, paddingTop: top },
        { backgroundColor: colors.surfaceAlt, borderBottomColor: colors.divider },
      ]}
    >
      <Icon name="phone-portrait-outline" size={16} color={colors.textSecondary} />
      <AppText style={[typography.labelSmall, styles.text, { color: colors.textSecondary }]}>{text}</AppText>
    </Touchable>
  );
}

const styles = StyleSheet.create({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.xs,
    paddingHorizontal: spacing.gutter,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  text: { flexShrink: 1 },
});
