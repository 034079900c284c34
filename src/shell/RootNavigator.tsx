// The outermost navigator. Which screens it has depends on who is signed in and whether the first run is complete.
import { createNavigationContainerRef, NavigationContainer, type NavigationState } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { isDecoyHeld, useDecoyHold } from '~/core/decoyHold';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { loadVibrationCues } from '~/core/vibrationCues';
import { isMeasurementEnabled } from '~/features/measurement/measurement';
import { useOnboarding } from '~/features/onboarding/OnboardingProvider';
import { armQuickExit } from '~/features/safety/armQuickExit';
import { DecoyModeDetector } from '~/features/safety/DecoyModeDetector';
import { QuickExitManager } from '~/features/safety/QuickExitManager';
import { useAuth } from '~/features/session/AuthProvider';
import {
  clearHeldAuthLink,
  decideHeldLinkOpen,
  heldAuthLinkInfo,
  onAuthLinkHeld,
  screenForHeldLink,
} from '~/features/session/authLinks';
import { connectOutcomeToast, handleLocalGuestIndicatorPress } from '~/features/session/guestPrompts';
import { LocalOnlyIndicator } from '~/features/session/LocalOnlyIndicator';
import { isAnonymousAccountUser } from '~/features/session/sessionChange';
import { useLanguage } from '~/i18n/LanguageProvider';
import { getModeratedTestCopy } from '~/i18n/measurementCopy';
import { SHELL_COPY } from '~/i18n/shellCopy';
import { QUICK_EXIT_RESET_STATE, resetToCalculatorDecoy } from '~/navigation/resetToCalculator';
import type { RootStackParamList } from '~/navigation/routes';
import { appearance } from '~/phone/appearance';
import { links } from '~/phone/links';
import { IconButton, useToast } from '~/ui';
import { SecondTapShield } from '~/ui/actions/SecondTapShield';
import { LayerGestures } from '~/ui/panels/ModalLayer';
import { useTellStripsHeight } from '~/ui/states/Toast';
import { AppText } from '~/ui/text/AppText';
import { withAppFont } from '~/ui/theme/fonts';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { koraLuneTokens } from '~/ui/theme/tokens';
import { behindCalculator } from './behindCalculator';
import { LaunchScreen } from './LaunchScreen';
import { buildLinkingOptions, followLink } from './linking';
import { isCalculatorInFront, shouldClearNavigationState, shouldPersistNavigationState } from './navigationState';
import { buildNavigationTheme } from './navigationTheme';
import { RootHeaderRight } from './RootHeaderRight';
import { resolveRootStage } from './rootStage';
import { inScreenBoundary, ScreenFailed } from './ScreenBoundary';
import { inLanguage, ROOT_SCREENS, rootScreens } from './screens';
import { useBrowserBack } from './useBrowserBack';
import { useSavedPlace } from './useSavedPlace';
import { LOCAL_GUEST, useShownPerson } from './useShownPerson';

const Stack = createNativeStackNavigator<RootStackParamList>();
const { typography, spacing } = koraLuneTokens;
/**
 * Worked out once at module load. Only the family and the size go on to the header; the rest of
 * the token is left out.
 */
const { fontFamily, fontSize } = withAppFont(typography.titleMedium);
const HEADER_TITLE = { fontFamily, fontSize };
/** So that the longest title has its room, too. */
const NARROW_HEADER_TITLE = { fontFamily, fontSize: 15 };

/**
 * The require runs when the function is called, not when this module loads. It is also the
 * fallback for any entry of rootScreens that has no loader of its own.
 */
const loadTabs = () => require('./BottomTabs').BottomTabs;
/**
 * Typed as a component that returns null: it is mounted for what it does, and draws nothing.
 */
const loadHiddenRecording = (): (() => null) => require('~/features/safety/useStealthMode').HiddenRecording;

/**
 * Account and onboarding state are turned into a stage and a containerKey, and the key decides
 * which NavigationContainer is mounted. A new key throws the old navigation tree away and starts
 * another from its own initialState. The container reports back through onReady and onStateChange
 * into `front`, which in turn decides whether the strips are shown and whether a failed screen
 * counts as a failed start.
 */
export function RootNavigator({ onReady }: { onReady?: () => void }) {
  'use no memo';
  const { session, isLocalGuest, person, isAuthProvisional, isHydrated, isConnecting, connectWithoutAccount } =
    useAuth();
  const onboarding = useOnboarding();
  const { colors, colorScheme } = useTheme();
  const { languageCode } = useLanguage();
  const { width } = appearance.useWindow();
  const toast = useToast();
  const tellStripsHeight = useTellStripsHeight();
  // One ref object serves every container that is mounted in turn, so callbacks can keep it across
  // a change of key. Between two containers it may not be ready, which is why its users ask
  // isReady() first.
  const [container] = useState(() => createNavigationContainerRef<RootStackParamList>());
  // Read once at mount, so the linking options and the list of screens agree for as long as this
  // component lives.
  const [isMeasuring] = useState(isMeasurementEnabled);
  // The linking options are built once and would otherwise keep the first privacy notice. They
  // read it through this ref, which the effect below brings up to date.
  const privacyNotice = useRef(onboarding.privacyNotice);
  const [linking] = useState(() => buildLinkingOptions(isMeasuring, () => privacyNotice.current));
  // Holds the containerKey whose start failed, not a plain flag, so that a failure for one person
  // does not affect the screens of the next.
  const [failedStart, setFailedStart] = useState<string>();
  // The last report from a container, tagged with its key so that a report from the one before can
  // be told apart. `screen` is missing after onReady and is filled by the first state change;
  // noteFailedScreen relies on that.
  const [front, setFront] = useState<{ containerKey: string; isCalculator: boolean; screen?: string }>();

  const isHeld = useDecoyHold();

  const { isStorageUnavailable } = onboarding;
  const user = {
    hasSession: session !== null,
    isLocalGuest,
    isOnboardingComplete: onboarding.isComplete,
  };
  // The identity is the account's id when there is a session, a fixed marker for a local guest,
  // and null for nobody. With storage unavailable, persists is false whatever the user's state.
  const here = useShownPerson(
    {
      stage: resolveRootStage({ ...user, isStorageUnavailable }),
      person,
      identity: session?.user.id ?? (isLocalGuest ? LOCAL_GUEST : null),
      persists: !isStorageUnavailable && shouldPersistNavigationState(user),
      mayClear: shouldClearNavigationState({ isAuthProvisional, isStorageUnavailable }),
    },
    isHeld || front?.isCalculator === true,
  );
  const { stage, containerKey } = here;

  useEffect(() => {
    privacyNotice.current = onboarding.privacyNotice;
  }, [onboarding.privacyNotice]);

  const place = useSavedPlace(linking, here);
  const openHeldLink = useHeldLinks(container, containerKey);
  // The containerKey is part of the string, so a change of container counts as another screen even
  // while no route key has been reported.
  const showsGuest = useStaysOnScreen(isLocalGuest && stage === 'main', `${containerKey} ${front?.screen}`);
  useArmedQuickExit();
  useBrowserBack(container);
  // Whatever was just drawn: while the app is to be hidden, the calculator takes its place.
  useLayoutEffect(() => {
    // The effect has no dependency list and runs after every render; without the check for the
    // calculator, each run would reset the navigation again. A container that isn't ready yet
    // needs no reset, because it gets the calculator as its initialState. Until the calculator has
    // been reported in front, the root view is not displayed.
    if (!isHeld || !container.isReady() || isCalculatorInFront(container.getRootState())) return;
    resetToCalculatorDecoy(container);
  });

  useEffect(
    () =>
      links.onOpened((url) => {
        // Asks for the hold at the moment the link arrives. The effect isn't run again when isHeld
        // changes, so the rendered value could be out of date here.
        const isDecoyInFront =
          isDecoyHeld() || (container.isReady() && container.getCurrentRoute()?.name === 'Calculator');
        if (container.isReady() && !isDecoyInFront) followLink(url, linking, container);
      }),
    [container, linking],
  );

  // Nothing may be mounted before all three are ready: a container reads its initialState only
  // when it mounts, so a place restored later would be ignored. Every hook has to stay above this
  // return.
  if (!isHydrated || !onboarding.isHydrated || !place.isReady) {
    const { restoring, restoringSw } = SHELL_COPY.launch;
    return <LaunchScreen message={languageCode === 'sw' ? restoringSw : restoring} />;
  }

  // Used where no state is restored. In onboarding it is the next step, or PrivacyPromise when
  // there is none; any stage other than main and onboarding starts at Landing.
  const initialRouteName =
    stage === 'main' ? 'MainTabs' : stage === 'onboarding' ? (onboarding.nextStep ?? 'PrivacyPromise') : 'Landing';
  const quickExitGesture = QuickExitManager.getInstance().getPanResponder().panHandlers;
  // Also changes the container's key, from `k` to `k-anew`. The new key forces a remount, without
  // which the emptied initialState would have no effect.
  const opensAnew = failedStart === containerKey;
  // The hold comes first: even a start that failed must open on the calculator while the app is
  // hidden. An undefined state lets the navigator begin at initialRouteName.
  const initialState = isHeld ? QUICK_EXIT_RESET_STATE : opensAnew ? undefined : place.initialState;
  // Until the container with this key has reported, the answer comes from the state it is about to
  // start with. That way the strips are not drawn for the first frame over a calculator.
  const isCalculator = front?.containerKey === containerKey ? front.isCalculator : isCalculatorInFront(initialState);
  // The strips are removed before the calculator appears; the container reports the change only afterwards.
  const isHidden = isHeld || isCalculator;
  // Asked for on each render, but require returns the cached module, so the component keeps its
  // identity and is not remounted.
  const HiddenRecording = stage === 'main' ? loadHiddenRecording() : null;
  const guest = isConnecting ? 'connecting' : 'local-only';
  // The strip can outlast guest mode, so this covers more than guests. A guest who connects goes
  // from 'local-only' to 'connecting' and then, with an anonymous account, to 'connected', which
  // stays readable until another screen opens.
  const connection = isLocalGuest ? guest : isAnonymousAccountUser(session?.user) ? 'connected' : 'signed-in';

  /** When the place that the app brings back can't be shown, it opens as if there were none. */
  function noteFailedScreen() {
    // onReady leaves `screen` undefined, so a value means that the navigation state has changed
    // since the start. A screen that fails after that is not the fault of the restored place, and
    // the person keeps their position.
    const hasMoved = front?.containerKey === containerKey && front.screen !== undefined;
    if (place.initialState && !hasMoved && !isHidden) setFailedStart(containerKey);
  }

  async function connectLocalGuest() {
    const outcome = await handleLocalGuestIndicatorPress({
      ask: (options) => confirmCenter.request(options),
      connect: connectWithoutAccount,
      // The answer to the dialog can come after the container was replaced, hence the check before
      // navigating.
      openSignIn: () => container.isReady() && container.navigate('Auth', { action: 'sign-in' }),
    });
    // Some outcomes have no message, and then no toast is shown.
    const request = connectOutcomeToast(outcome);
    if (request) toast.show(request);
  }

  return (
    <NavigationContainer
      key={opensAnew ? `${containerKey}-anew` : containerKey}
      ref={container}
      theme={buildNavigationTheme(colorScheme, colors)}
      initialState={initialState}
      onReady={() => {
        links.forgetInitial();
        setFront({ containerKey, isCalculator: isCalculatorInFront(container.getRootState()) });
        // A link that was kept before the container was ready gets its first chance here.
        openHeldLink();
        onReady?.();
      }}
      onStateChange={(state) => {
        // The key names one opened instance of a route, not the route itself: the same screen
        // pushed twice has two keys, while a change of params alone keeps the key and leaves the
        // toast in place.
        const screen = container.getCurrentRoute()?.key;
        // Has to be compared before setFront below records the new screen.
        if (screen !== front?.screen) toast.leaveScreen();
        setFront({ containerKey, isCalculator: isCalculatorInFront(state), screen });
        if (state) place.save(state as NavigationState);
        // Tried after every change, because the route in front is part of the decision: a link
        // refused on one screen may be allowed on the next.
        openHeldLink();
      }}
    >
      <ScreenFailed value={noteFailedScreen}>
        <LayerGestures value={quickExitGesture}>
          <View style={isHeld && !isCalculator ? styles.gone : styles.fill} {...quickExitGesture}>
            {HiddenRecording && <HiddenRecording />}
            <View onLayout={({ nativeEvent }) => tellStripsHeight(nativeEvent.layout.height)}>
              {isMeasuring && !isHidden && <MeasurementBanner languageCode={languageCode} />}
              {showsGuest && !isHidden && (
                <LocalOnlyIndicator connection={connection} onPress={() => void connectLocalGuest()} />
              )}
            </View>
            {/* The strips above already keep clear of the status bar, so the screens below measure their own insets. */}
            <SafeAreaProvider>
              <Stack.Navigator
                initialRouteName={initialRouteName}
                UNSTABLE_router={behindCalculator}
                screenLayout={inScreenBoundary}
                screenOptions={({ navigation }) => ({
                  // A link opens its screen with nothing below it to go back to.
                  headerLeft:
                    stage === 'main' && !navigation.canGoBack()
                      ? () => (
                          <IconButton
                            icon="home-outline"
                            accessibilityLabel={SHELL_COPY.toHome}
                            onPress={() => navigation.reset({ index: 0, routes: [{ name: 'MainTabs' }] })}
                          />
                        )
                      : undefined,
                  headerStyle: { backgroundColor: colors.background },
                  headerTintColor: colors.foreground,
                  headerTitleStyle: width < 340 ? NARROW_HEADER_TITLE : HEADER_TITLE,
                  contentStyle: { backgroundColor: colors.background },
                  headerRight: () => <RootHeaderRight />,
                })}
              >
                {rootScreens(stage, isMeasuring).map(({ name, load, title }) => (
                  <Stack.Screen
                    key={name}
                    name={name}
                    getComponent={load ?? loadTabs}
                    options={{
                      // Without one, the way back to the tabs would be called by the route's name.
                      title: title ? inLanguage(title, languageCode) : '',
                      headerShown: title !== null,
                      // Without this the previous screen would slide away visibly.
                      animation: name === 'Calculator' ? 'none' : undefined,
                    }}
                  />
                ))}
              </Stack.Navigator>
              <SecondTapShield key={front?.screen} />
            </SafeAreaProvider>
          </View>
        </LayerGestures>
      </ScreenFailed>
    </NavigationContainer>
  );
}

/** True while it is wanted, and then until another screen opens: going at once would move what can be pressed. */
function useStaysOnScreen(isWanted: boolean, screen: string): boolean {
  const [shownOn, setShownOn] = useState<string | null>(null);
  // Wanted on 'k a', it remembers 'k a'. When it is no longer wanted there, shownOn still equals
  // the screen and the result stays true. On 'k b' neither side holds, so it becomes null, and
  // going back to 'k a' doesn't revive it.
  const now = isWanted || shownOn === screen ? screen : null;
  // Setting state while rendering is allowed here because it settles: React renders again at once,
  // and in that pass now equals shownOn.
  if (now !== shownOn) setShownOn(now);
  return now !== null;
}

type Container = ReturnType<typeof createNavigationContainerRef<RootStackParamList>>;

/**
 * Opens the screen for an e-mail link that was kept, as soon as that is safe. It does so once for each link and set of
 * screens.
 */
function useHeldLinks(container: Container, containerKey: string): () => void {
  // A ref, because noting an opened link must not cause a render. An entry for another
  // containerKey is passed on as null, so a link that is still held can open again in the new set
  // of screens.
  const opened = useRef<{ containerKey: string; receivedAt: number } | null>(null);
  const open = () => {
    const link = heldAuthLinkInfo();
    const decision = decideHeldLinkOpen({
      link,
      openedAt: opened.current?.containerKey === containerKey ? opened.current.receivedAt : null,
      isNavigationReady: container.isReady(),
      currentRoute: container.isReady() ? container.getCurrentRoute()?.name : undefined,
      isDecoyActive: DecoyModeDetector.getInstance().isDecoyActive(),
    });
    if (decision !== 'open' || !link) return;
    // Noted before navigating. The navigation ends in onStateChange, which calls this function
    // again, and by then the link has to count as opened.
    opened.current = { containerKey, receivedAt: link.receivedAt };
    container.navigate(screenForHeldLink(link.kind));
    // An unusable link is dropped as soon as its screen has been asked for. The other kinds stay
    // held here.
    if (link.kind === 'unusable') clearHeldAuthLink();
  };
  // Without a dependency list the listeners are renewed after each render, so they call the `open`
  // that knows the current containerKey. The cleanup runs first, which keeps it to one
  // subscription of each kind.
  useEffect(() => {
    const stopLinks = onAuthLinkHeld(open);
    const stopDecoy = DecoyModeDetector.getInstance().addListener((isActive) => {
      // When the decoy ends, a link that had to wait is tried without needing a navigation change.
      if (!isActive) open();
    });
    return () => {
      stopLinks();
      stopDecoy();
    };
  });
  return open;
}

/**
 * Runs once, and nothing waits for either promise. The calculator's code is loaded ahead only if
 * arming gave a status other than 'none'.
 */
function useArmedQuickExit() {
  useEffect(() => {
    void loadVibrationCues();
    // Loaded early, because quick exit must not wait for it.
    void armQuickExit().then((status) => status !== 'none' && ROOT_SCREENS.Calculator.load?.());
  }, []);
}

function MeasurementBanner({ languageCode }: { languageCode: string }) {
  const { colors } = useTheme();
  return (
    <View
      role="alert"
      accessibilityLiveRegion="polite"
      style={[styles.banner, { backgroundColor: colors.warningMuted, borderBottomColor: colors.warning }]}
    >
      <AppText type="labelSmall" style={styles.bannerText}>
        {getModeratedTestCopy(languageCode).enabledBanner}
      </AppText>
    </View>
  );
}

/**
 * `gone` hides the tree but keeps it mounted, so the container can still carry out the reset to
 * the calculator.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  gone: { display: 'none' },
  banner: {
    paddingHorizontal: spacing.gutter,
    paddingVertical: spacing.xs,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  bannerText: { textAlign: 'center' },
});
