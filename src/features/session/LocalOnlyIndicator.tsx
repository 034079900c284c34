/*
 * Draws a strip across the top of the screen that can be pressed while a guest is local only. The
 * one value it gets, connection, decides the text, the icon or spinner, whether a press counts and
 * what a screen reader is told. It keeps no state of its own: whoever renders it moves it from one
 * stage to the next and handles the press.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { AUTH_COPY, LOCAL_ONLY_CONNECTING } from '~/i18n/accountCopy';
import { REPORT_OFFLINE_COPY } from '~/i18n/reportOfflineCopy';
import { Touchable } from '~/ui/actions/Touchable';
import { useInsets } from '~/ui/screens/useInsets';
import { Icon } from '~/ui/text/Icon';
import { SteadyText } from '~/ui/text/SteadyText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing, touchTargets } from '~/ui/theme/tokens';

/**
 * The last two look and behave the same and differ only in their text.
 */
export type GuestConnection = 'local-only' | 'connecting' | 'connected' | 'signed-in';

const { localOnlyIndicator, localOnlyIndicatorHint, connectedTitle } = REPORT_OFFLINE_COPY;
/**
 * The Record type makes the compiler ask for a text as soon as a stage is added.
 */
const TEXTS: Record<GuestConnection, string> = {
  'local-only': localOnlyIndicator,
  connecting: LOCAL_ONLY_CONNECTING,
  connected: connectedTitle,
  'signed-in': AUTH_COPY.signedInTitle,
};

/** Larger letters would take two lines from every screen. */
const LARGEST_TYPE = 1.3;

/** Tells a local guest that everything stays on the phone, leads out of that, and says when that is done. */
export function LocalOnlyIndicator({ connection, onPress }: { connection: GuestConnection; onPress: () => void }) {
  const { colors } = useTheme();
  // It is the topmost thing on the screen.
  const { top } = useInsets();
  // While connecting, the strip stays a button for a screen reader, but busy and disabled, so a
  // second press does nothing.
  const isConnecting = connection === 'connecting';
  // Once it is over there is nothing left to press: the strip is read as text, loses its hint and
  // shows a check mark.
  const isOver = connection === 'connected' || connection === 'signed-in';
  // The top inset is added to both the minimum height and the padding, because minHeight includes
  // padding. With an inset of 24, the strip grows by 24 and its content starts 24 lower, so the
  // part below the inset keeps its full touch height.
  return (
    <Touchable
      onPress={onPress}
      disabled={isConnecting || isOver}
      accessibilityRole={isOver ? 'text' : 'button'}
      accessibilityLabel={TEXTS[connection]}
      accessibilityState={{ busy: isConnecting }}
      accessibilityHint={isOver ? undefined : localOnlyIndicatorHint}
      style={[
        styles.strip,
        { minHeight: touchTargets.minimum + top, paddingTop: top + spacing.xs },
        { backgroundColor: colors.surfaceAlt, borderBottomColor: colors.divider },
      ]}
    >
      {isConnecting ? (
        <ActivityIndicator size={16} color={colors.textSecondary} aria-hidden />
      ) : (
        <Icon name={isOver ? 'checkmark' : 'phone-portrait-outline'} size={16} color={colors.textSecondary} />
      )}
      <View style={styles.text}>
        <SteadyText
          longest={connectedTitle}
          maxFontSizeMultiplier={LARGEST_TYPE}
          accessibilityLiveRegion="polite"
          type="labelSmall"
          tone="textSecondary"
          style={styles.centred}
        >
          {TEXTS[connection]}
        </SteadyText>
      </View>
    </Touchable>
  );
}

/**
 * The text may shrink, which React Native doesn't allow by default. A long one then wraps beside
 * the icon instead of running out of the row.
 */
const styles = StyleSheet.create({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.xs,
    paddingHorizontal: spacing.gutter,
    paddingBottom: spacing.xs,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  text: { flexShrink: 1 },
  centred: { textAlign: 'center' },
});
