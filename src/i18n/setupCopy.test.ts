// Resets the modules and sets the site address before loading the copy, because the notice is put
// together once, on import.
test('the failure notice names the page that the policy link opens', () => {
  jest.resetModules();
  const { phone } = jest.requireActual<typeof import('tests/phone')>('tests/phone');
  phone.buildSettings.website = { baseUrl: 'https://pages.test/' };
  const { SETUP_COPY } = jest.requireActual<typeof import('./setupCopy')>('./setupCopy');
  expect(SETUP_COPY.privacy.policyOpenFailed).toBe('Could not open the privacy policy. It is at pages.test/privacy.');
});
