/*
 * Starts the app: installs the guards and begins loading the fonts as the module is evaluated,
 * then draws the providers and decides when the splash screen may go. App draws nothing until the
 * fonts and resumeHold are done. AppContent sits inside the providers, reports its layout and the
 * theme's hydration back up, and shows the launch screen until maintenance, session and onboarding
 * are ready. Work that the first screen can do without waits for startAfterFirstScreen or for the
 * navigator's onReady.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { initialWindowMetrics, SafeAreaProvider } from 'react-native-safe-area-context';
import { registerAppResetHandler } from '~/core/appReset';
import { startRuntimeConfigRefreshLoop } from '~/core/config/runtimeConfig';
import { holdForDecoy } from '~/core/decoyHold';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { runQuickExitClear } from '~/core/quickExitClearers';
import { noteFirstScreen, startAfterFirstScreen } from '~/core/startupTiming';
import { countSentCases } from '~/features/cases/countSentCases';
import { offlineSyncManager } from '~/features/cases/offlineSyncManager';
import { sendWaitingReports } from '~/features/cases/useSending';
import { resetOnlineAssistant } from '~/features/chat/online/onlineAssistantSettings';
import { hasChatWords, removeAllChats } from '~/features/chat/storage/chatOwners';
import { sendLastWithdrawals } from '~/features/consents/partnerConsents';
import { OnboardingProvider, useOnboarding } from '~/features/onboarding/OnboardingProvider';
import { deleteLocalReportData } from '~/features/privacy/deleteLocalReportData';
import { QuickExitManager } from '~/features/safety/QuickExitManager';
import { AuthProvider, useAuth } from '~/features/session/AuthProvider';
import { LanguageProvider } from '~/i18n/LanguageProvider';
import { alerts } from '~/phone/alerts';
import { launch } from '~/phone/launch';
import { ToastProvider, useToast } from '~/ui';
import { noteTap } from '~/ui/actions/SecondTapShield';
import { useInsets, WindowInsets } from '~/ui/screens/useInsets';
import { fonts } from '~/ui/theme/fonts';
import { SimpleThemeProvider, useTheme } from '~/ui/theme/ThemeProvider';
import { resumeHold } from './calculatorMark';
import { finishWhatWasLeft } from './finishWhatWasLeft';
import { GlobalConfirm } from './GlobalConfirm';
import { LaunchScreen } from './LaunchScreen';
import { installNativeAlertGuard } from './nativeAlertGuard';
import { OnlineProvider } from './OnlineProvider';
import { installPhoneGuard } from './phoneGuard';
import { RootNavigator } from './RootNavigator';
import { runStartupMaintenance, STARTUP_MAINTENANCE_DELAY_MS } from './startup';
import { useWaitingWithdrawals } from './useWaitingWithdrawals';

// Runs at module load, before React draws anything, so that the splash stays up until App calls
// hideSplash.
launch.keepSplash();
installPhoneGuard();
installNativeAlertGuard(alerts);
/** Under way while the app's code still loads: nothing is drawn before. */
const fontsReady = launch.loadFonts(fonts);

/**
 * RootNavigator calls this through onReady, so it comes after the launch screen has given way, not
 * when the splash goes.
 */
const onFirstScreen = () => {
  noteFirstScreen();
  finishWhatWasLeft();
};
/** At once, whatever is just being drawn: what comes next is the calculator. Without a PIN it goes by itself. */
QuickExitManager.getInstance().addListener(() => {
  // The hold is set before the clearers run, so whatever they cause to be drawn already finds it
  // in place.
  holdForDecoy();
  runQuickExitClear();
});
const noteFailedRefresh = (error: unknown) => noteFailure('runtime config background refresh failed', error);
/** All lead to code that no first screen needs. A module runs when something of it is first used, so each use waits here. */
const resetOfflineData = async () => {
  // Both run side by side. If one fails, the promise rejects at once while the other still goes
  // on, so a rejection doesn't mean that both have stopped.
  await Promise.all([offlineSyncManager.reset({ throwOnFailure: true }), removeAllChats()]);
};
/**
 * A failed removal of the chats doesn't reject. It adds 'chats' to the list that
 * deleteLocalReportData returned, so the caller finds what is left over in one place. The chats
 * are reached only after the reports' deletion has resolved.
 */
const deleteLocalReports = async () => {
  const { failures } = await deleteLocalReportData();
  // The chats from before the account go together with the reports from then.
  await removeAllChats().catch(() => failures.push('chats'));
  return { failures };
};
const holdSending = () => offlineSyncManager.holdForQuestion();
const sendWithdrawals = () => sendLastWithdrawals();
const areChatWordsThere = () => hasChatWords();
const countCases = () => countSentCases();
// Registered at module load, so that it doesn't depend on which provider is mounted when a reset
// comes.
registerAppResetHandler((reason) => resetOnlineAssistant(reason));

export function App() {
  // The first three flags together let the splash go. isMaintained only chooses between launch
  // screen and navigator, so slow maintenance shows the launch screen instead of holding the
  // splash.
  const [canBegin, setBegin] = useState(false);
  const [isLaidOut, setLaidOut] = useState(false);
  const [isThemeHydrated, setThemeHydrated] = useState(false);
  const [isMaintained, setMaintained] = useState(false);

  useEffect(() => {
    let isMounted = true;
    void Promise.all([fontsReady, resumeHold()]).then(() => isMounted && setBegin(true));
    // The delay counts from the mount, alongside the loading of the fonts, not after it. The
    // navigator waits for the delay and for the maintenance itself.
    const timer = setTimeout(
      () => void runStartupMaintenance().then(() => isMounted && setMaintained(true)),
      STARTUP_MAINTENANCE_DELAY_MS,
    );
    return () => {
      isMounted = false;
      clearTimeout(timer);
    };
  }, []);

  // Its first refresh is a minute away, and checking the build's settings for it takes time that the first screen needs.
  useEffect(() => startAfterFirstScreen(() => startRuntimeConfigRefreshLoop(noteFailedRefresh)), []);

  // canBegin has to come first, because the tree that reports the other two isn't drawn before it.
  // If the layout is done but the theme is still being read, the splash stays and hides the
  // colours that may yet change.
  const canShow = canBegin && isLaidOut && isThemeHydrated;
  useEffect(() => {
    if (canShow) launch.hideSplash();
  }, [canShow]);

  // The providers mount only from here on, so their effects start after resumeHold has finished.
  // The hooks stand above this return because React needs the same hooks in every render.
  if (!canBegin) return null;
  return (
    <SafeAreaProvider initialMetrics={initialWindowMetrics}>
      <SimpleThemeProvider>
        <LanguageProvider>
          <OnlineProvider startFollowing={startAfterFirstScreen}>
            <AuthProvider
              {...{ resetOfflineData, deleteLocalReports, holdSending, sendWithdrawals }}
              hasChatWords={areChatWordsThere}
              countSentCases={countCases}
            >
              <OnboardingProvider>
                <ToastProvider>
                  <AppContent
                    onFirstLayout={() => setLaidOut(true)}
                    onThemeHydrated={() => setThemeHydrated(true)}
                    startupMaintenanceReleased={isMaintained}
                  />
                </ToastProvider>
              </OnboardingProvider>
            </AuthProvider>
          </OnlineProvider>
        </LanguageProvider>
      </SimpleThemeProvider>
    </SafeAreaProvider>
  );
}

/** The launch screen until everything that decides the first real screen is known; again whenever it has to be re-read. */
export function AppContent({
  onFirstLayout,
  onThemeHydrated,
  startupMaintenanceReleased,
}: {
  onFirstLayout: () => void;
  onThemeHydrated: () => void;
  startupMaintenanceReleased: boolean;
}) {
  const { isThemeHydrated } = useTheme();
  const { isHydrated: isAuthHydrated, session } = useAuth();
  const { goOn } = useToast();
  const insets = useInsets();
  const isOnboardingHydrated = useOnboarding().isHydrated;
  // App passes a new function each time it renders, so this effect can run again after the theme
  // is ready. That does no harm: setting a flag to true twice changes nothing.
  useEffect(() => {
    if (isThemeHydrated) onThemeHydrated();
  }, [isThemeHydrated, onThemeHydrated]);

  // Some reports could not be sent before somebody signed in.
  const token = session?.access_token;
  // Runs for a session that was restored as well as for a new one, and again when the token
  // changes. A failure is only noted; from here the next attempt comes with the next token.
  useEffect(() => {
    if (token) sendWaitingReports().catch((error) => noteFailure('waiting reports could not be sent', error));
  }, [token]);
  // Gets undefined as long as nobody is signed in.
  useWaitingWithdrawals(session?.user.id);

  return (
    <View style={styles.fill} onLayout={onFirstLayout} onTouchStart={goOn} onTouchEnd={noteTap}>
      <GlobalConfirm />
      <WindowInsets value={insets}>
        {startupMaintenanceReleased && isAuthHydrated && isOnboardingHydrated ? (
          <RootNavigator onReady={onFirstScreen} />
        ) : (
          <LaunchScreen />
        )}
      </WindowInsets>
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
