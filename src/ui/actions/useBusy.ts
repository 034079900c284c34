// One piece of work at a time. A second tap while it runs does nothing, however quick it comes.
import { useRef, useState } from 'react';

export function useBusy(): [isBusy: boolean, run: (work: () => Promise<unknown>) => Promise<void>] {
  const running = useRef(false);
  const [isBusy, setBusy] = useState(false);

  const run = async (work: () => Promise<unknown>) => {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    await work().finally(() => {
      running.current = false;
      setBusy(false);
    });
  };
  return [isBusy, run];
}
