import { useEffect, useState } from 'react';

/** The value once it has rested for the delay; the first one at once. */
export function useDebounce<T>(value: T, delay: number): T {
  const [rested, setRested] = useState(value);
  useEffect(() => {
    const timer = setTimeout(() => setRested(() => value), delay);
    return () => clearTimeout(timer);
  }, [value, delay]);
  return rested;
}
