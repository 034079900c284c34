// Nothing in the app uses this at present.
import { useEffect, useState } from 'react';

/**
 * Collects the functions that are passed during one turn and runs them together after it. After the component is gone
 * it runs none.
 */
export function useBatchedUpdates() {
  const [batch] = useState(createBatch);
  useEffect(() => batch.cancel, [batch]);
  return batch.add;
}

function createBatch() {
  let queue: (() => void)[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  const run = () => {
    const work = queue;
    queue = [];
    for (const update of work) update();
  };
  return {
    add(update: () => void) {
      queue.push(update);
      clearTimeout(timer);
      timer = setTimeout(run, 0);
    },
    cancel: () => clearTimeout(timer),
  };
}
