const processing = 'KoraLune could not finish that chat action. Your message can stay on this phone.';

/** What a failure of the chat means, by its kind. */
export const CHAT_ERROR_COPY = {
  title: 'Chat Error',
  ok: 'OK',
  retry: 'Retry',
  network: 'KoraLune is still connecting. Your chat stays on this phone until the connection is stable.',
  timeout: 'KoraLune is still connecting. Your message stays on this phone; retry when the connection is stable.',
  storage: 'Storage error. Please free up space and try again.',
  processing,
} as const;
