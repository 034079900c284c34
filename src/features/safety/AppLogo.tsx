// The wordmark. If the person chose the secret tap pattern, five taps on it start or end a hidden recording. For
// everybody else it is only a picture.
import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { Animated, DeviceEventEmitter, Easing, Pressable, type StyleProp, type ViewStyle } from 'react-native';
import { APP_EVENT_STEALTH_SECRET_TAP } from '~/core/appEvents';
import { KIT_COPY } from '~/i18n/kitCopy';
import { BrandWordmark } from '~/ui/brand/BrandWordmark';
import { useReducedMotion } from '~/ui/hooks/useReducedMotion';
import { stealthSettings } from './stealthSettings';

const PRESSES = 5;
/**
 * Measured from one press to the next, not over the whole series: five presses may take up to 4 ×
 * 2500 ms = 10 seconds.
 */
const LONGEST_GAP_MS = 2500;
const TOUCH_MARGIN = 16;

export type AppLogoProps = {
  width?: number;
  height?: number;
  inverted?: boolean;
  animated?: boolean;
  style?: StyleProp<ViewStyle>;
};

export function AppLogo({ width = 140, height = 48, inverted, animated = true, style }: AppLogoProps) {
  const isSecret = useSyncExternalStore(stealthSettings.subscribe, stealthSettings.current).trigger === 'tap';
  const isReduced = useReducedMotion();
  const moves = animated && !isReduced;
  // A ref, because counting must not render the picture again.
  const presses = useRef({ count: 0, lastAt: 0 });
  const [scale] = useState(() => new Animated.Value(1));

  // If motion is switched off during an animation, the logo could stay at a size such as 0.97.
  // This stops it and puts it back to full size.
  useEffect(() => {
    if (moves) return;
    scale.stopAnimation();
    scale.setValue(1);
  }, [moves, scale]);

  const to = (toValue: number, duration: number) =>
    Animated.timing(scale, { toValue, duration, easing: Easing.out(Easing.quad), useNativeDriver: true });

  function press() {
    const now = Date.now();
    const { count, lastAt } = presses.current;
    // The first press is compared with `lastAt` 0, so the gap is huge and the count starts at 1. A
    // press that comes too late also counts as the first of a new series.
    const isNext = now - lastAt <= LONGEST_GAP_MS;
    presses.current = { count: isNext ? count + 1 : 1, lastAt: now };
    if (presses.current.count < PRESSES) return;
    // Without this, a sixth quick press would send the event again. Now it counts as 1, and five
    // more presses are needed after each event.
    presses.current.count = 0;
    DeviceEventEmitter.emit(APP_EVENT_STEALTH_SECRET_TAP);
    if (moves) Animated.sequence([to(1.08, 110), to(1, 180)]).start();
  }

  return (
    <Pressable
      disabled={!isSecret}
      hitSlop={TOUCH_MARGIN}
      accessible
      accessibilityRole="image"
      accessibilityLabel={KIT_COPY.logo}
      onPress={press}
      onPressIn={() => moves && to(0.97, 90).start()}
      onPressOut={() => moves && to(1, 160).start()}
    >
      <Animated.View style={[{ width, height, justifyContent: 'center', transform: [{ scale }] }, style]}>
        <BrandWordmark width={width} inverted={inverted} animated={animated} accessible={false} />
      </Animated.View>
    </Pressable>
  );
}
