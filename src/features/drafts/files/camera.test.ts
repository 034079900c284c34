/*
 * Checks that a photo reaches the report it was taken for, whatever fails on the way. The tests
 * run takePhoto and captures.keepLeft on a pretend phone, whose operations can be held open or
 * made to fail at a chosen step. Afterwards they compare the report's files with what still waits
 * outside it. The phone and the draft storage outlast a start of the app, while the app's own
 * modules are loaded anew.
 */
import { phone } from 'tests/phone';
import { pretendAppState } from 'tests/phone/appState';
import { putFile } from 'tests/phone/files';
import { pretendPickers } from 'tests/phone/pickers';
import { restart } from 'tests/restart';
import { draftStorage } from '../store/draftStorage';
import type { PhotoWaits as Waits } from './camera';

/**
 * Required inside a function, so that each call within isolateModules gets fresh modules. The
 * imports at the top give only types for them, hence the casts of PhotoWaits.
 */
const load = () => ({
  ...(require('tests/phone') as typeof import('tests/phone')),
  ...(require('./camera') as typeof import('./camera')),
  ...(require('./captures') as typeof import('./captures')),
  ...(require('./reportFiles') as typeof import('./reportFiles')),
});
let app: ReturnType<typeof load>;

/** The app starts: it knows nothing of what it did before, and the phone still has it all. */
function startApp() {
  restart();
  jest.isolateModules(() => {
    // Has to come before load, since it affects only what is required later. The app then shares
    // its draft storage with the test.
    jest.doMock('../store/draftStorage', () => ({ draftStorage }));
    app = load();
  });
}

const plate = new Uint8Array([75, 68, 65]);
/**
 * A report that doesn't exist gives an empty list. A file that is named in the report but gone
 * gives undefined, so the comparison with the bytes fails.
 */
const photosOf = async (id = 'a') =>
  ((await draftStorage.getDraft(id))?.mediaFiles ?? []).map(({ uri }) => phone.files.get(uri));
const filesIn = (folder: string) => [...phone.files.keys()].filter((uri) => uri.startsWith(folder));
const moment = () => new Promise((done) => setTimeout(done, 1));
/**
 * Polls with setTimeout, so tests that call it must leave that timer real.
 */
async function until(operation: string) {
  while (phone.calls(operation).length === 0) await moment();
}
const waiting = () => [...filesIn(`${phone.documents}Audio/`), ...filesIn(phone.cache)];

beforeEach(async () => {
  startApp();
  await draftStorage.saveDraft({ id: 'a' });
  // Good for one photo: a second takePhoto finds none and returns false.
  pretendPickers.willPick({ bytes: plate });
});

test('a photo is in its report as the camera made it; without one nothing is', async () => {
  expect(await app.takePhoto('a')).toBe(true);
  expect(await app.takePhoto('a')).toBe(false);
  expect([await photosOf(), waiting()]).toEqual([[plate], []]);
  expect((await draftStorage.getDraft('a'))?.mediaFiles).toMatchObject([{ type: 'photo', captureSource: 'camera' }]);
});

test.each(['files.move', 'files.sha256', 'files.info', 'files.makeFolder', 'database.run', 'database.all'])(
  'whatever the phone refuses after the shutter, the photo waits for the next try: %s',
  async (step) => {
    // The failure is set only while the camera's answer is held. Set earlier, it could hit the
    // folder that takePhoto makes before the camera opens, and no photo would be there to wait.
    const comeBack = phone.hold('pickers.returnFromCamera');
    const taking = app.takePhoto('a');
    await until('pickers.returnFromCamera');
    phone.fail(step, new Error('no space left on device'));
    comeBack();
    await expect(taking).rejects.toThrow(app.PhotoWaits as typeof Waits);
    expect(await app.captures.keepLeft()).toHaveLength(1);
    phone.heal();
    expect(await app.captures.keepLeft()).toEqual([]);
    expect([await photosOf(), waiting()]).toEqual([[plate], []]);
  },
);

test('two photos of the same moment both wait, and both get into the report', async () => {
  // The clock stands still, so both photos bear the same time, while the timers that the work may
  // wait for stay real.
  jest.useFakeTimers({ doNotFake: ['setTimeout', 'nextTick', 'setImmediate', 'queueMicrotask'] });
  const second = new Uint8Array([75, 68, 66]);
  phone.fail('files.move', new Error('phone busy'));
  await expect(app.takePhoto('a')).rejects.toThrow(app.PhotoWaits as typeof Waits);
  pretendPickers.willPick({ bytes: second });
  await expect(app.takePhoto('a')).rejects.toThrow(app.PhotoWaits as typeof Waits);
  phone.heal();
  expect(await app.captures.keepLeft()).toEqual([]);
  jest.useRealTimers();
  expect(new Set(await photosOf())).toEqual(new Set([plate, second]));
  expect(waiting()).toEqual([]);
});

test('a report that cannot be read for a moment gets its photo later, and no other report appears', async () => {
  await app.takePhoto('a');
  pretendPickers.willPick({ bytes: plate });
  const comeBack = phone.hold('pickers.returnFromCamera');
  const taking = app.takePhoto('a');
  // The first photo has already left one such call, so until would return at once. The second call
  // is the one to wait for.
  while (phone.calls('pickers.returnFromCamera').length < 2) await moment();
  phone.fail('crypto.open', new Error('phone busy'));
  comeBack();
  await expect(taking).rejects.toThrow(app.PhotoWaits as typeof Waits);
  phone.heal();
  expect(await app.captures.keepLeft()).toEqual([]);
  // A single draft shows that the unreadable report was not taken for a deleted one, which would
  // have given the photo a report of its own.
  expect([await photosOf(), (await draftStorage.getAllDrafts()).length]).toEqual([[plate, plate], 1]);
});

test('a camera that never answers keeps nobody waiting, and its photo is in the report', async () => {
  jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'] });
  phone.hold('pickers.returnFromCamera');
  const taking = app.takePhoto('a');
  pretendAppState.leave();
  // The minute away doesn't count, because the wait starts when the app is active again. The next
  // 10,000 ms are exactly LONGEST_ANSWER_MS, after which takePhoto looks for the photo without an
  // answer.
  await jest.advanceTimersByTimeAsync(60_000);
  pretendAppState.comeBack();
  await jest.advanceTimersByTimeAsync(10_000);
  jest.useRealTimers();
  expect(await taking).toBe(true);
  expect([await photosOf(), waiting()]).toEqual([[plate], []]);
});

test('a photo is kept although the camera fails after the shutter, and a camera that took none says so', async () => {
  // Fails for both calls. The first finds its photo and returns true; the second finds an empty
  // capture, so takePhoto throws the camera's own error.
  phone.fail('pickers.returnFromCamera', new Error('no room for a copy'), { times: 2 });
  expect(await app.takePhoto('a')).toBe(true);
  expect([await photosOf(), waiting()]).toEqual([[plate], []]);
  await expect(app.takePhoto('a')).rejects.toThrow('no room for a copy');
  expect([await photosOf(), waiting()]).toEqual([[plate], []]);
});

/** The camera has taken the photo, and no answer comes. */
async function closeAppBehindCamera(draftId: string) {
  const comeBack = phone.hold('pickers.returnFromCamera');
  void app.takePhoto(draftId);
  await until('pickers.returnFromCamera');
  // Closed before the camera answers, so that the photo is left to the app started next.
  app.phone.closeApp();
  comeBack();
  startApp();
}

describe('when Android closed the app behind the camera', () => {
  test('the photo gets into the report that it was taken for, beside an older one', async () => {
    const [older] = ['older.jpeg'].map((name) => `${phone.cache}ImagePicker/${name}`);
    // Sets the clock back a minute just while the older file is put there, so that it dates from
    // before the capture.
    jest.useFakeTimers({ now: Date.now() - 60_000, doNotFake: ['setTimeout', 'setImmediate', 'nextTick'] });
    putFile(older ?? '', plate);
    jest.useRealTimers();
    await draftStorage.saveDraft({ id: 'b' });
    await closeAppBehindCamera('a');
    // Two runs at once must still put the photo into the report only once.
    await Promise.all([app.captures.keepLeft(), app.captures.keepLeft()]);
    expect([await photosOf('a'), await photosOf('b')]).toEqual([[plate], []]);
    expect(waiting()).toEqual([older]);
  });

  test('it never lands in the report of the next person', async () => {
    await closeAppBehindCamera('a');
    await draftStorage.clearAll();
    await app.removeReportFiles([]);
    await draftStorage.saveDraft({ id: 'b' });
    await app.captures.keepLeft('b');
    expect(await app.takePhoto('b')).toBe(false);
    expect([await photosOf('b'), waiting()]).toEqual([[], []]);
  });
});

test('a report deleted while its photo is saved gets none', async () => {
  // Holds the first move, from the camera's file to the capture, so the report is gone before the
  // photo can be put into it. The three empty lists below mean no new report, no waiting capture
  // and no evidence file.
  const move = phone.hold('files.move');
  const taking = app.takePhoto('a');
  await until('files.move');
  await draftStorage.deleteDraft('a');
  move();
  expect(await taking).toBe(false);
  expect([await draftStorage.getAllDrafts(), waiting(), filesIn(`${phone.documents}koralune-evidence/`)]).toEqual([
    [],
    [],
    [],
  ]);
});
