// What a failure of the chat means, in words for the person.
import { showAlert } from '~/core/dialogs/dialogs';
import { CHAT_ERROR_COPY } from '~/i18n/chatErrorCopy';

export type ChatErrorInfo = {
  type: 'network' | 'timeout' | 'storage' | 'processing';
  message: string;
  recoverable: boolean;
  retryable: boolean;
};
/**
 * The first match wins, so a message with both 'network' and 'storage' counts as a network
 * failure. A thrown string has none of the fields that are read and ends as 'processing' with a
 * retry.
 */
export function handleError(failure?: unknown): ChatErrorInfo {
  const {
    name,
    code,
    message = '',
  } = typeof failure === 'object' && failure !== null ? (failure as Record<string, unknown>) : {};
  // The failure can be anything that was thrown, so `message` may not be text.
  const says = (word: string) => typeof message === 'string' && message.includes(word);
  const { processing, network, timeout, storage } = CHAT_ERROR_COPY;
  // Without a failure there is nothing to try again, unlike the unknown failure at the end.
  if (!failure) return { type: 'processing', message: processing, recoverable: false, retryable: false };
  if (name === 'NetworkError' || says('network')) {
    return { type: 'network', message: network, recoverable: true, retryable: true };
  }
  if (name === 'TimeoutError' || code === 'TIMEOUT') {
    return { type: 'timeout', message: timeout, recoverable: true, retryable: true };
  }
  if (says('storage') || says('quota')) {
    return { type: 'storage', message: storage, recoverable: true, retryable: false };
  }
  return { type: 'processing', message: processing, recoverable: false, retryable: true };
}

/**
 * The retry button needs both a retryable failure and a handler; a storage failure shows only the
 * button that closes the alert.
 */
export function showErrorAlert({ message, retryable }: ChatErrorInfo, onRetry?: () => void): void {
  const { title, ok, retry } = CHAT_ERROR_COPY;
  showAlert(title, message, [
    ...(retryable && onRetry ? [{ text: retry, onPress: onRetry }] : []),
    { text: ok, style: 'cancel' as const },
  ]);
}
