// What hides the app at once. A shield against second taps lies over it for a moment like over everything else, so it hears
// of the tap from there.
import { NavigationContext } from '@react-navigation/native';
import { type ReactNode, use, useEffect, useRef } from 'react';
import { type HostInstance, View } from 'react-native';
import { shieldedTaps } from './SecondTapShield';

export function WayOut({ onPress, children }: { onPress?: () => void; children: ReactNode }) {
  const place = useRef<HostInstance>(null);
  const navigation = use(NavigationContext);
  useEffect(() =>
    shieldedTaps.add((x, y) => {
      // Screens that lie below the one in front have theirs in the same corner.
      if (navigation?.isFocused() === false) return;
      place.current?.measure((_x, _y, width, height, left, top) => {
        if (x >= left && x <= left + width && y >= top && y <= top + height) onPress?.();
      });
    }),
  );
  return (
    <View ref={place} collapsable={false}>
      {children}
    </View>
  );
}
