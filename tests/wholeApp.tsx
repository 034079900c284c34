// The whole app on the pretended phone, started as often as a test likes: for what must hold across starts, and whatever is
// just being drawn.
import { phone } from 'tests/phone';

jest.mock(
  'react-native-safe-area-context',
  () => jest.requireActual('react-native-safe-area-context/jest/mock').default,
);

export const PIN = ['0', '4', '8', '2'];
export const ONLY_CALCULATOR = /^[\d.,⌫C%÷×+=\s-]+$/;

/** The app's modules, loaded anew as by a phone that starts it. */
function loadModules() {
  jest.resetModules();
  const hands = require('@testing-library/react-native/pure') as typeof import('@testing-library/react-native');
  hands.configure({ asyncUtilTimeout: 8000 });
  return {
    ...hands,
    /** Its `screen` is another one after each render. */
    hands,
    phone: (require('tests/phone') as typeof import('tests/phone')).phone,
    events: (require('react-native') as typeof import('react-native')).DeviceEventEmitter,
    React: require('react') as typeof import('react'),
    App: (require('~/shell/App') as typeof import('~/shell/App')).App,
    ...(require('~/core/config/runtimeConfig') as typeof import('~/core/config/runtimeConfig')),
    ...(require('~/core/decoyHold') as typeof import('~/core/decoyHold')),
    ...(require('~/core/storage/settingsStore') as typeof import('~/core/storage/settingsStore')),
    ...(require('~/features/onboarding/onboardingDocument') as typeof import('~/features/onboarding/onboardingDocument')),
    ...(require('~/features/onboarding/privacyPromise') as typeof import('~/features/onboarding/privacyPromise')),
    ...(require('~/features/privacy/deleteOutcome') as typeof import('~/features/privacy/deleteOutcome')),
    ...(require('~/features/session/identityMarkers') as typeof import('~/features/session/identityMarkers')),
    authClient: (require('~/features/session/authClient') as typeof import('~/features/session/authClient')).authClient,
    quickExit: (
      require('~/features/safety/QuickExitManager') as typeof import('~/features/safety/QuickExitManager')
    ).QuickExitManager.getInstance(),
    touches: (require('tests/phone/touches') as typeof import('tests/phone/touches')).pretendTouches,
    pin: (
      require('~/core/decoyPin/DecoyPinManager') as typeof import('~/core/decoyPin/DecoyPinManager')
    ).DecoyPinManager.getInstance(),
  };
}
export let app: ReturnType<typeof loadModules>;

/** A phone on which the app was set up, with a PIN, and left while the app itself was in front. */
export async function setUpPhone() {
  app = loadModules();
  await app.persistPrivacyNoticeAcceptance(app.PRIVACY_NOTICE_VERSION);
  await app.persistPhoneSetupComplete();
  await app.pin.setPinConfig(PIN.join(''), false);
  phone.files.set(`${phone.documents}in-front/app`, new Uint8Array());
}

/** The app finds its server there from now on. */
export const connectTo = ({ url }: { url: string }) =>
  app.setRuntimeConfigOverride({ apiBaseUrl: `${url}/api`, authBaseUrl: `${url}/auth` });

export const wait = (ms: number) => app.act(() => new Promise<void>((resolve) => setTimeout(resolve, ms)));
export const words = () => app.hands.screen.queryAllByText(/./).flatMap((text) => text.props.children);
export const press = (name: string) =>
  app.fireEvent.press(app.hands.screen.getAllByRole('button', { name })[0] as never);
export const type = (label: string, text: string) =>
  app.fireEvent.changeText(app.hands.screen.getByLabelText(label), text);
export const calculatorAppears = () => app.waitFor(() => expect(words().join(' ')).toMatch(ONLY_CALCULATOR));
export async function appears(text: string) {
  await app.waitFor(() => expect(words()).toContain(text));
  // The tabs settle a moment later.
  await wait(20);
}

let look: ReturnType<typeof setInterval>;
/** Everything that was on screen from now until `work` is done. */
export async function watch(work: () => Promise<unknown>): Promise<string> {
  const seen = new Set<string>();
  const note = () => {
    for (const word of words()) seen.add(String(word));
  };
  look = setInterval(note, 5);
  await work();
  clearInterval(look);
  note();
  return [...seen].join(' ');
}

export const open = () => app.render(<app.App />);
export async function openApp() {
  await open();
  await appears('Immediate Help');
}
export async function quickExit() {
  await press('Quick exit');
  await calculatorAppears();
}
export const swipe = () => app.act(() => app.touches.move({ fingers: 2, dx: 0, dy: 120 }));
export async function typePin() {
  for (const key of [...PIN, 'equals']) await press(key);
}

export async function close() {
  clearInterval(look);
  app.phone.closeApp();
  await app.cleanup();
}
/** As when the phone has closed the app. It shows nothing before `open`. */
export async function load() {
  await close();
  app = loadModules();
}
/** Gives everything that showed until then. */
export async function restart(until = calculatorAppears) {
  await load();
  await open();
  return watch(until);
}
