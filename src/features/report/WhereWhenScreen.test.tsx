/*
 * Runs the whole step against a pretend phone, from the opening of a stored draft to the move to
 * the next step. Most checks read the draft back from storage as well as the screen, because
 * answers are saved while they are given, not only on continuing. The phone helper delays or fails
 * single calls and lists those that were made. Tests that depend on the date fix the clock and
 * leave the other timers real, so waiting still works.
 */
import { StackActions } from '@react-navigation/native';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { pretendLocation } from 'tests/phone/location';
import { renderReport } from 'tests/renderReport';
import { restart } from 'tests/restart';
import { formatDraftLocalDate } from '~/features/drafts/record/draftLocalTime';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';

/** Only the clock is set by a test. */
const TIMERS = ['setTimeout', 'setInterval', 'setImmediate', 'nextTick', 'queueMicrotask', 'performance'] as const;
beforeEach(restart);

/**
 * getByRole throws unless exactly one button matches, so each press also checks that the button is
 * there and that its name is unique.
 */
const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));
const choose = (name: RegExp) => fireEvent.press(screen.getByRole('radio', { name }));

async function open(fields: Partial<ReportDraft> = {}) {
  // The fields are spread last, so a test can replace the default pattern as well as add to it.
  await draftStorage.saveDraft({ id: 'd1', patterns: ['stalking'], ...fields });
  const container = await renderReport('WhereWhen', { draftId: 'd1' });
  // The draft loads asynchronously. Waiting for the title means that a test starts with the place
  // page ready for answers.
  await waitFor(() => expect(screen.getByText('Where did it happen?')).toBeTruthy());
  return container;
}

/** Waits until the draft holds these fields, each exactly. */
const expectStored = (fields: Partial<ReportDraft>) =>
  waitFor(async () => {
    // Without a draft the next line throws; waitFor takes that like a failed expectation and tries
    // again.
    const draft = (await draftStorage.getDraft('d1')) as ReportDraft;
    // Only the named keys are compared. A key that the draft lacks reads as undefined, so passing
    // `datetime: undefined` checks that no time was stored, and `location: {}` that nothing is
    // left in the place.
    const held = Object.fromEntries(Object.keys(fields).map((key) => [key, draft[key as keyof ReportDraft]]));
    expect(held).toEqual(fields);
  });

test('a place told in words is stored as it is typed, and continuing leaves the time alone', async () => {
  const container = await open();
  // Nothing has been pressed yet: a draft without a place gets the general area by itself.
  await expectStored({ location: { description: 'General area only', type: 'general_area' } });
  await choose(/^Type a place manually/);
  // Manual is chosen but still empty, so the step refuses to turn the page and shows the hint
  // instead.
  await press('Add optional time details');
  expect(screen.getByText('Add a place clue')).toBeTruthy();
  expect(screen.getByText('Where did it happen?')).toBeTruthy();
  await fireEvent.changeText(screen.getByLabelText('Exact place or address (optional)'), 'Outside a shop');
  await press('Stage, stop, or terminal');
  // The description of the general area has to be gone too, as the whole location is compared.
  await expectStored({ location: { address: 'Outside a shop', type: 'stage_or_stop' } });
  await press('Continue to evidence');
  await waitFor(() =>
    expect(container.getCurrentRoute()).toMatchObject({ name: 'EvidenceDetail', params: { draftId: 'd1' } }),
  );
  await expectStored({ completedSteps: ['WhereWhen'], currentStep: 'EvidenceDetail', datetime: undefined });
});

test('a report that is gone asks for nothing', async () => {
  await renderReport('WhereWhen', { draftId: 'gone' });
  await waitFor(() => expect(screen.getByText('Local draft unavailable')).toBeTruthy());
  expect(screen.queryByText('Where did it happen?')).toBeNull();
});

test('a report that the phone can’t read for a moment is said to be here, and opens by itself', async () => {
  await draftStorage.saveDraft({ id: 'd1', location: { address: 'Outside a shop' } });
  // The saved draft outlives this call: its address is what appears once reading works again.
  restart();
  // Only reads of d1 fail; the second argument of the call is the id.
  phone.fail('database.first', new Error('disk busy'), { when: (_, id) => id === 'd1' });
  await renderReport('WhereWhen', { draftId: 'd1' });
  await screen.findByText('Failed to load draft data');
  expect(screen.queryByText('Where did it happen?')).toBeNull();
  // Nothing is pressed after this, so the address can only appear if the step tries the read again
  // on its own.
  phone.heal();
  await screen.findByDisplayValue('Outside a shop');
  expect(screen.queryByText('Failed to load draft data')).toBeNull();
});

test('a step that names no report opens the one that is being written, not a finished one that was looked at last', async () => {
  await draftStorage.saveDraft({ id: 'd1', patterns: ['stalking'] });
  await draftStorage.saveDraft({ id: 'sent', status: 'submitted', caseId: 'c', currentStep: 'completed' });
  // Makes the submitted report the active one, so a step that simply took the active id would open
  // the wrong draft.
  await draftStorage.setActiveDraftId('sent');
  const container = await renderReport('WhereWhen');
  await screen.findByText('Where did it happen?');
  // The route was opened without params; the id that was found has to end up in them.
  await waitFor(() => expect(container.getCurrentRoute()?.params).toEqual({ draftId: 'd1' }));
});

test('a step reads and opens its report once', async () => {
  await draftStorage.saveDraft({ id: 'd1', location: { address: 'Outside a shop' } });
  // Saving may read the draft as well, so earlier reads are counted first and taken off below.
  const before = phone.calls('database.first').filter(([, id]) => id === 'd1').length;
  await renderReport('WhereWhen', { draftId: 'd1' });
  await screen.findByDisplayValue('Outside a shop');
  // Reads that come along with a late write must be in the count before it is compared.
  await act(() => draftStorage.waitForPendingWrites());
  expect(phone.calls('database.first').filter(([, id]) => id === 'd1').length - before).toBe(1);
});

test('looking at a place that is stored changes nothing', async () => {
  await open({ location: { address: 'Location not available' } });
  const before = await draftStorage.getDraft('d1');
  // The stored address doesn't select the manual choice here; this text is shown as the general
  // area.
  expect(screen.getByRole('radio', { name: /^General area only/, checked: true })).toBeTruthy();
  await press('Add optional time details');
  await press('Back');
  await act(() => draftStorage.waitForPendingWrites());
  // The whole draft is compared, so turning the page and back may not rewrite even one field.
  expect(await draftStorage.getDraft('d1')).toEqual(before);
});

test('a date is picked within its month, and kept without continuing', async () => {
  await open({ datetime: { date: '2026-01-31', time: '14:37', accuracy: 'exact' }, duration: 'seconds' });
  await press('Edit time details');
  await press('Date: 2026-01-31');
  await press('Month 03');
  await press('Cancel');
  expect(screen.getByText('Date: 2026-01-31')).toBeTruthy();
  await press('Date: 2026-01-31');
  // The picker starts again from the kept date, not from the month 03 that was cancelled.
  expect(screen.getByRole('button', { name: 'Month 01', selected: true })).toBeTruthy();
  // April has no 31st, so 2026-01-31 becomes 2026-04-30 instead of running over into May.
  await press('Month 04');
  await press('Apply');
  await press('Time: 14:37');
  // Applied without choosing anything, the time still moves from 14:37 to 14:35, the five-minute
  // mark below it.
  await press('Apply');
  // The draft began with this duration, so the press takes it away, and undefined is expected
  // below.
  await press('Seconds');
  await expectStored({
    datetime: { date: '2026-04-30', time: '14:35', accuracy: 'exact' },
    duration: undefined,
    isOngoing: false,
  });
});

test('a wrong year is put right at once, and a time that is still to come is told, kept, and stops nobody', async () => {
  const now = new Date();
  const [year, today] = [now.getFullYear(), formatDraftLocalDate(now)];
  const datetime = { date: today, time: '00:00', accuracy: 'exact' } as const;
  const container = await open({ datetime });
  await press('Edit time details');
  await press(`Date: ${today}`);
  // The list of years reaches one past the current year and stops there.
  expect(screen.getByRole('button', { name: `Year ${year + 1}` })).toBeTruthy();
  expect(screen.queryByRole('button', { name: `Year ${year + 2}` })).toBeNull();
  await press(`Year ${year - 5}`);
  await press('Apply');
  await press(/^Date: /);
  await press(`Year ${year}`);
  await press('Apply');
  await expectStored({ datetime });
  // Written straight to storage while the step is open; the screen has to take it over before the
  // test goes on.
  await draftStorage.saveDraft({ id: 'd1', datetime: { ...datetime, date: `${year}-01-01` } });
  await screen.findByText(`Date: ${year}-01-01`);
  // With the clock on 2 January, moving 1 January to month 02 gives 1 February, which is still to
  // come on whatever day the tests run.
  jest.useFakeTimers({ now: new Date(year, 0, 2), doNotFake: [...TIMERS] });
  await press(/^Date: /);
  await press('Month 02');
  await press('Apply');
  await press('Seconds');
  screen.getByText('This time is still to come. You can continue anyway.');
  await press('Continue to evidence');
  // The date to come is stored as it was given, and the next line shows that the step still moves
  // on.
  await expectStored({ datetime: { ...datetime, date: `${year}-02-01` }, duration: 'seconds' });
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('EvidenceDetail'));
  jest.useRealTimers();
});

test('a time that nobody gave doesn’t look given, and the pickers begin with now', async () => {
  // Months count from 0 in this constructor, so 11 is December.
  const now = new Date(2026, 11, 24, 10, 17);
  jest.useFakeTimers({ now, doNotFake: [...TIMERS] });
  await open();
  await press('Add optional time details');
  await press('Seconds');
  const datetime = { date: '2026-12-24', time: '10:17', accuracy: 'approximate' } as const;
  // Choosing a duration stores a moment too, taken from the clock, but the empty answered list
  // marks it as nobody's answer. That is why the date still reads as not set and no accuracy is
  // checked.
  await expectStored({ datetime, answered: [] });
  screen.getByText('Date: not set');
  expect(screen.queryByRole('radio', { checked: true })).toBeNull();

  const STILL_TO_COME = 'This time is still to come. You can continue anyway.';
  await press('Time: not set');
  screen.getByRole('button', { name: 'Hour 10', selected: true });
  await press('Hour 23');
  await press('Apply');
  // The hour was picked and the minutes were not: 17 drops to 15, as the picker works in steps of
  // five.
  screen.getByText('Time: 23:15');
  // 23:15 is later than the clock's 10:17, yet the warning waits until the date is given as well.
  expect(screen.queryByText(STILL_TO_COME)).toBeNull();
  await press('Date: not set');
  screen.getByRole('button', { name: 'Day 24', selected: true });
  await press('Apply');
  screen.getByText('Date: 2026-12-24');
  screen.getByText(STILL_TO_COME);
  // The value was approximate all along; the press only turns it into a given answer, and so the
  // radio becomes checked.
  await choose(/^Approximate/);
  screen.getByRole('radio', { name: /^Approximate/, checked: true });
  // The names were answered in the order time, date, accuracy, but the list is expected in
  // alphabetical order.
  await expectStored({ datetime: { ...datetime, time: '23:15' }, answered: ['accuracy', 'date', 'time'] });
  jest.useRealTimers();
});

test('each page of the step says its title', async () => {
  await open();
  await press('Add optional time details');
  await press('Back');
  // Exactly two calls are expected, one for each turn of the page; the first opening announces
  // nothing.
  expect(phone.calls('accessibility.announce')).toEqual([['When did it happen?'], ['Where did it happen?']]);
});

test('one stray tap doesn’t cost the time or the address that somebody remembered', async () => {
  const datetime = { date: '2026-01-31', time: '14:37', accuracy: 'exact' } as const;
  await open({ datetime, location: { address: 'Outside a shop' } });
  await choose(/^General area only/);
  // The draft loses the address at once, while the form keeps it: the field still shows it, with a
  // note that it isn't in the report.
  await expectStored({ location: { description: 'General area only', type: 'general_area' } });
  expect(screen.getByDisplayValue('Outside a shop')).toBeTruthy();
  expect(screen.getByText(/^Not in the report/)).toBeTruthy();
  await choose(/^Type a place manually/);
  await expectStored({ location: { address: 'Outside a shop' } });

  await press('Edit time details');
  const now = screen.getByRole('checkbox', { name: /^Use current date and time/ });
  await fireEvent.press(now);
  // Waits until the current date has reached the draft; otherwise the second press could pass
  // without anything having been replaced.
  await waitFor(async () => expect((await draftStorage.getDraft('d1'))?.datetime?.date).not.toBe(datetime.date));
  await fireEvent.press(now);
  // Unticking brings back 14:37 to the minute. The picker, which would round it, was never
  // applied.
  await expectStored({ datetime });
  expect(screen.getByText('Time: 14:37')).toBeTruthy();
});

test('who goes back while the phone saves stays there', async () => {
  const container = await open();
  await press('Add optional time details');
  // Keeps the save running long enough for Back to be pressed in the middle of it.
  phone.delay('database.run', 200);
  await press('Continue to evidence');
  await press('Back');
  phone.delay('database.run', 0);
  // The save itself isn't undone: the draft names the next step, but the finished save may no
  // longer navigate there.
  await expectStored({ currentStep: 'EvidenceDetail' });
  await act(() => draftStorage.waitForPendingWrites());
  expect(container.getCurrentRoute()?.name).toBe('WhereWhen');
  expect(screen.getByText('Where did it happen?')).toBeTruthy();
});

test('the position is read once, on request', async () => {
  await open();
  // Opening the step must not bring up the permission question; only the button may.
  expect(phone.calls('location.requestPermission')).toEqual([]);
  await press('Use current location');
  await waitFor(() => expect(screen.getByText('Device location saved to draft')).toBeTruthy());
  const { latitude, longitude } = { latitude: -1.2864, longitude: 36.8172 };
  await expectStored({
    location: { address: 'Moi Avenue, Moi Avenue, Nairobi', coordinates: { latitude, longitude } },
  });
  await choose(/^Type a place manually/);
  // Leaving the current position drops its address and its coordinates together.
  await expectStored({ location: {} });
  expect(phone.calls('location.position')).toHaveLength(1);
});

test('an address is said to be left out only where it is', async () => {
  const address = 'Moi Avenue, Nairobi';
  await open({ location: { address, coordinates: { latitude: -1.2864, longitude: 36.8172 } } });
  screen.getByDisplayValue(address);
  // The address belongs to the stored position here, so it counts as part of the report until
  // another mode is chosen.
  expect(screen.queryByText(/^Not in the report/)).toBeNull();
  await choose(/^General area only/);
  screen.getByDisplayValue(address);
  screen.getByText(/^Not in the report/);
});

test('a position that comes late never replaces what was typed meanwhile', async () => {
  await open();
  await choose(/^Type a place manually/);
  phone.delay('location.position', 100);
  await press('Use current location');
  await fireEvent.changeText(screen.getByLabelText('Exact place or address (optional)'), 'Behind the stage');
  // The position needs 100 ms, so after 200 ms it has arrived and had its chance to overwrite the
  // typed words.
  await act(() => new Promise((resolve) => setTimeout(resolve, 200)));
  await expectStored({ location: { address: 'Behind the stage' } });
  // The first title is back, which means that the search is over and no coordinates were kept.
  expect(screen.getByRole('button', { name: 'Use current location' })).toBeTruthy();
});

test('a refusal leads to words of one’s own, and nobody is asked again here', async () => {
  pretendLocation.permission.refuseWhenAsked();
  await open();
  await press('Use current location');
  await waitFor(() => expect(screen.getByText('Location permission was denied')).toBeTruthy());
  // The refusal itself moves the choice to manual; the test never presses that card.
  expect(screen.getByRole('radio', { name: /^Type a place manually/, checked: true })).toBeTruthy();
  expect(screen.getByRole('button', { name: 'Use current location', disabled: true })).toBeTruthy();
  // Makes the settings link reject, so that the error message for it is reached.
  phone.fail('links.openAppSettings', new Error('no such page'));
  await press('Open phone settings');
  await waitFor(() => expect(screen.getByText("Couldn't open settings")).toBeTruthy());
});

test('a step further down in the stack takes over what was changed above it', async () => {
  const container = await open({ location: { description: 'Route 111', type: 'street' } });
  // Push puts a second copy of the step on the same draft above the first, which stays mounted
  // below.
  await act(() => container.dispatch(StackActions.push('WhereWhen', { draftId: 'd1' })));
  await waitFor(() => expect(screen.getByDisplayValue('Route 111')).toBeTruthy());
  await fireEvent.changeText(screen.getByDisplayValue('Route 111'), 'Route 23 ');
  // The field keeps the trailing space while someone types, though the draft stores 'Route 23'
  // without it.
  expect(screen.getByDisplayValue('Route 23 ')).toBeTruthy();
  await act(() => container.dispatch(StackActions.pop(1)));
  await act(() => container.goBack());
  await waitFor(() => expect(screen.getByDisplayValue('Route 23')).toBeTruthy());
  await press('Online or phone');
  // The chip changes only the type. Had the lower step kept its old form, this save would put
  // 'Route 111' back.
  await expectStored({ location: { description: 'Route 23', type: 'online' } });
});
