/*
 * Renders the report at its first step and compares what the screen shows with what the draft
 * storage holds. The `phone` helper delays or fails database calls, so that the tests can tap,
 * type or leave while a save is pending. Saving goes on after a tap has returned, which is why
 * many checks of the storage wait and retry instead of looking once.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { renderReport } from 'tests/renderReport';
import { restart } from 'tests/restart';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { INCIDENT_PATTERN_COPY } from '~/i18n/reportCopy';
import { INCIDENT_PATTERNS } from './whatHappenedForm';

beforeEach(restart);

/**
 * The name only has to begin with the title; whatever the tile adds after it doesn't matter.
 */
const tile = (id: keyof typeof INCIDENT_PATTERN_COPY) =>
  screen.getByRole('checkbox', { name: new RegExp(`^${INCIDENT_PATTERN_COPY[id].title}`) });
/**
 * A string must match the whole name, so 'Back' doesn't find a button that merely contains the
 * word.
 */
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
/**
 * Asks the storage, not the screen. Reading inside `act` lets React apply any updates that come in
 * meanwhile before the test goes on.
 */
async function drafts() {
  let stored: ReportDraft[] = [];
  await act(async () => {
    stored = await draftStorage.getAllDrafts();
  });
  return stored;
}
const slow = (ms: number) => phone.delay('database.run', ms);

test('ten quick taps during a slow first save make one draft with exactly these answers', async () => {
  await renderReport('WhatHappened');
  // Slowed only after rendering, so that the delay falls on the saves and taps can arrive before
  // the new draft exists.
  slow(300);
  for (const id of INCIDENT_PATTERNS) await fireEvent.press(tile(id));
  // A second tap takes a pattern out again. These two must go, and the others must keep their
  // order, which `toEqual` compares too.
  await fireEvent.press(tile('verbal_harassment'));
  await fireEvent.press(tile('other'));
  const left = INCIDENT_PATTERNS.filter((id) => id !== 'verbal_harassment' && id !== 'other');
  await waitFor(async () => expect((await drafts())[0]?.patterns).toEqual(left), { timeout: 5000 });
  expect(await drafts()).toHaveLength(1);
  // Nobody touched these fields, yet they are stored with defaults. That includes an impact level,
  // so a stored level doesn't prove that one was chosen.
  expect((await drafts())[0]).toMatchObject({
    impactLevel: 'medium',
    witnesses: false,
    immediateHelp: false,
    followUpAnswers: { coreContext: '' },
    currentStep: 'WhatHappened',
  });
  // The tiles must agree with the storage, not just the storage with the taps.
  expect(INCIDENT_PATTERNS.filter((id) => tile(id).props.accessibilityState.checked)).toEqual(left);
});

test('no impact level looks chosen until one is', async () => {
  await renderReport('WhatHappened');
  await fireEvent.press(tile('stalking'));
  await press('Add optional details');
  const levels = within(screen.getByLabelText('Choose one impact level')).getAllByRole('radio');
  // Reads the props again on each call, so the same three elements can be compared before and
  // after the press.
  const chosen = () => levels.map((level) => level.props.accessibilityState.checked);
  expect(chosen()).toEqual([false, false, false]);
  await fireEvent.press(screen.getByRole('radio', { name: /^Moderate impact/ }));
  expect(chosen()).toEqual([false, true, false]);
});

test('continuing before the first save is through finishes that same draft', async () => {
  const container = await renderReport('WhatHappened');
  slow(200);
  await fireEvent.press(tile('stalking'));
  await press('Continue to location');
  // The second press may come while the first still waits for the slow save; it must not lead to a
  // second draft.
  await press('Continue to location');
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('WhereWhen'), { timeout: 5000 });
  const [draft, ...others] = await drafts();
  expect(others).toEqual([]);
  // The screen was opened without an id, so the next step has to receive the one the save
  // produced.
  expect(container.getCurrentRoute()?.params).toEqual({ draftId: draft?.id });
  expect(draft).toMatchObject({ patterns: ['stalking'], completedSteps: ['WhatHappened'], currentStep: 'WhereWhen' });
});

test('words typed while the new draft is still opening are stored, even when the screen is left at once', async () => {
  const container = await renderReport('WhatHappened');
  await fireEvent.press(tile('stalking'));
  await press('Add optional details');
  slow(100);
  for (const words of ['He', 'He followed', 'He followed me'])
    await fireEvent.changeText(screen.getByLabelText('Your words (optional)'), words);
  // Leaves without waiting for a save, so the last words may still be on their way to the storage.
  await act(() => container.goBack());
  // For an array `toMatchObject` also compares the length, so this proves that there is exactly
  // one draft.
  await waitFor(async () => expect(await drafts()).toMatchObject([{ incidentDescription: 'He followed me' }]), {
    timeout: 5000,
  });
});

test('a phone that cannot save for a while says so once, and loses nothing', async () => {
  await renderReport('WhatHappened');
  phone.fail('database.run', new Error('disk full'));
  await fireEvent.press(tile('stalking'));
  await waitFor(() => expect(screen.getByText('Draft save unavailable')).toBeTruthy());
  await fireEvent.press(tile('other'));
  await press('Continue to location');
  await waitFor(() => expect(screen.getByText('Save failed')).toBeTruthy());
  // The refused press has a message of its own and must not repeat the one about saving.
  expect(screen.getAllByText('Draft save unavailable')).toHaveLength(1);
  phone.heal();
  // Nothing is pressed after `heal()`, so the screen has to try again by itself. `currentStep`
  // shows that the refused press on continue isn't made up for later.
  await waitFor(
    async () =>
      expect(await drafts()).toMatchObject([{ patterns: ['stalking', 'other'], currentStep: 'WhatHappened' }]),
    { timeout: 5000 },
  );
});

test('trying again never brings older words back', async () => {
  // Only the first call is rejected; after that the spy passes calls on to the real method.
  const save = jest.spyOn(draftStorage, 'saveExistingDraft').mockRejectedValueOnce(new Error('busy'));
  await renderReport('WhatHappened');
  slow(50);
  await fireEvent.press(tile('stalking'));
  await press('Add optional details');
  const words = () => screen.getByLabelText('Your words (optional)');
  await fireEvent.changeText(words(), 'He');
  await waitFor(async () => expect(await drafts()).toMatchObject([{ incidentDescription: 'He' }]));
  await fireEvent.changeText(words(), 'He followed me');
  // Waits in real time, so that a late retry still carrying 'He' has a chance to overwrite the
  // newer words and be noticed.
  await act(() => new Promise((resolve) => setTimeout(resolve, 3500)));
  expect(words().props.value).toBe('He followed me');
  expect(await drafts()).toMatchObject([{ incidentDescription: 'He followed me' }]);
  save.mockRestore();
});

test('nobody leaves a new report that could not be stored without being asked', async () => {
  const container = await renderReport('WhatHappened');
  phone.fail('database.run', new Error('disk full'));
  await fireEvent.press(tile('stalking'));
  await waitFor(() => expect(screen.getByText('Draft save unavailable')).toBeTruthy());
  // Pressing Back must only raise the question; the route changes after 'Leave'.
  await press('Back');
  await waitFor(() => expect(screen.getByText('Leave without saving?')).toBeTruthy());
  await press('Leave');
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('ReportHome'));
});

test('looking at a stored report or at an empty new one writes nothing', async () => {
  await renderReport('WhatHappened');
  await draftStorage.saveDraft({
    id: 'd1',
    patterns: ['stalking'],
    incidentDescription: 'On the 111',
    witnesses: true,
  });
  // Taken after saving, so it contains whatever the storage filled in. Comparing the whole draft
  // at the end also catches a write that changed nothing but `updatedAt`.
  const [before] = await drafts();
  // Delays reading this time, so the screen stands there before the report arrives. Filling in the
  // form then must not count as an edit.
  phone.delay('database.first', 50);
  await renderReport('WhatHappened', { draftId: 'd1' });
  await waitFor(() => expect(screen.getByText('1 pattern selected')).toBeTruthy());
  await press('Read or change your details');
  expect(screen.getByDisplayValue('On the 111')).toBeTruthy();
  expect(await drafts()).toEqual([before]);
});

test('a report that is gone is not quietly begun anew', async () => {
  await renderReport('WhatHappened', { draftId: 'gone' });
  await waitFor(() => expect(screen.getByText('Local draft unavailable')).toBeTruthy());
  // Whatever could be answered here would be lost.
  expect(screen.queryAllByRole('checkbox')).toEqual([]);
  // Continuing would be another occasion to create a draft. It has to be refused with a second
  // message, and the storage has to stay empty.
  await press('Continue to location');
  await waitFor(() => expect(screen.getAllByText('Local draft unavailable')).toHaveLength(2));
  expect(await drafts()).toEqual([]);
});

test('deleting all reports takes this one off the screen', async () => {
  await draftStorage.saveDraft({ id: 'd1', patterns: ['stalking'] });
  const container = await renderReport('WhatHappened', { draftId: 'd1' });
  await waitFor(() => expect(screen.getByText('1 pattern selected')).toBeTruthy());
  // Unlike the deletion of a single report, clearing resets the tab even while the step is in
  // focus.
  await act(() => draftStorage.clearAll());
  expect(container.getCurrentRoute()?.name).toBe('ReportHome');
});

test('whoever deletes the open report among the cases finds the start of the tab again', async () => {
  for (const id of ['d1', 'd2']) await draftStorage.saveDraft({ id, patterns: ['stalking'] });
  const container = await renderReport('WhatHappened', { draftId: 'd1' });
  await waitFor(() => expect(screen.getByText('1 pattern selected')).toBeTruthy());
  // The stack inside the first tab, which can be inspected while another tab is shown.
  const inReport = () => container.getRootState()?.routes[0]?.state?.routes.map(({ name }) => name);
  await act(() => container.navigate('Cases'));
  // Deleting a different report comes first, to show that the id is compared and the open step
  // stays.
  await act(() => draftStorage.deleteDraft('d2'));
  expect(inReport()).toEqual(['ReportHome', 'WhatHappened']);
  await act(() => draftStorage.deleteDraft('d1'));
  expect(inReport()).toEqual(['ReportHome']);
  // The reset happens in the tab behind; the person stays among the cases.
  expect(container.getCurrentRoute()?.name).toBe('Cases');
});

test.each<[string, (container: Awaited<ReturnType<typeof renderReport>>) => unknown]>([
  ['"Back"', () => press('Back')],
  ['the phone’s own back', (container) => act(() => container.goBack())],
])('%s leads from a finished report to the cases', async (_, goBack) => {
  await draftStorage.saveDraft({ id: 'd1', patterns: ['stalking'], currentStep: 'completed' });
  const container = await renderReport('WhatHappened', { draftId: 'd1', editCompleted: true });
  await screen.findByText('1 pattern selected');
  await goBack(container);
  expect(container.getCurrentRoute()?.name).toBe('Cases');
  // One more step back must reach the start of the report tab, not the finished report that was
  // just left.
  await act(() => container.goBack());
  expect(container.getCurrentRoute()?.name).toBe('ReportHome');
});
