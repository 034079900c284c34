/*
 * Checks the review as a person reads it: each test builds a small draft, passes it through
 * buildConsentSummary and compares the words of rows, notices and buttons. Rows are looked up by
 * their visible label, so a change of copy can fail a test although the logic is the same. The
 * first tests cover what stays on the phone, referrals, a draft that is gone and map signals. The
 * last group turns sending on and checks that the review names what goes out and does not offer to
 * send the same copy twice.
 */
import { describePlace } from '~/features/cases/caseFormats';
import type { EvidenceMediaFile, ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { buildEscalationPacket } from '~/features/support/packet/escalationPacket';
import type { ConsentSummaryInput } from './consentSubject';
import { buildConsentSummary } from './consentSummary';

/**
 * One fixed moment for all drafts and files, so that no result depends on the clock.
 */
const NOW = new Date('2026-12-22T10:00:00Z');
const draft = (fields: Partial<ReportDraft> = {}): ReportDraft => ({
  id: 'd1',
  createdAt: NOW,
  updatedAt: NOW,
  ...fields,
});
/**
 * The name follows from the id, so file('a') can be recognised as a.jpg in the expected texts.
 */
const file = (id: string, fields: Partial<EvidenceMediaFile> = {}): EvidenceMediaFile => ({
  id,
  type: 'photo',
  uri: '',
  fileName: `${id}.jpg`,
  size: 5,
  timestamp: NOW,
  ...fields,
});
const selection = {
  providerId: 'p',
  providerName: 'Help Centre',
  selectedChannel: 'call',
  contactStatus: 'verified',
  includeBrief: true,
  serviceScope: [] as string[],
  catalogSource: 'remote',
} as ReportDraft['referralSelection'];

/**
 * Online and without sending unless a test says otherwise, as the last argument overrides both
 * pathway defaults and draft.
 */
const summarize = (pathway: ReportPathway, fields?: Partial<ReportDraft>, input: Partial<ConsentSummaryInput> = {}) =>
  buildConsentSummary({ draft: draft(fields), pathway, isOnline: true, ...input });
type Summary = ReturnType<typeof buildConsentSummary>;
/**
 * Searches the checklist before the key points, so a label that occurs in both gives the checklist
 * row. An unknown label gives undefined.
 */
const find = (summary: Summary, label: string) =>
  [...summary.checklistItems, ...summary.keyPoints].find((row) => row.label === label);
const value = (summary: Summary, label: string) => find(summary, label)?.value;
/** All that the person can read. */
const words = (summary: Summary) => JSON.stringify(summary);

// Covers midnight and noon in the 12-hour clock, the "--:--" of an unset time, and dates that
// cannot be read and so stay close to what was stored.
test.each([
  ['2024-03-05', '14:07', 'Mar 5, 2024 at 2:07 PM'],
  ['2024-03-05', '00:30', 'Mar 5, 2024 at 12:30 AM'],
  ['2024-03-05', '12:00', 'Mar 5, 2024 at 12:00 PM'],
  ['2024-03-05', '--:--', 'Mar 5, 2024'],
  ['2024-03', 'noon', '2024-03 at noon'],
  ['2024-13-01', '', '13 1, 2024'],
  ['', '--:--', 'Not specified'],
])('%s %s reads %s', (date, time, text) => {
  const when = find(
    summarize('save-private', { datetime: { date, time, accuracy: 'exact' }, isOngoing: true }),
    'When',
  );
  expect(when?.value).toBe(text);
  // Without a date or time the accuracy line goes, but the ongoing mark stays, since it says
  // something on its own.
  expect(when?.details).toEqual([...(text === 'Not specified' ? [] : ['Exact time']), 'Marked as ongoing']);
});

// The review and the case screen word the same stored type differently, and neither may treat it
// as a missing place.
test('a place told by its kind alone is a place', () => {
  const location = { type: 'stage_or_stop' };
  expect(value(summarize('save-private', { location }), 'Where')).toBe('Stage Or Stop');
  expect(describePlace(location)).toBe('Stage, stop, or terminal');
});

test('a position is a place, also without words', () => {
  const location = { address: 'Location captured', coordinates: { latitude: -1.28, longitude: 36.82 } };
  expect(value(summarize('save-private', { location }), 'Where')).toBe('Location captured');
});

test.each([
  [['a', 'b'], '1 Photo. Not on this phone: a.jpg.'],
  [['a'], 'Not on this phone: a.jpg.'],
])('a private save counts no file that lies on another phone: %j', (ids, words) => {
  // Only file a is missing. With both ids one file is left to count, and with a alone none is.
  const mediaFiles = ids.map((id) => file(id, { isMissing: id === 'a' }));
  const evidence = find(summarize('save-private', { mediaFiles }), 'Evidence');
  expect(evidence?.value).toBe(words);
  // One line is expected for each file that is here. A row without lines has no details field at
  // all, hence the empty list.
  expect(evidence?.details ?? []).toHaveLength(ids.length - 1);
});

test('a private save lists what stays, each file by name', () => {
  // One letter over the limit, an address equal to the description, and tags beside patterns: each
  // field is chosen to reach a rule about cutting or repeating.
  const summary = summarize('save-private', {
    duration: '15-60min',
    datetime: { date: '2024-03-05', time: '', accuracy: 'approximate' },
    location: { description: 'Kencom', address: 'Kencom', type: 'stage_or_stop' },
    incidentDescription: 'a'.repeat(141),
    patterns: ['stalking', 'followed_home'],
    customTags: ['night_bus'],
    mediaFiles: [file('a'), file('b'), file('c', { type: 'audio' })],
    privacySettings: { blurFaces: true, removeMetadata: false, encryptFiles: false },
  });
  expect(find(summary, 'When')?.details).toEqual(['Approximate time', 'Duration: 15-60min']);
  // The second "Kencom" is dropped as a repeat. The kind is not the value here, so it appears as
  // context.
  expect(find(summary, 'Where')).toMatchObject({ value: 'Kencom', details: ['Context: Stage Or Stop'] });
  // The custom tag takes the value, which moves both patterns into the details.
  expect(find(summary, 'Tags selected')).toMatchObject({
    value: 'Night Bus',
    details: ['Stalking or following', 'Followed Home'],
  });
  expect(value(summary, 'What happened')).toBe(`${'a'.repeat(140)}...`);
  // The array must match in length, so each of the three files has exactly one line.
  expect(find(summary, 'Evidence')).toMatchObject({
    value: '2 Photos, 1 Audio',
    details: [expect.stringMatching(/^Local only - a\.jpg: Blur requested/), expect.any(String), expect.any(String)],
  });
  expect(summary).toMatchObject({
    subtitle: '',
    redactionChips: ['Face blur requested, not processed'],
    redactionAction: { route: 'EvidenceDetail' },
    sends: 'nothing',
  });
});

test('without tags or words, what was ticked shows once', () => {
  const ticked = { patterns: ['stalking'] };
  const kept = summarize('save-private', ticked);
  expect(value(kept, 'What happened')).toBe('No description');
  // toEqual also fails if the row has a details list, which is how this shows that the pattern is
  // not repeated below.
  expect(find(kept, 'Tags selected')).toEqual({
    icon: 'pricetag',
    label: 'Tags selected',
    value: 'Stalking or following',
  });
  // An escalation takes its pattern labels from the packet, so the same key reads "Stalking" here
  // and "Stalking or following" in a private save.
  expect(find(summarize('escalate', ticked), 'Offence tags')).toEqual({
    icon: 'pricetag',
    label: 'Offence tags',
    value: 'Stalking',
  });
  expect(value(summarize('save-private', {}), 'Tags selected')).toBe('Not tagged');
});

test('a referral names the provider, and what the brief holds', () => {
  const withChannel = summarize('referral', { referralSelection: selection });
  expect(value(withChannel, 'Recipient')).toMatch(/^Help Centre\. .* through the channel you choose\.$/);
  expect(value(withChannel, 'Contact channel')).toBe('Phone call');
  // No channel, no brief and a provider still pending: the least that a selection can hold. The
  // review still counts as valid, so none of these blocks the confirmation.
  const pending = { ...selection, selectedChannel: undefined, includeBrief: false, contactStatus: 'pending' };
  const withoutChannel = summarize('referral', { referralSelection: pending as typeof selection });
  expect(value(withoutChannel, 'Data categories')).toBe('Provider ID, provider review status, brief preference');
  expect(value(withoutChannel, 'Support brief')).toBe('Not included by preference');
  expect(withoutChannel.validation).toEqual({ valid: true });
});

test('a report that is gone leaves one way on', () => {
  const summary = buildConsentSummary({ draft: null, pathway: 'escalate', isOnline: false });
  // No rows are built without a draft, and the one action left leads back to the gate.
  expect(summary).toMatchObject({ keyPoints: [], checklistItems: [], editActions: [{ route: 'ConsentGate' }] });
  expect(summary.validation).toMatchObject({ code: 'draft-required' });
});

test('map signals need a connection, but only once the record is complete', () => {
  const anonymousSignalSharing = { enabled: true, consentVersion: 'v7' };
  // Offline with sharing agreed to. Each case below changes one condition, to show which of them
  // blocks.
  const offline = { isOnline: false, anonymousSignalSharing };
  const complete = { location: { type: 'street' }, patterns: ['stalking'] };
  expect(summarize('anonymous-map', complete, offline)).toMatchObject({
    validation: { code: 'anonymous-map-online-required' },
    consentStatement: expect.stringContaining('under aggregate consent v7;'),
    offlineBadge: 'Signal not shared while offline',
  });
  // With both the place and the connection lacking, the place is reported first, so nobody is
  // asked to go online for a record that is not ready.
  expect(summarize('anonymous-map', {}, offline).validation).toMatchObject({ code: 'anonymous-map-location-required' });
  // Without sharing nothing has to leave the phone, so being offline does not matter.
  expect(summarize('anonymous-map', complete, { isOnline: false }).validation).toEqual({ valid: true });
});

describe('while reports are sent to KoraLune', () => {
  const on = { isSendingOn: true };
  // Fills as many parts of the packet as it can, with a different text in each, so that one left
  // out of the review cannot hide behind another.
  const report: Partial<ReportDraft> = {
    incidentDescription: 'He told me: Jane Doe, be quiet.',
    textEvidence: 'On the 111 at noon.',
    impactSummary: 'I walk now.',
    witnesses: true,
    witnessDetails: 'Two women.',
    customTags: ['by Tom Otieno'],
    patterns: ['stalking'],
    datetime: { date: '2024-03-05', time: '14:07', accuracy: 'exact' },
    location: { description: 'Kencom', coordinates: { latitude: -1.5, longitude: 36.5 } },
    escalationData: { redactionLevel: 'light', vehiclePlate: 'KDD 123A', contactPreference: 'alias', alias: 'Rose' },
    mediaFiles: [file('a', { description: 'the seat' }), file('b', { transcript: 'move over' })],
  };

  // Compares the packet itself with the review, so a field added to its content later fails here
  // until a row shows it.
  test('every word of the packet can be read before it is agreed to', () => {
    const summary = summarize('escalate', report, on);
    const { contact, content, evidenceManifest } = buildEscalationPacket(draft(report));
    // flat opens the lists among the content, such as tags and patterns, and the filter takes out
    // what is empty.
    const sent = [
      contact.label,
      ...Object.values(content).flat(),
      ...evidenceManifest.flatMap(({ label, description, transcript }) => [label, description, transcript]),
    ].filter(Boolean);
    // Guards the next check, which would pass without proving anything if the packet were nearly
    // empty.
    expect(sent.length).toBeGreaterThan(12);
    // The review is searched as JSON, where quotes and line breaks are escaped. Texts in the
    // report above must therefore do without them, or they would not be found.
    expect(sent.filter((text) => !words(summary).includes(String(text)))).toEqual([]);
    expect(summary).toMatchObject({
      sends: 'report',
      primaryButtonLabel: 'Send to KoraLune',
      consentStatement: expect.stringContaining('with its 2 evidence files'),
    });
    expect(value(summary, 'Outcome')).toBe('Sends this report to KoraLune. You can follow it in Cases.');
    expect(find(summary, 'Evidence behavior')?.details).toHaveLength(2);
    // Words meant for a report that stays on the phone must not appear beside one that is sent.
    expect(words(summary)).not.toMatch(/locally|not included|future online sends/i);
  });

  test('a referral sends no files and says so', () => {
    // Offline on purpose: the connection has no part in what is to be sent, so this remains
    // 'report' and only the badge tells of the wait.
    const summary = summarize('referral', { ...report, referralSelection: selection }, { ...on, isOnline: false });
    expect(summary).toMatchObject({ sends: 'report', offlineBadge: 'Waits on this phone until you are online' });
    expect(value(summary, 'Evidence behavior')).toBe('No evidence files are sent with a referral.');
    expect(value(summary, 'Recipient')).toContain('Help Centre');
  });

  test('a file that lies on another phone is named, and does not go along', () => {
    const mediaFiles = [file('a', { isMissing: true }), file('b')];
    const summary = summarize('escalate', { ...report, mediaFiles }, on);
    // The singular shows that only b is counted, although the draft lists two files.
    expect(summary.consentStatement).toContain('with its evidence file.');
    expect(value(summary, 'Evidence')).toMatch(/^1 .*\. Not on this phone, so not sent: a\.jpg\.$/);
    // Keeps a alone, the missing one. The manifest is then empty, and the missing file's words
    // stand without a count.
    const alone = summarize('escalate', { ...report, mediaFiles: mediaFiles.slice(0, 1) }, on);
    expect(value(alone, 'Evidence')).toBe('Not on this phone, so not sent: a.jpg.');
  });

  test('a report that KoraLune has already is not sent again', () => {
    const uploaded = { uploadStatus: 'uploaded', attachmentId: 'x' } as const;
    const sent = { ...report, caseId: 'c1', mediaFiles: [file('a', uploaded)] };
    const stays = 'That copy stays as it was.';
    // Both inputs give 'nothing' for different reasons: with sending on, the report and its file
    // have arrived already, and without it nothing is sent at all.
    for (const input of [on, {}]) {
      const summary = summarize('escalate', sent, input);
      expect(summary).toMatchObject({ sends: 'nothing', primaryButtonLabel: 'Save changes' });
      expect(value(summary, 'Outcome')).toContain(stays);
    }
    expect(summarize('save-private', sent, on).retentionNotice).toContain(stays);

    const missing = summarize('escalate', { ...sent, mediaFiles: [file('a', uploaded), file('b')] }, on);
    // The report has its case, but b has not arrived, so only files are still to go.
    expect(missing.sends).toBe('files');
    expect(value(missing, 'Outcome')).toContain(stays);
    // File a is uploaded and not listed again. The prefix is not "Local only", because b leaves
    // the phone.
    expect(find(missing, 'Evidence behavior')?.details).toEqual([expect.stringMatching(/^Evidence file - b\.jpg/)]);
  });

  test.each(['save-private', 'anonymous-map'] as const)('%s still sends nothing', (pathway) => {
    // Compares the whole summaries, so any wording that changes with the sending switch would fail
    // here, not just the sends field.
    expect(summarize(pathway, report, on)).toEqual(summarize(pathway, report));
  });
});
