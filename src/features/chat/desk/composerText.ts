/** The unfinished message. It is stored separately, so that typing a letter redraws only its field. */
export function createComposerText() {
  let text = '';
  /** What was being typed when an earlier message took its place to be changed. */
  let aside = '';
  const listeners = new Set<() => void>();
  function set(next: string) {
    if (next === text) return;
    text = next;
    for (const tell of [...listeners]) tell();
  }
  return {
    get: () => text,
    getAside: () => aside,
    set,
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
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };
}

export type ComposerText = ReturnType<typeof createComposerText>;
