import { noteFailure } from './diagnostics/noteFailure';

/** Those who want to hear of a change. One that fails doesn't keep the others from hearing. */
export function createListeners<Args extends unknown[] = []>() {
  const listeners = new Set<(...args: Args) => void>();
  return {
    /** Returns the function that takes the listener away. */
    add(listener: (...args: Args) => void): () => void {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    tell(...args: Args): void {
      for (const listener of [...listeners]) {
        try {
          listener(...args);
        } catch (error) {
          noteFailure('listener failed', error);
        }
      }
    },
  };
}
