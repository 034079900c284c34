/*
 * Follows the title of one button on Home while the stored reports change beneath it. The single
 * test goes through saved, unsent, unsent files and saved again, and each step builds on the
 * drafts left by the one before. Storage is the real module, while the sending view is replaced
 * from the third step on.
 */
import { act, screen } from '@testing-library/react-native';
import { renderScreens } from 'tests/renderScreens';
import { restart } from 'tests/restart';
import { offlineSyncManager } from '~/features/cases/offlineSyncManager';
import { parseSyncQueue } from '~/features/cases/syncQueueItem';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { FinishedReports } from './FinishedReports';

beforeEach(restart);

const Home = () => <FinishedReports onOpen={() => {}} />;

test('Home tells of a report that should have left and did not, until it has', async () => {
  const consent = { recordId: 'c', purpose: 'pathway_submission', version: 'v', pathway: 'escalate' } as const;
  const pathwayConsent = { ...consent, grantedAt: '2026-12-22T10:00:00.000Z', agreedTo: 'send' } as const;
  // This report was kept private, so nothing of it is due to leave and the plain title is
  // expected.
  await draftStorage.saveDraft({ id: 'kept', currentStep: 'completed', selectedPathway: 'save-private' });
  await renderScreens({ MainTabs: Home });
  await screen.findByRole('button', { name: 'See your saved reports' });
  // Saving happens inside act because the button is already mounted and updates itself from
  // storage.
  await act(() => draftStorage.saveDraft({ id: 'agreed', currentStep: 'completed', pathwayConsent }));
  await screen.findByRole('button', { name: 'See your unsent reports' });
  const photo = { id: 'p', type: 'photo', uri: 'p.jpg', fileName: 'p.jpg', size: 1, timestamp: new Date() } as const;
  const sent = { id: 'agreed', caseId: 'k', casePathway: 'escalate', status: 'submitted' } as const;
  const held = { id: 's', type: 'submit', data: { draftId: 'agreed' }, blockedReason: 'max_retries' };
  const items = parseSyncQueue(JSON.stringify([held]));
  // Replaced before the next save, so that the held item is already there when the button works
  // out its title anew.
  const sending = jest.spyOn(offlineSyncManager, 'getSendingView').mockReturnValue({ items, sendingDraftId: null });
  await act(() => draftStorage.saveDraft({ ...sent, mediaFiles: [photo] }));
  await screen.findByRole('button', { name: 'See your unsent files' });
  // The photo that could not be sent is removed, while the report still stands in the queue.
  await act(() => draftStorage.saveDraft({ ...sent, mediaFiles: [] }));
  await screen.findByRole('button', { name: 'See your saved reports' });
  sending.mockRestore();
});
