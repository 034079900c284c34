export type SliderRange = { min: number; max: number; step: number };

const within = (value: number, { min, max }: SliderRange) => Math.min(Math.max(value, min), max);

/** `distance` is counted from the track's left end. */
export function valueAt(distance: number, trackWidth: number, range: SliderRange): number {
  const fraction = Math.min(Math.max(distance / trackWidth, 0), 1);
  const steps = Math.round((fraction * (range.max - range.min)) / range.step);
  return within(range.min + steps * range.step, range);
}

/** One step up or down; at an end the step may be shorter. */
export function stepFrom(value: number, direction: 1 | -1, range: SliderRange): number {
  return within(value + direction * range.step, range);
}
