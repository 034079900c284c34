/*
 * Renders a card that offers a helpline call and a private save when no provider can take over.
 * The reason picks the explaining text, and a check that is still running also changes the icon
 * and the title. The card keeps no state: calling goes through useCall, saving through the picker
 * it is given. Saving is disabled while a save runs or is not possible, whereas the call button
 * has no such condition.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { formatCopy } from '~/i18n/formatCopy';
import { PRIMARY_KENYA_GBV_CONTACT } from '~/i18n/helpLines';
import { SUPPORT_CONTENT_COPY } from '~/i18n/supportCopy';
import { Button, Card, CardContent } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { SteadyText } from '~/ui/text/SteadyText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing } from '~/ui/theme/tokens';
import type { ReferralFallbackReason } from './referralFallback';
import { useCall } from './useCall';
import type { ReferralPicker } from './useReferralPicker';

const COPY = SUPPORT_CONTENT_COPY.referral;
/**
 * The Record type demands a text for each reason, so a new reason does not compile until it has
 * one here.
 */
const REASONS: Record<ReferralFallbackReason, string> = {
  'listing-expired': COPY.fallbackExpired,
  'listing-revoked': COPY.fallbackRevoked,
  'routing-checking': COPY.fallbackRoutingCheckingHelp,
  'routing-off': COPY.fallbackRoutingOff,
  'no-contact': COPY.fallbackNoContact,
};

/** Help that needs no provider. */
export function FallbackCard({ reason, picker }: { reason: ReferralFallbackReason; picker: ReferralPicker }) {
  const { colors } = useTheme();
  const call = useCall();
  // Two forms of the same contact: displayPhone is what the texts show, while the first entry of
  // phoneNumbers is what gets dialled. That entry has to exist.
  const { displayPhone, phoneNumbers } = PRIMARY_KENYA_GBV_CONTACT;
  // Puts the shown number into each text that has a place for it, so visible title, spoken label
  // and help name the same number.
  const withNumber = (text: string) => formatCopy(text, { number: displayPhone });
  // A running check is not a final answer, so it gets a spinner and its own title. The help text
  // and both buttons stay in place meanwhile.
  const isChecking = reason === 'routing-checking';
  return (
    <Card variant="elevated">
      <CardContent style={styles.content}>
        <View style={styles.title}>
          {isChecking ? (
            <ActivityIndicator size={20} color={colors.primary} aria-hidden />
          ) : (
            <Icon name="call-outline" size={20} color={colors.primary} />
          )}
          <View style={styles.grow}>
            <SteadyText accessibilityRole="header" longest={COPY.fallbackTitle} type="titleSmall">
              {isChecking ? COPY.fallbackRoutingChecking : COPY.fallbackTitle}
            </SteadyText>
          </View>
        </View>
        <SteadyText
          longest={isChecking ? COPY.fallbackRoutingOff : REASONS[reason]}
          type="bodySmall"
          tone="textSecondary"
        >
          {REASONS[reason]}
        </SteadyText>
        <AppText type="bodySmall" tone="textSecondary">
          {withNumber(COPY.fallbackHelp)}
        </AppText>
        <Button
          title={withNumber(COPY.callHelpline)}
          accessibilityLabel={withNumber(COPY.callHelplineLabel)}
          fullWidth
          onPress={() => void call(phoneNumbers[0])}
        />
        <Button
          title={COPY.savePrivately}
          variant="outline"
          fullWidth
          disabled={picker.isSaving || !picker.canSave}
          onPress={() => void picker.handleSavePrivately()}
        />
        <AppText type="caption" tone="textSecondary">
          {COPY.savePrivatelyHelp}
        </AppText>
      </CardContent>
    </Card>
  );
}

const styles = StyleSheet.create({
  content: { gap: spacing.sm },
  title: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs },
  grow: { flex: 1 },
});
