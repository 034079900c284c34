// Every place in the app by name: the navigators' routes with their parameters, and the tables that speak of them.
import type { NavigatorScreenParams } from '@react-navigation/native';
import { normalizeSelectableLanguageCode } from '../i18n/languages';

type DraftStep = { draftId: string; editCompleted?: boolean };

export type ReportStackParamList = {
  ReportHome: undefined;
  DraftOverview: { draftId?: string } | undefined;
  /** A new report opens it without a draft. */
  WhatHappened: Partial<DraftStep> | undefined;
  WhereWhen: DraftStep;
  EvidenceDetail: DraftStep;
  ConsentGate: DraftStep & { pathway?: string };
  ReferralPicker: DraftStep & { contactReady?: boolean };
  EscalationForm: DraftStep;
  StatementReview: { draftId: string };
};

export type MainTabParamList = {
  Home: undefined;
  Report: NavigatorScreenParams<ReportStackParamList> | undefined;
  /** A new time stamp asks for the assistant chooser once more. */
  Support: { openModelChooser?: number } | undefined;
  Learn: undefined;
};

export type RootStackParamList = {
  Landing: undefined;
  PrivacyPromise: { intent?: 'guest' | 'sign-in' | 'sign-up' | 'setup' } | undefined;
  PhoneSetup: undefined;
  MainTabs: NavigatorScreenParams<MainTabParamList> | undefined;
  Auth: { action?: 'sign-in' | 'sign-up' } | undefined;
  ForgotPassword: undefined;
  ResetPassword: undefined;
  VerifyEmail: undefined;
  Account: undefined;
  Cases: undefined;
  CaseDetail: { caseId: string; openAddInfo?: boolean };
  EscalationConfirmation: { caseId: string; draftId?: string; isOffline?: boolean; contactMethod?: string };
  Settings: undefined;
  SafetySettings: undefined;
  PrivacyData: undefined;
  LanguageAccessibility: undefined;
  TestMeasurementConsent: undefined;
  IssueReport: undefined;
  TestSessionSummary: undefined;
  TipsRights: undefined;
  AboutLegal: undefined;
  Calculator: undefined;
};

type RouteName = keyof (RootStackParamList & MainTabParamList & ReportStackParamList);

export const SCREEN_NAMES = {
  LANDING: 'Landing',
  PRIVACY_PROMISE: 'PrivacyPromise',
  PHONE_SETUP: 'PhoneSetup',
  AUTH: 'Auth',
  MAIN_TABS: 'MainTabs',
  HOME: 'Home',
  REPORT: 'Report',
  CASES: 'Cases',
  SUPPORT: 'Support',
  SETTINGS: 'Settings',
  DRAFT_OVERVIEW: 'DraftOverview',
  EVIDENCE_DETAIL: 'EvidenceDetail',
  WHAT_HAPPENED: 'WhatHappened',
  WHERE_WHEN: 'WhereWhen',
  CONSENT_GATE: 'ConsentGate',
  REFERRAL_PICKER: 'ReferralPicker',
  ESCALATION_FORM: 'EscalationForm',
  STATEMENT_REVIEW: 'StatementReview',
  CASE_DETAIL: 'CaseDetail',
  ESCALATION_CONFIRMATION: 'EscalationConfirmation',
  SETTINGS_HUB: 'Settings',
  SAFETY_SETTINGS: 'SafetySettings',
  PRIVACY_DATA: 'PrivacyData',
  LANGUAGE_ACCESSIBILITY: 'LanguageAccessibility',
  TEST_MEASUREMENT_CONSENT: 'TestMeasurementConsent',
  ISSUE_REPORT: 'IssueReport',
  TEST_SESSION_SUMMARY: 'TestSessionSummary',
  LEARN: 'Learn',
  TIPS_RIGHTS: 'TipsRights',
  ABOUT_LEGAL: 'AboutLegal',
  CALCULATOR: 'Calculator',
} as const satisfies Record<string, RouteName>;

export const FIRST_RUN_ROUTES = ['PrivacyPromise', 'PhoneSetup'] as const satisfies readonly RouteName[];

export const SUPPORT_OWNED_ROUTES = [
  'ReferralPicker',
  'TipsRights',
  'AboutLegal',
] as const satisfies readonly RouteName[];

export const SETTINGS_OWNED_ROUTES = [
  'Settings',
  'SafetySettings',
  'PhoneSetup',
  'PrivacyData',
  'LanguageAccessibility',
  'TestMeasurementConsent',
  'IssueReport',
  'TestSessionSummary',
] as const satisfies readonly RouteName[];

export const MAIN_TAB_ORDER = ['Home', 'Report', 'Support', 'Learn'] as const satisfies readonly RouteName[];

const TAB_ICONS = {
  Home: 'shield-checkmark-outline',
  Report: 'document-text-outline',
  Support: 'chatbubbles-outline',
  Learn: 'book-outline',
} as const;

type MainTab = {
  name: keyof MainTabParamList;
  /** In the tab bar, and read out. */
  label: string;
  title: string;
  subtitle: string;
  icon: (typeof TAB_ICONS)[keyof MainTabParamList];
};

export const MAIN_TAB_SHELL: readonly MainTab[] = [
  { name: 'Home', label: 'Home', title: 'KoraLune', subtitle: 'Safety command center', icon: TAB_ICONS.Home },
  { name: 'Report', label: 'Report', title: 'Report', subtitle: 'Draft workspace', icon: TAB_ICONS.Report },
  { name: 'Support', label: 'Support', title: 'Support', subtitle: 'Providers and guidance', icon: TAB_ICONS.Support },
  { name: 'Learn', label: 'Learn', title: 'Learn', subtitle: 'Rights, guides and resources', icon: TAB_ICONS.Learn },
];

export const MAIN_TAB_SHELL_SW: readonly MainTab[] = [
  { name: 'Home', label: 'Nyumbani', title: 'KoraLune', subtitle: 'Kituo cha usalama', icon: TAB_ICONS.Home },
  { name: 'Report', label: 'Ripoti', title: 'Ripoti', subtitle: 'Eneo la rasimu', icon: TAB_ICONS.Report },
  { name: 'Support', label: 'Msaada', title: 'Msaada', subtitle: 'Watoa huduma na mwongozo', icon: TAB_ICONS.Support },
  { name: 'Learn', label: 'Jifunze', title: 'Jifunze', subtitle: 'Haki, mwongozo na nyenzo', icon: TAB_ICONS.Learn },
];

export function getMainTabShell(languageCode?: string): readonly MainTab[] {
  return normalizeSelectableLanguageCode(languageCode) === 'sw' ? MAIN_TAB_SHELL_SW : MAIN_TAB_SHELL;
}
