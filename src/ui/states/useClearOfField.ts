import { useEffect, useState } from 'react';
import { Keyboard } from 'react-native';
import { focusedField } from '../screens/keyboard';
import { spacing } from '../theme/tokens';

/** The room of one line and the button that closes the notice. */
const LEAST_HEIGHT = 52;

type Place = { top: number; room: number };

/** Where notices stand without covering what somebody writes: above the field, or else below it. */
export function useClearOfField(
  toasts: readonly unknown[],
  { lowest, ...usual }: Place & { /** Further down the keyboard would hide them. */ lowest: number },
): Place {
  const [field, setField] = useState<{ top: number; end: number } | null>(null);
  useEffect(() => {
    function look() {
      const focused = focusedField();
      if (!focused) setField(null);
      else focused.measureInWindow((_x, top, _width, height) => setField({ top, end: top + height }));
    }
    if (toasts.length > 0) look();
    const listeners = (['keyboardDidShow', 'keyboardDidHide'] as const).map((name) => Keyboard.addListener(name, look));
    return () => {
      for (const listener of listeners) listener.remove();
    };
  }, [toasts]);

  const { top, room } = usual;
  if (!field || field.end <= top || field.top >= top + room) return usual;
  const above = field.top - spacing.xs - top;
  if (above >= LEAST_HEIGHT) return { top, room: above };
  const below = field.end + spacing.xs;
  return below + LEAST_HEIGHT <= lowest ? { top: below, room } : usual;
}
