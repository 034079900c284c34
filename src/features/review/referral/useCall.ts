import { captureMeasurementEvent } from '~/features/measurement/measurement';
import { formatCopy } from '~/i18n/formatCopy';
import { getDialUrl } from '~/i18n/helpLines';
import { SUPPORT_CONTENT_COPY } from '~/i18n/supportCopy';
import { links } from '~/phone/links';
import { useToast } from '~/ui';

/** Opens the dialler; where that fails, the person still learns the number. */
export function useCall(): (number: string) => Promise<void> {
  const { show } = useToast();
  return async (number) => {
    captureMeasurementEvent({
      name: 'contact_action',
      screenId: 'referral-picker',
      taskId: 'provider-contact',
      outcome: 'started',
    });
    try {
      await links.open(getDialUrl(number, 'android'));
    } catch {
      const { callFailedTitle: title, callFailedMessage } = SUPPORT_CONTENT_COPY.referral;
      show({ title, message: formatCopy(callFailedMessage, { number }), variant: 'info' });
    }
  };
}
