import { noteFailure } from '~/core/diagnostics/noteFailure';

/**
 * Runs the parts of a deletion one after the other. One that fails is noted under the name that the person is told, once, and
 * keeps no other from running.
 */
export function createDeleteSteps() {
  const failures: string[] = [];
  return {
    failures,
    async step(name: string, work: () => Promise<unknown>): Promise<void> {
      try {
        await work();
      } catch (error) {
        noteFailure(`privacy delete failed: ${name}`, error);
        if (!failures.includes(name)) failures.push(name);
      }
    },
  };
}
