/*
 * Drives openDraft without any user interface, against the real draftStorage on a pretend phone.
 * The helper open collects the states that a screen reports, and settled waits for a condition on
 * them. Tests then change, save, flush or end one or two screens on the same draft, make storage
 * fail at chosen moments, and compare the screen's state with what stored reads back. Pauses under
 * thirty seconds are shortened, so that retries and automatic saves happen within a test.
 */
import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { notificationCenter } from '~/core/notices/notificationCenter';
import { beginReport } from '~/features/report/newReport';
import type { ReportDraft } from '../record/draftRecord';
import { DraftUnreadableError, draftStorage } from '../store/draftStorage';
import { type OpenDraft, type OpenDraftState, openDraft } from './openDraft';

const notices = jest.fn();
/**
 * Every screen made by open is ended after its test; splice(0) also empties the list, so none is
 * ended again after the next one.
 */
const screens: OpenDraft[] = [];

beforeEach(() => {
  restart();
  notificationCenter.setHandler(notices);
  notices.mockClear();
});

afterEach(() => {
  for (const screen of screens.splice(0)) screen.end();
});

/**
 * Options given by a test replace the defaults. The default interval of 30,000 ms is just long
 * enough not to be shortened below, so an automatic save doesn't get into tests that aren't about
 * it.
 */
async function open(draftId: string, options: Partial<Parameters<typeof openDraft>[0]> = {}) {
  let state = {} as OpenDraftState;
  const screen = openDraft({
    draftId,
    createIfMissing: true,
    initialStep: 'WhatHappened',
    autoSave: true,
    autoSaveInterval: 30_000,
    onChange: (next) => {
      state = next;
    },
    ask: async () => 'not-now',
    onReplaced: () => {},
    ...options,
  });
  screens.push(screen);
  await settled(() => !state.isLoading);
  // A function and not a value, because each change replaces the state object; a copy taken here
  // would stay as it was when the screen opened.
  return { ...screen, state: () => state };
}

/**
 * The real timer is kept for the waiting done by the tests themselves, which must not be
 * shortened. For all others, 2000 ms becomes 20 ms, while 30,000 ms stays as it is.
 */
const later = globalThis.setTimeout;
/** The pauses between tries pass a hundred times sooner. */
globalThis.setTimeout = ((work: () => void, ms = 0) =>
  later(work, ms < 30_000 ? ms / 100 : ms)) as typeof globalThis.setTimeout;

/**
 * Looks up to 200 times, 5 ms apart, so it gives up after about a second and fails at the expect.
 * A condition that already holds costs no pause.
 */
async function settled(isDone: () => boolean) {
  for (let turn = 0; turn < 200 && !isDone(); turn += 1) await new Promise((resolve) => later(resolve, 5));
  expect(isDone()).toBe(true);
}

/**
 * The cast leaves out the case of a missing draft: a test that expects one then fails as soon as
 * it looks at a field.
 */
const stored = (id = 'a') => draftStorage.getDraft(id) as Promise<ReportDraft>;

test('a screen below never undoes what a screen above saved', async () => {
  const below = await open('a');
  below.update({ incidentDescription: 'He followed me' });
  await below.flush();
  const above = await open('a');
  // Stands for a save by the screen above. The screen below began with an older copy, so its own
  // save may only add the fields that were changed there; writing its whole copy would turn the
  // status back.
  await draftStorage.saveDraft({ id: 'a', status: 'submitted', currentStep: 'completed', patterns: ['stalking'] });
  below.update({ impactSummary: 'I am afraid to ride' });
  above.end();
  below.end();
  // end doesn't return a promise to wait for, so the last writes are awaited through the storage.
  await draftStorage.waitForPendingWrites();
  await settled(() => true);
  expect(await stored()).toMatchObject({
    status: 'submitted',
    currentStep: 'completed',
    patterns: ['stalking'],
    incidentDescription: 'He followed me',
    impactSummary: 'I am afraid to ride',
  });
});

test('words typed while a save runs stay, and are saved next', async () => {
  const screen = await open('a');
  screen.update({ incidentDescription: 'On the' });
  const first = screen.save();
  // Typed before the first save is awaited. When that save is done it may not mark the newer words
  // as saved, nor put the older ones back.
  screen.update({ incidentDescription: 'On the matatu' });
  await first;
  expect(screen.state()).toMatchObject({
    draftData: { incidentDescription: 'On the matatu' },
    hasUnsavedChanges: true,
  });
  await screen.flush({ tell: true });
  expect((await stored()).incidentDescription).toBe('On the matatu');
  expect(notices).toHaveBeenCalledWith(expect.objectContaining({ title: 'Draft saved' }));
  // With nothing left to store, a second flush stays quiet even though it is asked to tell.
  notices.mockClear();
  await screen.flush({ tell: true });
  expect(notices).not.toHaveBeenCalled();
});

test('a slow phone stores the last words typed, not every letter before them', async () => {
  const screen = await open('a');
  const text = 'The conductor blocked the door';
  const save = jest.spyOn(draftStorage, 'saveExistingDraft');
  // Thirty letters ask for thirty saves without waiting. Two writes are expected: one that is
  // under way and one for the latest text, which answers all the requests that came meanwhile.
  const saves = [...text].map((_, typed) => {
    screen.update({ incidentDescription: text.slice(0, typed + 1) });
    return screen.save();
  });
  await Promise.all(saves);
  expect(save).toHaveBeenCalledTimes(2);
  save.mockRestore();
  expect((await stored()).incidentDescription).toBe(text);
  expect(screen.state()).toMatchObject({ isSaving: false, hasUnsavedChanges: false });
});

test('what a person empties stays empty', async () => {
  const screen = await open('a');
  await draftStorage.saveDraft({ id: 'a', textEvidence: 'a note', patterns: ['other'] });
  // Waits until the screen has taken over the note from storage, so that emptying it is a real
  // change. The empty text has to count as a value and not as a missing field.
  await settled(() => screen.state().draftData?.textEvidence === 'a note');
  screen.update({ textEvidence: '' });
  await screen.flush();
  expect(await stored()).toMatchObject({ textEvidence: '', patterns: ['other'] });
});

test('a report cleared everywhere is closed here and never stored again', async () => {
  const screen = await open('a');
  screen.update({ incidentDescription: 'gone' });
  // Even a clearing that fails partway closes the screen at once. Later changes and saves must
  // then do nothing, and save must not reject either.
  phone.fail('keyValueStore.removeMany', new Error('disk busy'), { times: 1 });
  await expect(draftStorage.clearAll()).rejects.toThrow('disk busy');
  expect(screen.state().draftData).toBeNull();
  screen.update({ incidentDescription: 'back' });
  await screen.save();
  screen.end();
  await draftStorage.waitForPendingWrites();
  expect(await draftStorage.getAllDrafts()).toEqual([]);
});

test('a full disk keeps the words, says so, and the next save has them', async () => {
  const screen = await open('a');
  screen.update({ incidentDescription: 'Stage 5' });
  // Only the first call fails. The save further down comes without a new update, so it can succeed
  // only if the screen has kept the words.
  const save = jest.spyOn(draftStorage, 'saveExistingDraft').mockRejectedValueOnce(new Error('disk full'));
  await expect(screen.save()).rejects.toThrow('disk full');
  expect(screen.state()).toMatchObject({
    error: 'This phone is full. Free some space, then try again.',
    isSaving: false,
    hasUnsavedChanges: true,
  });
  save.mockRestore();
  await screen.save();
  expect(screen.state()).toMatchObject({ error: null, hasUnsavedChanges: false });
  expect((await stored()).incidentDescription).toBe('Stage 5');
});

test('what a busy phone could not store when the screen was left is there when the draft is opened again', async () => {
  const screen = await open('a');
  // The flush isn't awaited and the screen ends at once, so the failures fall in a time when
  // nobody is looking. The reopened screen has to show the words before the database has them, and
  // then get them stored.
  phone.fail('database.run', new Error('database is locked'), { times: 2 });
  screen.update({ incidentDescription: 'He followed me' });
  void screen.flush({ tell: true, silent: true });
  screen.end();
  await draftStorage.waitForPendingWrites();
  const again = await open('a');
  expect(again.state().draftData?.incidentDescription).toBe('He followed me');
  await settled(() => !again.state().hasUnsavedChanges);
  expect((await stored()).incidentDescription).toBe('He followed me');
});

describe('words that the phone does not take', () => {
  // The given number of database writes fail, and after that there is room again.
  const full = (times: number) => phone.fail('database.run', new Error('disk full'), { times });

  test('are stored as soon as there is room, though the person has left the report', async () => {
    const screen = await open('a');
    full(2);
    screen.update({ incidentDescription: 'He followed me' });
    screen.end();
    // draftStorage.unsaved holds what still waits for another try; when it is empty, the words
    // have been stored.
    await settled(() => draftStorage.unsaved.size === 0);
    expect((await stored()).incidentDescription).toBe('He followed me');
  });

  test('make a new report all the same', async () => {
    full(2);
    const report = beginReport();
    // The first save gives null and the second rejects, yet the fields of both have to arrive in
    // one and the same draft.
    expect(await report.save({ incidentDescription: 'At the stage' })).toBeNull();
    await expect(report.save({ patterns: ['stalking'] })).rejects.toThrow('disk full');
    await settled(() => draftStorage.unsaved.size === 0);
    const [draft] = await draftStorage.getAllDrafts();
    expect(draft).toMatchObject({ patterns: ['stalking'], incidentDescription: 'At the stage', status: 'draft' });
  });

  test('never replace newer ones, from whichever screen they come', async () => {
    const below = await open('a');
    full(1);
    below.update({ incidentDescription: 'older' });
    // Awaited without a catch: a flush must not reject over a failed write, whereas save does.
    await below.flush();
    const above = await open('a');
    above.update({ incidentDescription: 'newer' });
    await above.save();
    // The screen below still has the older words from its failed write. Flushing them now must not
    // cover what the screen above has stored since.
    await below.flush();
    expect((await stored()).incidentDescription).toBe('newer');
  });

  test('do not bring a deleted report back', async () => {
    const screen = await open('a');
    full(1);
    screen.update({ incidentDescription: 'gone' });
    await screen.flush();
    // This save is under way when the report is deleted, and the next one comes after it. Neither
    // may store the report again or leave words waiting for a later try.
    const saving = screen.save().catch(() => null);
    await draftStorage.deleteDraft('a');
    screen.update({ incidentDescription: 'back' });
    await Promise.all([saving, screen.save()]);
    expect(screen.state()).toMatchObject({ draftData: null, error: 'Local draft not found' });
    expect([await draftStorage.getAllDrafts(), draftStorage.unsaved.size]).toEqual([[], 0]);
  });
});

test('thirty quiet seconds save once; an unchanged draft writes nothing', async () => {
  // The tests before it made saves fail, and another try of theirs would store these words first.
  await new Promise((resolve) => later(resolve, 150));
  const screen = await open('a', { autoSaveInterval: 2000 });
  // Opening may itself cause a save, so the spy comes only after that is over and counts nothing
  // but the typed words.
  await settled(() => !screen.state().isSaving);
  const save = jest.spyOn(draftStorage, 'saveExistingDraft');
  screen.update({ incidentDescription: 'a' });
  screen.update({ incidentDescription: 'ab' });
  await settled(() => !screen.state().hasUnsavedChanges);
  // The interval of 2000 ms passes in 20 ms here, so 60 ms give room for about three more
  // automatic saves, none of which may happen.
  await new Promise((resolve) => later(resolve, 60));
  expect(save).toHaveBeenCalledTimes(1);
  expect((await stored()).lastAutoSave).toBeInstanceOf(Date);
  save.mockRestore();
});

test('when the stored copy cannot be opened, the screen can go on as a new draft', async () => {
  const onReplaced = jest.fn();
  const ask = jest.fn(async () => 'save-as-new-draft');
  const screen = await open('a', { ask, onReplaced });
  screen.update({ incidentDescription: 'not lost' });
  // The save still rejects, although the person agrees to a new draft. The replacement comes
  // afterwards, which is why the test waits for onReplaced before it reads the new id.
  const save = jest.spyOn(draftStorage, 'saveExistingDraft').mockRejectedValueOnce(new DraftUnreadableError('a'));
  await expect(screen.save()).rejects.toThrow(DraftUnreadableError);
  await settled(() => onReplaced.mock.calls.length > 0);
  save.mockRestore();
  const [newId] = onReplaced.mock.calls[0] as [string];
  expect(await stored(newId)).toMatchObject({ incidentDescription: 'not lost', status: 'draft' });
  expect(screen.state()).toMatchObject({ savedCopyUnreadable: false, draftData: { id: newId } });
  expect(ask).toHaveBeenCalledTimes(1);
});

test('a yes to a new draft that comes after all reports were cleared brings nothing back', async () => {
  // The reports are cleared while the question is open, so the yes arrives too late: the words on
  // the screen must not become a new draft.
  const ask = async () => {
    await draftStorage.clearAll();
    return 'save-as-new-draft';
  };
  const screen = await open('a', { ask });
  screen.update({ incidentDescription: 'gone' });
  const save = jest.spyOn(draftStorage, 'saveExistingDraft').mockRejectedValueOnce(new DraftUnreadableError('a'));
  await expect(screen.save()).rejects.toThrow(DraftUnreadableError);
  save.mockRestore();
  await settled(() => screen.state().draftData === null);
  await draftStorage.waitForPendingWrites();
  expect(await draftStorage.getAllDrafts()).toEqual([]);
});

test('nothing of a report is written in the clear', async () => {
  const screen = await open('a');
  screen.update({ incidentDescription: 'a secret sentence' });
  await screen.save();
  // Spread into a list first, because JSON.stringify writes a Map as an empty object, in which no
  // sentence could ever be found.
  expect(JSON.stringify([...phone.keyValues])).not.toContain('secret sentence');
});
