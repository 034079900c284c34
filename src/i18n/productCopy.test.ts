/*
 * Checks the wording for unreadable drafts, the shared English texts and the address in the policy
 * notice. The first two tests use the module imported at the top; the last one loads a fresh copy
 * after changing the build settings.
 */
import {
  formatUnreadableDraftsMessage,
  getAccountCopy,
  getLanguageAccessibilityCopy,
  getModeratedTestCopy,
  getReportOfflineCopy,
  getSetupCopy,
} from './productCopy';

test.each([
  [0, null],
  [-2, null],
  [Number.POSITIVE_INFINITY, null],
  [Number.NaN, null],
  ['3' as unknown as number, null],
  [1, '1 older draft could not be opened on this phone. New reports save normally.'],
  [2.7, '2 older drafts could not be opened on this phone. New reports save normally.'],
])('%p unreadable drafts', (count, message) => {
  expect(formatUnreadableDraftsMessage(count)).toBe(message);
});

test('a language without reviewed texts gets the English ones', () => {
  for (const get of [
    getAccountCopy,
    getLanguageAccessibilityCopy,
    getModeratedTestCopy,
    getReportOfflineCopy,
    getSetupCopy,
  ]) {
    // Same object, not just equal texts.
    expect(get('sw')).toBe(get('en'));
  }
});

test('the failure notice names the page that the policy link opens', () => {
  // The notice is filled in once, while the module loads, so the settings must change before it is
  // loaded afresh.
  jest.resetModules();
  const { phone } = jest.requireActual<typeof import('tests/phone')>('tests/phone');
  phone.buildSettings.website = { baseUrl: 'https://pages.test/' };
  const { SETUP_COPY } = jest.requireActual<typeof import('./productCopy')>('./productCopy');
  expect(SETUP_COPY.privacy.policyOpenFailed).toBe('Could not open the privacy policy. It is at pages.test/privacy.');
});
