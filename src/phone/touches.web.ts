import type { Touches } from './contracts';

export const touches: Touches = {
  onFingersMoved(listener) {
    let fingers = 0;
    let start = { x: 0, y: 0 };
    const heard = new AbortController();
    const options = { capture: true, passive: true, signal: heard.signal };
    // React hears no finger that began a scroll.
    const follow = ({ type, touches }: TouchEvent) => {
      const now = middleOf([...touches]);
      if (type !== 'touchmove' || touches.length !== fingers) {
        fingers = touches.length;
        start = now;
      } else if (fingers > 1) listener({ fingers, dx: now.x - start.x, dy: now.y - start.y });
    };
    const begin = (event: TouchEvent) => {
      follow(event);
      // What lies under the finger goes on hearing it, even when its screen has gone and the page hears nothing more.
      for (const type of ['touchmove', 'touchend', 'touchcancel']) {
        event.target?.addEventListener(type, follow as EventListener, options);
      }
    };
    window.addEventListener('touchstart', begin, options);
    return () => heard.abort();
  },
};

function middleOf(touches: Touch[]) {
  const mean = (side: 'clientX' | 'clientY') => touches.reduce((sum, touch) => sum + touch[side], 0) / touches.length;
  return { x: mean('clientX'), y: mean('clientY') };
}
