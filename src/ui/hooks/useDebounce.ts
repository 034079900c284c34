import { useEffect, useState } from 'react';

/** The value, updated once it hasn't changed for the delay. */
export function useDebounce<T>(value: T, delay: number): T {
  const [rested, setRested] = useState(value);
  useEffect(() => {
    const timer = setTimeout(() => setRested(() => value), delay);
    return () => clearTimeout(timer);
  }, [value, delay]);
  return rested;
}
