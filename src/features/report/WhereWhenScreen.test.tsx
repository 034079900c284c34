import { StackActions } from '@react-navigation/native';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { pretendLocation } from 'tests/phone/location';
import { renderReport } from 'tests/renderReport';
import { restart } from 'tests/restart';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';

jest.setTimeout(20_000);
beforeEach(restart);

const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));
const choose = (name: RegExp) => fireEvent.press(screen.getByRole('radio', { name }));

async function open(fields: Partial<ReportDraft> = {}) {
  await draftStorage.saveDraft({ id: 'd1', patterns: ['stalking'], ...fields });
  const container = await renderReport('WhereWhen', { draftId: 'd1' });
  await waitFor(() => expect(screen.getByText('Where did it happen?')).toBeTruthy());
  return container;
}

/** Waits until the draft holds these fields, each exactly. */
const expectStored = (fields: Partial<ReportDraft>) =>
  waitFor(async () => {
    const draft = (await draftStorage.getDraft('d1')) as ReportDraft;
    const held = Object.fromEntries(Object.keys(fields).map((key) => [key, draft[key as keyof ReportDraft]]));
    expect(held).toEqual(fields);
  });

test('a place told in words is stored as it is typed, and continuing leaves the time alone', async () => {
  const container = await open();
  await expectStored({ location: { description: 'General area only', type: 'general_area' } });
  await choose(/^Type a place manually/);
  await press('Add optional time details');
  expect(screen.getByText('Add a place clue')).toBeTruthy();
  expect(screen.getByText('Where did it happen?')).toBeTruthy();
  await fireEvent.changeText(screen.getByLabelText('Exact place or address (optional)'), 'Outside a shop');
  await press('Stage, stop, or terminal');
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

test('looking at a place that is stored changes nothing', async () => {
  await open({ location: { address: 'Location not available' } });
  const before = await draftStorage.getDraft('d1');
  expect(screen.getByRole('radio', { name: /^General area only/, checked: true })).toBeTruthy();
  await press('Add optional time details');
  await press('Back');
  await act(() => draftStorage.waitForPendingWrites());
  expect(await draftStorage.getDraft('d1')).toEqual(before);
});

test('a date is picked within its month, and kept without continuing', async () => {
  await open({ datetime: { date: '2026-01-31', time: '14:37', accuracy: 'exact' }, duration: 'seconds' });
  await press('Edit time details');
  await press('Date: 2026-01-31');
  expect(screen.getAllByRole('button', { name: /^Year / })).toHaveLength(7);
  await press('Month 04');
  await press('Cancel');
  expect(screen.getByText('Date: 2026-01-31')).toBeTruthy();
  await press('Date: 2026-01-31');
  await press('Apply');
  await press('Time: 14:37');
  await press('Apply');
  await press('Seconds');
  await expectStored({
    datetime: { date: '2026-04-30', time: '14:35', accuracy: 'exact' },
    duration: undefined,
    isOngoing: false,
  });
});

test('the position is read once, on request', async () => {
  await open();
  expect(phone.calls('location.requestPermission')).toEqual([]);
  await press('Use current location');
  await waitFor(() => expect(screen.getByText('Device location saved to draft')).toBeTruthy());
  const { latitude, longitude } = { latitude: -1.2864, longitude: 36.8172 };
  await expectStored({
    location: { address: 'Moi Avenue, Moi Avenue, Nairobi', coordinates: { latitude, longitude } },
  });
  await choose(/^Type a place manually/);
  await expectStored({ location: {} });
  expect(phone.calls('location.position')).toHaveLength(1);
});

test('a position that comes late never replaces what was typed meanwhile', async () => {
  await open();
  await choose(/^Type a place manually/);
  phone.delay('location.position', 100);
  await press('Use current location');
  await fireEvent.changeText(screen.getByLabelText('Exact place or address (optional)'), 'Behind the stage');
  await act(() => new Promise((resolve) => setTimeout(resolve, 200)));
  await expectStored({ location: { address: 'Behind the stage' } });
  expect(screen.getByRole('button', { name: 'Use current location' })).toBeTruthy();
});

test('a refusal leads to words of one’s own, and nobody is asked again here', async () => {
  pretendLocation.permission.refuseWhenAsked();
  await open();
  await press('Use current location');
  await waitFor(() => expect(screen.getByText('Location permission was denied')).toBeTruthy());
  expect(screen.getByRole('radio', { name: /^Type a place manually/, checked: true })).toBeTruthy();
  expect(screen.getByRole('button', { name: 'Use current location', disabled: true })).toBeTruthy();
  phone.fail('links.openAppSettings', new Error('no such page'));
  await press('Open phone settings');
  await waitFor(() => expect(screen.getByText("Couldn't open settings")).toBeTruthy());
});

test('a step further down in the stack takes over what was changed above it', async () => {
  const container = await open({ location: { description: 'Route 111', type: 'street' } });
  await act(() => container.dispatch(StackActions.push('WhereWhen', { draftId: 'd1' })));
  await waitFor(() => expect(screen.getByDisplayValue('Route 111')).toBeTruthy());
  await fireEvent.changeText(screen.getByDisplayValue('Route 111'), 'Route 23 ');
  expect(screen.getByDisplayValue('Route 23 ')).toBeTruthy();
  await act(() => container.dispatch(StackActions.pop(1)));
  await act(() => container.goBack());
  await waitFor(() => expect(screen.getByDisplayValue('Route 23')).toBeTruthy());
  await press('Online or phone');
  await expectStored({ location: { description: 'Route 23', type: 'online' } });
});
