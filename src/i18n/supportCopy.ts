// Texts shared by the guides, the Learn tab, the choice of a provider and the legal page.
import { formatCopy } from './formatCopy';

/**
 * There is one set of texts with no language key, so every reader gets English. Texts with
 * `{number}` in them are templates and have to go through `formatCopy` before they are shown, or
 * the braces appear on screen: with `{ number: '123' }`, `callHelpline` becomes "Call 123". A
 * renamed placeholder has to be renamed in the callers' values too. `as const` makes the fields
 * read-only for the compiler only; nothing is frozen at run time.
 */
export const SUPPORT_CONTENT_COPY = {
  tips: {
    loading: 'Loading guides...',
    loadFallbackNote: 'Showing the guides that come with the app.',
    savedToast: 'Saved on this phone',
    removedToast: 'Removed from saved',
    saveFailedToast: "Couldn't save on this phone. Try again.",
  },
  learn: {
    picksTitle: 'Picks',
    clearSearchLabel: 'Clear search',
    longVideoHint: 'Long video, uses data',
    leaveConfirmTitle: 'Open YouTube?',
    leaveConfirmMessage: "This opens YouTube. It may show in YouTube's watch history on this phone.",
    leaveConfirmOpen: 'Open',
    leaveConfirmCancel: 'Cancel',
    offlineTitle: "You're offline",
    offlineMessage: 'Videos need internet. Try again when you have a connection.',
    openFailedTitle: "Couldn't open the video",
    openFailedMessage: 'Try again later.',
  },
  referral: {
    fallbackTitle: 'You can still get help now',
    fallbackExpired: "This listing is out of date, so the app can't contact it.",
    fallbackRevoked: 'This listing is no longer offered in the app.',
    fallbackRoutingChecking: 'Checking…',
    fallbackRoutingCheckingHelp: 'Checking whether sending through KoraLune is available.',
    fallbackRoutingOff: "Sending your report through KoraLune isn't available right now.",
    fallbackNoContact: "This listing can't be contacted from the app yet.",
    fallbackHelp: 'You can call the free GBV helpline {number} any time, day or night.',
    callHelpline: 'Call {number}',
    callHelplineLabel: 'Call the GBV helpline {number}',
    savePrivately: 'Save privately',
    savePrivatelyHelp: 'Keeps this choice in your draft on this phone. Nothing is sent.',
    savedTitle: 'Saved on this phone',
    savedMessage: 'Nothing was sent.',
    callFailedTitle: "Couldn't open the phone app",
    callFailedMessage: 'Dial {number} from your phone app.',
    contactsOffPending: 'Calls and messages stay off until this listing is checked.',
    contactsOffExpired: 'This listing is out of date.',
    infoLabel: 'About the support brief',
  },
  about: {
    versionLabel: 'App version',
    supportLabel: 'Support',
    linkFailedTitle: "Couldn't open the link",
    linkFailedMessage: 'Check your connection and try again.',
  },
} as const;

/**
 * The same function under a second name, so that code using these templates can take the texts and
 * their formatter from one module. A change to `formatCopy` therefore reaches the setup texts as
 * well as these.
 */
export { formatCopy as formatSupportCopy };
