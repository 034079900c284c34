import { useEffect } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { LOCAL_ONLY_CONNECTING } from '../../i18n/accountCopy';
import { REPORT_OFFLINE_COPY } from '../../i18n/reportOfflineCopy';
import { shieldForAMoment } from '../../ui/actions/SecondTapShield';
import { Touchable } from '../../ui/actions/Touchable';
import { useInsets } from '../../ui/screens/useInsets';
import { Icon } from '../../ui/text/Icon';
import { SteadyText } from '../../ui/text/SteadyText';
import { useTheme } from '../../ui/theme/ThemeProvider';
import { spacing, touchTargets, typography } from '../../ui/theme/tokens';

/** Tells a local guest that everything stays on the phone, and leads out of that. */
export function LocalOnlyIndicator({ isConnecting, onPress }: { isConnecting: boolean; onPress: () => void }) {
  const { colors } = useTheme();
  // Once the guest is connected it goes, and the screens below take its room.
  useEffect(() => shieldForAMoment, []);
  // It is the topmost thing on the screen.
  const { top } = useInsets();
  const { localOnlyIndicator: text, localOnlyIndicatorHint: hint } = REPORT_OFFLINE_COPY;
  return (
    <Touchable
      onPress={onPress}
      disabled={isConnecting}
      accessibilityLabel={isConnecting ? LOCAL_ONLY_CONNECTING : text}
      accessibilityState={{ busy: isConnecting }}
      accessibilityHint={hint}
      style={[
        styles.strip,
        { minHeight: touchTargets.minimum + top, paddingTop: top },
        { backgroundColor: colors.surfaceAlt, borderBottomColor: colors.divider },
      ]}
    >
      {isConnecting ? (
        <ActivityIndicator size={16} color={colors.textSecondary} />
      ) : (
        <Icon name="phone-portrait-outline" size={16} color={colors.textSecondary} />
      )}
      <View style={styles.text}>
        <SteadyText
          longest={text}
          accessibilityLiveRegion="polite"
          style={[typography.labelSmall, { color: colors.textSecondary }]}
        >
          {isConnecting ? LOCAL_ONLY_CONNECTING : text}
        </SteadyText>
      </View>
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
