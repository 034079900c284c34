// Once the calculator hides the app, nothing that comes later may bring the app back.
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { DeviceEventEmitter } from 'react-native';
import { phone } from 'tests/phone';
import { pretendLinks } from 'tests/phone/links';
import { standInForTests } from 'tests/server/inJest';
import { APP_EVENT_ONBOARDING_STATE_RESTORED } from '../core/appEvents';
import { releaseDecoyHold } from '../core/decoyHold';
import { persistPhoneSetupComplete, persistPrivacyNoticeAcceptance } from '../features/onboarding/onboardingDocument';
import { PRIVACY_NOTICE_VERSION } from '../features/onboarding/privacyPromise';
import { DecoyPinManager } from '../features/safety/DecoyPinManager';
import { authClient } from '../features/session/authClient';
import { persistLocalGuestSession } from '../features/session/identityMarkers';
import { App } from './App';

jest.mock(
  'react-native-safe-area-context',
  () => jest.requireActual('react-native-safe-area-context/jest/mock').default,
);

const server = standInForTests();
const amina = { email: 'amina@example.com', password: 'seven quiet lamps' };
const PIN = ['0', '4', '8', '2'];
const wait = (ms: number) => act(() => new Promise<void>((resolve) => setTimeout(resolve, ms)));
const ONLY_CALCULATOR = /^[\d.,⌫C%÷×+=\s-]+$/;

async function appears(text: string) {
  await waitFor(() => expect(screen.queryAllByText(text)).not.toHaveLength(0), { timeout: 8000 });
  // The tabs settle a moment later.
  await wait(20);
}
const press = (name: string) => fireEvent.press(screen.getAllByRole('button', { name })[0] as never);
const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text);
const words = () => screen.queryAllByText(/./).flatMap((text) => text.props.children);
const calculatorAppears = () => waitFor(() => expect(words().join(' ')).toMatch(ONLY_CALCULATOR), { timeout: 8000 });

/** Everything that was on screen from now until `work` is done. */
async function watch(work: () => Promise<unknown>): Promise<string> {
  const seen = new Set<string>();
  const look = setInterval(() => {
    for (const word of words()) seen.add(String(word));
  }, 5);
  await work();
  clearInterval(look);
  return [...seen].join(' ');
}

beforeEach(async () => {
  await persistPrivacyNoticeAcceptance(PRIVACY_NOTICE_VERSION);
  await persistPhoneSetupComplete();
  await DecoyPinManager.getInstance().setPinConfig(PIN.join(''), false);
});
afterEach(releaseDecoyHold);

async function openApp() {
  await render(<App />);
  await appears('Immediate Help');
}
async function quickExit() {
  await press('Quick exit');
  await calculatorAppears();
}

test('a sign-in that is answered late shows only to whoever knows the PIN', async () => {
  server.current.mailbox.on = false;
  await authClient.signUp(amina);
  await authClient.signInAnonymously();
  await openApp();
  await act(() => pretendLinks.arrive('koralune://auth/sign-in'));
  await appears('Sign In');
  await type('Email', amina.email);
  await type('Password', amina.password);
  server.current.disturb({ path: '/auth/token', delay: 400 });
  await press('Sign In');
  await act(() => pretendLinks.arrive('koralune://settings'));
  await appears('Change phone setup');
  await quickExit();
  expect(await watch(() => wait(1000))).toMatch(ONLY_CALCULATOR);
  expect((await authClient.getSession()).data.session?.user.email).toBe(amina.email);

  for (const key of [...PIN, 'equals']) await press(key);
  await appears('Immediate Help');
});

test('a restored backup', async () => {
  await persistLocalGuestSession();
  await openApp();
  await quickExit();
  const seen = await watch(async () => {
    await act(() => DeviceEventEmitter.emit(APP_EVENT_ONBOARDING_STATE_RESTORED));
    await wait(500);
  });
  expect(seen).toMatch(ONLY_CALCULATOR);
});

test('a restart on a phone whose keystore has become slow', async () => {
  await persistLocalGuestSession();
  await openApp();
  await quickExit();
  await wait(100);
  await cleanup();
  releaseDecoyHold();
  phone.delay('secureStore.get', 600);
  await render(<App />);
  expect(await watch(calculatorAppears)).toMatch(ONLY_CALCULATOR);
});

test('without a PIN no link leads to a calculator that nobody can leave', async () => {
  await persistLocalGuestSession();
  await DecoyPinManager.getInstance().clearPinConfig();
  pretendLinks.startWith('koralune://calculator');
  await openApp();
  await act(() => pretendLinks.arrive('koralune://calculator'));
  await wait(100);
  expect(words()).toContain('Immediate Help');
});
