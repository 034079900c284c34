import { useEffect, useState } from 'react';
import { Animated } from 'react-native';

/** An animated value between 0 and 1 that follows `on`. It also animates colours, which Android can't do natively. */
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

/** Blends two colours. When the spring swings too far, the colour stays at its end. */
export function colorBetween(progress: Animated.Value, off: string, on: string) {
  return progress.interpolate({ inputRange: [0, 1], outputRange: [off, on], extrapolate: 'clamp' });
}

/** A scale that shrinks for a moment at each accepted press. */
export function usePressPulse(): { scale: Animated.Value; pulse: () => void } {
  const [scale] = useState(() => new Animated.Value(1));
  const step = (toValue: number) => Animated.timing(scale, { toValue, duration: 100, useNativeDriver: false });
  return { scale, pulse: () => Animated.sequence([step(0.9), step(1)]).start() };
}
