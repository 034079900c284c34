/*
 * Checks that coordinates are kept within 0 to 100 and that a mark's place is put into the right
 * words.
 */
import { createCoordinateAnnotation, createPresetAnnotation, describeAnnotation } from './photoAnnotations';

// Infinity gives the middle, 50, not the end at 100 as 140 does.
test.each([
  [0, 0],
  [-3, 0],
  [140, 100],
  [Number.POSITIVE_INFINITY, 50],
  [Number.NaN, 50],
])('a mark asked for at %p lies at %p', (asked, x) => {
  expect(createCoordinateAnnotation('note', asked, 10, 'a')).toEqual({
    id: 'a',
    type: 'note',
    label: 'Note',
    x,
    y: 10,
  });
});

// The middle includes both its limits, 34 and 66; 33.9 is still left or top.
test.each([
  [createPresetAnnotation('blur', 'top', 'a'), 'Blur area at top, top center'],
  [createCoordinateAnnotation('note', 10, 90, 'a'), 'Note, bottom left'],
  [createCoordinateAnnotation('highlight', 34, 66, 'a'), 'Important area, middle center'],
  [createCoordinateAnnotation('highlight', 33.9, 66.1, 'a'), 'Important area, bottom left'],
  [createCoordinateAnnotation('highlight', 66.1, 33.9, 'a'), 'Important area, top right'],
])('%j is described as "%s"', (annotation, description) => {
  expect(describeAnnotation(annotation)).toBe(description);
});
