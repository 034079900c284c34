// In a browser the space bar presses only buttons; checkboxes, switches and sliders need these handlers.
import type { FocusEvent, HostInstance } from 'react-native';

export function focusedField(): HostInstance | null {
  const focused = document.activeElement;
  // One that takes the focus as it appears can't be measured yet.
  const isField = focused?.matches('input, textarea') && 'measureInWindow' in focused;
  return isField ? (focused as unknown as HostInstance) : null;
}

export function isKeyboardFocus(event: FocusEvent): boolean {
  return (event.nativeEvent.target as unknown as Element).matches(':focus-visible');
}

export function pressOnSpace(press: () => void): object {
  return {
    onKeyDown(event: KeyboardEvent) {
      if (event.key !== ' ') return;
      event.preventDefault();
      press();
    },
  };
}

const DIRECTIONS: Record<string, 1 | -1> = { ArrowRight: 1, ArrowUp: 1, ArrowLeft: -1, ArrowDown: -1 };

export function stepOnArrows(step: (direction: 1 | -1) => void): object {
  return {
    onKeyDown(event: KeyboardEvent) {
      const direction = DIRECTIONS[event.key];
      if (!direction) return;
      event.preventDefault();
      step(direction);
    },
  };
}
