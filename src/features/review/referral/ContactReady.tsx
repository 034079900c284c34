/*
 * Shows a notice and, when a channel is given, one button that hands the provider's contact link
 * to another app. A press runs in a fixed order: question, decoy check, link, opening, measurement
 * event. A refusal, a held decoy, a missing link or a failed opening ends the run, so the event is
 * sent only after the link was opened.
 */
import { StyleSheet, View } from 'react-native';
import { isDecoyHeld } from '~/core/decoyHold';
import { confirm } from '~/core/dialogs/dialogs';
import type { ReferralChannel } from '~/features/drafts/record/draftRecord';
import { captureMeasurementEvent } from '~/features/measurement/measurement';
import { buildReferralContactUrl } from '~/features/support/directory/referralContact';
import type { SupportProvider } from '~/features/support/directory/supportProvider';
import { CHANNEL_LABELS } from '~/i18n/referralCopy';
import { CONTACT_READY_COPY as COPY } from '~/i18n/referralPickerCopy';
import { Button, useToast } from '~/ui';
import { useContactLink } from '~/ui/actions/useContactLink';
import { Alert, AlertDescription } from '~/ui/states/Alert';
import { spacing } from '~/ui/theme/tokens';

/** Shown after the referral was confirmed: opens the app that contacts the provider, with only their number. */
export function ContactReady({ provider, channel }: { provider: SupportProvider; channel?: ReferralChannel }) {
  const { show } = useToast();
  const contact = useContactLink();

  async function open(by: ReferralChannel) {
    const isWanted = await confirm({
      title: COPY.question(CHANNEL_LABELS[by]),
      message: COPY.message,
      cancelLabel: COPY.cancel,
      confirmLabel: COPY.confirm,
      dismissible: true,
    });
    // The hold is read after the dialog has been awaited, so one that began while the question was
    // open still stops the link. Both cases end without a toast.
    if (!isWanted || isDecoyHeld()) return;
    const url = buildReferralContactUrl(by, provider.channels[by]);
    if (!url) {
      show({ ...COPY.unavailable, variant: 'warning' });
      return;
    }
    // The error copy goes along to contact, so nothing more is shown here on failure. The event
    // below carries neither provider, channel nor number.
    if (!(await contact(url, { ...COPY.failed, variant: 'error' }))) return;
    captureMeasurementEvent({
      name: 'contact_action',
      screenId: 'referral-picker',
      taskId: 'provider-contact',
      outcome: 'completed',
    });
  }

  return (
    <View style={styles.notice}>
      <Alert variant="info">
        <AlertDescription>{channel ? COPY.withChannel : COPY.withoutChannel}</AlertDescription>
      </Alert>
      {channel && <Button title={COPY.open(CHANNEL_LABELS[channel])} fullWidth onPress={() => void open(channel)} />}
    </View>
  );
}

const styles = StyleSheet.create({ notice: { gap: spacing.xs } });
