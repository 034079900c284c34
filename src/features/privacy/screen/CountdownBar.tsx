/*
 * Shows the seconds left before a deletion runs, in a bar laid over the bottom edge of its parent,
 * and offers to take the deletion back. The count comes in as a prop and the bar keeps no timer of
 * its own. Undoing goes straight to the shared delete flow controller, whose answer decides which
 * toast appears.
 */
import { StyleSheet, View } from 'react-native';
import { PRIVACY_DELETE_COPY as COPY } from '~/i18n/privacyCopy';
import { Button, useToast } from '~/ui';
import { useInsets } from '~/ui/screens/useInsets';
import { AppText } from '~/ui/text/AppText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing, typography } from '~/ui/theme/tokens';
import { privacyDeleteFlowController } from '../deleteFlowController';

/** Covers the bottom of the screen, so that nothing moves when it appears. */
export function CountdownBar({ seconds }: { seconds: number }) {
  const { colors } = useTheme();
  const { show } = useToast();
  const insets = useInsets();

  function undo() {
    // The controller decides, not the number on the bar: a press can land just as the count ends,
    // while the button is still drawn as enabled. Only a true answer is told as a cancellation.
    if (privacyDeleteFlowController.cancelCountdown()) show({ title: COPY.cancelledTitle, variant: 'info' });
    else show({ title: COPY.tooLateTitle, message: COPY.tooLateMessage, variant: 'warning' });
  }

  return (
    <View style={[styles.bar, { backgroundColor: colors.destructive, paddingBottom: spacing.sm + insets.bottom }]}>
      <AppText accessibilityLiveRegion="polite" tone="destructiveForeground" style={styles.text}>
        {COPY.countdown(seconds)}
      </AppText>
      <Button
        title={COPY.undo}
        variant="outline"
        size="sm"
        disabled={seconds === 0}
        onPress={undo}
        style={{ backgroundColor: colors.surface }}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.lg,
    paddingTop: spacing.sm,
  },
  text: { ...typography.labelLarge, flex: 1 },
});
