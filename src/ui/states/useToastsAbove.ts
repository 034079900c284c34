import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import type { LayoutChangeEvent } from 'react-native';
import { keepToastsAbove } from './toastFloor';

/** Toasts leave room for the tab bar everywhere, also on screens that have none. */
export const TAB_BAR_ROOM = 80;

/**
 * Gives the `onLayout` of what stands at the bottom of a screen and must not be covered by toasts. `freeRoom` is what they
 * leave free there anyway.
 */
export function useToastsAbove(freeRoom = 0) {
  const [height, setHeight] = useState(0);
  useFocusEffect(useCallback(() => keepToastsAbove(Math.max(0, height - freeRoom)), [height, freeRoom]));
  return ({ nativeEvent }: LayoutChangeEvent) => setHeight(nativeEvent.layout.height);
}
