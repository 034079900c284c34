/*
 * Turns a phone number into a measured dial attempt, with a failure text that contains the number.
 */
import { captureMeasurementEvent } from '~/features/measurement/measurement';
import { formatCopy } from '~/i18n/formatCopy';
import { SUPPORT_CONTENT_COPY } from '~/i18n/supportCopy';
import { useDial } from '~/ui/actions/useDial';

/** Opens the dialler; where that fails, the person still learns the number. */
export function useCall(): (number: string) => Promise<void> {
  const dial = useDial();
  return async (number) => {
    // Sent before dialling, so 'started' records the attempt however it ends; the number isn't
    // part of the event.
    captureMeasurementEvent({
      name: 'contact_action',
      screenId: 'referral-picker',
      taskId: 'provider-contact',
      outcome: 'started',
    });
    const { callFailedTitle: title, callFailedMessage } = SUPPORT_CONTENT_COPY.referral;
    await dial(number, { title, message: formatCopy(callFailedMessage, { number }), variant: 'info' });
  };
}
