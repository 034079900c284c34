// toastStack.ts: which short notices stand on screen, newest first, each until its time is up.
import { isDecoyHeld } from '../../core/decoyHold';

export type ToastRequest = {
  title?: string;
  message?: string;
  variant?: 'default' | 'success' | 'error' | 'warning' | 'info';
  /** Milliseconds on screen. */
  duration?: number | null;
};

export type ShownToast = { id: string } & Required<Pick<ToastRequest, 'variant'>> & ToastRequest;

export type ToastController = {
  /** Gives the toast's id. Shows nothing while the calculator hides the app. */
  show: (request: ToastRequest) => string;
  dismiss: (id: string) => void;
  clear: () => void;
};

const DEFAULT_DURATION_MS = 2500;
const MOST_AT_ONCE = 4;

let lastId = 0;

export function createToastStack(onChange: (toasts: ShownToast[]) => void): ToastController {
  let toasts: ShownToast[] = [];
  const timers = new Map<string, ReturnType<typeof setTimeout>>();

  const set = (next: ShownToast[]) => {
    toasts = next;
    onChange(next);
  };
  const dismiss = (id: string) => {
    clearTimeout(timers.get(id));
    timers.delete(id);
    if (toasts.some((toast) => toast.id === id)) set(toasts.filter((toast) => toast.id !== id));
  };
  return {
    show({ title, message, variant, duration }) {
      lastId += 1;
      const id = String(lastId);
      if (isDecoyHeld()) return id;
      set([{ id, title, message, variant: variant || 'default' }, ...toasts].slice(0, MOST_AT_ONCE));
      timers.set(
        id,
        setTimeout(() => dismiss(id), duration ?? DEFAULT_DURATION_MS),
      );
      return id;
    },
    dismiss,
    clear() {
      for (const timer of timers.values()) clearTimeout(timer);
      timers.clear();
      set([]);
    },
  };
}
