// Screens as the app shows them: in a root stack, inside its providers, on the pretended phone.
import { createNavigationContainerRef, NavigationContainer, useRoute } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { render, waitFor } from '@testing-library/react-native';
import type { ComponentType } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { countSentCases } from '~/features/cases/countSentCases';
import { OnboardingProvider, useOnboarding } from '~/features/onboarding/OnboardingProvider';
import { AuthProvider, useAuth } from '~/features/session/AuthProvider';
import { LanguageProvider } from '~/i18n/LanguageProvider';
import type { RootStackParamList } from '~/navigation/routes';
import { GlobalConfirm } from '~/shell/GlobalConfirm';
import { OnlineProvider } from '~/shell/OnlineProvider';
import { ToastProvider } from '~/ui';
import { AppText } from '~/ui/text/AppText';

type Container = ReturnType<typeof createNavigationContainerRef<RootStackParamList>>;
/**
 * A route given as null is registered and shows only its name. One that is left out is not
 * registered, so nothing can navigate to it.
 */
type Routes = { [Name in keyof RootStackParamList]?: ComponentType | null };

/**
 * Made once, outside any component: a navigator created while rendering would be a new component
 * each time and would lose the state of its screens.
 */
const Stack = createNativeStackNavigator<RootStackParamList>();
/**
 * Given as initial metrics, since the provider would otherwise wait for the native side to measure
 * before it shows its children.
 */
const WINDOW = { frame: { x: 0, y: 0, width: 360, height: 740 }, insets: { top: 24, right: 0, bottom: 0, left: 0 } };

/** Opens the first route. One without a screen only tells its name. */
export async function renderScreens(routes: Routes): Promise<Container> {
  // Made before rendering and handed back, so that a test can navigate from outside the
  // components.
  const container: Container = createNavigationContainerRef();
  await render(
    <SafeAreaProvider initialMetrics={WINDOW}>
      <LanguageProvider>
        <OnlineProvider>
          <AuthProvider
            resetOfflineData={async () => {}}
            hasChatWords={async () => false}
            countSentCases={countSentCases}
            deleteLocalReports={async () => ({ failures: [] })}
            holdSending={() => () => {}}
            sendWithdrawals={async () => 0}
          >
            <OnboardingProvider>
              <ToastProvider>
                <GlobalConfirm />
                <Screens routes={routes} container={container} />
              </ToastProvider>
            </OnboardingProvider>
          </AuthProvider>
        </OnlineProvider>
      </LanguageProvider>
    </SafeAreaProvider>,
  );
  // Rendering ends before the navigator is there, because `Screens` shows nothing until the stored
  // state has been read. Waiting here lets the caller navigate at once.
  await waitFor(() => expect(container.isReady()).toBe(true), { timeout: 4000 });
  return container;
}

/**
 * A component of its own because its two hooks need the providers that `renderScreens` puts around
 * it.
 */
function Screens({ routes, container }: { routes: Routes; container: Container }) {
  const auth = useAuth();
  const onboarding = useOnboarding();
  // Holds back the whole navigator, so the screens first mount when session and onboarding are
  // both known.
  if (!auth.isHydrated || !onboarding.isHydrated) return null;
  // No initial route is named, so the stack opens the first key of `routes`. The order in which a
  // test writes them therefore matters.
  return (
    <NavigationContainer ref={container}>
      <Stack.Navigator screenOptions={{ headerShown: false }}>
        {(Object.keys(routes) as (keyof RootStackParamList)[]).map((name) => (
          <Stack.Screen key={name} name={name} component={routes[name] ?? NameOnly} />
        ))}
      </Stack.Navigator>
    </NavigationContainer>
  );
}

function NameOnly() {
  // For a route named Cases this shows "at Cases", which a test can look for after navigating.
  return <AppText>{`at ${useRoute().name}`}</AppText>;
}
