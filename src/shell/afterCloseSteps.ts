/** What follows a closed dialog runs once it has left the screen: at the next frame, or when the window says so. */
export function createAfterCloseSteps(nextFrame: (run: () => void) => void = requestAnimationFrame) {
  let waiting: (() => void)[] = [];
  const run = () => {
    const steps = waiting;
    waiting = [];
    for (const step of steps) step();
  };
  return {
    run,
    schedule(step: () => void) {
      waiting.push(step);
      nextFrame(run);
    },
  };
}
