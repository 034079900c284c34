/** What the app says before and around its screens. */
export const SHELL_COPY = {
  launch: {
    preparing: 'Preparing KoraLune',
    restoring: 'Restoring private workspace',
    restoringSw: 'Inarejesha eneo binafsi',
  },
  pending: {
    title: 'Not here yet',
    message: 'This part of KoraLune is still being built. Nothing you saved is affected.',
    back: 'Go back',
  },
} as const;
