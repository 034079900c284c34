// Nothing in the app uses this at present.
import { useState } from 'react';

/** The part of a long list of equally high items that is near the screen. */
export function useVirtualization<Item>(
  items: readonly Item[],
  itemHeight: number,
  containerHeight: number,
  overscan = 3,
) {
  const [scrollTop, setScrollTop] = useState(0);
  const startIndex = Math.max(0, Math.floor(scrollTop / itemHeight) - overscan);
  const endIndex = Math.min(items.length - 1, Math.ceil((scrollTop + containerHeight) / itemHeight) + overscan);
  return {
    visibleItems: items.slice(startIndex, endIndex + 1),
    totalHeight: items.length * itemHeight,
    /** Where the first visible item goes. */
    offsetY: startIndex * itemHeight,
    setScrollTop,
    visibleRange: { startIndex, endIndex },
  };
}
