import { useEffect, useRef } from 'react';

/** What the value was when the component was last drawn. */
export function usePrevious<T>(value: T): T | undefined {
  // Reading what the last drawing left behind is the whole point, which the compiler would refuse.
  'use no memo';
  const previous = useRef<T>(undefined);
  useEffect(() => {
    previous.current = value;
  });
  return previous.current;
}
