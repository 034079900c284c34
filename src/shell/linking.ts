// Which links open which screen. The app resolves them itself instead of leaving it to the navigation container,
// so that no link walks past the calculator and the preview behaves like the phone.
import {
  getActionFromState,
  getStateFromPath,
  type NavigationContainerRef,
  type NavigationState,
  type PartialState,
  type PathConfigMap,
} from '@react-navigation/native';
import type { PrivacyNoticeRecord } from '~/features/onboarding/onboardingDocument';
import { gateLinkStateBeforePrivacyPromise } from '~/features/onboarding/privacyPromise';
import { canUnlockCalculator } from '~/features/safety/useCanUnlockCalculator';
import { APP_LINK_PREFIXES, shouldLetNavigationHandleUrl } from '~/features/session/authLinks';
import { resetToCalculatorDecoyIfUnlockable } from '~/navigation/resetToCalculator';
import type { RootStackParamList } from '~/navigation/routes';
import { isCalculatorInFront } from './navigationState';
import { REPORT_SCREENS, ROOT_SCREENS, type Screen, screensOf, TAB_SCREENS } from './screens';

type LinkState = PartialState<NavigationState>;
type LinkingConfig = { screens: PathConfigMap<RootStackParamList> };
export type AppLinking = {
  prefixes: readonly string[];
  filter: (url: string) => boolean;
  config: LinkingConfig;
  getStateFromPath: (path: string, config?: LinkingConfig) => LinkState | undefined;
};

const pathsOf = (screens: readonly { name: string; path: Screen['path'] }[]) =>
  Object.fromEntries(screens.flatMap(({ name, path }) => (path === null ? [] : [[name, path]])));

export function buildLinkingConfig(isMeasurementEnabled: boolean): LinkingConfig {
  const root = screensOf(ROOT_SCREENS).filter(({ isMeasurement }) => isMeasurementEnabled || !isMeasurement);
  return {
    screens: {
      ...pathsOf(root),
      MainTabs: {
        screens: { ...pathsOf(screensOf(TAB_SCREENS)), Report: { screens: pathsOf(screensOf(REPORT_SCREENS)) } },
      },
    },
  };
}

export function buildLinkingOptions(
  isMeasurementEnabled: boolean,
  getPrivacyNotice: () => PrivacyNoticeRecord | null = () => null,
): AppLinking {
  return {
    prefixes: APP_LINK_PREFIXES,
    filter: shouldLetNavigationHandleUrl,
    config: buildLinkingConfig(isMeasurementEnabled),
    getStateFromPath: (path, config) =>
      gateLinkStateBeforePrivacyPromise(getStateFromPath(pathAlone(path), config), getPrivacyNotice()),
  };
}

/** Screens show some of their parameters, and whoever makes a link could put any words into those after the path. */
const pathAlone = (path: string) => path.replace(/[?#].*$/s, '');

/** The screen that a link opens; `undefined` for links that open none. */
export function resolveLink(url: string, { prefixes, filter, config, getStateFromPath }: AppLinking) {
  const prefix = prefixes.find((candidate) => url.toLowerCase().startsWith(candidate));
  if (prefix === undefined || !filter(url)) return undefined;
  return getStateFromPath(url.slice(prefix.length), config);
}

/**
 * Follows a link in the running app; a screen that the current stage doesn't have is left alone. A link to the calculator is
 * a quick exit like any other.
 */
export function followLink(
  url: string,
  linking: AppLinking,
  container: NavigationContainerRef<RootStackParamList>,
): void {
  const state = resolveLink(url, linking);
  const root = container.getRootState();
  if (!root || !state?.routes.every((route) => root.routeNames.includes(route.name))) return;
  if (isCalculatorInFront(state)) {
    void resetToCalculatorDecoyIfUnlockable(container, canUnlockCalculator);
    return;
  }
  const action = getActionFromState(state, linking.config);
  if (action) container.dispatch({ target: root.key, ...action });
  else container.resetRoot(state);
}
