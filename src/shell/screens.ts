// The one table of the app's screens. Links, titles and navigators are made from it, so a new screen is one entry here,
// beside its name and parameters in navigation/routes.ts. A screen's code loads when it is first opened.
import type { PathConfig } from '@react-navigation/native';
import type { ComponentType } from 'react';
import { withPrivacyPromiseGate } from '~/features/onboarding/withPrivacyPromiseGate';
import { ACCOUNT_COPY } from '~/i18n/accountCopy';
import { type LanguageCode, normalizeSelectableLanguageCode } from '~/i18n/languages';
import { SETTINGS_COPY, type SettingsCopy } from '~/i18n/settingsCopy';
import type { MainTabParamList, ReportStackParamList, RootStackParamList } from '~/navigation/routes';
import type { RootStage } from './rootStage';

/**
 * Describes each screen of the app once: its link path, title, loader and the rules for when it is
 * offered or restored. Three tables cover the root stack, the tabs and the report's stack, and
 * screensOf turns any of them into a list with names. rootScreens narrows the root list to a
 * stage, while navigationState.ts reads the flags to decide what may come back after a restart.
 * Loaders call require only when run, so reading the tables loads no screen code. A text holds one
 * string per language, and inLanguage picks from it.
 */
type Text = Readonly<Record<LanguageCode, string>>;

export type Screen = {
  /** The path of links that open it; null where no link does. */
  path: string | Pick<PathConfig<object>, 'path' | 'alias'> | null;
  /** In the header; null for a screen that draws its own header, or none. */
  title: Text | null;
  /** Null for the tabs and the report's stack: the navigator around them names them. */
  load: (() => ComponentType) | null;
};

type RootScreen = Screen & {
  /** Left out: whenever somebody is here, with or without an account. */
  stages?: readonly RootStage[];
  /** Shown once, before the app is used: it is never restored, and has no header then. */
  isFirstRun?: boolean;
  /** Opened by a link from a mail. It is never restored: no link outlives the app. */
  isOfLink?: boolean;
  /** Only builds for moderated tests have it. */
  isMeasurement?: boolean;
};

/**
 * Narrows title to a text that is never null, and adds what the tab bar and header show.
 */
type TabScreen = Screen & { title: Text; label: Text; subtitle: Text; icon: string };

type ReportScreen = Screen & {
  /**
   * Narrowed so that null is ruled out: each step of the report has a component of its own.
   */
  load: () => ComponentType;
  /** Restored only while its draft exists. */
  needsDraft?: boolean;
  /** Not restored once its draft is final, unless a finished step is being edited. */
  endsWithDraft?: boolean;
};

/**
 * The default in rootScreens for an entry without stages.
 */
const SOMEBODY_HERE: readonly RootStage[] = ['onboarding', 'main'];
/**
 * Unavailable storage counts as nobody here, because it can't be told who the person is.
 */
const NOBODY_HERE: readonly RootStage[] = ['signed-out', 'storage-unavailable'];
/**
 * Joined from the two lists above. A new stage has to be added to one of them, or even the screens
 * marked with this list would be missing there.
 */
const ALWAYS: readonly RootStage[] = [...NOBODY_HERE, ...SOMEBODY_HERE];

/** The screen is called like the row that leads to it. */
const settingsRow = (row: keyof SettingsCopy): Text => ({ en: SETTINGS_COPY.en[row], sw: SETTINGS_COPY.sw[row] });
/**
 * Puts the same string under both languages, for copy that exists in one language only.
 */
const untranslated = (text: string): Text => ({ en: text, sw: text });

/** A gate made anew on each call would remount its screen. */
function once(make: () => ComponentType): () => ComponentType {
  // Filled on the first call and kept as long as the module lives, so each later call returns the
  // identical component type.
  let made: ComponentType | undefined;
  return () => {
    made ??= make();
    return made;
  };
}

/**
 * Keyed by the parameter list, so a route without an entry, or an entry without a route, doesn't
 * compile. The order of the entries is the order of the list that rootScreens returns.
 */
export const ROOT_SCREENS: Readonly<Record<keyof RootStackParamList, RootScreen>> = {
  Landing: {
    path: '',
    title: null,
    stages: NOBODY_HERE,
    // The require has to stay inside the function; outside it, the screen's code would load
    // together with this table.
    load: () => require('~/features/account/LandingScreen').LandingScreen,
  },
  Auth: {
    path: 'auth/:action?',
    title: null,
    stages: ALWAYS,
    load: once(() => withPrivacyPromiseGate('Auth', require('~/features/account/AuthScreen').AuthScreen)),
  },
  PrivacyPromise: {
    path: 'privacy-promise',
    title: untranslated(''),
    stages: ALWAYS,
    isFirstRun: true,
    // As a first-run screen it is dropped from a saved state, and rootScreens sets its title to
    // null outside the main stage.
    load: () => require('~/features/onboarding/PrivacyPromiseScreen').PrivacyPromiseScreen,
  },
  PhoneSetup: {
    path: { path: 'setup', alias: ['onboarding', 'permissions', 'stealth-setup', 'splash', 'getting-started'] },
    title: { en: 'Phone setup', sw: 'Kuandaa simu' },
    isFirstRun: true,
    load: once(() =>
      withPrivacyPromiseGate('PhoneSetup', require('~/features/safety/PhoneSetupScreen').PhoneSetupScreen),
    ),
  },
  ForgotPassword: {
    path: null,
    title: untranslated(ACCOUNT_COPY.forgotTitle),
    stages: ALWAYS,
    // No link opens it, yet it may be restored, as it carries neither isFirstRun nor isOfLink.
    load: () => require('~/features/account/ForgotPasswordScreen').ForgotPasswordScreen,
  },
  ResetPassword: {
    path: null,
    title: untranslated(ACCOUNT_COPY.resetTitle),
    stages: ALWAYS,
    isOfLink: true,
    // Offered at each stage, so a mail's link can open it whether or not somebody is signed in.
    load: () => require('~/features/account/ResetPasswordScreen').ResetPasswordScreen,
  },
  VerifyEmail: {
    path: null,
    title: untranslated(ACCOUNT_COPY.verifyTitle),
    stages: ALWAYS,
    isOfLink: true,
    load: () => require('~/features/account/VerifyEmailScreen').VerifyEmailScreen,
  },
  UnusableLink: {
    path: null,
    title: untranslated(''),
    stages: ALWAYS,
    isOfLink: true,
    load: () => require('~/features/account/InvalidLinkScreen').InvalidLinkScreen,
  },
  MainTabs: {
    path: null,
    title: null,
    load: null,
  },
  Account: {
    path: null,
    title: untranslated(ACCOUNT_COPY.accountTitle),
    // Without stages it is offered in onboarding and main only.
    load: () => require('~/features/account/AccountScreen').AccountScreen,
  },
  Cases: {
    path: 'cases',
    title: { en: 'Cases', sw: 'Kesi' },
    // Saved stacks may hold this screen several times; navigationState.ts folds them by the
    // literal name, so a rename has to reach there too.
    load: () => require('~/features/cases/list/CaseTrackerScreen').CaseTrackerScreen,
  },
  CaseDetail: {
    path: 'case/:caseId',
    title: { en: 'Case Details', sw: 'Maelezo ya Kesi' },
    load: () => require('~/features/cases/detail/CaseDetailScreen').CaseDetailScreen,
  },
  // Like the report's step of this name it is restored only while its draft exists.
  StatementReview: {
    path: null,
    title: { en: 'Review Statement', sw: 'Kagua Taarifa' },
    // The same component as the report's step. The draft rule is not in this entry: the restore
    // check looks the name up in REPORT_SCREENS, so the two names have to stay equal.
    load: () => require('~/features/review/statement/StatementReviewScreen').StatementReviewScreen,
  },
  EscalationConfirmation: {
    path: 'case/:caseId/confirmation',
    title: { en: 'Report status', sw: 'Hali ya ripoti' },
    // Its path extends that of CaseDetail, and both take the case from the caseId part.
    load: () => require('~/features/cases/detail/EscalationConfirmationScreen').EscalationConfirmationScreen,
  },
  Settings: {
    path: 'settings',
    title: settingsRow('settingsEyebrow'),
    load: () => require('~/features/settings/SettingsScreen').SettingsScreen,
  },
  SafetySettings: {
    path: 'settings/safety',
    title: settingsRow('safetySettings'),
    // Some modules export their screen without the ending Screen, so the name after require can
    // differ from the file's name.
    load: () => require('~/features/safety/SafetySettingsScreen').SafetySettings,
  },
  PrivacyData: {
    path: 'settings/privacy',
    title: settingsRow('privacyData'),
    load: () => require('~/features/privacy/screen/PrivacyDataScreen').PrivacyData,
  },
  LanguageAccessibility: {
    path: 'settings/accessibility',
    title: settingsRow('languageAccessibility'),
    load: () => require('~/features/settings/LanguageAccessibilityScreen').LanguageAccessibility,
  },
  TestMeasurementConsent: {
    path: 'settings/moderated-test',
    title: { en: 'Moderated Test', sw: 'Jaribio Linalosimamiwa' },
    isMeasurement: true,
    // Left out of the root list unless rootScreens is told that measurement is enabled; the two
    // entries below follow the same rule.
    load: () => require('~/features/settings/moderatedTest/TestMeasurementConsentScreen').TestMeasurementConsent,
  },
  IssueReport: {
    path: 'settings/moderated-test/issue',
    title: { en: 'Report a Product Issue', sw: 'Ripoti Tatizo la Programu' },
    isMeasurement: true,
    load: () => require('~/features/settings/moderatedTest/IssueReportScreen').IssueReport,
  },
  TestSessionSummary: {
    path: 'settings/moderated-test/summary',
    title: { en: 'Local Test Data', sw: 'Data ya Jaribio la Kifaa' },
    isMeasurement: true,
    load: () => require('~/features/settings/moderatedTest/TestSessionSummaryScreen').TestSessionSummary,
  },
  TipsRights: {
    path: 'settings/tips',
    title: settingsRow('tipsRights'),
    load: () => require('~/features/learn/TipsRightsScreen').TipsRightsScreen,
  },
  AboutLegal: {
    path: 'settings/about',
    title: settingsRow('aboutLegal'),
    load: () => require('~/features/settings/AboutLegalScreen').AboutLegalScreen,
  },
  Calculator: {
    path: 'calculator',
    title: null,
    stages: ALWAYS,
    // Offered at each stage, even when storage is unavailable. isCalculatorInFront compares with
    // this literal name.
    load: () => require('~/features/safety/CalculatorScreen').CalculatorScreen,
  },
};

/** In the order of the tab bar. */
export const TAB_SCREENS: Readonly<Record<keyof MainTabParamList, TabScreen>> = {
  Home: {
    path: 'home',
    label: { en: 'Home', sw: 'Nyumbani' },
    title: { en: 'KoraLune', sw: 'KoraLune' },
    subtitle: { en: 'Safety command center', sw: 'Kituo cha usalama' },
    icon: 'shield-checkmark-outline',
    // Tabs carry no stages or restore flags. A saved state that names a tab missing from this
    // table is discarded as a whole.
    load: () => require('~/features/home/HomeScreen').HomeScreen,
  },
  Report: {
    path: null,
    label: { en: 'Report', sw: 'Ripoti' },
    title: { en: 'Report', sw: 'Ripoti' },
    subtitle: { en: 'Draft workspace', sw: 'Eneo la rasimu' },
    icon: 'document-text-outline',
    load: null,
  },
  Support: {
    path: 'support',
    label: { en: 'Support', sw: 'Msaada' },
    title: { en: 'Support', sw: 'Msaada' },
    subtitle: { en: 'Providers and guidance', sw: 'Watoa huduma na mwongozo' },
    icon: 'chatbubbles-outline',
    load: () => require('./SupportScreen').SupportScreen,
  },
  Learn: {
    path: 'learn',
    label: { en: 'Learn', sw: 'Jifunze' },
    title: { en: 'Learn', sw: 'Jifunze' },
    subtitle: { en: 'Rights, guides and resources', sw: 'Haki, mwongozo na nyenzo' },
    icon: 'book-outline',
    load: () => require('~/features/learn/LearnScreen').LearnScreen,
  },
};

/** The screens inside the Report tab. They draw their own headers. */
export const REPORT_SCREENS: Readonly<Record<keyof ReportStackParamList, ReportScreen>> = {
  ReportHome: {
    path: 'report',
    title: null,
    // Has no draft rule and so can always be restored. navigationState.ts falls back to it by name
    // when no other step of the report is left.
    load: () => require('~/features/report/ReportHubScreen').ReportHubScreen,
  },
  DraftOverview: {
    path: 'report/draft/:draftId?',
    title: { en: 'Incident Report', sw: 'Ripoti ya Tukio' },
    needsDraft: true,
    endsWithDraft: true,
    // The link may leave out the draft, but a restore may not: without a known draftId the screen
    // is dropped.
    load: () => require('~/features/report/DraftOverviewScreen').DraftOverviewScreen,
  },
  // A new report opens it without a draft.
  WhatHappened: {
    path: 'report/:draftId/what-happened',
    title: { en: 'What Happened', sw: 'Kilichotokea' },
    endsWithDraft: true,
    // needsDraft is left out on purpose, since it would drop a new report that has no draft yet.
    // The restore check handles this name itself and asks for the draft only when one is given.
    load: () => require('~/features/report/WhatHappenedScreen').WhatHappenedScreen,
  },
  WhereWhen: {
    path: 'report/:draftId/where-when',
    title: { en: 'Where & When', sw: 'Mahali na Wakati' },
    needsDraft: true,
    endsWithDraft: true,
    // Needs both flags: a deleted draft drops the screen, and a final one does too unless
    // editCompleted is true.
    load: () => require('~/features/report/WhereWhenScreen').WhereWhenScreen,
  },
  EvidenceDetail: {
    path: 'report/:draftId/evidence',
    title: { en: 'Evidence', sw: 'Ushahidi' },
    needsDraft: true,
    endsWithDraft: true,
    load: () => require('~/features/report/evidence/EvidenceDetailScreen').EvidenceDetailScreen,
  },
  ConsentGate: {
    path: 'report/:draftId/review',
    title: { en: 'Consent', sw: 'Idhini' },
    needsDraft: true,
    endsWithDraft: true,
    // The last step that closes with its draft. The three below lack endsWithDraft, so they are
    // restored for a final draft as long as it still exists.
    load: () => require('~/features/review/consent/ConsentGateScreen').ConsentGateScreen,
  },
  ReferralPicker: {
    path: 'report/:draftId/referral',
    title: { en: 'Find Support', sw: 'Tafuta Msaada' },
    needsDraft: true,
    load: () => require('~/features/review/referral/ReferralPickerScreen').ReferralPickerScreen,
  },
  EscalationForm: {
    path: 'report/:draftId/escalation',
    title: { en: 'Report Incident', sw: 'Ripoti Tukio' },
    needsDraft: true,
    // Still needs its draft: with a draftId that is not among the existing ones it is dropped,
    // final or not.
    load: () => require('~/features/review/escalation/EscalationFormScreen').EscalationFormScreen,
  },
  StatementReview: {
    path: 'report/:draftId/statement',
    title: { en: 'Review Statement', sw: 'Kagua Taarifa' },
    needsDraft: true,
    load: () => require('~/features/review/statement/StatementReviewScreen').StatementReviewScreen,
  },
};

/**
 * Generic over the entry, so the flags of each table keep their types in the result.
 */
export function screensOf<Name extends string, Entry>(
  table: Readonly<Record<Name, Entry>>,
): (Entry & { name: Name })[] {
  // Object.keys keeps the order in which the entries are written. The spread comes last, so a
  // field called name in an entry would override the key.
  return (Object.keys(table) as Name[]).map((name) => ({ name, ...table[name] }));
}

export function rootScreens(stage: RootStage, isMeasurementEnabled: boolean) {
  // Signed out and without measurement this gives eight screens: Landing, Auth, PrivacyPromise,
  // ForgotPassword, ResetPassword, VerifyEmail, UnusableLink and Calculator. First-run screens
  // outside main are copied with a null title, so the shared table stays as it is and PhoneSetup
  // has its title again in main.
  return screensOf(ROOT_SCREENS)
    .filter(({ stages = SOMEBODY_HERE }) => stages.includes(stage))
    .filter(({ isMeasurement }) => isMeasurementEnabled || !isMeasurement)
    .map((screen) => (screen.isFirstRun && stage !== 'main' ? { ...screen, title: null } : screen));
}

/**
 * Accepts any string as the code; normalizing turns it into a key that the text has.
 */
export const inLanguage = (text: Text, languageCode: string): string =>
  text[normalizeSelectableLanguageCode(languageCode)];
