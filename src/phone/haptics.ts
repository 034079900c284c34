/*
 * Turns the app's words for strength and kind into the values of expo-haptics, and plays vibration
 * patterns through React Native.
 */
import * as ExpoHaptics from 'expo-haptics';
import { Vibration } from 'react-native';
import type { Haptics } from './contracts';

const STRENGTHS = {
  light: ExpoHaptics.ImpactFeedbackStyle.Light,
  medium: ExpoHaptics.ImpactFeedbackStyle.Medium,
};
const KINDS = {
  success: ExpoHaptics.NotificationFeedbackType.Success,
  warning: ExpoHaptics.NotificationFeedbackType.Warning,
  error: ExpoHaptics.NotificationFeedbackType.Error,
};

export const haptics: Haptics = {
  selection: ExpoHaptics.selectionAsync,
  impact: (strength) => ExpoHaptics.impactAsync(STRENGTHS[strength]),
  notify: (kind) => ExpoHaptics.notificationAsync(KINDS[kind]),
  // In a list of numbers Android alternates waiting and vibrating, starting with a wait.
  vibrate: (pattern) => Vibration.vibrate(pattern),
  cancel: () => Vibration.cancel(),
};
