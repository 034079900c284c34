// Where the light of each letter lies, and how it dims and comes back as the sweep passes.

export const WORDMARK_LETTER_COUNT = 8;
export const WORDMARK_LETTER_INTERVAL_MS = 1600;
export const WORDMARK_CYCLE_MS = WORDMARK_LETTER_COUNT * WORDMARK_LETTER_INTERVAL_MS;
export const WORDMARK_MIN_HIGHLIGHT_OPACITY = 0.38;

/** In the units of the artwork, light and dark alike. */
export const WORDMARK_CANVAS = { width: 1200, height: 263 };
export const WORDMARK_LETTERS = [
  { left: 0, top: 113, width: 167, height: 108 },
  { left: 167, top: 102, width: 160, height: 108 },
  { left: 327, top: 114, width: 99, height: 107 },
  { left: 426, top: 102, width: 160, height: 108 },
  { left: 596, top: 113, width: 186, height: 108 },
  { left: 784, top: 103, width: 72, height: 107 },
  { left: 862, top: 106, width: 168, height: 108 },
  { left: 1036, top: 102, width: 161, height: 108 },
];

const FALL_MS = 800;
const LOW_MS = 400;
const RISE_MS = 1000;
const SAMPLES = 16;

type Point = { time: number; opacity: number };

/** A soft curve between two opacities, as points the animation driver can follow. */
function ease(start: number, duration: number, from: number, to: number): Point[] {
  return Array.from({ length: SAMPLES + 1 }, (_, step) => ({
    time: start + (duration * step) / SAMPLES,
    opacity: easedOpacity(step / SAMPLES, from, to),
  }));
}

const easedOpacity = (progress: number, from: number, to: number) =>
  from + ((to - from) * (1 - Math.cos(Math.PI * progress))) / 2;

/** Opacity over the whole sweep, for an animated value that runs from 0 to 1. */
export function wordmarkHighlightKeyframes(letter: number) {
  const low = WORDMARK_MIN_HIGHLIGHT_OPACITY;
  const fall = letter * WORDMARK_LETTER_INTERVAL_MS;
  const rise = fall + FALL_MS + LOW_MS;
  // The last letter's light is still returning when the animation ends, so the rest is played at the start of the next
  // one.
  const overrun = rise + RISE_MS - WORDMARK_CYCLE_MS;
  const risenAt = (time: number) => easedOpacity((time - rise) / RISE_MS, low, 1);
  const opening: Point[] = [];
  if (overrun > 0) {
    const step = FALL_MS / SAMPLES;
    for (let time = 0; time <= overrun; time += step) {
      opening.push({ time, opacity: risenAt(time + WORDMARK_CYCLE_MS) });
    }
  } else {
    opening.push({ time: 0, opacity: 1 });
  }
  const points = [
    ...opening,
    ...ease(fall, FALL_MS, 1, low),
    ...ease(rise, RISE_MS, low, 1).filter(({ time }) => time < WORDMARK_CYCLE_MS),
    { time: WORDMARK_CYCLE_MS, opacity: overrun > 0 ? risenAt(WORDMARK_CYCLE_MS) : 1 },
  ].filter(({ time }, index, all) => time !== all[index - 1]?.time);
  return {
    inputRange: points.map(({ time }) => time / WORDMARK_CYCLE_MS),
    outputRange: points.map(({ opacity }) => opacity),
    extrapolate: 'clamp' as const,
  };
}
