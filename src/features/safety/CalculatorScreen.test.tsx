/*
 * Runs the calculator screen inside a navigator on a pretended phone and checks who gets back into
 * the app, and where they arrive. `openApp` stores the onboarding state and renders the routes,
 * `press` taps keys by their accessibility label, and `front` and `words` read the result. The PIN
 * has to be set before the app opens where a test expects the calculator to stay, because without
 * one the screen leaves by itself.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { pretendOwnerAuthentication } from 'tests/phone/ownerAuthentication';
import { renderScreens } from 'tests/renderScreens';
import { isDecoyHeld, registerNavigationContainer, releaseDecoyHold } from '~/core/decoyHold';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { ONBOARDING_STORAGE_KEY } from '~/core/storage/storageKeys';
import { resetToCalculatorDecoy } from '~/navigation/resetToCalculator';
import { CalculatorScreen } from './CalculatorScreen';
import { DecoyModeDetector } from './DecoyModeDetector';

const PIN = ['0', '4', '8', '2'];
// The hold lives outside the rendered screens, so one left over would reach the next test.
afterEach(releaseDecoyHold);

const Nothing = () => null;
const SET_UP = { version: 3, users: {}, phoneSetup: { completedAt: '2026-01-01T00:00:00Z' } };

/**
 * The stored state has to be there before rendering. `home` decides whether the navigator knows
 * `MainTabs`, which the screen looks up when it leaves.
 */
async function openApp(home: 'MainTabs' | 'Landing' = 'MainTabs', setUp: object = SET_UP) {
  phone.keyValues.set(ONBOARDING_STORAGE_KEY, JSON.stringify(setUp));
  return renderScreens({ [home]: Nothing, PrivacyPromise: Nothing, Calculator: CalculatorScreen });
}

async function press(...keys: string[]) {
  for (const key of keys) await fireEvent.press(screen.getByLabelText(key));
}
/**
 * Lists the whole stack, so a match with a single name also proves that nothing lies behind it.
 */
const front = (container: Awaited<ReturnType<typeof openApp>>) =>
  container.getRootState()?.routes.map(({ name }) => name);
/** All that stands on the screen; the display comes first. */
const words = () => screen.getAllByText(/./).map((text) => text.props.children);
/**
 * Setting the PIN and checking the typed digits come to two derivations together.
 */
const isVerified = () => waitFor(() => expect(phone.calls('crypto.pbkdf2Sha256')).toHaveLength(2));

test('the PIN brings the app back, with nothing behind it', async () => {
  await DecoyPinManager.getInstance().setPinConfig(PIN.join(''), false);
  const container = await openApp();
  await act(() => {
    resetToCalculatorDecoy(container);
  });
  expect(front(container)).toEqual(['Calculator']);
  await press(...PIN, 'equals');
  await waitFor(() => expect(front(container)).toEqual(['MainTabs']));
  expect(isDecoyHeld()).toBe(false);
});

test.each([
  ['the first screen while nobody is here', 'Landing', 'Landing'],
  ['the first run until that is at its end', 'MainTabs', 'PrivacyPromise'],
] as const)('the PIN leads back to %s', async (_name, home, next) => {
  await DecoyPinManager.getInstance().setPinConfig(PIN.join(''), false);
  // With no finished setup stored, the way back depends on the routes: without `MainTabs` it is
  // `Landing`, otherwise the next step of the first run, here `PrivacyPromise`.
  const container = await openApp(home, {});
  await act(() => container.navigate('Calculator'));
  await press(...PIN, 'equals');
  await waitFor(() => expect(front(container)).toEqual([next]));
});

test('somebody who knows the PIN but is not the phone’s owner stays with a cleared calculator', async () => {
  await DecoyPinManager.getInstance().setPinConfig(PIN.join(''), true);
  pretendOwnerAuthentication.refuse();
  const container = await openApp();
  await act(() => container.navigate('Calculator'));
  await press(...PIN, 'equals');
  // A refusal changes no route that could be waited for, so the test waits for the question to the
  // owner instead.
  await waitFor(() => expect(phone.calls('ownerAuthentication.authenticate')).toHaveLength(1));
  expect(front(container)).toContain('Calculator');
  expect(isDecoyHeld()).toBe(true);
  // The PIN itself was right, so `submit` cleared the display before the owner was asked.
  expect(words()[0]).toBe('0');
});

test('it shows digits and operators and nothing else, whatever is typed', async () => {
  await DecoyPinManager.getInstance().setPinConfig(PIN.join(''), false);
  const container = await openApp();
  await act(() => container.navigate('Calculator'));
  const atRest = words();
  expect(atRest.join('')).toMatch(/^0C⌫%÷789×456-123\+0\.=$/);
  await press('9', '9', '9', '9', 'equals');
  // Without this wait, the expectations below could pass before the check of the digits had an
  // answer.
  await isVerified();
  expect(words()).toEqual(['9999', ...atRest.slice(1)]);
  expect(front(container)).toContain('Calculator');
});

test('a calculator without a PIN, which nobody could leave, goes by itself', async () => {
  const container = await openApp();
  await act(() => container.navigate('Calculator'));
  await waitFor(() => expect(front(container)).toEqual(['MainTabs']));
});

test('decoy mode begins only where a PIN leads back', async () => {
  const container = await openApp();
  // `enterDecoyMode` is called without a container, so it is registered beforehand.
  registerNavigationContainer(container);
  const enter = () => act(() => DecoyModeDetector.getInstance().enterDecoyMode());
  await enter();
  expect(front(container)).toEqual(['MainTabs']);
  await DecoyPinManager.getInstance().setPinConfig(PIN.join(''), false);
  await enter();
  expect(front(container)).toEqual(['Calculator']);
});

test('it holds the app back also when no quick exit brought it', async () => {
  await DecoyPinManager.getInstance().setPinConfig(PIN.join(''), false);
  const container = await openApp();
  await act(() => container.navigate('Calculator'));
  // `navigate` went straight to the screen here, so the hold comes from the screen's own effect.
  // Going back must end it, or the app would stay held with no calculator in front.
  expect(isDecoyHeld()).toBe(true);
  await act(() => container.goBack());
  expect(isDecoyHeld()).toBe(false);
});
