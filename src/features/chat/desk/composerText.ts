/** The half-written message. It stands apart, so that a letter redraws its field and nothing else. */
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
