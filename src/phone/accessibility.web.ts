import type { Accessibility } from './contracts';

const reduced = matchMedia('(prefers-reduced-motion: reduce)');

/** An invisible element whose text a screen reader speaks whenever it changes. */
const announcer = document.createElement('div');
announcer.role = 'status';
announcer.style.cssText = 'position: fixed; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%)';
document.body.append(announcer);

let speaking: ReturnType<typeof setTimeout> | undefined;
let clearing: ReturnType<typeof setTimeout> | undefined;

export const accessibility: Accessibility = {
  reduceMotion: async () => reduced.matches,
  onReduceMotionChange(listener) {
    const tell = () => listener(reduced.matches);
    reduced.addEventListener('change', tell);
    return () => reduced.removeEventListener('change', tell);
  },
  // A browser doesn't say whether a screen reader is running.
  screenReader: async () => false,
  announce(text) {
    // A screen reader repeats the same text only if the element changed in between.
    announcer.textContent = '';
    clearTimeout(speaking);
    clearTimeout(clearing);
    speaking = setTimeout(() => {
      announcer.textContent = text;
    }, 50);
    // By then it was taken up, and behind the calculator nothing of it may be found.
    clearing = setTimeout(() => {
      announcer.textContent = '';
    }, 1000);
  },
  focus(element) {
    if (!(element instanceof HTMLElement)) return;
    if (element.tabIndex < 0) element.tabIndex = -1;
    element.focus();
  },
};
