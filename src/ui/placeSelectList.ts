// placeSelectList.ts: where the select's list opens.
export type Rectangle = { x: number; y: number; width: number; height: number };

/** What the list may cover: between the bars at the top and the bottom, and above the keyboard. */
export type SelectListRoom = { width: number; top: number; bottom: number };

export type SelectListPlace = {
  top: number;
  left: number;
  width: number;
  height: number;
  /** A list that needs less than its height lies at the end next to the field. */
  atBottom: boolean;
};

const GAP = 4;
const SIDE_MARGIN = 16;

export function placeSelectList(trigger: Rectangle, room: SelectListRoom, maxHeight: number): SelectListPlace {
  const height = Math.min(maxHeight, room.bottom - room.top);
  const width = Math.min(trigger.width, room.width - 2 * SIDE_MARGIN);
  const horizontal = { width, left: Math.max(SIDE_MARGIN, Math.min(trigger.x, room.width - SIDE_MARGIN - width)) };

  const below = Math.max(room.top, trigger.y + trigger.height + GAP);
  if (below + height <= room.bottom) return { ...horizontal, height, top: below, atBottom: false };
  const above = trigger.y - height - GAP;
  if (above >= room.top) return { ...horizontal, height, top: above, atBottom: true };
  // Neither side has the room: the list then covers its field rather than leave the screen.
  return { ...horizontal, height, top: room.bottom - height, atBottom: true };
}
