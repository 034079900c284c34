/*
 * Fills the draft storage step by step and checks the count in between, so the order matters: the
 * later total includes what was saved before. At the end the database fails, and the count must
 * reject instead of passing for zero.
 */
import { phone } from 'tests/phone';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { countSentCases } from './countSentCases';

test('counts each case that KoraLune has, or may have, and nothing that only waits', async () => {
  expect(await countSentCases()).toBe(0);
  await draftStorage.saveDraft({ id: 'written', currentStep: 'WhereWhen' });
  await draftStorage.saveDraft({ id: 'waiting', currentStep: 'completed', selectedPathway: 'escalate' });
  expect(await countSentCases()).toBe(0);
  await draftStorage.saveDraft({
    id: 'sent twice',
    status: 'submitted',
    caseId: 'b',
    casePathway: 'escalate',
    earlierCases: [{ caseId: 'a', pathway: 'referral' }],
  });
  await draftStorage.saveDraft({ id: 'without an answer', status: 'queued', unansweredConsentId: 'consent' });
  // Case b, its earlier case a and one send without an answer make three; the two reports that
  // only wait add nothing.
  expect(await countSentCases()).toBe(3);

  phone.fail('database.all', new Error('phone busy'));
  await expect(countSentCases()).rejects.toThrow();
});
