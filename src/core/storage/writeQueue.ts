/** Runs writes one after the other, so that they never overlap. After a failed one the next still runs. */
export function createWriteQueue(): <T>(work: () => Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const run = () => work();
    const turn = last.then(run, run);
    last = turn;
    return turn;
  };
}
