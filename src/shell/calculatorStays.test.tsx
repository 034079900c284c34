// Once the calculator hides the app, nothing that comes later may bring the app back: no late answer, no link, no restart.
import { phone } from 'tests/phone';
import { pretendAccelerometer } from 'tests/phone/accelerometer';
import { pretendAudioRecorder } from 'tests/phone/audioRecorder';
import { pretendLinks } from 'tests/phone/links';
import { pretendOwnerAuthentication } from 'tests/phone/ownerAuthentication';
import { pretendSpeech } from 'tests/phone/speech';
import { standInForTests } from 'tests/server/inJest';
import {
  app,
  appears,
  calculatorAppears,
  close,
  connectTo,
  ONLY_CALCULATOR,
  open,
  openApp,
  PIN,
  press,
  quickExit,
  restart,
  setUpPhone,
  swipe,
  type,
  typePin,
  wait,
  watch,
  words,
} from 'tests/wholeApp';
import { APP_EVENT_ONBOARDING_STATE_RESTORED, APP_EVENT_STEALTH_SETTINGS_CHANGED } from '~/core/appEvents';
import {
  DECOY_PIN_STORE_KEY,
  LEGACY_SETTINGS_KEY,
  ONBOARDING_STORAGE_KEY,
  QUICK_EXIT_CONFIG_KEY,
} from '~/core/storage/storageKeys';
import type * as Sending from '~/features/cases/offlineSyncManager';
import type * as Ledger from '~/features/consents/consentLedger';
import type * as Drafts from '~/features/drafts/store/draftStorage';

/**
 * Tests go through `server.current` at each use instead of keeping the server itself, and
 * `beforeEach` connects the phone to whatever `current` holds at that moment.
 */
const server = standInForTests();
const amina = { email: 'amina@example.com', password: 'seven quiet lamps' };

beforeEach(async () => {
  await setUpPhone();
  await connectTo(server.current);
});
afterEach(close);

// The sign-in is answered 400 ms after it was sent, and the quick exit comes in between. The
// session may change behind the calculator, but no screen may follow it until the PIN is typed.
test('a sign-in that is answered late shows only to whoever knows the PIN', async () => {
  server.current.mailbox.on = false;
  await app.authClient.signUp(amina);
  // The wait further down looks for amina's address in the session. The anonymous sign-in comes
  // after the sign-up so that the address can come from the delayed answer alone.
  await app.authClient.signInAnonymously();
  await openApp();
  await app.act(() => pretendLinks.arrive('koralune://auth/sign-in'));
  await appears('Sign In');
  await type('Email', amina.email);
  await type('Password', amina.password);
  // Set just before the press, so that the sign-up and the anonymous sign-in above aren't slowed
  // as well.
  server.current.disturb({ path: '/auth/token', delay: 400 });
  await press('Sign In');
  await app.act(() => pretendLinks.arrive('koralune://settings'));
  await appears('Change phone setup');
  await quickExit();
  const seen = await watch(async () => {
    // This proves that the late answer has arrived while the screen is watched. With a plain short
    // wait the watch could end before the 400 ms are over, and the test would pass without having
    // tried anything.
    await app.waitFor(async () =>
      expect((await app.authClient.getSession()).data.session?.user.email).toBe(amina.email),
    );
    // The session changes before the screens react to it, so the watch goes on a little longer.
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

// The report is sent while the calculator is in front, and its consent carries `isToConnect`, so
// that sending it also changes who is signed in. That change may not draw the app over the
// calculator.
test('a guest whose report connects them, since the signal is back', async () => {
  await app.persistLocalGuestSession();
  await openApp();
  await quickExit();
  // The imports of these three at the top are types and are gone at run time. This file asks for
  // the modules themselves only here, after `setUpPhone` has run.
  const { draftStorage } = require('~/features/drafts/store/draftStorage') as typeof Drafts;
  const { recordPathwayConsent } = require('~/features/consents/consentLedger') as typeof Ledger;
  const { offlineSyncManager } = require('~/features/cases/offlineSyncManager') as typeof Sending;
  const pathway = 'escalate';
  const consent = await recordPathwayConsent({ pathway });
  // The id of the recorded consent is needed twice: as `recordId` in the draft and as `consentId`
  // when the report is sent.
  const pathwayConsent = { ...consent, recordId: consent.id, pathway, purpose: 'pathway_submission' } as const;
  await draftStorage.saveDraft({
    id: 'a',
    currentStep: 'completed',
    selectedPathway: pathway,
    pathwayConsent: { ...pathwayConsent, isToConnect: true },
  });
  // For this one refresh `fetch` answers that cases may be submitted. The former one must be back
  // before the report goes out, or the report would get the same answer and `server.current.cases`
  // would stay empty.
  const { fetch } = globalThis;
  globalThis.fetch = async () => Response.json({ features: { caseSubmission: true } });
  await app.act(() => app.refreshRemoteRuntimeConfig());
  globalThis.fetch = fetch;
  const seen = await watch(async () => {
    await app.act(() => offlineSyncManager.sendReport({ draftId: 'a', pathway, consentId: consent.id }));
    await app.waitFor(() => expect(server.current.cases).toHaveLength(1));
    await wait(200);
  });
  expect(seen).toMatch(ONLY_CALCULATOR);
  await typePin();
  await appears('Immediate Help');
});

// The deletion ends behind the calculator. Its outcome isn't lost: it is the first thing awaited
// after the PIN, in place of Home.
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

// Each row spoils one thing that the start reads, and none may bring the app up. If `files.info`
// fails, for example, `wasCalculatorInFront` answers true, so the calculator is held. A keystore
// read of 600 ms still fits into the 2000 ms that `mayCalculatorStay` waits, and a PIN is assumed
// if they run out.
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
  // Nobody awaits `storeMark`, so it gets time to remove the folder before the trouble begins. The
  // trouble then meets the restart and not the quick exit.
  await wait(100);
  begin();
  expect(await restart()).toMatch(ONLY_CALCULATOR);
  // The phone works again before the PIN is typed. This checks that the bad start has left nothing
  // behind that keeps the right PIN from opening.
  phone.heal();
  phone.delay('secureStore.get', 0);
  phone.delay('keyValueStore.get', 0);
  await typePin();
  await appears('Immediate Help');
});

// The swipe comes after 200 ms, while a keystore read takes 300 ms, so the app is still waiting
// for its first answer. What is seen covers the whole restart: nothing of the app may show before
// the swipe either, nor in the 500 ms after the calculator has come.
test('the swipe also hides an app that is still opening', async () => {
  await app.persistLocalGuestSession();
  await app.quickExit.setEnabled(true);
  await openApp();
  phone.delay('secureStore.get', 300);
  const seen = await restart(async () => {
    await wait(200);
    await swipe();
    await calculatorAppears();
    await wait(500);
  });
  phone.delay('secureStore.get', 0);
  expect(seen).toMatch(ONLY_CALCULATOR);
  await typePin();
  await appears('Immediate Help');
});

// `files.remove` isn't among the failing calls. The calculator is noted by removing a folder, and
// that is why the restart still finds it although no write succeeds.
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

// The session is gone, so the PIN leads to the start page and not to Home. Two restarts in a row
// show that the first one doesn't use up the mark.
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
  // Time for `storeMark` to make the folder and write the file that stands for the app. Without
  // that file the last restart would open on the calculator.
  await wait(100);
  await restart(() => appears('Start in private'));
});

// Here the PIN is stored with `true`, which makes it ask for the owner of the phone as well. The
// PIN alone is then not enough, but the way back has to work as soon as the lock is there again.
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
    // The call shows that the PIN got as far as asking for the lock. Only after that does it mean
    // something that the calculator is still there.
    await app.waitFor(() => expect(phone.calls('ownerAuthentication.authenticate')).toHaveLength(1));
    await wait(50);
  });
  expect(seen).toMatch(ONLY_CALCULATOR);
  pretendOwnerAuthentication.withLock();
  await typePin();
  await appears('Immediate Help');
});

// The link makes the app open on the settings, so listening can't depend on Home having been
// shown. A shake starts a recording, the next one ends it, and behind the calculator a shake does
// nothing.
test('a shake records also where the app did not open on Home, and never behind the calculator', async () => {
  await app.persistLocalGuestSession();
  await app.Storage.saveSettings({ stealthTrigger: 'shake', stealthAutoRecordEnabled: true });
  pretendAudioRecorder.microphone.allow();
  pretendLinks.startWith('koralune://settings');
  await open();
  await appears('Change phone setup');
  await app.waitFor(() => expect(pretendAccelerometer.isListenedTo()).toBe(true));
  await quickExit();
  // Checked without waiting: listening has to be over once the calculator is there. The shake that
  // follows is sent all the same, to see that no recording starts.
  expect(pretendAccelerometer.isListenedTo()).toBe(false);
  await app.act(pretendAccelerometer.shake);
  await wait(100);
  expect(pretendAudioRecorder.isRecording()).toBe(false);
  await typePin();
  await appears('Immediate Help');
  await wait(3000);
  await app.act(pretendAccelerometer.shake);
  await app.waitFor(() => expect(pretendAudioRecorder.isRecording()).toBe(true));

  // The report that it becomes opens a second later.
  await wait(3000);
  await app.act(pretendAccelerometer.shake);
  await app.waitFor(() => expect(pretendAudioRecorder.isRecording()).toBe(false));
  await quickExit();
  // The report would open about a second after the recording has ended. Watching for 1500 ms
  // covers that moment.
  expect(await watch(() => wait(1500))).toMatch(ONLY_CALCULATOR);
  await typePin();
  await appears('Immediate Help');
});

test('the phone stops speaking, and what was copied is gone', async () => {
  await app.persistLocalGuestSession();
  await openApp();
  await app.act(() => pretendLinks.arrive('koralune://settings/tips'));
  await app.waitFor(() => press('Copy steps: Get care as soon as you can'));
  // The copy has to be recorded before the app is left, so that the last write looked at in the
  // end is a later one.
  await app.waitFor(() => expect(phone.calls('clipboard.write')).toHaveLength(1));
  await app.act(() => pretendLinks.arrive('koralune://settings/accessibility'));
  await app.waitFor(() => press('Play demo'));
  await app.waitFor(() => expect(pretendSpeech.saying()).not.toBeNull());
  await quickExit();
  // Speech must have stopped by the time the quick exit is done, whereas the clipboard is given a
  // moment.
  expect(pretendSpeech.saying()).toBeNull();
  await app.waitFor(() => expect(phone.calls('clipboard.write').at(-1)).toEqual(['']));
});

// Without a PIN the calculator would be a dead end, so neither the link that starts the app nor
// one that arrives later may open it. The 600 ms stay below the 2000 ms after which
// `mayCalculatorStay` assumes that there is a PIN.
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

// The PIN starts a `storeMark` that makes the folder and hangs in the write. The second quick exit
// removes the folder, and only then is the write let go. If it left its file behind, the restart
// would take the app for the one in front.
test('a slow note that the app is in front comes too late after the next quick exit', async () => {
  await app.persistLocalGuestSession();
  await openApp();
  await quickExit();
  const write = phone.hold('files.write');
  await typePin();
  await appears('Immediate Help');
  await quickExit();
  write();
  await wait(50);
  expect(await restart()).toMatch(ONLY_CALCULATOR);
});

test('the swipe also hides an app whose screens are drawn anew after a restore', async () => {
  await app.persistLocalGuestSession();
  await app.quickExit.setEnabled(true);
  await openApp();
  // Held before the event, so that the new screens are still without their settings when the swipe
  // comes. The reads are answered only once the screen is watched.
  const read = phone.hold('keyValueStore.get');
  await app.act(() => app.events.emit(APP_EVENT_ONBOARDING_STATE_RESTORED));
  await swipe();
  const seen = await watch(async () => {
    read();
    await calculatorAppears();
    await wait(300);
  });
  expect(seen).toMatch(ONLY_CALCULATOR);
  await typePin();
  await appears('Immediate Help');
});

test('views that Android makes anew show the calculator again, and the PIN opens them', async () => {
  await app.persistLocalGuestSession();
  await openApp();
  await quickExit();
  // This takes the views away but not the run: the hold lives outside the views and is still set.
  // The views made by `open` have to follow it, since `resumeHold` gives its first answer again.
  await app.cleanup();
  expect(app.isDecoyHeld()).toBe(true);
  await open();
  expect(await watch(calculatorAppears)).toMatch(ONLY_CALCULATOR);
  await typePin();
  await appears('Immediate Help');
});

test('the swipe works although its settings could not be read at first', async () => {
  await app.persistLocalGuestSession();
  await app.quickExit.setEnabled(true);
  // Four reads of this one key fail, and later ones succeed. The app opens meanwhile, and the
  // swipe is tried only when `getConfig` shows that the settings were read after all.
  phone.fail('keyValueStore.get', new Error('busy'), { times: 4, when: (key) => key === QUICK_EXIT_CONFIG_KEY });
  await restart(() => appears('Immediate Help'));
  await app.waitFor(() => expect(app.quickExit.getConfig().enabled).toBe(true));
  await swipe();
  await calculatorAppears();
});

// The keystore gives no answer until the last line, so the new screen must offer its way out
// without waiting for one.
test('new screens have their way out before the keystore answers', async () => {
  await app.persistLocalGuestSession();
  await openApp();
  const read = phone.hold('secureStore.get');
  await app.act(() => pretendLinks.arrive('koralune://settings/tips'));
  await appears('Get care as soon as you can');
  await quickExit();
  read();
});

// The second column names the phone call during which the swipe is made. The swipe thus falls into
// the middle of the deletion and not before or after it.
test.each<[string, string]>([
  ['in the middle of a deletion', 'files.remove'],
  ['while the PIN itself is removed', 'secureStore.remove'],
])('quick exit %s', async (_moment, name) => {
  await app.persistLocalGuestSession();
  await app.quickExit.setEnabled(true);
  await openApp();
  // Any removal of a file will do, but many things may be removed from the keystore. There the
  // moment has come only when the latest call names the PIN's key.
  const isMoment = () => name === 'files.remove' || phone.calls(name).at(-1)?.[0] === DECOY_PIN_STORE_KEY;
  let hidden = false;
  // Nothing fails here: `when` is used because it runs at every such call, and it returns false
  // each time. `hidden` sees to it that the swipe is made once, at the first call that fits.
  phone.fail(name, new Error('never'), {
    when: () => {
      if (!hidden && isMoment()) app.touches.move({ fingers: 2, dx: 0, dy: 120 });
      hidden ||= isMoment();
      return false;
    },
  });
  // A leftover file in the cache, for the deletion to remove through `files.remove`.
  phone.files.set(`${phone.cache}Print/1.pdf`, new Uint8Array([1]));
  await app.act(() => app.deleteAndTell());
  expect(hidden).toBe(true);
  expect(await watch(() => wait(300))).toMatch(ONLY_CALCULATOR);
  expect(await restart()).toMatch(ONLY_CALCULATOR);
  await typePin();
  await appears('Local data deleted');
});

test('quick exit while somebody signs out', async () => {
  await app.persistLocalGuestSession();
  await openApp();
  await app.act(() => pretendLinks.arrive('koralune://settings'));
  await appears('Sign out');
  const remove = phone.hold('secureStore.remove');
  await press('Sign out');
  await appears('Sign out and remove');
  await press('Sign out and remove');
  // The sign-out is now stuck in its first removal from the keystore. The quick exit comes in the
  // middle of it, and the rest runs behind the calculator.
  await app.waitFor(() => expect(phone.calls('secureStore.remove').length).toBeGreaterThan(0));
  await quickExit();
  const seen = await watch(async () => {
    remove();
    await wait(500);
  });
  expect(seen).toMatch(ONLY_CALCULATOR);
  expect(await restart()).toMatch(ONLY_CALCULATOR);
  await typePin();
  await appears('Start in private');
});

// The keystore fails for the PIN's key until the end of the test. In the same run the PIN still
// opens the app. After the restart it can't be checked, so the calculator stays and its display
// must go back to 0 instead of showing the digits.
test('the right PIN opens also while the keystore is busy, and never stays on the display', async () => {
  await app.persistLocalGuestSession();
  await openApp();
  await quickExit();
  phone.fail('secureStore.get', new Error('busy'), { when: (key) => key === DECOY_PIN_STORE_KEY });
  await typePin();
  await appears('Immediate Help');
  await quickExit();
  await restart();
  await typePin();
  await app.waitFor(() => expect(words()[0]).toBe('0'));
  expect(words().join(' ')).toMatch(ONLY_CALCULATOR);
});

test('once the PIN is checked, nothing is read before the app opens: it could be taken back meanwhile', async () => {
  await app.persistLocalGuestSession();
  await openApp();
  await quickExit();
  let read = () => {};
  // From the moment the typed PIN is hashed, keystore reads hang. If anything still read there
  // before opening, Home wouldn't appear. The reads are let go at the end.
  app.phone.watch((name) => {
    if (name === 'crypto.pbkdf2Sha256') read = phone.hold('secureStore.get');
  });
  await typePin();
  await appears('Immediate Help');
  read();
});

test('a hidden recording goes on when its settings can’t be read again after a restore', async () => {
  await app.persistLocalGuestSession();
  await app.Storage.saveSettings({ stealthTrigger: 'shake', stealthAutoRecordEnabled: true });
  pretendAudioRecorder.microphone.allow();
  await openApp();
  await app.waitFor(() => expect(pretendAccelerometer.isListenedTo()).toBe(true));
  await app.act(pretendAccelerometer.shake);
  await app.waitFor(() => expect(pretendAudioRecorder.isRecording()).toBe(true));
  // Only the settings are unreadable, and only once the recording runs. The event makes the app
  // read them again, and a failed read must not count as switched off.
  phone.fail('secureStore.get', new Error('busy'), { when: (key) => key === LEGACY_SETTINGS_KEY });
  await app.act(() => app.events.emit(APP_EVENT_STEALTH_SETTINGS_CHANGED));
  await wait(100);
  expect(pretendAudioRecorder.isRecording()).toBe(true);
});

test('the PIN leads back into a first run that was not at its end', async () => {
  // Without this entry the app begins with its first run. The PIN must lead back to the same step,
  // and that step must still work.
  phone.keyValues.delete(ONBOARDING_STORAGE_KEY);
  await app.persistLocalGuestSession();
  await app.quickExit.setEnabled(true);
  await open();
  await appears('I understand');
  await swipe();
  await calculatorAppears();
  await typePin();
  await appears('I understand');
  await press('I understand');
  await appears('Set up my phone');
});

test('the swipe works over what the app tells by itself', async () => {
  await app.persistLocalGuestSession();
  await app.quickExit.setEnabled(true);
  await app.Storage.saveSettings({ stealthTrigger: 'shake', stealthAutoRecordEnabled: true });
  pretendAudioRecorder.microphone.allow();
  await openApp();
  await app.waitFor(() => expect(pretendAccelerometer.isListenedTo()).toBe(true));
  await app.act(pretendAccelerometer.shake);
  await app.waitFor(() => expect(pretendAudioRecorder.isRecording()).toBe(true));
  // The database fails only after the recording has begun, so that saving it goes wrong and the
  // app speaks up by itself. The swipe has to work over that message too.
  phone.fail('database.run', new Error('disk I/O error'));
  await wait(3000);
  await app.act(pretendAccelerometer.shake);
  await appears('Recording was not saved');
  await swipe();
  await calculatorAppears();
});
