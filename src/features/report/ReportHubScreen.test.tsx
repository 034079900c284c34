/*
 * Checks the report page against real saves, failing reads and drafts that can't be opened. Drafts
 * are stored both before and after rendering, because the page has to follow the storage without
 * being opened again. Failures are switched on in the phone double and taken back with heal, so
 * one test can go from broken to working.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { renderReport } from 'tests/renderReport';
import { restart } from 'tests/restart';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';

beforeEach(restart);

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
/**
 * Stores one draft after a short pause, so the draft stored last is the one the page puts first:
 * after d1 to d4 that is d4. Saving under an id used before changes that draft.
 */
async function store(id: string, fields: Partial<ReportDraft> = {}) {
  // The page goes by which report was changed last, and nobody changes two in the same millisecond.
  await new Promise((done) => setTimeout(done, 2));
  return draftStorage.saveDraft({ id, ...fields });
}

test('without a draft that can go on it offers a new report, and lists the drafts as they come', async () => {
  // A submitted report is no draft to go on with, so the page must still offer a new one.
  await store('sent', { status: 'submitted' });
  const container = await renderReport('ReportHome');
  await waitFor(() => expect(screen.getByText('Start a report')).toBeTruthy());
  expect(screen.getByText('No draft in progress')).toBeTruthy();

  // The save happens while the page is open, so it runs inside act. The empty then drops the saved
  // draft, leaving a promise without a value.
  await act(() => store('d1', { patterns: ['stalking'] }).then(() => {}));
  await waitFor(() => expect(screen.getByText('1 draft in progress - No evidence yet')).toBeTruthy());
  expect(screen.getByText('1/4 steps done')).toBeTruthy();
  // One draft and three more make four. The latest is the current one, which leaves "3 more", and
  // only two of those get a row of their own.
  for (const id of ['d2', 'd3', 'd4']) await act(() => store(id, { textEvidence: 'a note' }).then(() => {}));
  await waitFor(() => expect(screen.getByText('4 drafts in progress - Text evidence saved')).toBeTruthy());
  expect(screen.getByText('3 more')).toBeTruthy();
  expect(screen.getAllByRole('button', { name: /^Continue draft from / })).toHaveLength(2);

  await press('Add evidence');
  expect(container.getCurrentRoute()).toMatchObject({ name: 'EvidenceDetail', params: { draftId: 'd4' } });
});

test('a second report can be begun beside the first, which is marked as next where it goes on', async () => {
  await store('d1', { patterns: ['stalking', 'other'], currentStep: 'WhatHappened' });
  // currentStep still names the first step, but its patterns are filled in, so the second step is
  // expected as next, both in the outline and when going on.
  await store('d2', { patterns: ['discrimination'], currentStep: 'WhatHappened' });
  const container = await renderReport('ReportHome');
  await waitFor(() => expect(screen.getByLabelText(/^Step 2\. .* Next\./)).toBeTruthy());
  expect(screen.getByText('Followed or watched and 1 more')).toBeTruthy();
  await press('Start another report');
  // No params means that no draft id is handed over, so d2 isn't reopened by starting another
  // report.
  expect(container.getCurrentRoute()).toMatchObject({ name: 'WhatHappened', params: undefined });
  await act(() => container.goBack());
  await press('Continue draft');
  expect(container.getCurrentRoute()).toMatchObject({ name: 'WhereWhen', params: { draftId: 'd2' } });
});

test('drafts that cannot be read now are never told to be none', async () => {
  await store('d1', { patterns: ['stalking'] });
  // Broken only after the save, so there is a draft that the page can't read. It must show the
  // error and no text that begins with "No".
  phone.fail('database.all', new Error('disk busy'));
  const container = await renderReport('ReportHome');
  await waitFor(() => expect(screen.getByText('Draft progress could not be loaded.')).toBeTruthy());
  expect(screen.queryByText(/^No /)).toBeNull();

  phone.heal();
  await act(() => store('d1', { patterns: ['other'] }).then(() => {}));
  await waitFor(() => expect(screen.getByText('Continue where you stopped')).toBeTruthy());
  expect(screen.queryByText('Draft progress could not be loaded.')).toBeNull();

  // This time drafts are already on the page. Leaving and coming back brings the failure up, and
  // the drafts read before must stay beside the message.
  phone.fail('database.all', new Error('disk busy'));
  await press('Cases');
  await act(() => container.goBack());
  await waitFor(() => expect(screen.getByText('Draft progress could not be loaded.')).toBeTruthy());
  expect(screen.getByText('Continue where you stopped')).toBeTruthy();
});

test('drafts that could not be read at the start come by themselves', async () => {
  await store('d1', { patterns: ['stalking'] });
  // Starts afresh with d1 already stored, so that the failure hits the opening of the database and
  // not the save.
  restart();
  phone.fail('database.open', new Error('disk busy'));
  await renderReport('ReportHome');
  await waitFor(() => expect(screen.getByText(/^Earlier reports are still on this phone/)).toBeTruthy());
  phone.heal();
  // Nothing is pressed or saved after heal, so the page has to try again on its own.
  await waitFor(() => expect(screen.getByText('Continue where you stopped')).toBeTruthy());
  expect(screen.queryByText(/^Earlier reports/)).toBeNull();
});

test('drafts that cannot be opened are told once, and only a second yes removes them', async () => {
  jest.spyOn(draftStorage, 'getUnreadableDraftCount').mockReturnValue(3);
  // Resolves without removing anything: the test is about when removal is asked for, not about the
  // storage.
  const remove = jest.spyOn(draftStorage, 'removeUnreadableDrafts').mockResolvedValue(3);
  await renderReport('ReportHome');
  await waitFor(() => expect(screen.getByText(/^3 older drafts could not be opened/)).toBeTruthy());
  await press('Remove them');
  await waitFor(() => expect(screen.getByText('Remove drafts that cannot be opened?')).toBeTruthy());
  // The first press may only bring up the question.
  expect(remove).not.toHaveBeenCalled();
  await press('Remove');
  await waitFor(() => expect(screen.getByText('Unreadable drafts removed')).toBeTruthy());
  // Zero here means that the page has already used up the notice, so it won't be told again.
  expect(draftStorage.consumeUnreadableDraftNotice()).toBe(0);
  jest.restoreAllMocks();
});
