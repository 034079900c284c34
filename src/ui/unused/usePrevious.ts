// Nothing in the app uses this at present.
import { useEffect, useRef } from 'react';

/** The value at the previous render. */
export function usePrevious<T>(value: T): T | undefined {
  // The compiler forbids reading a ref while rendering, but this hook needs exactly that.
  'use no memo';
  const previous = useRef<T>(undefined);
  useEffect(() => {
    previous.current = value;
  });
  return previous.current;
}
