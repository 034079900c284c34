// The short notices on screen, newest first. Each disappears when its time is over.
import { isDecoyHeld } from '~/core/decoyHold';
import { SECOND_TAP_MS } from '../actions/SecondTapShield';

export type ToastRequest = {
  title?: string;
  message?: string;
  variant?: 'default' | 'success' | 'error' | 'warning' | 'info';
  /** Milliseconds on screen; at least as long as reading it takes, unless it is none at all. */
  duration?: number | null;
  /** A warning that tells no trouble, such as "Draft deleted": it doesn't come along to the next screen. */
  endsWithScreen?: boolean;
};

export type ShownToast = { id: string; shownAt: number; endsAt: number } & Required<Pick<ToastRequest, 'variant'>> &
  ToastRequest;

export type ToastController = {
  /** Gives the toast's id. Shows nothing while the calculator hides the app. */
  show: (request: ToastRequest) => string;
  dismiss: (id: string) => void;
  /** The person touches something else: what told no trouble, and could be seen by then, stops lying over the screen. */
  goOn: () => void;
  /**
   * Another screen opens: what stood there before belongs to the last one, but trouble stays until it could be read. What
   * just came may belong to the new one.
   */
  leaveScreen: () => void;
  clear: () => void;
};

export const tellsTrouble = ({ variant, endsWithScreen }: ToastRequest): boolean =>
  variant === 'error' || (variant === 'warning' && !endsWithScreen);

const saysTheSame = (a: ToastRequest, b: ToastRequest) =>
  a.title === b.title && a.message === b.message && a.variant === b.variant;

const SHORTEST_MS = 2500;
const JUST_NOW_MS = 1000;
/** For somebody who reads slowly, and first has to notice it. */
const NOTICING_MS = 1500;
const READING_MS_PER_LETTER = 70;
const MOST_AT_ONCE = 4;

let lastId = 0;

/** Whoever needs large type reads more slowly, and sees less of a text at once. */
function readingTime({ title = '', message = '' }: ToastRequest, fontScale: number): number {
  const letters = title.length + message.length;
  return Math.max(SHORTEST_MS, (NOTICING_MS + letters * READING_MS_PER_LETTER) * Math.max(1, fontScale));
}

export function createToastStack(onChange: (toasts: ShownToast[]) => void, getFontScale = () => 1): ToastController {
  let toasts: ShownToast[] = [];
  let touchedAt = 0;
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
  const endLater = (id: string, wait: number) => {
    clearTimeout(timers.get(id));
    timers.set(
      id,
      setTimeout(() => dismiss(id), wait),
    );
  };
  return {
    show(request) {
      const { title, message, variant, duration, endsWithScreen = false } = request;
      lastId += 1;
      const id = String(lastId);
      if (isDecoyHeld()) return id;
      const shownAt = Date.now();
      const stays = duration === 0 ? 0 : Math.max(duration ?? 0, readingTime(request, getFontScale()));
      const own = { title, message, variant: variant || 'default', endsWithScreen };
      const toast: ShownToast = { id, shownAt, endsAt: shownAt + stays, ...own };
      const others = toasts
        .filter((other) => !saysTheSame(other, toast))
        // The new one may take its place for as long.
        .map((other) => (tellsTrouble(other) ? { ...other, endsAt: other.endsAt + stays } : other));
      set([toast, ...others].slice(0, MOST_AT_ONCE));
      for (const each of toasts) endLater(each.id, each.endsAt - shownAt);
      return id;
    },
    dismiss,
    goOn() {
      touchedAt = Date.now();
      const wasSeen = touchedAt - SHORTEST_MS;
      const isOver = (toast: ShownToast) => !tellsTrouble(toast) && toast.shownAt <= wasSeen;
      for (const { id } of toasts.filter(isOver)) dismiss(id);
    },
    leaveScreen() {
      const before = Date.now() - JUST_NOW_MS;
      // What stood there when the person tapped to leave is no answer to that tap.
      const isOver = (toast: ShownToast) =>
        !tellsTrouble(toast) && (toast.shownAt < before || toast.shownAt < touchedAt - SECOND_TAP_MS);
      for (const { id } of toasts.filter(isOver)) dismiss(id);
    },
    clear() {
      for (const timer of timers.values()) clearTimeout(timer);
      timers.clear();
      set([]);
    },
  };
}
