import type { Links } from '~/phone/contracts';
import { operation, operationNow } from './controls';
import { pretended, subscribe, tell } from './pretended';

const state = pretended('links', () => ({
  startedBy: null as string | null,
  unknownSchemes: [] as string[],
  listeners: new Set<(url: string) => void>(),
}));

const isTaken = (url: string) => !state.unknownSchemes.some((scheme) => url.startsWith(`${scheme}:`));

export const links: Links = {
  initial: () => operation('links.initial', [], () => state.startedBy),
  forgetInitial: () =>
    operationNow('links.forgetInitial', [], () => {
      state.startedBy = null;
    }),
  onOpened: (listener) => subscribe(state.listeners, listener),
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
    state.startedBy = url;
  },
  /** A link arrives while the app runs. */
  arrive: (url: string) => tell(state.listeners, url),
  /** No app on the phone takes links of this scheme, like "tel". */
  withoutAppFor(scheme: string) {
    state.unknownSchemes.push(scheme);
  },
};
