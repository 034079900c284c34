// Speaks to people who use a screen reader, and vibrates.
import type { RefObject } from 'react';
import type { HostInstance } from 'react-native';
import { areVibrationCuesEnabled } from '~/core/vibrationCues';
import { accessibility } from '~/phone/accessibility';
import { haptics } from '~/phone/haptics';

const POLITE_DELAY_MS = 500;

type Feedback = 'selection' | 'success' | 'warning' | 'error';

/** Errors are ignored: not every phone can vibrate. */
function ignoreFailure() {}

export const AccessibilityManager = {
  /** Only "high" interrupts what is being spoken. */
  announce(message: string, priority: 'high' | 'polite' = 'high') {
    if (priority === 'high') accessibility.announce(message);
    else setTimeout(() => accessibility.announce(message), POLITE_DELAY_MS);
  },
  focusElement(element: RefObject<HostInstance | null>) {
    accessibility.focus(element.current);
  },
  isScreenReaderEnabled: (): Promise<boolean> => accessibility.screenReader().catch(() => false),
  provideFeedback(kind: Feedback = 'selection') {
    if (!areVibrationCuesEnabled()) return;
    const felt = kind === 'selection' ? haptics.selection() : haptics.notify(kind);
    felt.catch(ignoreFailure);
  },
};
