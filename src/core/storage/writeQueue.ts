/** Runs one piece of work after the other, so that a store's writes never overlap; a failure stops nothing. */
export function createWriteQueue(): <T>(work: () => Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const run = () => work();
    const turn = last.then(run, run);
    last = turn;
    return turn;
  };
}
