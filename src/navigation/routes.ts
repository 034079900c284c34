// Every place in the app by name, with its parameters. What else there is to say of a screen stands in shell/screens.ts.
import type { NavigatorScreenParams } from '@react-navigation/native';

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
  /** Each new time stamp opens the assistant chooser once. */
  Support: { openModelChooser?: number } | undefined;
  Learn: undefined;
};

export type RootStackParamList = {
  Landing: undefined;
  PrivacyPromise: { intent?: 'guest' | 'sign-in' | 'sign-up' | 'setup' | 'link' } | undefined;
  PhoneSetup: undefined;
  /** Go there with `popTo`: `navigate` would lay a second set of tabs, with another chat, over the first. */
  MainTabs: NavigatorScreenParams<MainTabParamList> | undefined;
  Auth: { action?: 'sign-in' | 'sign-up' } | undefined;
  ForgotPassword: undefined;
  ResetPassword: undefined;
  VerifyEmail: undefined;
  UnusableLink: undefined;
  Account: undefined;
  Cases: undefined;
  CaseDetail: { caseId: string; openAddInfo?: boolean };
  /** Opened from a case, to lead back there. The report's own stack has the same page. */
  StatementReview: ReportStackParamList['StatementReview'];
  EscalationConfirmation: { caseId: string; draftId?: string; isOffline?: boolean; contactMethod?: string };
  Settings: undefined;
  SafetySettings: undefined;
  PrivacyData: undefined;
  LanguageAccessibility: undefined;
  TestMeasurementConsent: undefined;
  IssueReport: undefined;
  TestSessionSummary: undefined;
  /** With what somebody looked for on Home. */
  TipsRights: { query: string } | undefined;
  AboutLegal: undefined;
  Calculator: undefined;
};
