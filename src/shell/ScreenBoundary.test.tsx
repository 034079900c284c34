/*
 * Runs the whole app with a settings screen that throws on demand. One test reaches it by a link
 * and recovers with the retry button; the other restores it as the saved place, where the app is
 * expected to start afresh instead.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { pretendLinks } from 'tests/phone/links';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { NAVIGATION_STATE_KEY } from '~/core/storage/storageKeys';
import { persistPhoneSetupComplete, persistPrivacyNoticeAcceptance } from '~/features/onboarding/onboardingDocument';
import { PRIVACY_NOTICE_VERSION } from '~/features/onboarding/privacyPromise';
import { persistLocalGuestSession } from '~/features/session/identityMarkers';
import { App } from './App';

/**
 * Jest moves mock factories above the imports and lets them use outer variables only if the name
 * begins with `mock`.
 */
let mockIsBroken = true;
jest.mock('~/features/settings/SettingsScreen', () => ({
  SettingsScreen() {
    // Read at each render, so changing the variable is enough to repair the screen.
    if (mockIsBroken) throw new Error('broken');
    const { AppText } = jest.requireActual('~/ui/text/AppText');
    return <AppText>All settings</AppText>;
  },
}));
jest.mock(
  'react-native-safe-area-context',
  () => jest.requireActual('react-native-safe-area-context/jest/mock').default,
);

beforeEach(async () => {
  mockIsBroken = true;
  // React logs errors that a boundary catches; this keeps them out of the test output.
  jest.spyOn(console, 'error').mockImplementation(() => {});
  // These three records bring a start past onboarding to the main screens, as a local guest.
  await persistPrivacyNoticeAcceptance(PRIVACY_NOTICE_VERSION);
  await persistPhoneSetupComplete();
  await persistLocalGuestSession();
});

test('a screen that fails keeps its header and the way back, and can be tried again', async () => {
  await render(<App />);
  await waitFor(() => screen.getByText('Immediate Help'));
  await act(() => pretendLinks.arrive('koralune://settings'));
  await waitFor(() => screen.getByText('This screen could not be shown'));
  screen.getByRole('button', { name: 'Go back' });

  // Must come before the press, since the retry renders the screen again at once.
  mockIsBroken = false;
  await fireEvent.press(screen.getByRole('button', { name: 'Try again' }));
  screen.getByText('All settings');
});

test('a start on a screen that fails opens Home', async () => {
  // Index 1 puts Settings in front, so it is the first screen drawn.
  const place = { index: 1, routes: [{ name: 'MainTabs' }, { name: 'Settings' }] };
  await encryptedKeyValueStore.setItem(NAVIGATION_STATE_KEY, JSON.stringify(place));
  await render(<App />);
  await waitFor(() => screen.getByText('Immediate Help'));
  expect(screen.queryByText('This screen could not be shown')).toBeNull();
});
