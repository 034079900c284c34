// Nothing in the app uses this at present.
import { useMemo } from 'react';

type Filters = Readonly<Record<string, unknown>>;

/** The items that contain the query in one of the named fields and match the filters. */
export function useMemoizedFilter<Item extends object>(
  items: readonly Item[],
  query: string,
  keys: readonly (keyof Item)[],
  filters?: Filters,
): readonly Item[] {
  // The memo compares by identity, so keys or filters built inline on each render make the
  // filtering run each time.
  return useMemo(() => filterItems(items, query, keys, filters), [items, query, keys, filters]);
}

function filterItems<Item extends object>(
  items: readonly Item[],
  query: string,
  keys: readonly (keyof Item)[],
  filters: Filters = {},
): readonly Item[] {
  const wanted = query.toLowerCase();
  const holdsQuery = (value: unknown): boolean =>
    typeof value === 'string'
      ? value.toLowerCase().includes(wanted)
      : Array.isArray(value) && value.some(isTextWithQuery);
  // Only strings directly inside an array are searched; an array within an array never matches.
  const isTextWithQuery = (value: unknown) => typeof value === 'string' && holdsQuery(value);

  // Null and undefined mean no filter, whereas false and 0 still have to match.
  const asked = Object.entries(filters).filter(([, value]) => value !== undefined && value !== null);
  const found = query.trim() ? items.filter((item) => keys.some((key) => holdsQuery(item[key]))) : items;
  if (asked.length === 0) return found;
  return found.filter((item) =>
    asked.every(([name, value]) => {
      const field = item[name as keyof Item];
      // An array lists accepted values: ['open', 'closed'] keeps an item whose field is 'open'.
      // Other values need strict equality.
      return Array.isArray(value) ? value.includes(field) : field === value;
    }),
  );
}
