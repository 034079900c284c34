/*
 * Checks that the draft's own case id wins only for a submitted draft, and that the route's id
 * stands in for a queued draft or for none.
 */
import { resolveConfirmationState } from './confirmationState';

const route = { routeIsOffline: false, routeCaseId: 'd1' };

test.each([
  [null, { queued: false, caseId: 'd1' }],
  [
    { status: 'submitted', caseId: 'c1' },
    { queued: false, caseId: 'c1' },
  ],
  [
    { status: 'submitted', caseId: '' },
    { queued: true, caseId: 'd1' },
  ],
  [
    { status: 'queued', caseId: 'c1' },
    { queued: true, caseId: 'd1' },
  ],
] as const)('a draft of %j shows %j', (draft, state) => {
  expect(resolveConfirmationState({ draft, ...route })).toEqual(state);
});
