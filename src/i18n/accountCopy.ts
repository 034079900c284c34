import { DRAFT_COPY } from './draftsCopy';
import resource from './resources/en.product.v1/account.json';

export const ACCOUNT_COPY = resource;
export type AccountCopy = typeof ACCOUNT_COPY;

export const CURRENT_PASSWORD_MISSING = 'Enter your current password.';

/** Below the buttons of the account screen, until there is an answer. */
export const ACCOUNT_HINTS = {
  confirmAddress: 'The link comes by email. Open it on this phone.',
  changePassword: 'This signs out your other devices. This phone stays signed in.',
} as const;

export const LANDING_COPY = {
  eyebrow: 'Private help, your pace - Kenya',
  title: 'Start in private',
  body: 'Start without an account. Save details on this phone. Choose support only when you are ready.',
  continueWithoutAccount: 'Continue without an account',
  signIn: 'Sign in',
  createAccount: 'Create account',
  helpTitle: 'Help numbers',
  helpNote: 'Tap a number only when it is safe. Calls may appear in phone records.',
  helpRows: {
    police: { title: 'Emergency', meta: 'Police or urgent danger' },
    gbv: { title: 'GBV support', meta: 'Confidential help and referrals' },
    child: { title: 'Child protection', meta: 'For children or child safety' },
  },
  callLabel: (title: string, displayPhone: string) => `Call ${title} at ${displayPhone}`,
  detailsLabel: (title: string) => `Details for ${title}`,
  call: (displayPhone: string) => `Call ${displayPhone}`,
  dialMessage: (shortLabel: string) =>
    `KoraLune will open your phone dialer for ${shortLabel}. Calls may appear in phone records.`,
  dialCancel: 'Cancel',
  dialOpen: 'Open dialer',
  details: {
    fallbackTitle: 'Support contact',
    numberTitle: 'Number',
    availability: (availability: string) => `Availability: ${availability}`,
    beforeTitle: 'Before calling',
    beforeLines: [
      'KoraLune opens your device dialer only after you confirm.',
      'Phone calls can appear in device, carrier, or account records.',
    ],
  },
} as const;

export const PASSWORD_EYE = { show: 'Show password', hide: 'Hide password' } as const;
/** Where another one has that name. */
export const CURRENT_PASSWORD_EYE = { show: 'Show current password', hide: 'Hide current password' } as const;

export const AUTH_COPY = {
  emergencyNumbers: 'Emergency numbers',
  emergencyNumbersLabel: 'Back to emergency numbers',
  signUpTitle: 'Create your account',
  signInTitle: 'Sign in',
  fullName: 'Full name',
  fullNameHint: 'You can leave this empty.',
  email: 'Email',
  password: 'Password',
  confirmPassword: 'Confirm password',
  forgotPassword: 'Forgot password?',
  signUpSubmit: 'Create account',
  signInSubmit: 'Sign In',
  noAccountPrompt: 'Need to capture evidence without creating an account?',
  continueWithoutAccount: 'Continue without an account',
  switchToSignIn: 'Already have an account? Sign in',
  switchToSignUp: 'Create account',
  emailInvalid: 'Enter a valid email address to continue.',
  passwordTooShort: 'Password must be at least 8 characters.',
  passwordsDiffer: 'Passwords do not match.',
  signInFailedTitle: 'Sign-in needs attention',
  signUpFailedTitle: 'Account could not be created',
  guestFailedTitle: 'No-account session unavailable',
  accountReadyTitle: 'Account ready',
  accountReadyMessage: 'You are signed in and ready to continue.',
  signedInTitle: 'Signed in',
  signedInMessage: 'Welcome back to KoraLune.',
  guestTitle: 'No-account session',
  guestOnlineMessage: 'You are now using KoraLune without creating an email or phone account.',
  guestLocalMessage: 'You are in local-only mode. Optional online services can be connected later.',
} as const;

/** Shown where the app says that it works on this phone alone. */
export const LOCAL_ONLY_CONNECTING = 'Connecting…';

/** When an answer got lost, the change may have worked all the same. */
export const LOST_ANSWER_COPY = {
  newPassword:
    'No answer came, but your new password may already be set. Sign in with it. If it is refused, your old one still works.',
  signUp:
    'No answer came, but your account may already exist. Look for an email from KoraLune, or try to sign in. If neither works, create it again.',
  signedOutEverywhere:
    'No answer came. Your devices may already be signed out. Connect to the internet and try again to be sure.',
  /** The link from a mail was used, and a second try with it was refused. */
  reset: {
    title: 'Try your new password',
    body: 'Your first try has probably worked, though its answer got lost. Sign in with your new password. If it is refused, ask for a new link.',
  },
  verify: {
    title: 'Your email is probably confirmed',
    body: 'Your first try got no answer, but the link was used. If you cannot sign in, ask for a new link.',
  },
} as const;

/** Where a link from a mail leads nowhere, apart from one that is old or was used. */
export const NO_USE_OF_LINK = {
  unusable: {
    title: 'This link does not work',
    body: 'Nothing was changed. The link may have been cut short: open the email and tap it there. If that does not help, ask for a new one.',
  },
  noAccount: {
    title: 'There is no account for this link',
    body: 'It may have been deleted since the email was sent. You can create a new account, or go on without one.',
  },
} as const;

/** Leads back to where the person was, once their email is confirmed. */
export const CONFIRMED_CONTINUE = 'Continue';

/** The server made an account, or not, and its answer doesn't tell. */
export const SIGN_UP_UNCLEAR = 'Your account may already exist. Try to sign in with this email and password.';

/** Asked before signing out if that removes reports or chats, or turns a protection off. */
export const SIGN_OUT_QUESTION = {
  title: 'Sign out and remove your reports and chats?',
  message:
    'Reports and chats saved on this phone are removed when it signs out. What KoraLune has not received cannot be brought back. After that, quick exit is off until you set a Decoy PIN and turn it on. Recording with a gesture is off, too.',
  cancelLabel: 'Cancel',
  confirmLabel: 'Sign out and remove',
} as const;

/** The same for an account without a name: nobody can sign in to it again. */
export const SIGN_OUT_FOR_GOOD_QUESTION = {
  ...SIGN_OUT_QUESTION,
  title: 'Sign out for good?',
  message: `${SIGN_OUT_QUESTION.message} You have no account, so you cannot reach the cases you have sent again either. To keep them, create an account first.`,
} as const;

/** Signing out everywhere needs a session that the server still knows. */
export const SIGN_IN_FIRST_QUESTION = {
  title: 'Sign in again first',
  message:
    'Your account no longer knows this phone. Sign in again, then sign out of all devices. What is saved on this phone stays.',
  cancelLabel: 'Not now',
  confirmLabel: 'Sign in',
} as const;

/** The server has not heard yet that a consent was withdrawn, and only this session can tell it. */
export const WITHDRAWAL_UNHEARD_QUESTION = {
  title: 'A withdrawal has not arrived',
  message:
    'KoraLune could not tell its server that you withdrew a consent. After you sign out, this phone can no longer do so, and an organisation you shared with may keep its access. Stay signed in and try again when you are online, or tell the organisation yourself.',
  cancelLabel: 'Stay signed in',
  confirmLabel: 'Sign out anyway',
} as const;

/** The same for whoever is about to sign in to another account, or to go on without one. */
export const WITHDRAWAL_UNHEARD_BEFORE_QUESTION = {
  title: WITHDRAWAL_UNHEARD_QUESTION.title,
  message:
    'KoraLune could not tell its server that you withdrew a consent. If you go on now, this phone can no longer do so, and an organisation you shared with may keep its access. Try again later, or tell the organisation yourself.',
  stay: 'Not now',
  leave: 'Go on anyway',
} as const;

/** Shown when some reports could not be removed. */
export const GUEST_REPORTS_LEFT = {
  title: 'Some reports are still here',
  message:
    'Not everything you made before signing in could be removed from this phone. Try again in Settings, under Privacy & Data.',
} as const;

/** Asked before somebody signs in where another account has left reports; the title is the one for a start without one. */
export const OTHER_ACCOUNT_QUESTION = {
  message:
    'Someone signed in to another account on this phone before. Signing in with yours removes the reports and chats of that account from this phone. What was not sent cannot be brought back.',
  keep: 'Keep them',
} as const;

/** Asked of a guest who has sent reports and signs in to an account that was there before. */
export const LEAVE_CASES_QUESTION = {
  title: 'Sign in and leave your cases behind?',
  message:
    'You sent reports without a name. The account you are signing in to cannot follow those cases or stop sharing them, and you could not go back to them. To keep them, create a new account with another email address. The reports on this phone stay.',
  keep: 'Keep my cases',
  signIn: 'Sign in anyway',
} as const;

/** What a failed sign-in shows; the server's own phrases are matched in order. */
export const AUTH_ERROR_COPY = {
  offline: 'No connection. Use a saved session or continue without an account; sign-in needs internet.',
  /** Nobody knows whether the change reached the server. */
  offlineChange: 'No answer came, so this may or may not have worked. Check your connection, then try again.',
  /** The Wi-Fi of a hotel or café answers in KoraLune's place until somebody has signed in to it. */
  wifiFirst:
    'This Wi-Fi wants something first. Open your browser, sign in to the Wi-Fi or accept its terms, then try again.',
  serviceDown: 'Signing in is not working right now. Nothing is lost. Try again later, or continue without an account.',
  failed: 'Authentication failed. Try again.',
  /** The reports of whoever used the phone before are still there. */
  notCleared: 'KoraLune could not make room for you on this phone. Close the app, open it again and try once more.',
  phoneFull: DRAFT_COPY.phoneFull,
  /** The person signed in or out meanwhile, and that holds. */
  overtaken: 'You signed in or out while KoraLune was still waiting for an answer. That is what counts now.',
  /** The person chose to keep the reports of another account, so nobody was signed in. */
  reportsKept: 'You are not signed in. The reports and chats of the other account are still on this phone.',
  /** The person chose to keep the cases that only their account without a name can reach. */
  casesKept:
    'You are not signed in, and your cases are still yours. To give them a name, tap “Create account” and use an email address that has no account yet.',
  /** The person stays who they are until the server has heard that they stopped sharing. */
  withdrawalUnheard: 'Nothing has changed. KoraLune goes on telling its server what you withdrew. Try again later.',
  byPhrase: [
    {
      phrase: 'could not create an account with these details',
      text: 'We could not create an account with these details. If you already have an account, sign in instead.',
    },
    {
      phrase: 'an account already exists for this email',
      text: 'We could not create an account with these details. If you already have an account, sign in instead.',
    },
    { phrase: 'invalid signup payload', text: 'Check your email, password and name, then try again.' },
    { phrase: 'invalid password login payload', text: 'Check your email and password, then try again.' },
  ],
} as const;
