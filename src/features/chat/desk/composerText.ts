/** The unfinished message. It is stored separately, so that typing a letter redraws only its field. */
export function createComposerText() {
  let text = '';
  const listeners = new Set<() => void>();
  return {
    get: () => text,
    set(next: string) {
      if (next === text) return;
      text = next;
      for (const tell of [...listeners]) tell();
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
