/*
 * Lists the support numbers as rows that dial when pressed, followed by two lines of advice. The
 * calls come from getImmediateSupportCalls during rendering and nothing is loaded or awaited, so
 * the notice is complete at its first render. The size of the type decides only whether the name
 * or the number stands on top.
 */
import { StyleSheet, View } from 'react-native';
import { KENYA_72_HOURS_LINE } from '~/i18n/helpLines';
import { WHAT_HAPPENED_COPY } from '~/i18n/reportCopy';
import { Touchable } from '~/ui/actions/Touchable';
import { useDial } from '~/ui/actions/useDial';
import { useScrollsWhole } from '~/ui/screens/useScrollsWhole';
import { Alert, AlertDescription, AlertTitle } from '~/ui/states/Alert';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, radii, spacing, touchTargets } from '~/ui/theme/tokens';
import { getImmediateSupportCalls, IMMEDIATE_SUPPORT_MEDICAL_LINE } from './immediateSupport';

const COPY = WHAT_HAPPENED_COPY.support;

/** Numbers that can be called at once: without a network, an account or a draft. */
export function ImmediateSupportNotice() {
  const { colors } = useTheme();
  // Dialling gives back a promise that nothing here waits for, so the press handler drops it with
  // void.
  const dial = useDial();
  // In very large type the service's name alone would fill what can be seen.
  const isNumberFirst = useScrollsWhole();

  // The availability is added in brackets only if the call has one: with '24 hours' the line ends
  // in " (24 hours)", with an empty or missing value it ends after the number.
  return (
    <Alert variant="destructive">
      <AlertTitle>{COPY.title}</AlertTitle>
      <View style={styles.calls}>
        {getImmediateSupportCalls().map((call) => (
          <Touchable
            key={call.key}
            onPress={() => void dial(call.phoneNumber)}
            accessibilityLabel={call.accessibilityLabel}
            style={[styles.call, { backgroundColor: colors.surface, borderColor: colors.destructive }]}
          >
            <Icon name="call-outline" size={20} color={colors.destructive} />
            <View style={[styles.texts, isNumberFirst && styles.numberFirst]}>
              <AppText type="labelLarge">{call.title}</AppText>
              <AppText type="bodySmall" tone="textSecondary">
                {COPY.call(call.phoneNumber)}
                {call.availability && ` (${call.availability})`}
              </AppText>
            </View>
          </Touchable>
        ))}
      </View>
      <AlertDescription>{IMMEDIATE_SUPPORT_MEDICAL_LINE}</AlertDescription>
      <AlertDescription>{KENYA_72_HOURS_LINE}</AlertDescription>
    </Alert>
  );
}

/**
 * column-reverse swaps the two texts on the screen only: the title stays first in the tree, and
 * the number is drawn above it. The minimum height keeps a row with little text large enough to
 * press.
 */
const styles = StyleSheet.create({
  calls: { gap: spacing.xs, marginVertical: spacing.xs },
  call: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    minHeight: touchTargets.minimum,
    paddingHorizontal: spacing.sm,
    paddingVertical: spacing.xs,
    borderRadius: radii.button,
    borderWidth: borders.standard,
  },
  texts: { flex: 1 },
  numberFirst: { flexDirection: 'column-reverse' },
});
