/*
 * Drives the hidden recorder against a pretend phone through `trigger`, the one sign that both
 * starts and ends a recording. Settings reach it as a device event. The sound lies in the Audio
 * folder until it becomes evidence in a draft, and `captures.keepLeft` takes up what stayed
 * behind. The clock is faked, so the tests advance it themselves and poll for work that depends on
 * no timer. The recorder and the calculator's hold outlive a single test, which is why the hooks
 * end both.
 */
import { DeviceEventEmitter } from 'react-native';
import { phone } from 'tests/phone';
import { pretendAppState } from 'tests/phone/appState';
import { pretendAudioRecorder, audioRecorder as recorderOfThePhone } from 'tests/phone/audioRecorder';
import { pretendLocation } from 'tests/phone/location';
import { restart } from 'tests/restart';
import { APP_EVENT_STEALTH_SETTINGS_CHANGED } from '~/core/appEvents';
import { holdForDecoy, releaseDecoyHold } from '~/core/decoyHold';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { captures } from '~/features/drafts/files/captures';
import { removeReportFiles } from '~/features/drafts/files/reportFiles';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { clearLastPerson } from '~/features/session/clearLastPerson';
import { stealthRecorder } from './stealthRecorder';

const SETTINGS = { trigger: 'shake', enableVibration: true, enableAutoRecord: true };
const choose = (change = {}) => DeviceEventEmitter.emit(APP_EVENT_STEALTH_SETTINGS_CHANGED, { ...SETTINGS, ...change });
/**
 * `flat` removes one level only: a single vibration becomes a number, while a heartbeat stays a
 * pattern array.
 */
const buzzes = () => phone.calls('haptics.vibrate').flat();
/**
 * Recordings that have not yet been moved to the evidence folder; empty once saving has succeeded.
 */
const waiting = () => [...phone.files.keys()].filter((uri) => uri.startsWith(`${phone.documents}Audio/`));

beforeEach(() => {
  // setImmediate must stay real, because `settle` waits for it and would hang on a faked one. The
  // month counts from zero, so this is 1 March, 21:05, the time that the drafts are expected to
  // carry.
  jest.useFakeTimers({
    now: new Date(2026, 2, 1, 21, 5),
    doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask', 'performance'],
  });
  restart();
  pretendAudioRecorder.microphone.allow();
  // Comes last, since an emitted event reaches only those who are listening at that moment.
  choose();
});
afterEach(async () => {
  // Healing comes first, so that a failure set by the test does not also break the stop below. The
  // fake clock goes last, because ending a recording may still depend on it.
  phone.heal();
  if (stealthRecorder.isRecording()) await stealthRecorder.trigger();
  releaseDecoyHold();
  jest.useRealTimers();
});

/** Lets everything that was started and waits for no clock finish. */
const settle = () => jest.advanceTimersByTimeAsync(0).then(() => new Promise((done) => setImmediate(done)));
/**
 * Gives up after 500 turns, and the last check then fails the test. The turns do not move the
 * clock, so anything that waits for a timer needs an explicit advance before or after.
 */
async function until(isDone: () => boolean | Promise<boolean>) {
  for (let turn = 0; turn < 500 && !(await isDone()); turn += 1) await settle();
  expect(await isDone()).toBe(true);
}
/**
 * Fails on none as well as on two, so each use also checks that a recording was not saved twice.
 */
async function onlyDraft() {
  const drafts = await draftStorage.getAllDrafts();
  expect(drafts).toHaveLength(1);
  return drafts[0];
}
/**
 * Can be polled before a draft exists, where `onlyDraft` would throw at once.
 */
const hasAudio = async () => (await draftStorage.getAllDrafts()).some((draft) => draft.mediaFiles?.length === 1);

test('one sign starts, the next one ends, and the sound is evidence with place, time and checksum', async () => {
  pretendLocation.permission.allow();
  await stealthRecorder.trigger();
  expect(pretendAudioRecorder.isRecording()).toBe(true);
  expect(buzzes()).toEqual([150]);

  await stealthRecorder.trigger();
  expect(pretendAudioRecorder.isRecording()).toBe(false);
  // The second sign is confirmed with 150 like the first; the 200 follows when the sound is saved.
  // If saving fails, it is missing.
  expect(buzzes()).toEqual([150, 150, 200]);
  // The draft is there as soon as the sign is handled, but its coordinates are added later.
  await until(async () => (await onlyDraft())?.location?.coordinates !== undefined);
  // Whoever looks at the phone sees no question about its location.
  expect(phone.calls('location.position')).toEqual([['balanced', { silently: true }]]);
  expect(await onlyDraft()).toMatchObject({
    currentStep: 'EvidenceDetail',
    textEvidence: 'Auto-recorded via stealth mode',
    location: { address: 'Location captured', coordinates: { latitude: -1.2864 } },
    datetime: { date: '2026-03-01', time: '21:05', accuracy: 'estimated' },
    mediaFiles: [
      {
        type: 'audio',
        captureSource: 'stealth_auto',
        isFromStealth: true,
        size: 8,
        checksum: expect.stringMatching(/^[0-9a-f]{64}$/),
        uri: expect.stringContaining('koralune-evidence/evidence-'),
      },
    ],
  });
  expect(waiting()).toEqual([]);
});

/**
 * The options of the dialog now on screen, or undefined when the person is told nothing.
 */
const told = () => confirmCenter.getActive()?.options;
afterEach(() => confirmCenter.clearAll());

test.each([
  ['switched off', () => choose({ enableAutoRecord: false })],
  ['without microphone', () => pretendAudioRecorder.microphone.refuse()],
  ['while evidence is recorded', () => recorderOfThePhone.start({ keepAs: 'evidence' })],
])('a sign %s starts nothing, asks nothing and disturbs nothing', async (_name, prepare) => {
  await prepare();
  await stealthRecorder.trigger();
  expect(stealthRecorder.isRecording()).toBe(false);
  expect(buzzes()).toEqual([]);
  expect(phone.calls('audioRecorder.requestPermission')).toEqual([]);
  expect(told()).toBeUndefined();
  // Ends the evidence recording of the third case, which the shared hook does not, since it asks
  // only the hidden recorder.
  await recorderOfThePhone.stop();
});

test('signs that come too fast are taken one after the other', async () => {
  // With a start that takes 50 ms, the second and third signs arrive while the first is still
  // being handled.
  phone.delay('audioRecorder.start', 50);
  const signs = [stealthRecorder.trigger(), stealthRecorder.trigger(), stealthRecorder.trigger()];
  await jest.advanceTimersByTimeAsync(200);
  // Start, stop, start: two starts in all. The second waits until the first sound is saved, which
  // takes turns and not clock time, so the clock is advanced again afterwards for its own delay.
  await until(() => phone.calls('audioRecorder.start').length === 2);
  await jest.advanceTimersByTimeAsync(200);
  await Promise.all(signs);
  expect(stealthRecorder.isRecording()).toBe(true);
  expect((await onlyDraft())?.mediaFiles).toHaveLength(1);
});

test('who switches it off while the phone is asked for its microphone is not recorded', async () => {
  phone.delay('audioRecorder.permission', 50);
  const sign = stealthRecorder.trigger();
  // Lets the sign get as far as the permission check without moving the clock, so that the change
  // falls into the 50 ms of waiting. A setting read only before the check would miss it.
  await settle();
  choose({ enableAutoRecord: false });
  await jest.advanceTimersByTimeAsync(50);
  await sign;
  expect(pretendAudioRecorder.isRecording()).toBe(false);
});

test('the pulse is felt every 30 seconds, and after half an hour the recording ends by itself', async () => {
  await stealthRecorder.trigger();
  await jest.advanceTimersByTimeAsync(60_000);
  // One confirmation at the start, then pulses at 30 and 60 seconds.
  expect(phone.calls('haptics.vibrate')).toEqual([[150], [[0, 80, 120, 80]], [[0, 80, 120, 80]]]);
  pretendAppState.leave();
  // 60,000 + 1,739,000 = 1,799,000 ms, one second short of half an hour; the next step reaches it.
  // The app is in the background by then, so the limit has to hold there too.
  await jest.advanceTimersByTimeAsync(1_739_000);
  expect(stealthRecorder.isRecording()).toBe(true);
  await jest.advanceTimersByTimeAsync(1000);
  await until(hasAudio);
  expect(stealthRecorder.isRecording()).toBe(false);
  const felt = phone.calls('haptics.vibrate').length;
  // Two more pulses would fall into this minute if their timer outlived the recording.
  await jest.advanceTimersByTimeAsync(60_000);
  expect(phone.calls('haptics.vibrate')).toHaveLength(felt);
});

test('beside the calculator the phone lies still, and records on', async () => {
  await stealthRecorder.trigger();
  holdForDecoy();
  await jest.advanceTimersByTimeAsync(1_800_000);
  await until(hasAudio);
  // Only the starting cue, given before the hold: neither pulses nor the closing 200 may give the
  // phone away beside the calculator.
  expect(buzzes()).toEqual([150]);
});

test.each([
  ['the gesture is switched off', () => choose({ enableAutoRecord: false })],
  ['the phone ends it', () => pretendAudioRecorder.cutOff()],
])('when %s, the recording becomes a draft as well', async (_name, end) => {
  await stealthRecorder.trigger();
  end();
  // Nobody gives a second sign here, so there is no promise to await and the draft has to be
  // polled for.
  await until(hasAudio);
  expect(stealthRecorder.isRecording()).toBe(false);
});

test('a place that never comes keeps nobody waiting, and one that comes late overwrites no words', async () => {
  pretendLocation.permission.allow();
  phone.delay('location.position', 10_000);
  await stealthRecorder.trigger();
  await stealthRecorder.trigger();
  // The clock has not moved, so the draft was saved while the position was still 10 seconds away.
  const draft = await onlyDraft();
  expect(draft?.location).toEqual({ address: 'Location not available' });
  // Stands for words typed by the owner in the meantime. The position arrives during the 20
  // seconds below and must leave them alone.
  await draftStorage.saveDraft({ id: draft?.id ?? '', location: { address: 'Stage 9, Odeon' } });
  await jest.advanceTimersByTimeAsync(20_000);
  await settle();
  expect((await onlyDraft())?.location?.address).toBe('Stage 9, Odeon');
});

describe('a recording that cannot be saved', () => {
  test.each<[string, () => void]>([
    ['a file that stays where it is', () => phone.fail('files.move', new Error('read-only file system'))],
    ['a failing database', () => phone.fail('database.run', new Error('disk I/O error'))],
    ['a key out of reach', () => phone.fail('secureStore.isAvailable', new Error('keystore busy'))],
  ])('is told, kept, and saved once by the next start: %s', async (_name, breakIt) => {
    await stealthRecorder.trigger();
    // Broken only after the start, so that the recording itself works and just the saving fails.
    breakIt();
    // A busy keystore is asked again for a while.
    const saving = stealthRecorder.trigger();
    // Waits up to 100 × 100 ms, ten seconds of the fake clock, and stops as soon as the message is
    // there.
    for (let waited = 0; waited < 100 && !told(); waited += 1) {
      await jest.advanceTimersByTimeAsync(100);
      await settle();
    }
    await saving;
    // The closing 200 is missing, because it would claim that the sound was saved.
    expect(buzzes()).toEqual([150, 150]);
    expect(told()?.title).toBe('Recording was not saved');
    expect(waiting()).toHaveLength(1);

    phone.heal();
    restart();
    // Two passes at once must not attach the same file twice; one draft with one sound has to come
    // out, and the Audio folder has to be empty.
    await Promise.all([captures.keepLeft(), captures.keepLeft()]);
    expect((await onlyDraft())?.mediaFiles).toHaveLength(1);
    expect(waiting()).toEqual([]);
  });

  test.each([
    ['over the calculator', () => holdForDecoy()],
    ['on a phone in a pocket', () => pretendAppState.leave()],
  ])('says nothing %s', async (_name, hide) => {
    await stealthRecorder.trigger();
    hide();
    phone.fail('database.run', new Error('disk I/O error'));
    await stealthRecorder.trigger();
    // Coming back shows that the message was dropped and not merely put off; the file is still
    // there for the next start.
    pretendAppState.comeBack();
    expect(told()).toBeUndefined();
    expect(waiting()).toHaveLength(1);
  });
});

test('the sound survives a recorder that fails to stop', async () => {
  await stealthRecorder.trigger();
  // Only the first stop fails, so the one at the end of the test goes through.
  phone.fail('audioRecorder.stop', new Error('media server died'), { times: 1 });
  await stealthRecorder.trigger();
  expect((await onlyDraft())?.mediaFiles).toHaveLength(1);
  await recorderOfThePhone.stop();
});

test('a recording without sound is told as one, and leaves nothing', async () => {
  await stealthRecorder.trigger();
  // The file stays but is emptied, which is a different case from a failed save: another message,
  // no draft, and no file kept for later.
  for (const uri of waiting()) phone.files.set(uri, new Uint8Array());
  await stealthRecorder.trigger();
  expect(told()?.message).toContain('could not find a completed audio file');
  expect(await draftStorage.getAllDrafts()).toEqual([]);
  expect(waiting()).toEqual([]);
});

test('an app that was closed while it recorded finds the sound again at its next start', async () => {
  await stealthRecorder.trigger();
  pretendAudioRecorder.closeApp();
  const next = startAnew();
  // The next start is two days later, yet the draft has to carry the time of the recording, 1
  // March at 21:05, and not that of the start.
  jest.setSystemTime(new Date(2026, 2, 3, 8, 0));
  await next.captures.keepLeft();
  const [draft, ...others] = await next.draftStorage.getAllDrafts();
  expect(others).toEqual([]);
  expect(draft).toMatchObject({ datetime: { date: '2026-03-01', time: '21:05' }, mediaFiles: [{ size: 8 }] });
  expect(told()).toBeUndefined();
});

test.each([
  ['deletes all reports', () => draftStorage.clearAll().then(() => removeReportFiles([]))],
  ['deletes everything on this phone', () => clearLastPerson('privacy-delete', async () => {})],
])('whoever %s deletes what is being recorded, too, and hears nothing of it', async (_, remove) => {
  await stealthRecorder.trigger();
  await remove();
  // No second sign is given: the deletion itself has to end the recording.
  await until(() => !stealthRecorder.isRecording());
  await settle();
  // A next start must find nothing to bring back. The checks below cover drafts, messages and all
  // files on the phone, not just the Audio folder.
  await captures.keepLeft();
  expect(await draftStorage.getAllDrafts()).toEqual([]);
  expect(told()).toBeUndefined();
  expect([...phone.files.keys()]).toEqual([]);
});

/** The app's modules as after a start, on the same phone. */
function startAnew() {
  let app:
    | {
        stealthRecorder: typeof stealthRecorder;
        captures: typeof captures;
        draftStorage: typeof draftStorage;
        choose: () => void;
      }
    | undefined;
  jest.isolateModules(() => {
    // Required inside the isolated registry, so that `choose` speaks to the emitter which the
    // fresh modules listen to and not to the one imported above.
    const events = require('react-native').DeviceEventEmitter;
    app = {
      stealthRecorder: require('./stealthRecorder').stealthRecorder,
      captures: require('~/features/drafts/files/captures').captures,
      draftStorage: require('~/features/drafts/store/draftStorage').draftStorage,
      choose: () => events.emit(APP_EVENT_STEALTH_SETTINGS_CHANGED, SETTINGS),
    };
  });
  // Narrows the type, as TypeScript does not follow an assignment made inside the callback.
  if (!app) throw new Error('The app did not start');
  return app;
}
