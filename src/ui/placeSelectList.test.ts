/*
 * Checks the list's place for fields and rooms of several sizes, with a greatest height of 300
 * points.
 */
import { placeSelectList } from './placeSelectList';

const trigger = (y: number, width = 328) => ({ x: 16, y, width, height: 56 });
const portrait = { width: 360, top: 24, bottom: 776 };

test.each([
  ['below its field', trigger(100), portrait, { top: 160, height: 300, atBottom: false }],
  ['above a field near the bottom', trigger(600), portrait, { top: 296, height: 300, atBottom: true }],
  // 360 points high, and a keyboard over the lower half: no side has 300 points.
  [
    'inside what is left, when neither side has the room',
    trigger(100),
    { width: 640, top: 24, bottom: 336 },
    { top: 36, height: 300, atBottom: true },
  ],
  [
    'no higher than the safe area',
    trigger(60),
    { width: 640, top: 24, bottom: 184 },
    { top: 24, height: 160, atBottom: true },
  ],
  [
    'on the screen when its field is scrolled off it',
    trigger(-90),
    portrait,
    { top: 24, height: 300, atBottom: false },
  ],
])('the list opens %s', (_, field, room, place) => {
  // Compares only the listed properties. For the field at 600 the list would end at 960 below it,
  // past 776, so it goes above: 600 - 300 - 4 = 296.
  expect(placeSelectList(field, room, 300)).toMatchObject(place);
});

test('a field as wide as the window leaves the list a margin on both sides', () => {
  // The width is cut to 360 - 2 * 16 = 328, and the left edge moves from 0 to 16.
  expect(placeSelectList({ ...trigger(100, 360), x: 0 }, portrait, 300)).toMatchObject({ left: 16, width: 328 });
});
