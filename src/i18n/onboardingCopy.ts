/** Shown after a start without an account. The texts of the first screens are in `SETUP_COPY`. */
export const GUEST_START_COPY = {
  sessionTitle: 'No-account session',
  onlineMessage: 'You can continue without creating an email or phone account.',
  localMessage: 'You are in local-only mode. Optional online services can be connected later.',
  failedTitle: 'No-account sign-in failed',
  failedMessage: 'Could not start a no-account session.',
} as const;
