// How the header above a tab divides its width between the wordmark, the title and the buttons.
import { layout, spacing, touchTargets } from '../theme/tokens';

export const PRODUCT_TITLE = 'KoraLune';

/**
 * These gaps and widths repeat the styles in AppHeader and must change along with them.
 */
const GAP_BETWEEN_ACTIONS = spacing.xxs;
const GAP_BEFORE_ACTIONS = spacing.sm;
export const DOT_SIZE = 10;
const DIVIDER_WIDTH = 1;
const SMALLEST_TITLE = 96;
const LARGE_TYPE = 1.3;

export type HeaderLayout = { wordmarkWidth: number; titlePlace: 'none' | 'row' | 'below' };

export function headerLayout(given: {
  windowWidth: number;
  fontScale: number;
  title?: string;
  actions: number;
}): HeaderLayout {
  const { windowWidth, fontScale, title, actions } = given;
  // Without buttons this stays 0; the sum alone would give minus one gap.
  const actionsWidth = actions && actions * touchTargets.minimum + (actions - 1) * GAP_BETWEEN_ACTIONS;
  const room = windowWidth - 2 * layout.screenGutter - actionsWidth - GAP_BEFORE_ACTIONS;

  // On the home tab the wordmark replaces the title.
  if (!title || title === PRODUCT_TITLE) {
    return { wordmarkWidth: clamp(room - DOT_SIZE - spacing.xs, 96, 132), titlePlace: 'none' };
  }
  // A room of 180 gives 81; below about 169 the wordmark stays at 76, above about 195 at 88.
  const wordmarkWidth = clamp(room * 0.45, 76, 88);
  // Wordmark, divider, title and dot stand in one row, which makes three gaps.
  const titleRoom = room - wordmarkWidth - DIVIDER_WIDTH - DOT_SIZE - 3 * spacing.xs;
  const fits = fontScale < LARGE_TYPE && titleRoom >= SMALLEST_TITLE;
  return { wordmarkWidth, titlePlace: fits ? 'row' : 'below' };
}

/**
 * If the room is negative, the lower limit still holds.
 */
const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(most, value));
