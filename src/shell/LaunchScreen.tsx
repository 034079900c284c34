/*
 * Shows what is seen while the app starts: a plain background at first and, if the start takes
 * longer, a turning orbit, a pulsing icon and a filling bar with a message. LaunchScreen chooses
 * between the two, and Launching owns the animations and starts them again when the reduced-motion
 * setting changes. The bar follows the clock and says nothing about real progress.
 */
import { useEffect, useState } from 'react';
import { Animated, Easing, Image, StyleSheet, View } from 'react-native';
import { useDecoyHold } from '~/core/decoyHold';
import { wait } from '~/core/startupTiming';
import { SHELL_COPY } from '~/i18n/shellCopy';
import { accessibility } from '~/phone/accessibility';
import { BrandWordmark } from '~/ui/brand/BrandWordmark';
import { AppText } from '~/ui/text/AppText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { koraLuneTokens } from '~/ui/theme/tokens';

/**
 * One full turn of the orbit, at an even speed.
 */
const TURN_MS = 4200;
/**
 * Half a pulse: the icon grows for this long and shrinks for as long, which makes 2600 ms for a
 * whole one.
 */
const PULSE_MS = 1300;
/**
 * The bar fills once in this time and then stays full, however long the start still takes.
 */
const FILL_MS = 1800;
const ORBIT = 128;
const DOT = 12;
/**
 * Used by the style and by the movement of the bar, which must agree. At half time the bar is
 * scaled to 74 around its centre and moved 37 to the left, so it covers the track from 0 to 74.
 */
const TRACK = 148;

/** Only a slow start shows a message; a quick one goes from the splash screen straight to the app. */
const QUICK_START_MS = 400;
/**
 * Kept outside the component, so the wait happens once for each run of the app. A launch screen
 * that comes back later finds it over and shows its message almost at once.
 */
let quickStartIsOver: Promise<void> | undefined;

/**
 * Shown while the app can't show a real screen yet. It stays blank if the calculator is about to appear, because
 * somebody looking on could read the app's name.
 */
export function LaunchScreen({ message = SHELL_COPY.launch.preparing }: { message?: string }) {
  const { colors } = useTheme();
  // Counts at any time, not only at the start: if the hold begins while the message is showing,
  // the screen goes blank again.
  const isHidden = useDecoyHold();
  // Blank on every mount, because even a promise that is already settled answers only after the
  // first render.
  const [isBlank, setBlank] = useState(true);
  useEffect(() => {
    let isMounted = true;
    quickStartIsOver ??= wait(QUICK_START_MS);
    void quickStartIsOver.then(() => isMounted && setBlank(false));
    return () => {
      isMounted = false;
    };
  }, []);
  return isBlank || isHidden ? (
    <View style={[styles.screen, { backgroundColor: colors.background }]} />
  ) : (
    <Launching message={message} />
  );
}

function Launching({ message }: { message: string }) {
  const { colors } = useTheme();
  // Made once by the initializer. New values on each render would cut the running animations off
  // from what is drawn.
  const [{ rotation, pulse, fill }] = useState(() => ({
    rotation: new Animated.Value(0),
    pulse: new Animated.Value(0),
    fill: new Animated.Value(0),
  }));
  const isReduced = useReducedMotionOnceKnown();

  useEffect(() => {
    // Everything goes back to its start first, because the setting can change in the middle of a
    // movement. With reduced motion the orbit then stands still, the icon has its normal size and
    // the bar is full.
    rotation.setValue(0);
    pulse.setValue(0);
    fill.setValue(isReduced ? 1 : 0);
    if (isReduced) return;
    const to = (value: Animated.Value, toValue: number, duration: number, easing = Easing.inOut(Easing.ease)) =>
      Animated.timing(value, { toValue, duration, easing, useNativeDriver: true });
    // The pulse needs its way back to 0, or each round would begin with a jump. The rotation
    // doesn't, since 360 degrees look the same as 0.
    const running = [
      Animated.loop(to(rotation, 1, TURN_MS, Easing.linear)),
      Animated.loop(Animated.sequence([to(pulse, 1, PULSE_MS), to(pulse, 0, PULSE_MS)])),
      to(fill, 1, FILL_MS),
    ];
    for (const animation of running) animation.start();
    // The loops have no end of their own, so they are stopped when the screen goes or the setting
    // changes.
    return () => {
      for (const animation of running) animation.stop();
    };
  }, [isReduced, rotation, pulse, fill]);

  // The icon and the orbit grow together, by 3.5 percent at most.
  const scale = pulse.interpolate({ inputRange: [0, 1], outputRange: [1, 1.035] });
  const rotate = rotation.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '360deg'] });
  // Scaling works from the centre, so the bar is moved left to start at the track's edge.
  const translateX = fill.interpolate({ inputRange: [0, 1], outputRange: [-TRACK / 2, 0] });

  return (
    <View
      accessible
      accessibilityRole="progressbar"
      accessibilityLabel={message}
      style={[styles.screen, { backgroundColor: colors.canvas }]}
    >
      <Animated.View style={[styles.stage, { transform: [{ scale }] }]}>
        <Animated.View style={[styles.orbit, { borderColor: colors.border, transform: [{ rotate }] }]}>
          <View style={[styles.dot, styles.top]} />
          <View style={[styles.dot, styles.right]} />
          <View style={[styles.dot, styles.bottom]} />
        </Animated.View>
        <View style={[styles.plate, { backgroundColor: colors.surface }]}>
          <Image source={require('../../assets/icon.png')} style={styles.icon} accessibilityIgnoresInvertColors />
        </View>
      </Animated.View>
      <BrandWordmark width={200} />
      <AppText tone="textSecondary" style={[koraLuneTokens.typography.labelLarge, styles.message]}>
        {message}
      </AppText>
      <View style={[styles.track, { backgroundColor: colors.divider }]}>
        <Animated.View
          style={[styles.track, { backgroundColor: colors.primary, transform: [{ translateX }, { scaleX: fill }] }]}
        />
      </View>
    </View>
  );
}

/** False until the phone has answered, so that the animation can start with the first frame. */
function useReducedMotionOnceKnown(): boolean {
  const [isReduced, setIsReduced] = useState(false);
  useEffect(() => {
    let isMounted = true;
    // The question gives the setting as it is now, the listener what changes later. If the
    // question fails, the value stays false and the animation runs.
    accessibility.reduceMotion().then(
      (on) => isMounted && setIsReduced(on),
      () => {},
    );
    const stop = accessibility.onReduceMotionChange(setIsReduced);
    return () => {
      isMounted = false;
      stop();
    };
  }, []);
  return isReduced;
}

/**
 * The dots sit halfway along the sides of the orbit: (128 - 12) / 2 - 1 = 57. The 1 makes up for
 * the border, because positions count from its inner edge.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 24, padding: 24 },
  stage: { width: 156, height: 156, alignItems: 'center', justifyContent: 'center' },
  orbit: { position: 'absolute', width: ORBIT, height: ORBIT, borderRadius: ORBIT / 2, borderWidth: 1 },
  dot: { position: 'absolute', width: DOT, height: DOT, borderRadius: DOT / 2 },
  top: { top: -DOT / 2, left: (ORBIT - DOT) / 2 - 1, backgroundColor: '#F88539' },
  right: { right: -DOT / 2, top: (ORBIT - DOT) / 2 - 1, backgroundColor: '#50C9F0' },
  bottom: { bottom: -DOT / 2, left: (ORBIT - DOT) / 2 - 1, backgroundColor: '#53E17C' },
  plate: { width: 104, height: 104, borderRadius: 52, alignItems: 'center', justifyContent: 'center' },
  icon: { width: 92, height: 92, borderRadius: 46 },
  message: { textAlign: 'center' },
  track: { width: TRACK, height: 4, borderRadius: 2, overflow: 'hidden' },
});
