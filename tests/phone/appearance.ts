import { useSyncExternalStore } from 'react';
import type { Appearance } from '../../src/phone/contracts';
import { onReset, operationNow } from './controls';

type Scheme = 'light' | 'dark';
const FRESH = { width: 360, height: 800, fontScale: 1 };

let phoneScheme: Scheme | null = 'light';
let appScheme: Scheme | null = null;
let size = FRESH;
const schemeListeners = new Set<() => void>();
const sizeListeners = new Set<() => void>();

onReset(() => {
  phoneScheme = 'light';
  appScheme = null;
  size = FRESH;
  schemeListeners.clear();
});

const scheme = () => appScheme ?? phoneScheme;

function changeScheme(change: () => void) {
  const before = scheme();
  change();
  if (scheme() !== before) for (const listener of [...schemeListeners]) listener();
}

export const appearance: Appearance = {
  scheme,
  onSchemeChange(listener) {
    schemeListeners.add(listener);
    return () => schemeListeners.delete(listener);
  },
  setScheme: (next) =>
    operationNow('appearance.setScheme', [next], () =>
      changeScheme(() => {
        appScheme = next === 'unspecified' ? null : next;
      }),
    ),
  setBars: (background, icons) => operationNow('appearance.setBars', [background, icons], () => {}),
  useWindow: () =>
    useSyncExternalStore(
      (listener) => {
        sizeListeners.add(listener);
        return () => sizeListeners.delete(listener);
      },
      () => size,
    ),
};

export const pretendAppearance = {
  /** The person switches the phone itself to dark or light. */
  switchPhone: (next: Scheme) =>
    changeScheme(() => {
      phoneScheme = next;
    }),
  /** Turning the phone, or larger text in its settings. Wrap it in `act` while something is on screen. */
  resize(next: Partial<typeof size>) {
    size = { ...size, ...next };
    for (const listener of [...sizeListeners]) listener();
  },
};
