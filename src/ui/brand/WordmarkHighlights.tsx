// The wordmark with a light under each letter. Once, from left to right, the lights dim and
// come back; then it rests.
import { useEffect, useState } from 'react';
import { Animated, Easing, Image, StyleSheet, View } from 'react-native';
import { accessibility } from '~/phone/accessibility';
import { appState } from '~/phone/appState';
import type { WordmarkArtwork } from './wordmarkArtwork';
import { wordmarkFrame, wordmarkName } from './wordmarkFrame';
import { WORDMARK_CANVAS, WORDMARK_CYCLE_MS, WORDMARK_LETTERS, wordmarkHighlightKeyframes } from './wordmarkKeyframes';

/** The plain logo is shown at once. Its lights are loaded later, after the screen around it. */
const LIGHTS_DELAY_MS = 400;

type WordmarkHighlightsProps = { width: number; artwork: WordmarkArtwork; accessible: boolean };

/**
 * Moves from the plain logo to the lit layers once all of them have loaded, then runs one sweep
 * while motion is allowed and the app is in front. One animated value drives every letter, each
 * through its own curve. Outside a sweep the lights rest at full opacity, so people who asked for
 * less motion see the same wordmark, only still.
 */
export function WordmarkHighlights({ width, artwork, accessible }: WordmarkHighlightsProps) {
  // Made once and kept across renders; a new value would cut the curves off from the running
  // animation.
  const [sweep] = useState(() => new Animated.Value(0));
  const [curves] = useState(() =>
    WORDMARK_LETTERS.map((_, letter) => sweep.interpolate(wordmarkHighlightKeyframes(letter))),
  );
  // Numbers of the images that have loaded: 0 to 7 for the lights and 8 for the letters.
  const [loaded, setLoaded] = useState<ReadonlySet<number>>(new Set());
  // Never set back, so only a new mount, such as one with another `key`, plays the sweep again.
  const [isFinished, setFinished] = useState(false);
  const isMotionAllowed = useMotionAllowed();
  const isAppActive = useAppActive();
  const [areLightsDue, setLightsDue] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLightsDue(true), LIGHTS_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);

  // Eight lights and the letters make nine. Until then the layers are mounted at opacity 0, so
  // they can load unseen while the logo shows.
  const isReady = loaded.size === artwork.highlights.length + 1;
  const isSweeping = isReady && isMotionAllowed && isAppActive && !isFinished;
  useEffect(() => {
    if (!isSweeping) return;
    const animation = Animated.timing(sweep, {
      toValue: 1,
      duration: WORDMARK_CYCLE_MS,
      easing: Easing.linear,
      isInteraction: false,
      useNativeDriver: true,
    });
    // A stopped animation also calls back, with `finished` false. Without the check, leaving the
    // app halfway would count as having seen it.
    animation.start(({ finished }) => {
      if (finished) setFinished(true);
    });
    // Runs when the app leaves, motion is turned off, the sweep ends or the component unmounts.
    // Setting the value to 0 makes an interrupted sweep begin again at the first letter.
    return () => {
      animation.stop();
      sweep.setValue(0);
    };
  }, [isSweeping, sweep]);

  // Turns artwork units into layout units: at a width of 144 the scale is 0.12, so the second
  // letter's left of 167 becomes about 20.
  const scale = width / WORDMARK_CANVAS.width;
  // A new set each time, since React skips a render when it gets the same object. An image that
  // loads twice counts once.
  const onLoad = (image: number) => () => setLoaded((before) => new Set(before).add(image));
  return (
    <View style={[wordmarkFrame(width), styles.untouchable]} {...wordmarkName(accessible)}>
      <Image source={artwork.logo} resizeMode="contain" style={[styles.fill, { opacity: isReady ? 0 : 1 }]} />
      {areLightsDue && (
        <View
          aria-hidden
          importantForAccessibility="no-hide-descendants"
          style={[styles.fill, { opacity: isReady ? 1 : 0 }]}
        >
          {WORDMARK_LETTERS.map(({ left, top, width: boxWidth, height }, letter) => (
            <Animated.Image
              key={left}
              source={artwork.highlights[letter]}
              onLoad={onLoad(letter)}
              resizeMode="contain"
              style={{
                position: 'absolute',
                left: left * scale,
                top: top * scale,
                width: boxWidth * scale,
                height: height * scale,
                opacity: isSweeping ? curves[letter] : 1,
              }}
            />
          ))}
          <Image
            source={artwork.letters}
            onLoad={onLoad(artwork.highlights.length)}
            resizeMode="contain"
            style={styles.fill}
          />
        </View>
      )}
    </View>
  );
}

/** Starts only once the phone has said that animations are welcome. */
function useMotionAllowed(): boolean {
  // Starts as not allowed and stays so if the question to the phone fails.
  const [allowed, setAllowed] = useState(false);
  useEffect(() => {
    // Set by the first change event or by unmounting. After that, a late answer to the first
    // question is dropped, as it could be out of date.
    let settled = false;
    const follow = (reduced: boolean) => {
      settled = true;
      setAllowed(!reduced);
    };
    // Listening begins before asking, so a change made while the answer is on its way isn't
    // missed.
    const stop = accessibility.onReduceMotionChange(follow);
    accessibility.reduceMotion().then(
      (reduced) => {
        if (!settled) follow(reduced);
      },
      () => {},
    );
    return () => {
      settled = true;
      stop();
    };
  }, []);
  return allowed;
}

/**
 * Every state but "active" counts as away. The result of `onChange` goes to React as the effect's
 * cleanup.
 */
function useAppActive(): boolean {
  const [active, setActive] = useState(() => appState.current() === 'active');
  useEffect(() => appState.onChange((state) => setActive(state === 'active')), []);
  return active;
}

const styles = StyleSheet.create({
  untouchable: { pointerEvents: 'none' },
  fill: { position: 'absolute', top: 0, left: 0, width: '100%', height: '100%' },
});
