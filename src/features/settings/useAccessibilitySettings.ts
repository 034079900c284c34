/*
 * Holds the state and the handlers for language, display mode, screen labels, vibration cues and
 * the spoken demo. Each handler makes its change through the provider, store or phone service in
 * charge, and then reports through one local `show`, which keeps a single notice of this hook on
 * screen. Display mode changes and the reset share one busy flag. Two effects handle what outlives
 * a render: reading the stored vibration setting and silencing the demo.
 */
import { useEffect, useRef, useState } from 'react';
import { DeviceEventEmitter } from 'react-native';
import { APP_EVENT_STEALTH_SETTINGS_CHANGED } from '~/core/appEvents';
import { Storage } from '~/core/storage/settingsStore';
import { areVibrationCuesEnabled, setCachedVibrationCues } from '~/core/vibrationCues';
import { ACCESSIBILITY_SCREEN_COPY, getLanguageAccessibilityCopy } from '~/i18n/accessibilityCopy';
import { useLanguage } from '~/i18n/LanguageProvider';
import { getLanguageByCode, LANGUAGE_UNAVAILABLE_MESSAGE } from '~/i18n/languages';
import { appState } from '~/phone/appState';
import { haptics } from '~/phone/haptics';
import { speech } from '~/phone/speech';
import { useToast } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import type { ToastRequest } from '~/ui/states/toastStack';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { resolveSpeechLocale } from './speechLocale';

const TEST_VIBRATION_MS = 100;

/** What the language-and-accessibility screen can change, each with the notice that tells how it went. */
export function useAccessibilitySettings() {
  const { languageCode, setLanguage } = useLanguage();
  const { setTheme } = useTheme();
  const toast = useToast();
  // A ref, because the handlers need the newest id even from an older render, and a change to it
  // needs no redraw.
  const lastNotice = useRef('');
  /** One change of the display mode at a time. */
  const [isBusy, run] = useBusy();
  // The cached value gives the switch a position at once; the stored setting replaces it when the
  // read below is done.
  const [vibrates, setVibrates] = useState(areVibrationCuesEnabled);
  const [showsLabels, setShowsLabels] = useState(false);
  const copy = getLanguageAccessibilityCopy(languageCode);

  /** In place of the notice before it, which may not be true any more. */
  function show(notice: ToastRequest) {
    // The old notice has to be dismissed before its id is overwritten, as nothing else here
    // remembers it.
    toast.dismiss(lastNotice.current);
    lastNotice.current = toast.show(notice);
  }

  useEffect(() => {
    let isShown = true;
    void Storage.getSettings().then((settings) => {
      // Only an explicit false turns the cues off; a setting that was never saved counts as on.
      if (isShown) setVibrates(settings.stealthHapticsEnabled !== false);
    });
    return () => {
      isShown = false;
    };
  }, []);

  // The demo names the app's contents aloud, and goes on by itself.
  useEffect(() => {
    // Speech stops as soon as the app is no longer active, which covers leaving it with this
    // screen still open. The cleanup covers leaving the screen itself.
    const stopListening = appState.onChange((status) => status !== 'active' && speech.stop());
    return () => {
      stopListening();
      speech.stop();
    };
  }, []);

  const displayModeFailed = () => {
    const { displayModeFailed, displayModeFailedSw } = ACCESSIBILITY_SCREEN_COPY;
    show({ title: languageCode === 'sw' ? displayModeFailedSw : displayModeFailed, variant: 'error' });
  };

  // An unknown code, a language that isn't available and a change that `setLanguage` turns down
  // all end in the same warning, and the first two never reach `setLanguage`.
  async function handleLanguageChange(code: string) {
    const language = getLanguageByCode(code);
    if (language?.available && (await setLanguage(code))) {
      // Looked up again for the new code, because `copy` in this closure still belongs to the
      // language before the change.
      const { languageChangedToastTitle } = getLanguageAccessibilityCopy(code);
      show({ title: languageChangedToastTitle, message: language.name, variant: 'success' });
    } else {
      show({ title: copy.languageUnavailableToastTitle, message: LANGUAGE_UNAVAILABLE_MESSAGE, variant: 'warning' });
    }
  }

  // Turning it off goes to 'system', not back to whichever theme was set before.
  const handleHighContrastToggle = (on: boolean) =>
    run(async () => {
      try {
        await setTheme(on ? 'highContrast' : 'system');
        show({ title: on ? copy.highContrastEnabledToast : copy.highContrastDisabledToast, variant: 'info' });
      } catch {
        displayModeFailed();
      }
    });

  // The steps run in order, and a throw skips those after it: if the theme can't be set, language
  // and labels stay as they are. The vibration cues aren't part of the reset.
  const handleRestoreDefaults = () =>
    run(async () => {
      try {
        await setTheme('system');
        await setLanguage('en');
        setShowsLabels(false);
        show({ title: copy.defaultsRestoredToast, variant: 'success' });
      } catch {
        displayModeFailed();
      }
    });

  // The same warning serves two cases. Without a Swahili voice the text is still spoken, with the
  // 'en-US' locale, and the warning comes on top; if `speak` throws, the warning is all there is.
  async function handlePlayDemo() {
    const fallback = () =>
      show({ title: copy.speechFallbackToastTitle, message: copy.speechFallbackToastMessage, variant: 'warning' });
    const { locale, usedFallback } = await resolveSpeechLocale(languageCode);
    try {
      speech.speak(copy.demoAnnouncement, { rate: 0.8, pitch: 1, language: locale });
      if (usedFallback) fallback();
    } catch {
      fallback();
    }
  }

  async function saveVibrationCues(on: boolean) {
    // The switch and the cache change before the write, so the cues follow at once and don't wait
    // for storage.
    setVibrates(on);
    setCachedVibrationCues(on);
    try {
      await Storage.saveSettings({ stealthHapticsEnabled: on });
      // Sent only after the write, so that a listener which reads the settings again finds the new
      // value.
      DeviceEventEmitter.emit(APP_EVENT_STEALTH_SETTINGS_CHANGED);
    } catch {
      show({ title: ACCESSIBILITY_SCREEN_COPY.vibrationFailed, variant: 'error' });
    }
  }

  function handleTestHaptic() {
    haptics.vibrate(TEST_VIBRATION_MS);
    show({ title: copy.hapticTestTitle, message: copy.hapticTestMessage, variant: 'info' });
  }

  return {
    copy,
    isBusy,
    vibrates,
    showsLabels,
    // Kept in memory only, so the labels are off again the next time the screen is opened.
    toggleLabels: () => setShowsLabels(!showsLabels),
    handleLanguageChange,
    handleHighContrastToggle,
    handleRestoreDefaults,
    handlePlayDemo,
    saveVibrationCues,
    handleTestHaptic,
  };
}
