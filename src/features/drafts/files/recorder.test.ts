/*
 * Records with a pretend microphone, cuts the app off at various points, and checks where the
 * sound ends up. A test starts a recording, may stop and keep it, and then startApp loads recorder
 * and captures afresh while the pretend phone keeps its files. After that captures.keepLeft has to
 * finish the work. The results are read from draftStorage and from the two folders: a finished
 * recording has left Audio/ and lies once in koralune-evidence/.
 */
import { phone } from 'tests/phone';
import { pretendAudioRecorder } from 'tests/phone/audioRecorder';
import { restart } from 'tests/restart';
import { draftStorage } from '../store/draftStorage';
import { isInTheOpen } from './capturedFiles';
import type { captures as Captures } from './captures';
import type { recorder as Recorder } from './recorder';

const ENDED_AT = new Date(2026, 2, 1, 21, 5);
/**
 * Only the date is held still for what the tests wait on: the timers listed here stay real,
 * because awaited work that uses them would otherwise never go on.
 */
const setClock = (now: Date | number) =>
  jest.useFakeTimers({ now, doNotFake: ['nextTick', 'setImmediate', 'setTimeout', 'queueMicrotask'] });
const filesIn = (folder: string) => [...phone.files.keys()].filter((uri) => uri.startsWith(phone.documents + folder));
const onEnded = () => {};
let recorder: typeof Recorder;
let captures: typeof Captures;

/** The app starts: it knows nothing of what it did before, and the phone still has it all. */
function startApp() {
  // The recorder keeps the running recording in a module variable, so only a fresh load forgets
  // it. draftStorage is handed in as the same object; otherwise the fresh modules would load a
  // second one, and the tests would look at another store than the code they test.
  pretendAudioRecorder.closeApp();
  restart();
  jest.isolateModules(() => {
    jest.doMock('../store/draftStorage', () => ({ draftStorage }));
    recorder = require('./recorder').recorder;
    captures = require('./captures').captures;
  });
}

beforeEach(async () => {
  startApp();
  pretendAudioRecorder.microphone.allow();
  await draftStorage.saveDraft({ id: 'Matatu/33?' });
});
afterEach(() => jest.useRealTimers());

/**
 * Never calls stop, so the file stays behind as it does when the app dies. The clock is set before
 * the start, which lets the first test compare the time of the evidence exactly.
 */
async function recordAndDie() {
  setClock(ENDED_AT);
  await recorder.start({ draftId: 'Matatu/33?', onEnded });
  jest.useRealTimers();
  startApp();
}
const sounds = async () =>
  (await draftStorage.getAllDrafts()).flatMap(({ id, mediaFiles = [] }) =>
    mediaFiles.map((file) => ({ ...file, in: id })),
  );

test('an open recording that the app did not survive is in its report after the next start, once', async () => {
  await recordAndDie();
  // Two runs at once and one afterwards: a recording taken up twice would show as a second entry,
  // since toMatchObject also compares the length of a list.
  await Promise.all([captures.keepLeft(), captures.keepLeft()]);
  await captures.keepLeft();
  expect(await sounds()).toMatchObject([
    { in: 'Matatu/33?', type: 'audio', captureSource: 'microphone', size: 8, timestamp: ENDED_AT },
  ]);
  expect([filesIn('Audio/').length, filesIn('koralune-evidence/').length]).toEqual([0, 1]);
});

test.each([
  ['that is finished', () => draftStorage.saveDraft({ id: 'Matatu/33?', status: 'submitted' })],
  ['that is gone', () => draftStorage.setDrafts([])],
])('the recording of a report %s becomes a report of its own', async (_, end) => {
  await recordAndDie();
  await end();
  await captures.keepLeft();
  const [sound, ...others] = await sounds();
  expect(others).toEqual([]);
  expect(sound?.in).not.toBe('Matatu/33?');
  expect(await draftStorage.getDraft(sound?.in ?? '')).toMatchObject({ currentStep: 'EvidenceDetail' });
  expect((await draftStorage.getDraft(sound?.in ?? ''))?.textEvidence).toBeUndefined();
});

test.each([
  ['a day later', () => setClock(Date.now() + 24 * 3_600_000)],
  ['once that report is removed', () => draftStorage.removeUnreadableDrafts()],
])('the recording of a report whose key is lost waits, and gets a report of its own %s', async (_, goOn) => {
  // Recorded at the real time, because the case "a day later" counts its 24 hours from Date.now().
  await recorder.start({ draftId: 'Matatu/33?', onEnded });
  phone.secureItems.clear();
  startApp();
  // The report can't be opened without its key, so keepLeft returns the recording as still
  // waiting. An empty list later means that nothing waits any more.
  expect(await captures.keepLeft()).toHaveLength(1);
  await goOn();
  expect(await captures.keepLeft()).toEqual([]);
  expect(await sounds()).toMatchObject([{ type: 'audio', size: 8 }]);
  expect([filesIn('Audio/').length, filesIn('koralune-evidence/').length]).toEqual([0, 1]);
});

test.each([
  ['before it was in the report', 'database.run'],
  ['before its file was moved', 'files.move'],
])('a way cut short %s is gone to its end later, and not twice', async (_, step) => {
  await recorder.start({ draftId: 'Matatu/33?', onEnded });
  const ended = await recorder.stop(isInTheOpen);
  // Without a count the step fails until phone.heal. If database.run fails, the report doesn't
  // have the sound yet; if files.move fails, it already does, and only the file is left to move.
  phone.fail(step, new Error('the phone went dark'));
  if (ended) await recorder.keep(ended).catch(() => {});
  phone.heal();
  startApp();
  await captures.keepLeft();
  expect(await sounds()).toHaveLength(1);
  expect([filesIn('Audio/').length, filesIn('koralune-evidence/').length]).toEqual([0, 1]);
});

test('what is still being recorded, or was just stopped, is not taken up', async () => {
  await recorder.start({ draftId: 'Matatu/33?', onEnded });
  expect(await captures.keepLeft()).toEqual([]);
  // Stopped but not yet kept: the recording still belongs to the caller of stop, so keepLeft must
  // leave it alone, even when both run at once below.
  const ended = await recorder.stop(() => true);
  await captures.keepLeft();
  expect(await sounds()).toEqual([]);
  if (ended) await Promise.all([recorder.keep(ended), captures.keepLeft()]);
  expect(await sounds()).toHaveLength(1);
});

test.each([
  ['one report', () => draftStorage.deleteDraft('Matatu/33?')],
  ['all reports', () => draftStorage.clearAll()],
])('whoever deletes %s while its recordings are on their way never sees them again', async (_, remove) => {
  // Two recordings get stuck with their files unmoved. A third is then being moved, slowed by the
  // delay, while the report is deleted, so both kinds have to disappear.
  phone.fail('files.move', new Error('read-only file system'));
  for (const _ of [1, 2]) {
    await recorder.start({ draftId: 'Matatu/33?', onEnded });
    const ended = await recorder.stop(() => true);
    if (ended) await recorder.keep(ended).catch(() => {});
  }
  phone.heal();
  await recorder.start({ draftId: 'Matatu/33?', onEnded });
  const ended = await recorder.stop(() => true);
  phone.delay('files.move', 20);
  const [kept] = await Promise.all([ended && recorder.keep(ended), captures.keepLeft(), remove()]);
  await captures.keepLeft();
  expect(kept).toBe('deleted');
  expect(await draftStorage.getAllDrafts()).toEqual([]);
  expect([...filesIn('Audio/'), ...filesIn('koralune-evidence/')]).toEqual([]);
});

test('the recording of a report that is deleted goes before the report, so that it never becomes a new one', async () => {
  await recordAndDie();
  // The first deletion fails at the file and must leave the report in place. Were the report to go
  // first, the file left behind would become a new report at the next keepLeft.
  phone.fail('files.remove', new Error('busy'), { times: 1 });
  await expect(draftStorage.deleteDraft('Matatu/33?')).rejects.toThrow('busy');
  expect(await draftStorage.getAllDrafts()).toHaveLength(1);
  const order: string[] = [];
  phone.watch((name) => void order.push(name));
  await draftStorage.deleteDraft('Matatu/33?');
  expect(order.indexOf('files.remove')).toBeLessThan(order.indexOf('database.run'));
  await captures.keepLeft();
  expect([await draftStorage.getAllDrafts(), filesIn('Audio/')]).toEqual([[], []]);
});
