import { getDialUrl } from '~/i18n/helpLines';
import { KIT_COPY } from '~/i18n/kitCopy';
import type { ToastRequest } from '../states/toastStack';
import { useContactLink } from './useContactLink';

/** Opens the phone's dialler with a number, or tells the number to dial by hand. */
export function useDial(): (phoneNumber: string, failed?: ToastRequest) => Promise<void> {
  const open = useContactLink();
  return async (phoneNumber, failed) => {
    const { title, message } = KIT_COPY.dialFailed;
    const byHand: ToastRequest = { title, message: message(phoneNumber), variant: 'error' };
    await open(getDialUrl(phoneNumber, 'android'), failed ?? byHand);
  };
}
