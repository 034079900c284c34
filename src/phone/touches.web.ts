import type { Touches } from './contracts';

export const touches: Touches = {
  onFingersMoved(listener) {
    let fingers = 0;
    let start = { x: 0, y: 0 };
    // The page itself hears every finger; React hears none that began a scroll.
    const follow = ({ type, touches }: TouchEvent) => {
      const now = middleOf([...touches]);
      if (type !== 'touchmove' || touches.length !== fingers) {
        fingers = touches.length;
        start = now;
      } else if (fingers > 1) listener({ fingers, dx: now.x - start.x, dy: now.y - start.y });
    };
    const heard = new AbortController();
    for (const type of ['touchstart', 'touchmove', 'touchend', 'touchcancel'] as const) {
      window.addEventListener(type, follow, { capture: true, passive: true, signal: heard.signal });
    }
    return () => heard.abort();
  },
};

function middleOf(touches: Touch[]) {
  const mean = (side: 'clientX' | 'clientY') => touches.reduce((sum, touch) => sum + touch[side], 0) / touches.length;
  return { x: mean('clientX'), y: mean('clientY') };
}
