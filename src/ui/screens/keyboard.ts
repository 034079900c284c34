// What a hardware keyboard needs from the kit. Android presses by itself; the browser's face is
// keyboard.web.ts.
import type { FocusEvent } from 'react-native';

/** False where the focus only followed a finger or a mouse: nobody needs a ring around what they just touched. */
export function isKeyboardFocus(_event: FocusEvent): boolean {
  return true;
}

/** Handlers with which the space bar presses a control. */
export function pressOnSpace(_press: () => void): object {
  return {};
}

/** Handlers with which the arrow keys move a value up or down. */
export function stepOnArrows(_step: (direction: 1 | -1) => void): object {
  return {};
}
