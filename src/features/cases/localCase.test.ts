/*
 * Checks the timeline built from a local report and its queue: the text for a blocked report, and
 * that no submission entry appears too early.
 */
import { buildDraftTimelineItems } from './localCase';
import type { SyncQueueItem } from './syncQueueItem';

test('a report that waits for a new confirmation names the partner it was meant for', () => {
  const at = new Date('2026-12-22T10:00:00Z');
  const partnerSharing = { partnerStableId: 'omvera', requested: true };
  const draft = { id: 'd', createdAt: at, updatedAt: at, status: 'queued', partnerSharing } as const;
  // Only a few fields of a queue item are set, hence the cast to `SyncQueueItem` below.
  const waiting = { id: 'q', type: 'submit', data: { draftId: 'd' }, blockedReason: 'needs_confirmation' };
  const items = buildDraftTimelineItems(draft, [waiting as unknown as SyncQueueItem]);
  expect(items.map(({ body }) => body)).toContainEqual(expect.stringMatching(/^Confirm sharing with OMVERA again/));
});

test('an escalation that waits is not marked as submitted because a referral of the report has arrived', () => {
  const at = new Date('2026-12-22T10:00:00Z');
  const waits = { id: 'd', createdAt: at, updatedAt: at, currentStep: 'completed', status: 'draft' } as const;
  // The report asks for 'escalate' while the case it already has is a 'referral', so having a
  // `caseId` must not count as the arrival of the escalation.
  const draft = { ...waits, selectedPathway: 'escalate', caseId: 'c', casePathway: 'referral' } as const;
  const waiting = { id: 'q', type: 'submit', data: { draftId: 'd' } };
  const items = buildDraftTimelineItems(draft, [waiting as unknown as SyncQueueItem]);
  expect(items.map(({ id }) => id)).not.toContain('draft-submitted');
});
