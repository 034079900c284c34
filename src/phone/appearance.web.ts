/*
 * Keeps the colour scheme for the browser, where a chosen one goes before the browser's own. Each
 * change of the outcome runs through `tell`, which colours the page before it calls the listeners.
 */
import { useWindowDimensions } from 'react-native';
import type { Appearance } from './contracts';
import { fontScale } from './preview/fontScale';

const dark = matchMedia('(prefers-color-scheme: dark)');
const listeners = new Set<() => void>();
let chosen: 'light' | 'dark' | null = null;

const scheme = () => chosen ?? (dark.matches ? 'dark' : 'light');

function tell() {
  // This also colours scroll bars and the preview's dialogs.
  document.documentElement.style.colorScheme = scheme();
  for (const listener of [...listeners]) listener();
}

// While a scheme is chosen, a change in the browser makes no difference to the outcome.
dark.addEventListener('change', () => {
  if (!chosen) tell();
});
tell();

let whole = { width: 0, height: 0 };

/** As on Android, where the keyboard lies over the window and doesn't make it lower. */
function withoutKeyboard({ width, height }: { width: number; height: number }) {
  // With 400 × 800 known and a text field in focus, 400 × 500 still gives 400 × 800. A new width
  // or a greater height can't come from the keyboard and is taken over.
  const isTyping = document.activeElement?.matches('input, textarea');
  if (!isTyping || width !== whole.width || height > whole.height) whole = { width, height };
  return whole;
}

export const appearance: Appearance = {
  scheme,
  onSchemeChange(listener) {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
  setScheme(next) {
    const before = scheme();
    chosen = next === 'unspecified' ? null : next;
    // Choosing 'dark' where the browser is dark already tells nobody.
    if (scheme() !== before) tell();
  },
  setBars(background) {
    document.body.style.backgroundColor = background;
  },
  useWindow() {
    return { ...withoutKeyboard(useWindowDimensions()), fontScale };
  },
};
