/*
 * Checks which screen each link opens, and with which parameters. `open` builds a full link,
 * resolves it as the app does and hands the resulting state to `read`, which turns it into one
 * line of text for the tables. The first table runs with the privacy promise accepted, the second
 * without it.
 */
import { PRIVACY_NOTICE_VERSION } from '~/features/onboarding/privacyPromise';
import { buildLinkingOptions, resolveLink } from './linking';

type Routes = { routes: { name: string; params?: object; state?: Routes }[] };

/** The way down to the screen, with what it is told. */
function read(state: Routes | undefined): string {
  // Follows the first route on each level, which is enough for a link that leads to one screen.
  const route = state?.routes[0];
  // A link that opens no screen resolves to undefined and reads as 'nothing', so it fits the same
  // table.
  if (!route) return 'nothing';
  // What a path leaves out is there, but empty.
  const told = JSON.stringify(route.params ?? {});
  // Parameters show only on the innermost screen: 'report/a/evidence' reads 'MainTabs Report
  // EvidenceDetail {"draftId":"a"}', and any on the levels above would be passed over.
  if (route.state) return `${route.name} ${read(route.state)}`;
  return told === '{}' ? route.name : `${route.name} ${told}`;
}

/**
 * Takes the version from the app, so the record follows when the notice changes.
 */
const accepted = { version: PRIVACY_NOTICE_VERSION, acceptedAt: '2026-12-01T08:00:00Z' };
/**
 * The default stands in only for undefined, so an explicit null stays null and means that nothing
 * was accepted. The false leaves the measurement screens out of the config.
 */
const open = (path: string, notice: typeof accepted | null = accepted) =>
  read(
    resolveLink(
      `koralune://${path}`,
      buildLinkingOptions(false, () => notice),
    ) as Routes | undefined,
  );

// The row with "?contactMethod=Any+words&draftId=a" expects only the caseId: everything from the
// first ? or # is cut off before the path is parsed.
test.each([
  ['', 'Landing'],
  ['auth', 'Auth'],
  ['auth/sign-up', 'Auth {"action":"sign-up"}'],
  ['privacy-promise', 'PrivacyPromise'],
  ['setup', 'PhoneSetup'],
  ['onboarding', 'PhoneSetup'],
  ['permissions', 'PhoneSetup'],
  ['stealth-setup', 'PhoneSetup'],
  ['splash', 'PhoneSetup'],
  ['getting-started', 'PhoneSetup'],
  ['home', 'MainTabs Home'],
  ['report', 'MainTabs Report ReportHome'],
  ['report/draft', 'MainTabs Report DraftOverview'],
  ['report/draft/a', 'MainTabs Report DraftOverview {"draftId":"a"}'],
  ['report/a/what-happened', 'MainTabs Report WhatHappened {"draftId":"a"}'],
  ['report/a/where-when', 'MainTabs Report WhereWhen {"draftId":"a"}'],
  ['report/a/evidence', 'MainTabs Report EvidenceDetail {"draftId":"a"}'],
  ['report/a/review', 'MainTabs Report ConsentGate {"draftId":"a"}'],
  ['report/a/referral', 'MainTabs Report ReferralPicker {"draftId":"a"}'],
  ['report/a/escalation', 'MainTabs Report EscalationForm {"draftId":"a"}'],
  ['report/a/statement', 'MainTabs Report StatementReview {"draftId":"a"}'],
  ['support', 'MainTabs Support'],
  ['learn', 'MainTabs Learn'],
  ['cases', 'Cases'],
  ['case/7', 'CaseDetail {"caseId":"7"}'],
  ['case/7/confirmation', 'EscalationConfirmation {"caseId":"7"}'],
  ['case/7/confirmation?contactMethod=Any+words&draftId=a', 'EscalationConfirmation {"caseId":"7"}'],
  ['settings/privacy#x', 'PrivacyData'],
  ['settings', 'Settings'],
  ['settings/safety', 'SafetySettings'],
  ['settings/privacy', 'PrivacyData'],
  ['settings/accessibility', 'LanguageAccessibility'],
  ['settings/tips', 'TipsRights'],
  ['settings/about', 'AboutLegal'],
  ['calculator', 'Calculator'],
  ['settings/moderated-test', 'nothing'],
  ['auth/reset#t=0123456789abcdef', 'nothing'],
])('koralune://%s opens %s', (path, screen) => {
  expect(open(path)).toBe(screen);
});

// The promise comes first but remembers where the link was going: 'auth' becomes the intent
// 'sign-in'. The privacy settings open even without it.
test.each([
  ['auth/sign-up', 'PrivacyPromise {"intent":"sign-up"}'],
  ['auth', 'PrivacyPromise {"intent":"sign-in"}'],
  ['getting-started', 'PrivacyPromise {"intent":"setup"}'],
  ['settings/privacy', 'PrivacyData'],
])('before the promise is accepted, koralune://%s opens %s', (path, screen) => {
  expect(open(path, null)).toBe(screen);
});
