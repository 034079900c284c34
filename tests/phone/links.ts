import type { Links } from '../../src/phone/contracts';
import { onReset, operation, operationNow } from './controls';

let startedBy: string | null = null;
let unknownSchemes: string[] = [];
const listeners = new Set<(url: string) => void>();

onReset(() => {
  startedBy = null;
  unknownSchemes = [];
  listeners.clear();
});

const isTaken = (url: string) => !unknownSchemes.some((scheme) => url.startsWith(`${scheme}:`));

export const links: Links = {
  initial: () => operation('links.initial', [], () => startedBy),
  forgetInitial: () =>
    operationNow('links.forgetInitial', [], () => {
      startedBy = null;
    }),
  onOpened(listener) {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
  open: (url) =>
    operation('links.open', [url], () => {
      if (!isTaken(url)) throw new Error(`Could not open URL '${url}': No Activity found to handle Intent`);
    }),
  canOpen: (url) => operation('links.canOpen', [url], () => isTaken(url)),
  openAppSettings: () => operation('links.openAppSettings', [], () => {}),
};

export const pretendLinks = {
  /** The app was started by this link. */
  startWith(url: string) {
    startedBy = url;
  },
  /** A link arrives while the app runs. */
  arrive(url: string) {
    for (const listener of listeners) listener(url);
  },
  /** No app on the phone takes links of this scheme, like "tel". */
  withoutAppFor(scheme: string) {
    unknownSchemes.push(scheme);
  },
};
