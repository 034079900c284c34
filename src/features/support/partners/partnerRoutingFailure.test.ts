/*
 * Checks that an error counts as a partner's refusal when its status and reason fit together, and
 * that the message names the right partner.
 */
import { ApiError } from '~/core/server/request';
import { classifyPartnerRoutingFailure, getPartnerRoutingConflictMessage } from './partnerRoutingFailure';

const refusal = (status: number, reason: unknown) => new ApiError('', { status, details: { reason } });

// The same reason under another status gives null, as with partner_unavailable under 500. The
// string and the null at the end are thrown values without any details to read.
test.each([
  [refusal(503, 'partner_unavailable'), { kind: 'unavailable' }],
  [refusal(503, 'partner_callback_unavailable'), { kind: 'callback_unavailable' }],
  [refusal(503, 'partner_not_accepting'), null],
  [refusal(409, 'partner_consent_missing'), { kind: 'conflict', reason: 'partner_consent_missing' }],
  [refusal(409, 4), null],
  [refusal(500, 'partner_unavailable'), null],
  [new ApiError('', { status: 409 }), null],
  ['no connection', null],
  [null, null],
])('%p', (error, expected) => {
  expect(classifyPartnerRoutingFailure(error)).toEqual(expected);
});

test('the person is told in the words of the partner', () => {
  expect(getPartnerRoutingConflictMessage('partner_not_accepting', 'omvera')).toMatch(/^OMVERA is not accepting/);
  // Without a partner id the words are those for DORVA.
  expect(getPartnerRoutingConflictMessage('confirmation_required')).toMatch(/^Confirm sharing with DORVA again/);
});
