/*
 * Checks the list's place on a tall and a wide screen with a greatest height of 300;
 * `toMatchObject` compares only the fields that a case names.
 */
import { placeSelectList } from './placeSelectList';

const trigger = (y: number, width = 328) => ({ x: 16, y, width, height: 56 });
const portrait = { width: 360, top: 24, bottom: 776 };

const landscape = { width: 640, top: 24, bottom: 336 };

// With the field at 140, there is 136 below and 112 above, too little on either side, so the list
// takes 300 up to the bottom at 336 and starts at 36.
test.each([
  ['below its field', trigger(100), portrait, { top: 160, height: 300, atBottom: false }],
  ['above a field near the bottom', trigger(600), portrait, { top: 296, height: 300, atBottom: true }],
  ['lower than it would like, on the side with more room', trigger(40), landscape, { top: 100, height: 236 }],
  ['over its field, when neither side has the room', trigger(140), landscape, { top: 36, height: 300 }],
  ['no higher than the safe area', trigger(60), { ...landscape, bottom: 184 }, { top: 24, height: 160 }],
  ['on the screen when its field is scrolled off it', trigger(-90), portrait, { top: 24, height: 300 }],
])('the list opens %s', (_, field, room, place) => {
  expect(placeSelectList(field, room, 300)).toMatchObject(place);
});

// The width is 360 - 2 * 16 = 328.
test('a field as wide as the window leaves the list a margin on both sides', () => {
  expect(placeSelectList({ ...trigger(100, 360), x: 0 }, portrait, 300)).toMatchObject({ left: 16, width: 328 });
});
