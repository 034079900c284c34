/**
 * Saves asked for while one runs share the next one, which then takes everything that changed meanwhile. However slow the
 * phone, a person who types fast is never more than two saves ahead of it.
 */
export function joinSaves<T>(save: () => Promise<T>): () => Promise<T> {
  let running: Promise<T> | null = null;
  let next: Promise<T> | null = null;

  function run(): Promise<T> {
    const own = save();
    next = null;
    running = own;
    const end = () => {
      if (!next) running = null;
    };
    own.then(end, end);
    return own;
  }

  return () => {
    if (!running) return run();
    next ??= running.then(run, run);
    return next;
  };
}
