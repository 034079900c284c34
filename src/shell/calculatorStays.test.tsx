// Once the calculator hides the app, nothing that comes later may bring the app back: no late answer, no link, no restart.
import { phone } from 'tests/phone';
import { pretendAccelerometer } from 'tests/phone/accelerometer';
import { pretendAudioRecorder } from 'tests/phone/audioRecorder';
import { pretendLinks } from 'tests/phone/links';
import { pretendOwnerAuthentication } from 'tests/phone/ownerAuthentication';
import { pretendSpeech } from 'tests/phone/speech';
import { standInForTests } from 'tests/server/inJest';
import { APP_EVENT_ONBOARDING_STATE_RESTORED } from '~/core/appEvents';
import { DECOY_PIN_STORE_KEY } from '~/core/storage/storageKeys';

jest.mock(
  'react-native-safe-area-context',
  () => jest.requireActual('react-native-safe-area-context/jest/mock').default,
);

const server = standInForTests();
const amina = { email: 'amina@example.com', password: 'seven quiet lamps' };
const PIN = ['0', '4', '8', '2'];
const ONLY_CALCULATOR = /^[\d.,⌫C%÷×+=\s-]+$/;

/** The app's modules, loaded anew as by a phone that starts it. */
function load() {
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
    App: (require('./App') as typeof import('./App')).App,
    ...(require('~/core/config/runtimeConfig') as typeof import('~/core/config/runtimeConfig')),
    ...(require('~/features/onboarding/onboardingDocument') as typeof import('~/features/onboarding/onboardingDocument')),
    ...(require('~/features/session/identityMarkers') as typeof import('~/features/session/identityMarkers')),
    ...(require('~/features/privacy/deleteOutcome') as typeof import('~/features/privacy/deleteOutcome')),
    ...(require('~/features/onboarding/privacyPromise') as typeof import('~/features/onboarding/privacyPromise')),
    ...(require('~/core/storage/settingsStore') as typeof import('~/core/storage/settingsStore')),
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
let app: ReturnType<typeof load>;

const wait = (ms: number) => app.act(() => new Promise<void>((resolve) => setTimeout(resolve, ms)));
const words = () => app.hands.screen.queryAllByText(/./).flatMap((text) => text.props.children);
const press = (name: string) => app.fireEvent.press(app.hands.screen.getAllByRole('button', { name })[0] as never);
const type = (label: string, text: string) => app.fireEvent.changeText(app.hands.screen.getByLabelText(label), text);
const calculatorAppears = () => app.waitFor(() => expect(words().join(' ')).toMatch(ONLY_CALCULATOR));
async function appears(text: string) {
  await app.waitFor(() => expect(words()).toContain(text));
  // The tabs settle a moment later.
  await wait(20);
}

let look: ReturnType<typeof setInterval>;
/** Everything that was on screen from now until `work` is done. */
async function watch(work: () => Promise<unknown>): Promise<string> {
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

beforeEach(async () => {
  app = load();
  await app.setRuntimeConfigOverride({
    apiBaseUrl: `${server.current.url}/api`,
    authBaseUrl: `${server.current.url}/auth`,
  });
  await app.persistPrivacyNoticeAcceptance(app.PRIVACY_NOTICE_VERSION);
  await app.persistPhoneSetupComplete();
  await app.pin.setPinConfig(PIN.join(''), false);
  phone.files.set(`${phone.documents}in-front/app`, new Uint8Array());
});
afterEach(close);

const open = () => app.render(<app.App />);
async function openApp() {
  await open();
  await appears('Immediate Help');
}
async function quickExit() {
  await press('Quick exit');
  await calculatorAppears();
}
async function typePin() {
  for (const key of [...PIN, 'equals']) await press(key);
}

async function close() {
  clearInterval(look);
  app.phone.closeApp();
  await app.cleanup();
}
/** Gives everything that showed until then. */
async function restart(until = calculatorAppears) {
  await close();
  app = load();
  await open();
  return watch(until);
}

test('a sign-in that is answered late shows only to whoever knows the PIN', async () => {
  server.current.mailbox.on = false;
  await app.authClient.signUp(amina);
  await app.authClient.signInAnonymously();
  await openApp();
  await app.act(() => pretendLinks.arrive('koralune://auth/sign-in'));
  await appears('Sign In');
  await type('Email', amina.email);
  await type('Password', amina.password);
  server.current.disturb({ path: '/auth/token', delay: 400 });
  await press('Sign In');
  await app.act(() => pretendLinks.arrive('koralune://settings'));
  await appears('Change phone setup');
  await quickExit();
  const seen = await watch(async () => {
    await app.waitFor(async () =>
      expect((await app.authClient.getSession()).data.session?.user.email).toBe(amina.email),
    );
    await wait(200);
  });
  expect(seen).toMatch(ONLY_CALCULATOR);

  await typePin();
  await appears('Immediate Help');
});

test('a restored backup', async () => {
  await app.persistLocalGuestSession();
  await openApp();
  await quickExit();
  const seen = await watch(async () => {
    await app.act(() => app.events.emit(APP_EVENT_ONBOARDING_STATE_RESTORED));
    await wait(500);
  });
  expect(seen).toMatch(ONLY_CALCULATOR);
});

test('the end of a deletion', async () => {
  await app.persistLocalGuestSession();
  await openApp();
  await quickExit();
  const seen = await watch(async () => {
    await app.act(() => app.deleteAndTell());
    await wait(500);
  });
  expect(seen).toMatch(ONLY_CALCULATOR);
  await typePin();
  await appears('Local data deleted');
});

test.each<[string, () => void]>([
  ['whose keystore has become slow', () => phone.delay('secureStore.get', 600)],
  [
    'that cannot read the PIN',
    () => phone.fail('secureStore.get', new Error('busy'), { when: (key) => key === DECOY_PIN_STORE_KEY }),
  ],
  ['whose keystore has lost the PIN', () => phone.secureItems.delete(`default/${DECOY_PIN_STORE_KEY}`)],
  ['whose storage has become slow', () => phone.delay('keyValueStore.get', 600)],
  ['that cannot read what was in front', () => phone.fail('files.info', new Error('busy'))],
])('a restart on a phone %s', async (_trouble, begin) => {
  await app.persistLocalGuestSession();
  await openApp();
  await quickExit();
  await wait(100);
  begin();
  expect(await restart()).toMatch(ONLY_CALCULATOR);
  phone.heal();
  phone.delay('secureStore.get', 0);
  phone.delay('keyValueStore.get', 0);
  await typePin();
  await appears('Immediate Help');
});

test('the swipe also hides an app that is still opening', async () => {
  await app.persistLocalGuestSession();
  await app.quickExit.setEnabled(true);
  await openApp();
  phone.delay('secureStore.get', 300);
  const seen = await restart(async () => {
    await wait(200);
    await app.act(() => app.touches.move({ fingers: 2, dx: 0, dy: 120 }));
    await calculatorAppears();
    await wait(500);
  });
  phone.delay('secureStore.get', 0);
  expect(seen).toMatch(ONLY_CALCULATOR);
  await typePin();
  await appears('Immediate Help');
});

test('a restart on a phone that is full and stays so', async () => {
  await app.persistLocalGuestSession();
  await openApp();
  // Its databases need room to remove something too.
  const writes = ['keyValueStore.set', 'keyValueStore.remove', 'database.run', 'files.write', 'secureStore.commit'];
  for (const name of writes) phone.fail(name, new Error('disk full'));
  await quickExit();
  await wait(100);
  expect(await restart()).toMatch(ONLY_CALCULATOR);
});

test('a restart after the server has ended the session, and one more after the PIN', async () => {
  server.current.mailbox.on = false;
  await app.authClient.signUp({ ...amina, email: 'ended@example.com' });
  await openApp();
  await quickExit();
  await wait(100);
  server.current.disturb({ path: '/auth', status: 401 });
  await app.authClient.signOut();
  expect(await restart()).toMatch(ONLY_CALCULATOR);
  expect(await restart()).toMatch(ONLY_CALCULATOR);
  await typePin();
  await appears('Start in private');
  await wait(100);
  await restart(() => appears('Start in private'));
});

test('a restart after the screen lock that the PIN needs was removed: it opens once there is one again', async () => {
  await app.persistLocalGuestSession();
  await app.pin.setPinConfig(PIN.join(''), true);
  await openApp();
  await quickExit();
  await wait(100);
  pretendOwnerAuthentication.withoutLock();
  expect(await restart()).toMatch(ONLY_CALCULATOR);
  const seen = await watch(async () => {
    await typePin();
    await app.waitFor(() => expect(phone.calls('ownerAuthentication.authenticate')).toHaveLength(1));
    await wait(50);
  });
  expect(seen).toMatch(ONLY_CALCULATOR);
  pretendOwnerAuthentication.withLock();
  await typePin();
  await appears('Immediate Help');
});

test('a shake records also where the app did not open on Home, and never behind the calculator', async () => {
  await app.persistLocalGuestSession();
  await app.Storage.saveSettings({ stealthTrigger: 'shake', stealthAutoRecordEnabled: true });
  pretendAudioRecorder.microphone.allow();
  pretendLinks.startWith('koralune://settings');
  await open();
  await appears('Change phone setup');
  await app.waitFor(() => expect(pretendAccelerometer.isListenedTo()).toBe(true));
  await quickExit();
  await app.act(pretendAccelerometer.shake);
  await wait(100);
  expect(pretendAudioRecorder.isRecording()).toBe(false);
  await typePin();
  await appears('Immediate Help');
  await wait(3000);
  await app.act(pretendAccelerometer.shake);
  await app.waitFor(() => expect(pretendAudioRecorder.isRecording()).toBe(true));
});

test('the phone stops speaking, and what was copied is gone', async () => {
  await app.persistLocalGuestSession();
  await openApp();
  await app.act(() => pretendLinks.arrive('koralune://settings/tips'));
  await app.waitFor(() => press('Copy steps: Get care as soon as you can'));
  await app.waitFor(() => expect(phone.calls('clipboard.write')).toHaveLength(1));
  await app.act(() => pretendLinks.arrive('koralune://settings/accessibility'));
  await app.waitFor(() => press('Play demo'));
  await app.waitFor(() => expect(pretendSpeech.saying()).not.toBeNull());
  await quickExit();
  expect(pretendSpeech.saying()).toBeNull();
  await app.waitFor(() => expect(phone.calls('clipboard.write').at(-1)).toEqual(['']));
});

test('without a PIN no link and no slow phone leads to a calculator that nobody can leave', async () => {
  await app.persistLocalGuestSession();
  await app.pin.clearPinConfig();
  pretendLinks.startWith('koralune://calculator');
  await openApp();
  await app.act(() => pretendLinks.arrive('koralune://calculator'));
  await wait(100);
  expect(words()).toContain('Immediate Help');
  phone.delay('keyValueStore.get', 600);
  await restart(() => appears('Immediate Help'));
});
