// Nothing in the app uses this at present.
export type Rectangle = { x: number; y: number; width: number; height: number };

/** The area the list may cover: between the bars at the top and the bottom, and above the keyboard. */
export type SelectListRoom = { width: number; top: number; bottom: number };

export type SelectListPlace = {
  top: number;
  left: number;
  width: number;
  height: number;
  /** A list that is shorter than the space stays next to the field. */
  atBottom: boolean;
};

const GAP = 4;
const SIDE_MARGIN = 16;
/** Room for three options; a smaller list is hard to use. */
const SMALLEST = 150;

export function placeSelectList(trigger: Rectangle, room: SelectListRoom, maxHeight: number): SelectListPlace {
  const width = Math.min(trigger.width, room.width - 2 * SIDE_MARGIN);
  const left = Math.max(SIDE_MARGIN, Math.min(trigger.x, room.width - SIDE_MARGIN - width));

  const below = Math.max(room.top, trigger.y + trigger.height + GAP);
  const roomBelow = room.bottom - below;
  const roomAbove = trigger.y - GAP - room.top;
  const isAbove = roomBelow < maxHeight && roomAbove > roomBelow;
  const height = Math.min(maxHeight, isAbove ? roomAbove : roomBelow);
  if (height >= Math.min(maxHeight, SMALLEST)) {
    return { left, width, height, top: isAbove ? trigger.y - GAP - height : below, atBottom: isAbove };
  }
  // If neither side has room, the list covers its field.
  const full = Math.min(maxHeight, room.bottom - room.top);
  return { left, width, height: full, top: room.bottom - full, atBottom: true };
}
