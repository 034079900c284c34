// Nothing in the app uses this at present.
import { useMemo } from 'react';

/** Only the last items of a list that grows without end. */
export const useMemoryOptimization = <Item>(items: readonly Item[], most = 1000): readonly Item[] =>
  useMemo(() => (items.length <= most ? items : items.slice(items.length - most)), [items, most]);
