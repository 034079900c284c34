// The space taken by the system's bars and the camera; zero where it was not measured.
import { createContext, use } from 'react';
import { type EdgeInsets, SafeAreaInsetsContext } from 'react-native-safe-area-context';

const NONE = { top: 0, right: 0, bottom: 0, left: 0 };

/** Of the whole window: a panel covers that, while the page below it may begin lower and keep clear of nothing. */
export const WindowInsets = createContext<EdgeInsets | null>(null);

export function useInsets(): EdgeInsets {
  const measured = use(SafeAreaInsetsContext) ?? NONE;
  return use(WindowInsets) ?? measured;
}
