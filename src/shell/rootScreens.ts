// The root screens of each stage. Tables only: a screen's code loads when it is first opened.
import type { ComponentType } from 'react';
import { withPrivacyPromiseGate } from '../features/onboarding/withPrivacyPromiseGate';
import { getRootRouteTitle } from '../i18n/languageCopy';
import { ACCOUNT_COPY } from '../i18n/productCopy';
import type { RootStackParamList } from '../navigation/routes';
import type { RootStage } from './rootStage';

/**
 * Lists the screens that the root navigator gets at a given stage, each with a way to fetch its
 * component and an optional title. The stage picks one of the name lists, and each name is then
 * joined with its loader and title from the tables. Components are handed out as functions, so
 * building the list loads no screen code.
 */
export type RootScreen = {
  name: keyof RootStackParamList;
  getComponent: () => ComponentType;
  /** Without a title the screen draws its own header, or none. */
  title?: string;
};

/**
 * Partial, so a route name without an entry still compiles; rootScreens gives it the pending
 * screen.
 */
const components: Partial<Record<keyof RootStackParamList, () => ComponentType>> = {
  // The require sits inside the function and runs on the first call. At the top of the file it
  // would load the screen at start.
  Landing: () => require('../features/account/LandingScreen').LandingScreen,
  Auth: once(() => withPrivacyPromiseGate('Auth', require('../features/account/AuthScreen').AuthScreen)),
  PrivacyPromise: () => require('../features/onboarding/PrivacyPromiseScreen').PrivacyPromiseScreen,
  PhoneSetup: once(() =>
    withPrivacyPromiseGate('PhoneSetup', require('../features/safety/PhoneSetupScreen').PhoneSetupScreen),
  ),
  ForgotPassword: () => require('../features/account/ForgotPasswordScreen').ForgotPasswordScreen,
  ResetPassword: () => require('../features/account/ResetPasswordScreen').ResetPasswordScreen,
  VerifyEmail: () => require('../features/account/VerifyEmailScreen').VerifyEmailScreen,
  Account: () => require('../features/account/AccountScreen').AccountScreen,
  MainTabs: () => require('./BottomTabs').BottomTabs,
  Cases: () => require('../features/cases/list/CaseTrackerScreen').CaseTrackerScreen,
  CaseDetail: () => require('../features/cases/detail/CaseDetailScreen').CaseDetailScreen,
  EscalationConfirmation: () =>
    require('../features/cases/detail/EscalationConfirmationScreen').EscalationConfirmationScreen,
  Settings: () => require('../features/settings/SettingsScreen').SettingsScreen,
  SafetySettings: () => require('../features/safety/SafetySettingsScreen').SafetySettings,
  TipsRights: () => require('../features/learn/TipsRightsScreen').TipsRightsScreen,
  AboutLegal: () => require('../features/settings/AboutLegalScreen').AboutLegalScreen,
  LanguageAccessibility: () => require('../features/settings/LanguageAccessibilityScreen').LanguageAccessibility,
  TestMeasurementConsent: () =>
    require('../features/settings/moderatedTest/TestMeasurementConsentScreen').TestMeasurementConsent,
  IssueReport: () => require('../features/settings/moderatedTest/IssueReportScreen').IssueReport,
  TestSessionSummary: () => require('../features/settings/moderatedTest/TestSessionSummaryScreen').TestSessionSummary,
  PrivacyData: () => require('../features/privacy/screen/PrivacyDataScreen').PrivacyData,
  Calculator: () => require('../features/safety/CalculatorScreen').CalculatorScreen,
};
/**
 * Also loaded only when called, like the screens it stands in for.
 */
const pending = (): ComponentType => require('./PendingScreen').PendingScreen;

/** A gate made anew on each call would remount its screen. */
function once(make: () => ComponentType): () => ComponentType {
  // Lives as long as the module, so later calls get the identical component type, which React
  // needs to keep a mounted screen.
  let made: ComponentType | undefined;
  return () => {
    made ??= make();
    return made;
  };
}

const SIGNED_OUT: (keyof RootStackParamList)[] = [
  'Landing',
  'Auth',
  'PrivacyPromise',
  'ForgotPassword',
  'ResetPassword',
  'VerifyEmail',
];
/**
 * Used for both onboarding and main. Landing is left out, as it belongs to the stages without a
 * person.
 */
const FULL: (keyof RootStackParamList)[] = [
  'PrivacyPromise',
  'PhoneSetup',
  'MainTabs',
  'Auth',
  'ForgotPassword',
  'ResetPassword',
  'VerifyEmail',
  'Account',
  'Cases',
  'CaseDetail',
  'EscalationConfirmation',
  'Settings',
  'SafetySettings',
  'PrivacyData',
  'LanguageAccessibility',
  'TestMeasurementConsent',
  'IssueReport',
  'TestSessionSummary',
  'TipsRights',
  'AboutLegal',
  'Calculator',
];
/**
 * These get no title at any stage. PhoneSetup is missing here because its header depends on the
 * stage.
 */
const OWN_HEADER = new Set<string>(['Landing', 'Auth', 'PrivacyPromise', 'MainTabs', 'Calculator']);
/**
 * Take precedence over getRootRouteTitle and don't vary with the language code.
 */
const ACCOUNT_TITLES: Partial<Record<keyof RootStackParamList, string>> = {
  ForgotPassword: ACCOUNT_COPY.forgotTitle,
  ResetPassword: ACCOUNT_COPY.resetTitle,
  VerifyEmail: ACCOUNT_COPY.verifyTitle,
  Account: ACCOUNT_COPY.accountTitle,
};

export function rootScreens(stage: RootStage, languageCode: string): RootScreen[] {
  // Unavailable storage offers the signed-out screens and the calculator: seven names instead of
  // six.
  const names =
    stage === 'signed-out'
      ? SIGNED_OUT
      : stage === 'storage-unavailable'
        ? [...SIGNED_OUT, 'Calculator' as const]
        : FULL;
  return names.map((name) => {
    // PhoneSetup has no title during onboarding, but gets one when opened again from the main
    // stage.
    const hasOwnHeader = OWN_HEADER.has(name) || (name === 'PhoneSetup' && stage === 'onboarding');
    return {
      name,
      getComponent: components[name] ?? pending,
      title: hasOwnHeader ? undefined : (ACCOUNT_TITLES[name] ?? getRootRouteTitle(name, languageCode)),
    };
  });
}
