import { getDialUrl } from '~/i18n/helpLines';
import { KIT_COPY } from '~/i18n/kitCopy';
import { links } from '~/phone/links';
import { useToast } from '../states/Toast';

/** Opens the phone's dialler with a number, or tells the number to dial by hand. */
export function useDial(): (phoneNumber: string) => Promise<void> {
  const { show } = useToast();
  return async (phoneNumber) => {
    try {
      await links.open(getDialUrl(phoneNumber, 'android'));
    } catch {
      const { title, message } = KIT_COPY.dialFailed;
      show({ title, message: message(phoneNumber), variant: 'error' });
    }
  };
}
