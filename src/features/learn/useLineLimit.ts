import { appearance } from '~/phone/appearance';

/** How many lines a text on a card may take. Large type takes what it needs, or hardly a word of it would show. */
export function useLineLimit(): (lines: number) => number | undefined {
  const isLarge = appearance.useWindow().fontScale >= 1.3;
  return (lines) => (isLarge ? undefined : lines);
}
