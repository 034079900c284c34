/**
 * Holds fixed wording for failed chat actions and for messages that could not be stored; callers
 * pick an entry by key, since nothing here inspects an error.
 */
const processing = 'KoraLune could not finish that chat action. Your message can stay on this phone.';

export const CHAT_ERROR_COPY = {
  title: 'Chat Error',
  ok: 'OK',
  retry: 'Retry',
  network: 'No connection to the chat service. Your chat stays on this phone until the connection is stable.',
  timeout:
    'The chat service did not answer in time. Your message stays on this phone; retry when the connection is stable.',
  storage: 'Storage error. Please free up space and try again.',
  processing,
} as const;

/**
 * Unlike the errors above, this warns that messages are gone after leaving.
 */
export const CHAT_STORAGE_COPY = {
  notSaved: {
    title: 'Not saved on this phone',
    message: 'Your last messages show here only until you leave. Free up some space; KoraLune tries again.',
  },
  tryAgain: 'Try again',
} as const;
