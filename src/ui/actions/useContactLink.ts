import { links } from '~/phone/links';
import { useToast } from '../states/Toast';
import type { ToastRequest } from '../states/toastStack';

/**
 * Every call and every message to a helper begins here: it opens the app that makes it. `failed` is what is said where the
 * phone can't. Tells whether it could.
 */
export function useContactLink(): (url: string, failed: ToastRequest | null) => Promise<boolean> {
  const { show } = useToast();
  return async (url, failed) => {
    try {
      await links.open(url);
      return true;
    } catch {
      if (failed) show(failed);
      return false;
    }
  };
}
