// A shaking thumb often taps twice. This stops the second tap from pressing what appeared after the first: two taps on
// "Continue" lead one step further, not two.

import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { createListeners } from '~/core/createListeners';

export const SECOND_TAP_MS = 350;
let lastTapAt = Number.NEGATIVE_INFINITY;
const shields = createListeners();
/** Where a finger touches a shield, at once: it may be gone before the finger leaves. */
export const shieldedTaps = createListeners<[x: number, y: number]>();

/** To call whenever a finger leaves the window. */
export function noteTap() {
  lastTapAt = Date.now();
}

/** For what has just moved by itself: it takes no tap that was on its way to what stood there before. */
export function shieldForAMoment() {
  noteTap();
  shields.tell();
}

const mayTapAgain = () => Date.now() - lastTapAt < SECOND_TAP_MS;

/**
 * Covers new content, and content below a closed layer, for as long as a second tap may follow the first. New content is
 * always covered: after slow work it comes long after the first tap, just as an impatient second one lands.
 */
export function SecondTapShield() {
  const [isUp, setUp] = useState(true);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    // Each time that it goes up has an end of its own: a shield that stayed would take every tap.
    function cover() {
      setUp(true);
      timer ??= setTimeout(() => {
        timer = undefined;
        setUp(false);
      }, SECOND_TAP_MS);
    }
    cover();
    const takeAway = shields.add(() => {
      if (mayTapAgain()) cover();
    });
    return () => {
      clearTimeout(timer);
      takeAway();
      shields.tell();
    };
  }, []);
  return (
    isUp && (
      <View
        collapsable={false}
        onStartShouldSetResponder={() => true}
        onResponderGrant={({ nativeEvent }) => shieldedTaps.tell(nativeEvent.pageX, nativeEvent.pageY)}
        style={styles.shield}
      />
    )
  );
}

const styles = StyleSheet.create({ shield: { ...StyleSheet.absoluteFill, zIndex: 2 } });
