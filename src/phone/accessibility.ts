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
      // It may fail: the same text is on the screen.
    }
  },
  focus(element) {
    if (!element) return;
    try {
      AccessibilityInfo.sendAccessibilityEvent(element, 'focus');
    } catch {
      // It fails when the element has just left the screen.
    }
  },
};
