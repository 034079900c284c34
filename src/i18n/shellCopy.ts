/** What the app says before and around its screens. */
export const SHELL_COPY = {
  toHome: 'Go to Home',
  back: 'Go back',
  launch: {
    preparing: 'Preparing KoraLune',
    restoring: 'Restoring private workspace',
    restoringSw: 'Inarejesha eneo binafsi',
  },
  failed: {
    title: 'This screen could not be shown',
    message: 'Everything you saved is still there. Try again, or go on with another screen.',
    retry: 'Try again',
  },
} as const;
