import { useEffect, useState } from 'react';
import { Animated } from 'react-native';

/** Follows `on` between 0 and 1. It drives colours too, which Android can't animate on its own thread. */
export function useMarkProgress(on: boolean): Animated.Value {
  const [progress] = useState(() => new Animated.Value(Number(on)));
  useEffect(() => {
    const spring = Animated.spring(progress, {
      toValue: Number(on),
      tension: 100,
      friction: 8,
      useNativeDriver: false,
    });
    spring.start();
    return () => spring.stop();
  }, [on, progress]);
  return progress;
}

/** From one colour to the other; the spring's swing beyond the end changes nothing. */
export function colorBetween(progress: Animated.Value, off: string, on: string) {
  return progress.interpolate({ inputRange: [0, 1], outputRange: [off, on], extrapolate: 'clamp' });
}

/** A scale that gives way for a moment under each accepted press. */
export function usePressPulse(): { scale: Animated.Value; pulse: () => void } {
  const [scale] = useState(() => new Animated.Value(1));
  const step = (toValue: number) => Animated.timing(scale, { toValue, duration: 100, useNativeDriver: false });
  return { scale, pulse: () => Animated.sequence([step(0.9), step(1)]).start() };
}
