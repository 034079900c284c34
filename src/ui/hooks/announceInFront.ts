import { accessibility } from '~/phone/accessibility';
import { appState } from '~/phone/appState';

/**
 * Says it now, or once the person is back from another app: nothing is read out over that one. Returns how to take back what
 * still waits.
 */
export function announceInFront(text: string): () => void {
  if (appState.current() === 'active') {
    accessibility.announce(text);
    return () => {};
  }
  const stop = appState.onChange((status) => {
    if (status !== 'active') return;
    stop();
    accessibility.announce(text);
  });
  return stop;
}
