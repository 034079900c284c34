// Support for hardware keyboards. Android presses controls by itself, so only keyboard.web.ts does something for them.
import { type FocusEvent, type HostInstance, TextInput } from 'react-native';

/** Where somebody writes now. */
export const focusedField = (): HostInstance | null => TextInput.State.currentlyFocusedInput() ?? null;

/** False if the focus came from a touch or a mouse click, where no ring is needed. */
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
