import type { Links } from './contracts';
import { openDialog } from './preview/dialog';
import { previewPhone } from './preview/previewPhone';

/** The page's address as a link into the app, unless it only opens the preview, as the icon opens the app on a phone. */
function startingLink(): string | null {
  const address = new URL(location.href);
  address.searchParams.delete('fontScale');
  return address.pathname === '/' && !address.search && !address.hash
    ? null
    : `koralune:/${address.pathname}${address.search}${address.hash}`;
}

let initial = startingLink();
const listeners = new Set<(url: string) => void>();

previewPhone.openLink = (url) => {
  for (const listener of [...listeners]) listener(url);
};

export const links: Links = {
  initial: async () => initial,
  forgetInitial() {
    if (initial === null) return;
    initial = null;
    // Loading the page again is opening the app by its icon, not by the link once more.
    const fontScale = new URL(location.href).searchParams.get('fontScale');
    history.replaceState(history.state, '', fontScale ? `/?fontScale=${fontScale}` : '/');
  },
  onOpened(listener) {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
  async open(url) {
    if (/^https?:/.test(url)) window.open(url, '_blank', 'noopener');
    // Nothing is ever dialled from a preview.
    else openDialog({ title: 'The phone opens another app', message: url, buttons: ['OK'] });
  },
  canOpen: async () => true,
  async openAppSettings() {
    openDialog({ title: 'The phone opens its settings', message: 'App info: KoraLune', buttons: ['OK'] });
  },
};
