// Whether the phone asks apps not to animate.
import { useEffect, useState } from 'react';
import { accessibility } from '~/phone/accessibility';

// The last known answer, so that a panel that opens later is right from its first frame.
let lastKnown = false;

export function useReducedMotion(): boolean {
  const [reduced, setReduced] = useState(lastKnown);

  useEffect(() => {
    let left = false;
    const follow = (on: boolean) => {
      if (left) return;
      lastKnown = on;
      setReduced(on);
    };
    accessibility.reduceMotion().then(follow, () => follow(false));
    const stop = accessibility.onReduceMotionChange(follow);
    return () => {
      left = true;
      stop();
    };
  }, []);

  return reduced;
}
