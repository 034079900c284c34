// Where a bottom sheet rests. Positions are offsets down from fully open; the first is always 0.

/** Up to 1, a snap point is the share of the window that is visible; above 1 it is an offset. */
export function snapOffsets(points: readonly number[], windowHeight: number, contentHeight: number): number[] {
  const within = (offset: number) => Math.min(Math.max(offset, 0), windowHeight);
  const offsets = points.map((point) => {
    if (!Number.isFinite(point)) return 0;
    if (point > 1) return within(point);
    const shown = windowHeight * Math.max(point, 0);
    return within((contentHeight || windowHeight) - shown);
  });
  return [...new Set([0, ...offsets])].sort((a, b) => a - b);
}

/** Down is positive; the speed is in points per millisecond. */
export type Release = { distance: number; speed: number };

/** The index of the position the sheet goes to when it is let go, or "close". */
export function settle(offsets: readonly number[], index: number, { distance, speed }: Release): number | 'close' {
  if (distance > 150 || (speed > 0.8 && distance > 50)) return 'close';
  const target = (offsets[index] ?? 0) + distance;
  const distances = offsets.map((offset) => Math.abs(offset - target));
  const nearest = distances.indexOf(Math.min(...distances));
  if (speed > 0.5) return Math.min(nearest + 1, offsets.length - 1);
  if (speed < -0.5) return Math.max(nearest - 1, 0);
  return nearest;
}
