// Listens for the shake or the secret taps on every screen, and opens the report that a recording became.
import { NavigationContainerRefContext } from '@react-navigation/native';
import { use, useEffect, useState, useSyncExternalStore } from 'react';
import { DeviceEventEmitter } from 'react-native';
import { APP_EVENT_STEALTH_SECRET_TAP } from '~/core/appEvents';
import { isDecoyHeld, useDecoyHold } from '~/core/decoyHold';
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { registerQuickExitClearer } from '~/core/quickExitClearers';
import { captures } from '~/features/drafts/files/captures';
import { resetReportStackToRoute } from '~/navigation/reportNavigation';
import { accelerometer } from '~/phone/accelerometer';
import { appState } from '~/phone/appState';
import { isScreenOnTop } from '~/ui/panels/topLayer';
import { stealthRecorder } from './stealthRecorder';
import { stealthSettings } from './stealthSettings';

/** A shake is over in a fifth of a second. */
const SAMPLE_EVERY_MS = 50;
const SHAKE_FORCE = 1.8;
const SHAKE_SPACING_MS = 3000;
/** Whoever runs with the phone jolts it twice a second, and wants the recording to go on. */
const CALM_BEFORE_MS = 800;
const OPEN_REPORT_DELAY_MS = 1000;

export function useStealthMode() {
  const container = use(NavigationContainerRefContext);
  const settings = useSyncExternalStore(stealthSettings.subscribe, stealthSettings.current);
  const isRecording = useSyncExternalStore(stealthRecorder.onRecordingChange, stealthRecorder.isRecording);
  const [isArmed, setArmed] = useState(true);
  // Not while the calculator is in front: Android would show that something records.
  const isHidden = useDecoyHold();
  const heard = settings.enableAutoRecord && isArmed && !isHidden ? settings.trigger : null;

  // Also takes recordings that could not be saved before, or that a closed app has left.
  useEffect(() => {
    const takeUp = () => {
      void stealthSettings.load();
      void captures.keepLeft();
    };
    takeUp();
    return container?.addListener('state', () => isHomeInFront(container) && takeUp());
  }, [container]);

  useEffect(() => {
    const hear = () => void stealthRecorder.trigger();
    if (heard === 'shake') return onShake(hear);
    if (heard !== 'tap') return;
    const taps = DeviceEventEmitter.addListener(APP_EVENT_STEALTH_SECRET_TAP, hear);
    return () => taps.remove();
  }, [heard]);

  useEffect(() => {
    let opening: ReturnType<typeof setTimeout> | undefined;
    const stopOpening = () => clearTimeout(opening);
    const stopListening = stealthRecorder.onSaved((draftId) => {
      stopOpening();
      opening = setTimeout(() => {
        if (container && isHomeSeen(container)) resetReportStackToRoute(container, 'WhatHappened', { draftId });
      }, OPEN_REPORT_DELAY_MS);
    });
    const stopClearing = registerQuickExitClearer(stopOpening);
    return () => {
      stopOpening();
      stopListening();
      stopClearing();
    };
  }, [container]);

  return {
    isRecording,
    isArmed,
    stealthTrigger: settings.trigger,
    armStealthMode: () => setArmed(true),
    disarmStealthMode: () => setArmed(false),
    triggerStealthRecording: stealthRecorder.trigger,
  };
}

type Container = { getCurrentRoute(): { name: string } | undefined };

function isHomeInFront(container: Container | undefined): boolean {
  return ['Home', 'MainTabs'].includes(container?.getCurrentRoute()?.name ?? '');
}

/** With nothing over it: somebody may be about to call one of the numbers there, or to answer a question. */
function isHomeSeen(container: Container): boolean {
  const isCovered = !isScreenOnTop() || confirmCenter.getActive() !== undefined || isDecoyHeld();
  return isHomeInFront(container) && !isCovered && appState.current() === 'active';
}

/** Only while the app is open, because in a pocket every step would count. */
function onShake(listener: () => void): (() => void) | undefined {
  let lastShakeAt = Number.NEGATIVE_INFINITY;
  let lastJoltAt = Number.NEGATIVE_INFINITY;
  try {
    return accelerometer.listen(SAMPLE_EVERY_MS, ({ x, y, z }) => {
      if (Math.hypot(x, y, z) < SHAKE_FORCE || appState.current() !== 'active') return;
      // Doesn't use the time of day, because somebody may change it.
      const now = performance.now();
      const isShake = now - lastShakeAt >= SHAKE_SPACING_MS && now - lastJoltAt >= CALM_BEFORE_MS;
      lastJoltAt = now;
      if (!isShake) return;
      lastShakeAt = now;
      listener();
    });
  } catch (error) {
    warnOfFailure('stealth accelerometer unavailable', error);
  }
}

/** Placed once in the app. It draws nothing. */
export function HiddenRecording(): null {
  useStealthMode();
  return null;
}
