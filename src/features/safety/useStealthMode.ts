// Home's part in staying unseen: it hears the shake or the secret taps, opens the report that a recording became, and
// offers quick exit.
import { type NavigationProp, useFocusEffect, useNavigation } from '@react-navigation/native';
import { useCallback, useEffect, useState, useSyncExternalStore } from 'react';
import { DeviceEventEmitter } from 'react-native';
import { APP_EVENT_STEALTH_SECRET_TAP } from '../../core/appEvents';
import { isDecoyHeld } from '../../core/decoyHold';
import { warnOfFailure } from '../../core/diagnostics/noteFailure';
import { registerQuickExitClearer } from '../../core/quickExitClearers';
import { resetReportStackToRoute } from '../../navigation/reportNavigation';
import { resetToCalculatorDecoyIfUnlockable } from '../../navigation/resetToCalculator';
import type { RootStackParamList } from '../../navigation/routes';
import { accelerometer } from '../../phone/accelerometer';
import { appState } from '../../phone/appState';
import { recorder } from '../drafts/recorder';
import { stealthRecorder } from './stealthRecorder';
import { stealthSettings } from './stealthSettings';
import { canUnlockCalculator, useCanUnlockCalculator } from './useCanUnlockCalculator';

const SAMPLE_EVERY_MS = 200;
const SHAKE_FORCE = 1.8;
const SHAKE_SPACING_MS = 3000;
const OPEN_REPORT_DELAY_MS = 1000;

export function useStealthMode() {
  const navigation = useNavigation<NavigationProp<RootStackParamList>>();
  const settings = useSyncExternalStore(stealthSettings.subscribe, stealthSettings.current);
  const isRecording = useSyncExternalStore(stealthRecorder.onRecordingChange, stealthRecorder.isRecording);
  const [isArmed, setArmed] = useState(true);
  const [quickExitAvailable, askForQuickExit] = useCanUnlockCalculator();
  const heard = settings.enableAutoRecord && isArmed ? settings.trigger : null;

  // What the phone refused before may work by now.
  useFocusEffect(
    useCallback(() => {
      void stealthSettings.load();
      void recorder.keepLeft();
    }, []),
  );

  useEffect(() => {
    if (heard === 'shake') return onShake(() => void stealthRecorder.trigger());
    if (heard !== 'tap') return;
    const taps = DeviceEventEmitter.addListener(APP_EVENT_STEALTH_SECRET_TAP, () => void stealthRecorder.trigger());
    return () => taps.remove();
  }, [heard]);

  useEffect(() => {
    let opening: ReturnType<typeof setTimeout> | undefined;
    const stopOpening = () => clearTimeout(opening);
    const stopListening = stealthRecorder.onSaved((draftId) => {
      stopOpening();
      opening = setTimeout(() => {
        const isSeen = navigation.isFocused() && appState.current() === 'active' && !isDecoyHeld();
        if (isSeen) resetReportStackToRoute(navigation, 'WhatHappened', { draftId });
      }, OPEN_REPORT_DELAY_MS);
    });
    const stopClearing = registerQuickExitClearer(stopOpening);
    return () => {
      stopOpening();
      stopListening();
      stopClearing();
    };
  }, [navigation]);

  return {
    isRecording,
    isArmed,
    stealthTrigger: settings.trigger,
    armStealthMode: () => setArmed(true),
    disarmStealthMode: () => setArmed(false),
    triggerStealthRecording: stealthRecorder.trigger,
    quickExitAvailable,
    async quickExit() {
      if (!(await resetToCalculatorDecoyIfUnlockable(navigation, canUnlockCalculator))) await askForQuickExit();
    },
  };
}

/** Only while the app is open: in a pocket every step would count. */
function onShake(listener: () => void): (() => void) | undefined {
  let lastAt = Number.NEGATIVE_INFINITY;
  try {
    return accelerometer.listen(SAMPLE_EVERY_MS, ({ x, y, z }) => {
      // Not the clock, which somebody may set back.
      const now = performance.now();
      if (Math.hypot(x, y, z) < SHAKE_FORCE || now - lastAt < SHAKE_SPACING_MS) return;
      if (appState.current() !== 'active') return;
      lastAt = now;
      listener();
    });
  } catch (error) {
    warnOfFailure('stealth accelerometer unavailable', error);
  }
}
