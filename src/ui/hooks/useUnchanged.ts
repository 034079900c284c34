import { useState } from 'react';

/** Gives the same record again for as long as what it holds is the same, so that what is drawn from it is not drawn anew. */
export function useUnchanged<Value>(value: Value): Value {
  const [kept, setKept] = useState(value);
  if (kept === value || JSON.stringify(kept) === JSON.stringify(value)) return kept;
  setKept(value);
  return value;
}
