/*
 * Drives the draft overview through its rendered buttons and texts, against a saved draft, a read
 * that rejects and an id that has no draft. Storage is prepared before each render, and the checks
 * look at the texts shown or the route reached.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import { renderReport } from 'tests/renderReport';
import { restart } from 'tests/restart';
import { draftStorage } from '~/features/drafts/store/draftStorage';

beforeEach(restart);

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));

test('each step shows where it stands and opens with its draft', async () => {
  // EvidenceDetail counts as completed although no evidence is stored, so its explanation has to
  // read Skipped while three texts still read Done.
  await draftStorage.saveDraft({
    id: 'd1',
    patterns: ['stalking'],
    completedSteps: ['WhatHappened', 'WhereWhen', 'EvidenceDetail'],
    currentStep: 'ConsentGate',
  });
  const container = await renderReport('DraftOverview', { draftId: 'd1' });
  await waitFor(() => expect(screen.getAllByText('Done')).toHaveLength(3));
  await press('More about Evidence');
  expect(screen.getByText(/Status: Skipped\. Optional\.$/)).toBeTruthy();
  // The page's own Close button is rendered before the explanation, so the second match is the one
  // that closes the explanation.
  const [, closeExplanation] = screen.getAllByText('Close');
  if (closeExplanation) await fireEvent.press(closeExplanation);
  await press('Open Place and time');
  expect(container.getCurrentRoute()).toMatchObject({ name: 'WhereWhen', params: { draftId: 'd1' } });
});

test('a draft that can not be read says so, and that it is still there', async () => {
  await draftStorage.saveDraft({ id: 'd1', patterns: ['stalking'] });
  // The draft is saved before the read is broken, so it does exist and the message may say so.
  const reading = jest.spyOn(draftStorage, 'getDraft').mockRejectedValue(new Error('busy'));
  await renderReport('DraftOverview', { draftId: 'd1' });
  await screen.findByText(/^Failed to load draft data\. It is on this phone\. /);
  reading.mockRestore();
});

test('a draft that is gone says so, and going on leads to the cases', async () => {
  const container = await renderReport('DraftOverview', { draftId: 'gone' });
  await waitFor(() => expect(screen.getByText('This local draft is no longer available on this phone.')).toBeTruthy());
  expect(screen.queryByRole('button', { name: 'Read your statement' })).toBeNull();
  // A card needs a draft to open, so this press must leave the route as it was.
  await press('Open Evidence');
  expect(container.getCurrentRoute()?.name).toBe('DraftOverview');
  await press('Continue draft');
  expect(container.getCurrentRoute()?.name).toBe('Cases');
});
