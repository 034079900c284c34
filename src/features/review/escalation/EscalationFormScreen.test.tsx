import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import { pretendAppState } from 'tests/phone/appState';
import { renderReport } from 'tests/renderReport';
import { restart } from 'tests/restart';
import { runQuickExitClear } from '~/core/quickExitClearers';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';

jest.setTimeout(20_000);
beforeEach(restart);
afterEach(() => jest.restoreAllMocks());

const HEAVY: ReportDraft['escalationData'] = { redactionLevel: 'heavy', contactPreference: 'none', alias: '' };
const save = (escalationData?: ReportDraft['escalationData']) =>
  draftStorage.saveDraft({ id: 'd1', incidentDescription: 'He followed Mary Wanjiku.', escalationData });
const press = async (name: string | RegExp, role = 'button') =>
  fireEvent.press(await screen.findByRole(role, { name }));
const stored = async () => (await draftStorage.getDraft('d1')) as ReportDraft;

test('what is chosen shows at once in the preview, and leads on only when it is in order', async () => {
  await save();
  const container = await renderReport('EscalationForm', { draftId: 'd1' });
  await press('Heavy redaction', 'radio');
  await fireEvent.changeText(await screen.findByLabelText('Vehicle plate'), 'KD 12');
  await press('Preview report');
  expect(await screen.findAllByText('He followed [redacted name].')).not.toHaveLength(0);
  await press('Close report preview');

  await press('Review consent');
  expect(await screen.findAllByText('Plate format looks off (e.g., KDD 123A).')).not.toHaveLength(0);
  expect((await stored()).selectedPathway).toBeUndefined();

  await fireEvent.changeText(screen.getByLabelText('Vehicle plate'), ' kdd 123a ');
  expect(screen.queryAllByText('Plate format looks off (e.g., KDD 123A).')).toEqual([]);
  await press(/^In-app messages/, 'radio');
  await press('Change');
  await fireEvent.changeText(await screen.findByLabelText('Alias'), 'Rose');
  await press('Save');
  await screen.findByText('Alias: Rose');
  await press('Review consent');
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('ConsentGate'));
  expect(await stored()).toMatchObject({
    selectedPathway: 'escalate',
    currentStep: 'ConsentGate',
    escalationData: {
      redactionLevel: 'heavy',
      vehiclePlate: 'kdd 123a',
      saccoOperator: '',
      contactPreference: 'alias',
      alias: 'Rose',
    },
  });
});

test.each<[string, () => void]>([
  ['the app is hidden', runQuickExitClear],
  ['the app is left', pretendAppState.leave],
])('what was typed is kept when %s, and nothing else changes', async (_, leave) => {
  await save();
  await renderReport('EscalationForm', { draftId: 'd1' });
  const plate = await screen.findByLabelText('Vehicle plate');
  const before = await stored();
  leave();
  pretendAppState.comeBack();
  expect(await stored()).toEqual(before);
  await fireEvent.changeText(plate, 'KDD 123A');
  leave();
  await waitFor(async () => expect((await stored()).escalationData?.vehiclePlate).toBe('KDD 123A'));
  expect((await stored()).currentStep).toBe(before.currentStep);
});

test('a report that did not open can’t be saved over, and is asked for again', async () => {
  await save(HEAVY);
  const getDraft = draftStorage.getDraft.bind(draftStorage);
  let isBroken = true;
  jest.spyOn(draftStorage, 'getDraft').mockImplementation(async (id) => {
    // The first look only asks whether the report exists.
    const draft = await getDraft(id);
    if (isBroken && jest.mocked(draftStorage.getDraft).mock.calls.length > 1) throw new Error('busy');
    return draft;
  });
  await renderReport('EscalationForm', { draftId: 'd1' });
  await screen.findByText('This report did not open');
  expect(screen.queryByRole('button', { name: 'Save draft' })).toBeNull();
  await press('Review consent');
  isBroken = false;
  expect((await stored()).escalationData).toEqual(HEAVY);

  await press('Try again');
  expect(await screen.findByRole('radio', { name: 'Heavy redaction', checked: true })).toBeTruthy();
});
