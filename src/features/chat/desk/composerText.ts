import { createListeners } from '~/core/createListeners';

/** The unfinished message. It is stored separately, so that typing a letter redraws only its field. */
export function createComposerText() {
  let text = '';
  /** What was being typed when an earlier message took its place to be changed. */
  let aside = '';
  const listeners = createListeners();
  function set(next: string) {
    if (next === text) return;
    text = next;
    listeners.tell();
  }
  return {
    get: () => text,
    getAside: () => aside,
    set,
    /** What was written since then stays. */
    sent(words: string) {
      if (text.trim() === words) set('');
    },
    lendTo(message: string) {
      aside = text;
      set(message);
    },
    giveBack() {
      const own = aside;
      aside = '';
      set(own);
    },
    clear() {
      aside = '';
      set('');
    },
    subscribe(listener: () => void) {
      return listeners.add(listener);
    },
  };
}

export type ComposerText = ReturnType<typeof createComposerText>;
