import { AccessibilityInfo } from 'react-native';
import type { Accessibility } from './contracts';

export const accessibility: Accessibility = {
  reduceMotion: () => AccessibilityInfo.isReduceMotionEnabled(),
  onReduceMotionChange(listener) {
    const subscription = AccessibilityInfo.addEventListener('reduceMotionChanged', listener);
    return () => subscription.remove();
  },
  screenReader: () => AccessibilityInfo.isScreenReaderEnabled(),
  announce(text) {
    try {
      AccessibilityInfo.announceForAccessibility(text);
    } catch {
      // What was to be said stands on the screen too.
    }
  },
  focus(element) {
    if (!element) return;
    try {
      AccessibilityInfo.sendAccessibilityEvent(element, 'focus');
    } catch {
      // The element has just left the screen.
    }
  },
};
