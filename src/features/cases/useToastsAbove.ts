import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import type { LayoutChangeEvent } from 'react-native';
import { keepToastsAbove } from '../../ui/states/toastFloor';

/** The space that toasts leave free at the bottom of every screen. */
const TOAST_ROOM = 80;

/** Gives the `onLayout` of what stands at the bottom of a screen and must not be covered by toasts. */
export function useToastsAbove() {
  const [height, setHeight] = useState(0);
  useFocusEffect(useCallback(() => keepToastsAbove(Math.max(0, height - TOAST_ROOM)), [height]));
  return ({ nativeEvent }: LayoutChangeEvent) => setHeight(nativeEvent.layout.height);
}
