// What the whole app knows of the first run: whether the privacy promise and phone setup are done, and the current
// user's own choices. A phone that can't save still lets people go on, from memory.
import { createContext, type ReactNode, useContext, useEffect, useRef, useState } from 'react';
import { DeviceEventEmitter } from 'react-native';
import { APP_EVENT_ONBOARDING_STATE_RESTORED, APP_EVENT_STEALTH_SETTINGS_CHANGED } from '~/core/appEvents';
import { registerAppResetHandler } from '~/core/appReset';
import { isDecoyHeld } from '~/core/decoyHold';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { devPrivacyInfo, devPrivacyWarn } from '~/core/diagnostics/privacyDiagnostics';
import { Storage } from '~/core/storage/settingsStore';
import { loadVibrationCues, setCachedVibrationCues } from '~/core/vibrationCues';
import { useAuth } from '~/features/session/AuthProvider';
import {
  DEFAULT_ONBOARDING_STATE,
  EMPTY_ONBOARDING_DOCUMENT,
  hasSavedStealthChoice,
  mergeOnboardingState,
  ONBOARDING_ANONYMOUS_USER_KEY,
  type OnboardingDocument,
  type OnboardingState,
  type PrivacyNoticeRecord,
  persistPhoneSetupComplete,
  persistPrivacyNoticeAcceptance,
  readOnboardingDocumentForStartup,
  type StealthSettings,
  updatePersistedOnboardingState,
} from './onboardingDocument';
import { recordPrivacyNoticeBestEffort, resolveOnboardingRoute } from './privacyPromise';

/** A slower read is noted but not stopped. */
const HYDRATION_BUDGET_MS = 700;

export type OnboardingContextValue = {
  state: OnboardingState;
  isHydrated: boolean;
  /** For the phone as a whole, whoever is signed in. */
  isComplete: boolean;
  nextStep: 'PrivacyPromise' | 'PhoneSetup' | null;
  privacyNotice: PrivacyNoticeRecord | null;
  recordPrivacyNotice: (version: string) => Promise<PrivacyNoticeRecord>;
  /**
   * True once some user of this phone has saved a choice, not just the current one. An unsaved
   * choice of the current user counts too.
   */
  hasSavedStealthSettings: boolean;
  /**
   * Set when the read at startup times out and cleared when a document arrives after all. Until
   * then `markStepComplete` does nothing.
   */
  isStorageUnavailable: boolean;
  markStepComplete: (step: string) => Promise<void>;
  updatePermissionStatus: (statuses: Record<string, string>) => Promise<void>;
  /** Rejects when the choice could not be saved where the recorder reads it. */
  saveStealthSettings: (settings: StealthSettings) => Promise<void>;
  reset: () => Promise<void>;
};

const OnboardingContext = createContext<OnboardingContextValue | null>(null);

/**
 * Kept as one object, so that the document and the flags that describe it change in the same
 * render.
 */
type Held = {
  document: OnboardingDocument;
  /** The user whose state could not be saved, and that state. */
  unsaved: { userKey: string; state: OnboardingState } | null;
  isHydrated: boolean;
  isStorageUnavailable: boolean;
};

const AT_START: Held = {
  document: EMPTY_ONBOARDING_DOCUMENT,
  unsaved: null,
  isHydrated: false,
  isStorageUnavailable: false,
};

export function OnboardingProvider({ children }: { children: ReactNode }) {
  const { user } = useAuth();
  // Everyone who is signed out shares one state under the anonymous key.
  const userKey = user?.id ?? ONBOARDING_ANONYMOUS_USER_KEY;
  const [held, setHeld] = useState(AT_START);
  const isMounted = useRef(true);

  // Runs once per mount. A change of user needs no new read, since the document holds all users
  // and the state is picked from it at render.
  useEffect(() => {
    // Set again here because Strict Mode cleans effects up and runs them a second time, which
    // leaves the ref false.
    isMounted.current = true;
    // Numbers the reads, so that only the latest counts. If a restore starts run 2 while run 1
    // still waits, the answer to run 1 finds `1 !== 2` and is dropped.
    let run = 0;

    // What storage says replaces everything in memory, an unsaved state included.
    const apply = (document: OnboardingDocument) =>
      setHeld({ document, unsaved: null, isHydrated: true, isStorageUnavailable: false });

    async function hydrate() {
      run += 1;
      const current = run;
      const isCurrent = () => isMounted.current && current === run;
      // Reading again shows the launch screen, which must never cover the calculator.
      if (!isDecoyHeld()) setHeld((before) => ({ ...before, isHydrated: false }));
      const read = await readOnboardingDocumentForStartup({
        budgetMs: HYDRATION_BUDGET_MS,
        onBudget: () =>
          devPrivacyInfo('onboarding hydration slower than budget; still waiting', {
            reason: 'startup-budget-expired',
          }),
        onFailed: (error) => noteFailure('onboarding hydration failed', error),
      });
      if (!isCurrent()) return;
      if (read.status !== 'timed-out') return apply(read.document);
      devPrivacyWarn('onboarding hydration timed out', { reason: 'startup-hard-limit' });
      // Lets the app open with the document already in memory: the empty one at launch, the
      // previous one when reading again.
      setHeld((before) => ({ ...before, isHydrated: true, isStorageUnavailable: true }));
      try {
        const document = await read.late;
        if (isCurrent()) apply(document);
      } catch (error) {
        noteFailure('late onboarding hydration failed', error);
      }
    }

    void hydrate();
    // A restore changes storage behind this provider, so both the document and the cached
    // vibration choice have to be read again.
    const restored = DeviceEventEmitter.addListener(APP_EVENT_ONBOARDING_STATE_RESTORED, () => {
      void hydrate();
      void loadVibrationCues();
    });
    const stopResets = registerAppResetHandler((reason) => {
      if (reason !== 'privacy-delete') return;
      // `isHydrated` stays as it is, so emptying the document doesn't bring the launch screen
      // back.
      setHeld((before) => ({ ...before, document: EMPTY_ONBOARDING_DOCUMENT, unsaved: null }));
      setCachedVibrationCues(true);
    });
    return () => {
      isMounted.current = false;
      restored.remove();
      stopResets();
    };
  }, []);

  const { document, unsaved, isHydrated, isStorageUnavailable } = held;
  // An unsaved state is shown only to the user it belongs to; after a switch the other user gets
  // the stored one.
  const state =
    unsaved && unsaved.userKey === userKey
      ? unsaved.state
      : mergeOnboardingState(document.users[userKey] ?? DEFAULT_ONBOARDING_STATE);
  const isComplete = document.phoneSetup !== null;

  // Builds on the latest held document rather than the one of this render, so changes that finish
  // close together don't undo each other.
  const keep = (change: (document: OnboardingDocument) => OnboardingDocument) => {
    if (isMounted.current) setHeld((before) => ({ ...before, document: change(before.document) }));
  };

  async function updateState(update: (state: OnboardingState) => OnboardingState) {
    try {
      const { users } = await updatePersistedOnboardingState(userKey, update);
      // Only `users` is taken from the saved document. The privacy notice or phone setup held here
      // may exist in memory alone after a failed save, and would be lost.
      if (isMounted.current)
        setHeld((before) => ({ ...before, document: { ...before.document, users }, unsaved: null }));
    } catch {
      // Saving failed, so the update is applied to the state of this render and kept in memory.
      // Callers see no rejection.
      const next = mergeOnboardingState(update(state));
      if (isMounted.current) setHeld((before) => ({ ...before, unsaved: { userKey, state: next } }));
    }
  }

  const value: OnboardingContextValue = {
    state,
    isHydrated,
    isComplete,
    nextStep: resolveOnboardingRoute({ phoneSetupComplete: isComplete, privacyNotice: document.privacyNotice }),
    privacyNotice: document.privacyNotice,
    hasSavedStealthSettings: hasSavedStealthChoice(document) || state.stealthSettings !== null,
    isStorageUnavailable,

    async recordPrivacyNotice(version) {
      const { record } = await recordPrivacyNoticeBestEffort({
        persist: persistPrivacyNoticeAcceptance,
        version,
        onPersistFailed: (error) => noteFailure('privacy notice record failed', error),
      });
      keep((before) => ({ ...before, privacyNotice: record }));
      return record;
    },

    async markStepComplete(step) {
      if (isStorageUnavailable) return;
      if (step === 'PhoneSetup') {
        // If saving fails, a time made here still completes the setup until the app restarts. If
        // it works, the record keeps the time of the first completion.
        const phoneSetup = await persistPhoneSetupComplete().catch((error) => {
          noteFailure('phone setup record failed', error);
          return { completedAt: new Date().toISOString() };
        });
        keep((before) => ({ ...before, phoneSetup }));
      }
      await updateState((before) => ({ ...before, steps: { ...before.steps, [step]: true } }));
    },

    updatePermissionStatus: (permissionStatus) => updateState((before) => ({ ...before, permissionStatus })),

    async saveStealthSettings(stealthSettings) {
      await updateState((before) => ({ ...before, stealthSettings }));
      setCachedVibrationCues(stealthSettings.enableVibration);
      // `updateState` hides a failed save, but this one rejects. The state and the cached
      // vibration choice have changed by then, while the event below is not sent.
      await Storage.saveSettings({
        stealthTrigger: stealthSettings.trigger,
        stealthHapticsEnabled: stealthSettings.enableVibration,
        stealthAutoRecordEnabled: stealthSettings.enableAutoRecord,
      });
      // Sent last, so that listeners who read the settings find the new ones.
      DeviceEventEmitter.emit(APP_EVENT_STEALTH_SETTINGS_CHANGED, stealthSettings);
    },

    // Resets the current user only. The phone's setup record stays, and with it `isComplete`.
    reset: () => updateState(() => DEFAULT_ONBOARDING_STATE),
  };

  return <OnboardingContext value={value}>{children}</OnboardingContext>;
}

export function useOnboarding(): OnboardingContextValue {
  const value = useContext(OnboardingContext);
  if (!value) throw new Error('useOnboarding must be used within an OnboardingProvider');
  return value;
}
