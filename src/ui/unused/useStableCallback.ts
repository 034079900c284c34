// Nothing in the app uses this at present.
import { useLayoutEffect, useRef, useState } from 'react';

/** One function for the component's whole life, which always calls the latest one given. */
export function useStableCallback<Args extends unknown[], Result>(callback: (...args: Args) => Result) {
  const latest = useRef(callback);
  useLayoutEffect(() => {
    latest.current = callback;
  });
  const [stable] = useState(
    () =>
      (...args: Args) =>
        latest.current(...args),
  );
  return stable;
}
