// Four choices that keep somebody safe, made together: before the app is first used, and again from the settings.
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { isDecoyHeld } from '~/core/decoyHold';
import { DecoyPinManager, type DecoyPinStorageStatus, type ExitAuthStatus } from '~/core/decoyPin/DecoyPinManager';
import { checkSettingsPin, resetSettingsPinAttempts } from '~/core/decoyPin/settingsPin';
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { devPrivacyWarn } from '~/core/diagnostics/privacyDiagnostics';
import { lookUntilRead } from '~/core/storage/readAgain';
import { useOnboarding } from '~/features/onboarding/OnboardingProvider';
import type { StealthSettings } from '~/features/onboarding/onboardingDocument';
import { shouldShowLanguageStep } from '~/features/onboarding/privacyPromise';
import { KIT_COPY } from '~/i18n/kitCopy';
import { getEnabledLanguageCodes } from '~/i18n/languages';
import { PHONE_SETUP_FAILURE_COPY as FAILURES, QUICK_EXIT_WITH_TALKBACK } from '~/i18n/safetyCopy';
import { getSetupCopy } from '~/i18n/setupCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { useUnsavedWorkGuard } from '~/navigation/useUnsavedWorkGuard';
import { audioRecorder } from '~/phone/audioRecorder';
import type { Permission } from '~/phone/contracts';
import { location } from '~/phone/location';
import { Button, Card, CardContent, SettingsTemplate, Switch, useToast } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { BroughtIntoView } from '~/ui/screens/BroughtIntoView';
import { Screen } from '~/ui/screens/Screen';
import { Alert, AlertDescription } from '~/ui/states/Alert';
import { AppText } from '~/ui/text/AppText';
import { Separator } from '~/ui/text/Separator';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing } from '~/ui/theme/tokens';
import { DecoyPinSheet } from './DecoyPinSheet';
import { openPhoneSettings } from './openPhoneSettings';
import {
  initialSetupChoices,
  planSetupActions,
  runSetupActions,
  type SetupChoices,
  type SetupEffects,
} from './phoneSetup';
import { QuickExitManager } from './QuickExitManager';
import { STEALTH_SETTINGS_AT_START, stealthSettings } from './stealthSettings';
import { isPermissionGranted } from './stealthTriggers';
import { isCalculatorReady } from './useCanUnlockCalculator';
import { withRecordingNotice } from './withRecordingNotice';

const COPY = getSetupCopy().phone;
/**
 * How long a first run waits for the phone before it opens with `UNKNOWN_PHONE`. An edit does not
 * use this limit.
 */
const PATIENCE_MS = 5000;

/** The phone's answers when the screen opened, updated when a PIN is set. */
type PhoneFacts = {
  /**
   * Kept whole beside `initial`, because the shake switch cannot express it all: `tap` with
   * recording on also reads as shake off.
   */
  stealth: StealthSettings;
  initial: SetupChoices;
  /**
   * `null` means unknown. The line about quick exit being unavailable then stays hidden, as it
   * needs `secure === false`, but tapping the switch still gives the notice.
   */
  storage: DecoyPinStorageStatus | null;
  exitAuth: ExitAuthStatus | null;
  /**
   * Not the same as `hasPin`: a PIN can exist while the calculator is not ready to be unlocked.
   * This one decides about quick exit, `hasPin` about asking for the current PIN.
   */
  canUnlock: boolean;
  hasPin: boolean;
};

/**
 * Asks everything at once. Apart from the location permission, one failed answer fails the whole
 * reading, so the screen never mixes real facts with made-up ones.
 */
async function readPhone(hasChosenStealth: boolean): Promise<PhoneFacts> {
  const pin = DecoyPinManager.getInstance();
  const quickExit = QuickExitManager.getInstance();
  // Seven promises but six names: the last one is awaited only so that `isQuickExitEnabled` below
  // answers from what is stored. A location permission that cannot be read becomes `null` and does
  // not stop the rest.
  const [stealth, storage, exitAuth, canUnlock, hasPin, place] = await Promise.all([
    stealthSettings.read(),
    pin.getStorageStatus(),
    pin.getExitAuthStatus(),
    isCalculatorReady(),
    pin.hasPinConfigured(),
    location.permission().catch(() => null),
    quickExit.rehydrateFromStorage(),
  ]);
  // Settings that nobody has chosen are passed as `null`, which gives the starting values. Quick
  // exit counts as on only if the calculator can also be unlocked.
  const initial = initialSetupChoices({
    stealth: hasChosenStealth ? stealth : null,
    locationGranted: isPermissionGranted(place),
    quickExitEnabled: canUnlock && quickExit.isQuickExitEnabled(),
  });
  return { stealth, initial, storage, exitAuth, canUnlock, hasPin };
}

/**
 * Must stay one shared object, because `finish` recognises it by identity and would take a copy
 * for real facts. With `storage` at `null` the quick exit switch cannot open the PIN sheet, so
 * `savePin` does not replace it with a copy.
 */
const UNKNOWN_PHONE: PhoneFacts = {
  stealth: STEALTH_SETTINGS_AT_START,
  initial: initialSetupChoices({
    stealth: null,
    locationGranted: false,
    quickExitEnabled: false,
  }),
  storage: null,
  exitAuth: null,
  canUnlock: false,
  hasPin: false,
};

export function PhoneSetupScreen() {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const onboarding = useOnboarding();
  const { colors } = useTheme();
  const { show, leaveScreen } = useToast();
  const [phone, setPhone] = useState<PhoneFacts | null>(null);
  // Holds only what was touched here. Everything else keeps following `phone.initial`, also when
  // that arrives later.
  const [changes, setChanges] = useState<Partial<SetupChoices>>({});
  const [isPinSheetOpen, setPinSheetOpen] = useState(false);
  const [isSaving, run] = useBusy();
  // Finishing completes the first run while this screen is still open.
  const [isEdit] = useState(onboarding.isComplete);
  // Kept from the opening, like `isEdit`. The effect below depends on both, so a value that
  // changed during saving would read the phone again and treat settings saved just now as chosen
  // before.
  const [hasChosenStealth] = useState(onboarding.hasSavedStealthSettings);

  // After the first run Home opens anew, and nobody else tells the notices that their screen has gone.
  useEffect(() => leaveScreen, [leaveScreen]);

  useEffect(() => {
    // The first reading, a repeated one and the timeout can all call `open`. This lets only the
    // first of them through, and none after the screen has gone.
    let isWaiting = true;
    const open = (facts: PhoneFacts) => {
      if (!isWaiting) return;
      isWaiting = false;
      setPhone(facts);
      // Who has set a PIN here before the app was closed wants quick exit.
      if (!isEdit && facts.canUnlock) setChanges({ quickExit: true });
    };
    const read = () => readPhone(hasChosenStealth);
    // Does nothing until the repeated reading starts, so the cleanup can call it in every case.
    let stopLooking = () => {};
    // After a failed reading, a first run without earlier choices opens at once with the starting
    // values. Otherwise the screen keeps looking: an edit until it succeeds, a first run at most
    // until its patience ends.
    read().then(open, (error) => {
      warnOfFailure('phone setup load failed', error);
      // These are not what somebody has chosen before.
      if (!isEdit && !hasChosenStealth) open(UNKNOWN_PHONE);
      else if (isWaiting) stopLooking = lookUntilRead(read, open);
    });
    // The first run has no other way on.
    const patience = setTimeout(() => !isEdit && open(UNKNOWN_PHONE), PATIENCE_MS);
    return () => {
      isWaiting = false;
      stopLooking();
      clearTimeout(patience);
    };
  }, [hasChosenStealth, isEdit]);

  // Whoever believes that quick exit is on finds out when somebody walks in.
  const isChanged = (Object.keys(changes) as (keyof SetupChoices)[]).some(
    (name) => changes[name] !== phone?.initial[name],
  );
  // Only an edit is guarded. A switch turned off and on again equals its starting value and does
  // not count as changed.
  const { allowNextLeave } = useUnsavedWorkGuard(navigation, { hasUnsavedChoices: isEdit && isChanged });

  // The hooks all stand above this return, because React needs the same hooks in the same order in
  // every render.
  if (!phone) {
    return (
      <Screen>
        <ActivityIndicator color={colors.primary} accessibilityLabel={KIT_COPY.states.loading} style={styles.loading} />
      </Screen>
    );
  }
  const { initial, storage, exitAuth, canUnlock, hasPin } = phone;
  // Touched values win over the phone's. If location was granted, `initial.location` is true;
  // after switching it off, `changes` holds false, and that pair brings up the note about the
  // phone's settings.
  const choices = { ...initial, ...changes };
  const choose = (change: Partial<SetupChoices>) => setChanges((before) => ({ ...before, ...change }));

  // Turning on without a PIN that unlocks records nothing yet: the switch stays off while the
  // sheet is open, and only `savePin` turns it on. Closing the sheet thus leaves it off.
  function chooseQuickExit(quickExit: boolean) {
    if (!quickExit || canUnlock) choose({ quickExit });
    else if (storage?.secure) setPinSheetOpen(true);
    else show({ title: COPY.quickExitUnavailable, variant: 'warning' });
  }

  // Called by the sheet. An error thrown here goes back to it, and the sheet stays open with the
  // message.
  async function savePin(pin: string, requireToExit: boolean) {
    const manager = DecoyPinManager.getInstance();
    await manager.setPinConfig(pin, requireToExit);
    // Comes after the new PIN is stored, so a save that fails does not clear the count of
    // attempts.
    await resetSettingsPinAttempts();
    // Asked again, because the facts in `phone` date from before this PIN.
    const [canReturn, status] = await Promise.all([isCalculatorReady(), manager.getExitAuthStatus()]);
    setPhone((before) => before && { ...before, hasPin: true, canUnlock: canReturn, exitAuth: status });
    // Only marks the switch. Quick exit itself is not enabled before Finish.
    choose({ quickExit: canReturn });
  }

  // Plans from the difference between choices and starting values, carries the plan out, and then
  // tells what did not work. Several notices can follow from one run, for instance a refused
  // microphone and a refused location.
  async function finish(facts: PhoneFacts) {
    const actions = planSetupActions({
      mode: isEdit ? 'edit' : 'first-run',
      choices,
      initial,
      currentStealth: facts.stealth,
      stealthSaved: hasChosenStealth,
      quickExitPinSaved: canUnlock,
    });
    // Made anew for each run, so replacing an effect below does not outlast it.
    const effects = setupEffects(onboarding);
    // What somebody has chosen before, and the phone could not read, stays as it is.
    if (facts === UNKNOWN_PHONE && hasChosenStealth) {
      // The rejection is reported like any other failed save, so the person reads that the choices
      // were not saved while the old ones remain.
      effects.saveStealthSettings = () => Promise.reject(new Error('not read before'));
    }
    const result = await runSetupActions(actions, effects);
    // Failures are collected in the result and do not stop the code below, which still has to give
    // its notices.
    if (result.failures.length > 0) {
      devPrivacyWarn('phone setup partly applied', { reason: result.failures.join(',') });
    }
    if (choices.shake && result.microphone === 'denied') {
      show({ title: COPY.micDeniedTitle, message: COPY.micDeniedBody, variant: 'warning' });
    }
    if (result.location === 'denied') {
      show({ title: COPY.locationDeniedTitle, message: COPY.locationDeniedBody, variant: 'info' });
    }
    // Compared with `false` itself, so a result that says nothing about quick exit gives no
    // warning.
    if (choices.quickExit && result.quickExitEnabled === false) {
      show({ title: FAILURES.quickExitTitle, message: FAILURES.quickExitMessage, variant: 'warning' });
    }
    // The stealth settings decide whether this counts as saved. After a failure an edit stays open
    // with its changes, and Finish can be pressed again.
    if (!result.savedStealth) {
      show({ title: FAILURES.title, message: FAILURES.message, variant: 'error' });
    } else if (isEdit) {
      show({ title: COPY.savedTitle, variant: 'success' });
      // Has to come before `goBack`. The changes still differ from `initial`, so the guard would
      // otherwise stop the screen from closing.
      allowNextLeave();
      // If this is the only screen in the stack, it stays open and the notice is the only sign.
      if (navigation.canGoBack()) navigation.goBack();
    }
  }

  return (
    <SettingsTemplate
      edges={isEdit ? undefined : ['top', 'bottom', 'left', 'right']}
      showNetworkStatus={false}
      contentStyle={styles.page}
      footerActions={{
        primaryAction: {
          title: COPY.finish,
          size: 'lg',
          loading: isSaving,
          // Passes the facts of this render, which cannot be `null` past the spinner, and `run`
          // keeps the button loading until `finish` has ended.
          onPress: () => void run(() => finish(phone)),
        },
      }}
    >
      {!isEdit && (
        <AppText accessibilityRole="header" type="displaySmall">
          {COPY.title}
        </AppText>
      )}
      <AppText type="bodyMedium" tone="textSecondary">
        {COPY.subtitle}
      </AppText>
      {shouldShowLanguageStep(getEnabledLanguageCodes()) && (
        <Button
          title={COPY.languageTitle}
          accessibilityHint={COPY.languageLine}
          variant="outline"
          onPress={() => navigation.navigate('LanguageAccessibility')}
        />
      )}
      <Card variant="elevated">
        <CardContent style={styles.choices}>
          <Choice
            title={COPY.vibrationTitle}
            line={COPY.vibrationLine}
            value={choices.vibration}
            onChange={(vibration) => choose({ vibration })}
          />
          <Separator style={styles.line} />
          <Choice
            title={COPY.locationTitle}
            line={COPY.locationLine}
            value={choices.location}
            onChange={(place) => choose({ location: place })}
          />
          {initial.location && !choices.location && (
            <BroughtIntoView>
              <AppText type="bodyS" tone="textSecondary">
                {COPY.locationOffNote}
              </AppText>
              <Button title={COPY.openSettings} variant="link" onPress={() => void openPhoneSettings()} />
            </BroughtIntoView>
          )}
          <Separator style={styles.line} />
          <Choice
            title={COPY.quickExitTitle}
            line={`${COPY.quickExitLine} ${QUICK_EXIT_WITH_TALKBACK}`}
            value={choices.quickExit}
            onChange={chooseQuickExit}
          />
          {storage?.secure === false && (
            <AppText type="bodyS" tone="textSecondary">
              {COPY.quickExitUnavailable}
            </AppText>
          )}
          {choices.quickExit && canUnlock && !initial.quickExit && (
            <AppText accessibilityLiveRegion="polite" type="bodyS" tone="textSecondary">
              {COPY.quickExitPinSaved}
            </AppText>
          )}
          <Separator style={styles.line} />
          <Choice
            title={COPY.shakeTitle}
            line={withRecordingNotice(COPY.shakeLine)}
            value={choices.shake}
            onChange={(shake) => choose({ shake })}
          />
          {choices.shake && (
            <BroughtIntoView asked={changes.shake ? undefined : 0}>
              <View accessibilityLiveRegion="polite">
                <Alert variant="warning">
                  <AlertDescription>{COPY.shakeWarning}</AlertDescription>
                </Alert>
              </View>
            </BroughtIntoView>
          )}
        </CardContent>
      </Card>
      <AppText type="bodyS" tone="textSecondary">
        {COPY.assistantLine}
      </AppText>
      <DecoyPinSheet
        isOpen={isPinSheetOpen}
        onOpenChange={setPinSheetOpen}
        title={COPY.quickExitTitle}
        exitAuthStatus={exitAuth}
        verifyCurrentPin={hasPin ? checkSettingsPin : undefined}
        onSave={savePin}
      />
    </SettingsTemplate>
  );
}

type ChoiceProps = { title: string; line: string; value: boolean; onChange: (value: boolean) => void };

/**
 * The title alone is the switch's accessible name and the line its hint, so screen readers and the
 * tests find it by the title.
 */
function Choice({ title, line, value, onChange }: ChoiceProps) {
  return (
    <Switch
      label={title}
      description={line}
      labelPosition="left"
      accessibilityLabel={title}
      accessibilityHint={line}
      value={value}
      onValueChange={onChange}
    />
  );
}

/**
 * Connects the planned actions to the real phone and storage. The object belongs to one run, as
 * `permissions` inside it changes along the way.
 */
function setupEffects(onboarding: ReturnType<typeof useOnboarding>): SetupEffects {
  const ask = async (request: () => Promise<Permission>) => {
    // The second question follows the first by itself, and quick exit may have come between them.
    if (isDecoyHeld()) return 'denied';
    // Every status other than `granted` counts as `denied`, including one where the phone has not
    // decided.
    return (await request()).status === 'granted' ? 'granted' : 'denied';
  };
  // Carried along here because `onboarding.state` is the one from the render that started the run.
  // If location and then audio are denied, the second write must contain both; built from the old
  // state it would undo the first.
  let permissions = onboarding.state.permissionStatus;
  return {
    requestLocationPermission: () => ask(location.requestPermission),
    requestMicrophonePermission: () => ask(audioRecorder.requestPermission),
    recordPermission(kind, status) {
      permissions = { ...permissions, [kind]: status };
      return onboarding.updatePermissionStatus(permissions);
    },
    canUnlockCalculator: isCalculatorReady,
    // Looks up the manager when called, and calls the method on it so that `this` is kept.
    setQuickExitEnabled: (enabled) => QuickExitManager.getInstance().setEnabled(enabled),
    saveStealthSettings: onboarding.saveStealthSettings,
    markSetupComplete: () => onboarding.markStepComplete('PhoneSetup'),
  };
}

const styles = StyleSheet.create({
  loading: { flex: 1 },
  page: { width: '100%', maxWidth: 560, alignSelf: 'center' },
  choices: { gap: spacing.md },
  // The row below has its own space above the text, as part of its touch area.
  line: { marginBottom: -spacing.xs },
});
