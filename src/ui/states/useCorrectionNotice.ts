import { useCallback, useEffect, useRef } from 'react';
import { useToast } from './Toast';
import type { ToastRequest } from './toastStack';

/** Asks the person to change an answer. The notice leaves once that is done: it would cover the answers below it. */
export function useCorrectionNotice() {
  const { show, dismiss } = useToast();
  const shown = useRef<string | null>(null);

  const clear = useCallback(() => {
    if (shown.current) dismiss(shown.current);
    shown.current = null;
  }, [dismiss]);
  useEffect(() => clear, [clear]);
  return {
    ask(request: ToastRequest) {
      clear();
      shown.current = show({ ...request, variant: 'error' });
    },
    clear,
  };
}
