/*
 * Checks the words a person reads about sharing with a partner, from the consent before it to the
 * state of the case afterwards. Small builders make events, sharing records and outcomes with
 * DORVA as the default partner, and each table row changes only what its case is about. The
 * expected texts are written out, so a change in the copy files shows up here as well as a change
 * in the logic. Most summaries are compared in part, which leaves fields that a row doesn't name
 * unchecked.
 */
import type { PartnerRoutingOutcome, PartnerSharing } from '~/features/drafts/record/partnerSharing';
import { buildPartnerConsentParagraphs, getPartnerAgreementSentences } from './partnerConsentTexts';
import { getPartnerStableIdForCase, summarizePartnerSharing } from './partnerSummary';
import { describePartnerCaseEvent, getPartnerSharingStateLabel, type PartnerEvent } from './partnerTimeline';
import { buildSubmissionConfirmationCopy } from './submissionConfirmation';

/**
 * The default moment of everything below; rows about order pass another one.
 */
const at = '2026-12-22T10:00:00.000Z';
const dorva = { partner: 'ke-coast-dorva' };
const event = (eventType: string, payload: PartnerEvent['payload'], createdAt = at): PartnerEvent => ({
  eventType,
  payload,
  createdAt,
});
/**
 * The actor has to be 'partner', or the event would not count as the partner's answer.
 */
const said = (status: string, createdAt = at) =>
  event('status_change', { ...dorva, actor: 'partner', partner_status: status }, createdAt);
const sharing = (changes: Partial<PartnerSharing> = {}): PartnerSharing => ({
  partnerStableId: 'ke-coast-dorva',
  requested: true,
  ...changes,
});
/**
 * Without an id the spread adds nothing, so `recordId` is absent and not undefined.
 */
const consent = (recordId?: string) => ({ version: 'v', textId: 't', agreedAt: at, ...(recordId && { recordId }) });
/**
 * By default the partner has the report, has not answered and was given no callback number.
 */
const routed = (changes = {}): PartnerRoutingOutcome => ({
  status: 'routed',
  reference: 'R-1',
  partnerStatus: 'new',
  callbackShared: false,
  at,
  ...changes,
});

// The second row's reference is a number, so the sentence about it is left out. It has no status
// either and is told as not acknowledged yet. The last row has a name but no texts of its own, and
// shows the neutral ones with that name put in.
test.each<[PartnerEvent, string, string]>([
  [
    event('partner_routed', { ...dorva, reference: 'R-1', partner_status: 'acknowledged' }),
    'Shared with DORVA',
    'DORVA can now see this report in their secure dashboard. Your reference is R-1. DORVA has acknowledged your report.',
  ],
  [
    event('partner_routed', { ...dorva, reference: 7 }),
    'Shared with DORVA',
    'DORVA can now see this report in their secure dashboard. DORVA has not acknowledged this report yet.',
  ],
  [said('in_progress'), 'DORVA is working on it', 'A DORVA caseworker is working on your report.'],
  [
    event('status_change', { partner: 'omvera', actor: 'partner', partner_status: 'in_progress' }),
    'OMVERA is working on it',
    'An OMVERA caseworker is working on your report.',
  ],
  [
    event('partner_routed', { partner: 'test-partner' }),
    'Shared with Test partner',
    'Test partner can now see this report in their secure dashboard. Test partner has not acknowledged this report yet.',
  ],
])('%j is told as %p', (told, title, body) => {
  expect(describePartnerCaseEvent(told)).toMatchObject({ title, body });
});

// Each row fails for its own reason: the server acted, the status is unknown, the partner has no
// name, or there is no payload.
test.each([
  event('status_change', { ...dorva, actor: 'server', partner_status: 'closed' }),
  said('paused'),
  event('partner_routed', { partner: 'stranger' }),
  event('partner_routed', null),
])('%j is nothing that a partner did', (told) => {
  expect(describePartnerCaseEvent(told)).toBeNull();
});

// Without an id the name goes into the default texts. 'rose' is an id without texts, so the
// neutral ones are used, and the neutral name leaves their wording as it is.
test('a state names the partner it is about', () => {
  expect(getPartnerSharingStateLabel('closed')).toBe('Closed by DORVA');
  expect(getPartnerSharingStateLabel('closed', 'Rose House')).toBe('Closed by Rose House');
  expect(getPartnerSharingStateLabel('acknowledged', 'Rose House', 'rose')).toBe('Rose House has received your case');
  expect(getPartnerSharingStateLabel('new', 'this partner', 'rose')).toBe('Waiting for this partner');
});

// The closed case lists its events in the wrong order on purpose: 'new' comes last but is dated a
// day earlier, so sorting by time must leave 'closed' as the latest. The two answers at the same
// moment have equal times, and there the later one in the list wins. Only the row with a consent
// that has a `recordId` can stop its own sharing; other shared ones get 'all_reports'.
test.each<[string, Parameters<typeof summarizePartnerSharing>[0], object | null]>([
  ['nothing', { events: [] }, null],
  ['a share switched off', { sharing: sharing({ requested: false }), events: [] }, null],
  ['a report that waits', { sharing: sharing(), events: [] }, { state: 'pending', stopSharing: 'not_applicable' }],
  [
    'a withdrawal after an answer',
    {
      sharing: sharing({ withdrawnAt: at, outcome: routed({ callbackShared: true }) }),
      events: [said('acknowledged')],
    },
    {
      state: 'withdrawn',
      label: 'You stopped sharing with DORVA',
      callbackShared: false,
      stopSharing: 'not_applicable',
    },
  ],
  [
    'a partner’s status that the phone doesn’t know',
    { sharing: sharing({ outcome: routed({ partnerStatus: 'escalated', callbackShared: true }) }), events: [] },
    { state: 'new', reference: 'R-1', callbackShared: true, stopSharing: 'all_reports' },
  ],
  [
    'a closed case',
    {
      sharing: sharing({ followUpConsent: consent('c1') }),
      events: [said('closed'), said('new', '2026-12-21T10:00:00Z')],
    },
    { state: 'closed', stopSharing: 'available' },
  ],
  [
    'two answers at the same moment',
    { events: [said('acknowledged'), said('referred_onward')] },
    { state: 'referred_onward', stopSharing: 'all_reports' },
  ],
  [
    'a phone that has lost the report',
    { events: [event('partner_routed', { ...dorva, reference: 'R-9', callback_shared: true })] },
    { state: 'new', label: 'Waiting for DORVA', reference: 'R-9', callbackShared: true, stopSharing: 'all_reports' },
  ],
  [
    'a refusal',
    {
      sharing: sharing({ outcome: { status: 'needs_confirmation', reason: 'partner_consent_missing', at } }),
      events: [],
    },
    {
      state: 'needsAttention',
      attentionMessage: expect.stringMatching(/^Your permission to share with DORVA changed/),
    },
  ],
  [
    'a refusal after which its person stopped sharing',
    {
      sharing: sharing({
        withdrawnAt: at,
        outcome: { status: 'needs_confirmation', reason: 'partner_consent_missing', at },
      }),
      events: [],
    },
    { state: 'withdrawn', attentionMessage: null },
  ],
])('a case with %s', (_, told, summary) => {
  const result = summarizePartnerSharing(told);
  // `toMatchObject` needs an object to compare with, so a case with nothing to tell is checked
  // apart.
  if (summary) expect(result).toMatchObject(summary);
  else expect(result).toBeNull();
});

// The phone's record comes first, then the routing event, then DORVA as the default.
test('whose texts a case speaks in', () => {
  const events = [event('partner_routed', { partner: 'omvera' })];
  expect(getPartnerStableIdForCase({ sharing: sharing(), events })).toBe('ke-coast-dorva');
  expect(getPartnerStableIdForCase({ events })).toBe('omvera');
  expect(getPartnerStableIdForCase({ events: [] })).toBe('ke-coast-dorva');
});

/**
 * These two serve both as whole subtitles and as the start of longer ones.
 */
const SENT = 'Your report was sent to KoraLune.';
const QUEUED = "We'll send it to KoraLune when you're online.";
// A withdrawal reads differently by what came before it: without a routing the report went out
// unshared, and after one the partner can no longer see it. While the draft is unread
// (`sharingKnown: false`), nothing is said about partners at all.
test.each<[Parameters<typeof buildSubmissionConfirmationCopy>[0], string, object?]>([
  [{ isOffline: false }, `${SENT} It has not been shared with any partner.`],
  [{ isOffline: false, sharing: sharing({ outcome: routed() }), sharingKnown: false }, SENT],
  [
    { isOffline: false, sharing: sharing({ outcome: { status: 'unavailable', at } }) },
    'Sharing with DORVA is not available',
  ],
  [
    { isOffline: false, sharing: sharing({ withdrawnAt: at }) },
    'You withdrew your DORVA consent before this report was sent',
    { reference: null, callbackNote: null },
  ],
  [
    { isOffline: false, sharing: sharing({ outcome: routed(), withdrawnAt: at }) },
    `${SENT} DORVA can no longer see this report.`,
    { reference: null, callbackNote: null },
  ],
  [
    { isOffline: false, sharing: sharing({ outcome: routed({ callbackNotShared: true }) }) },
    'Sent to KoraLune. DORVA will see it',
    { reference: 'R-1', callbackNote: expect.stringMatching(/^Your callback number was not shared/) },
  ],
  [{ isOffline: true, sharing: sharing() }, `${QUEUED} DORVA will see it then too`],
  [{ isOffline: true, sharing: sharing(), sharingKnown: false }, QUEUED],
  [{ isOffline: true, sharing: sharing({ withdrawnAt: at }) }, QUEUED],
])('after sending with %j', (state, subtitle, more = {}) => {
  const copy = buildSubmissionConfirmationCopy(state);
  // Rows give only the start of a subtitle, so the rest of the copy can change freely.
  expect(copy.subtitle.slice(0, subtitle.length)).toBe(subtitle);
  // The bare sentences must match in full. By its start alone, a subtitle that goes on about a
  // partner would pass as well.
  if (subtitle === QUEUED || subtitle === SENT) expect(copy.subtitle).toBe(subtitle);
  expect(copy).toMatchObject(more);
});

test('what is agreed to names the level and the number', () => {
  // With no label given the level is Light; the first paragraph names it and three more follow.
  const [sees, ...rest] = buildPartnerConsentParagraphs({ pathway: 'escalate' });
  expect(sees).toContain('(Light)');
  expect(rest).toHaveLength(3);
  const heavy = buildPartnerConsentParagraphs({
    pathway: 'referral',
    redactionLabel: 'Heavy',
    partnerStableId: 'omvera',
  });
  expect(heavy[0]).toMatch(/^Named OMVERA staff.*\(Heavy\)/);
  // Ten digits are grouped for reading, 0712345678 as 0712 345 678. Four digits are no number to
  // call, so there is no sentence to agree to.
  expect(getPartnerAgreementSentences('0712345678').callback).toBe('I agree that DORVA may call me on 0712 345 678.');
  expect(getPartnerAgreementSentences('0712').callback).toBeNull();
});
