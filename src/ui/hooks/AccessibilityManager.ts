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

/** Roles and words of controls that several screens share. */
export const accessibilityPresets = {
  incidentForm: {
    patternSelection: {
      accessibilityRole: 'radio',
      accessibilityHint: 'Select the type of incident that occurred',
    },
    descriptionField: {
      accessibilityRole: 'text',
      accessibilityHint: 'Describe what happened in detail',
      multiline: true,
    },
    evidenceUpload: {
      accessibilityRole: 'button',
      accessibilityHint: 'Add photos, audio, or documents as evidence',
    },
  },
  navigation: {
    backButton: {
      accessibilityRole: 'button',
      accessibilityLabel: 'Go back',
      accessibilityHint: 'Return to previous screen',
    },
    nextButton: {
      accessibilityRole: 'button',
      accessibilityLabel: 'Continue',
      accessibilityHint: 'Proceed to next step',
    },
    saveButton: {
      accessibilityRole: 'button',
      accessibilityLabel: 'Save draft',
      accessibilityHint: 'Save current progress',
    },
  },
} as const;
