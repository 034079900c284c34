/*
 * Pins down which parts of a report its fingerprint depends on. Two fixed reports, one filled in
 * and one nearly empty, are hashed and compared with stored SHA-256 values. The second half
 * registers made-up fields in the shared `ADDED_FIELDS` before each test and hashes the full
 * report with them, to tell which values count as an answer.
 */
import { ADDED_FIELDS, fingerprintReport } from './consentedReport';
import type { ReportDraft } from './draftRecord';

/**
 * Has to stay fixed: as `at` it becomes `referralSelection.selectedAt`, which is hashed, so
 * another date would change the first expected value.
 */
const now = new Date('2026-03-01T10:00:00.000Z');
const at = now.toISOString();
const stamp = { version: 'v1', textId: 't', agreedAt: at, recordId: 's' };

/**
 * Sets every top-level field, also those that a consent doesn't cover, so one that slipped into
 * the hash would change the result. Key order inside objects such as `datetime` doesn't matter, as
 * keys are sorted before hashing.
 */
const full: ReportDraft = {
  id: 'draft_1',
  createdAt: now,
  updatedAt: now,
  lastAutoSave: now,
  status: 'queued',
  currentStep: 'completed',
  completedSteps: ['WhatHappened', 'ConsentGate'],
  autoSaveEnabled: true,
  patterns: ['stalking', 'other'],
  incidentDescription: 'He followed me from the stage.',
  impactSummary: 'I take another way now.',
  impactLevel: 'high',
  witnesses: true,
  witnessDetails: 'The conductor',
  immediateHelp: true,
  followUpAnswers: { coreContext: 'driver_or_staff,repeated_pattern' },
  location: { type: 'stage_or_stop', address: 'Moi Avenue', coordinates: { latitude: -1.28, longitude: 36.82 } },
  datetime: { time: '18:05', date: '2026-02-28', accuracy: 'approximate' },
  answered: ['impactLevel'],
  duration: 'ongoing',
  isOngoing: true,
  mediaFiles: [
    {
      id: 'm1',
      type: 'audio',
      uri: 'file:///m1.m4a',
      fileName: 'm1.m4a',
      size: 3,
      timestamp: now,
      description: 'His voice',
      transcript: 'Wait for me',
      uploadStatus: 'uploaded',
      attachmentId: 'x',
    },
    { id: 'm2', type: 'photo', uri: 'file:///m2.jpg', fileName: 'm2.jpg', size: 4, timestamp: now },
  ],
  addingFiles: { chosen: 2, left: 1 },
  textEvidence: 'My statement',
  compiledParts: [{ text: 'Moi Avenue' }],
  unsavedStatement: 'My statement, and',
  unsavedCompiledParts: [{ text: 'Moi Avenue' }],
  privacySettings: { blurFaces: true, removeMetadata: false, encryptFiles: false },
  selectedPathway: 'escalate',
  pathwayConsent: {
    recordId: 'c',
    purpose: 'pathway_submission',
    version: 'pathway-consent.v1',
    pathway: 'escalate',
    grantedAt: at,
    agreedTo: 'send',
  },
  consentedReport: 'another',
  anonymousAggregateConsent: {
    recordId: 'a',
    purpose: 'anonymous_aggregate',
    version: 'v1',
    grantedAt: at,
    ingestionId: 'i',
  },
  selectedProvider: 'p1',
  selectedChannel: 'call',
  includeBrief: true,
  referralSelection: {
    providerId: 'p1',
    providerName: 'A shelter',
    providerType: 'shelter',
    selectedChannel: 'call',
    contactStatus: 'verified',
    includeBrief: true,
    serviceScope: ['shelter'],
    catalogSource: 'seed',
    selectedAt: at,
  },
  fallbackNumber: '1',
  escalationData: { redactionLevel: 'heavy', vehiclePlate: 'KAA 123A', contactPreference: 'alias', alias: 'Maua' },
  unsavedEscalation: '{}',
  partnerSharing: { partnerStableId: 'p', requested: true, followUpConsent: stamp },
  selectedTags: ['night'],
  acceptedSuggestions: ['bus'],
  customTags: ['route 46'],
  caseId: 'k2',
  casePathway: 'escalate',
  earlierCases: [{ caseId: 'k1', pathway: 'referral' }],
  unansweredConsentId: 'c0',
  caseSubmissionError: 'Some files did not arrive.',
};

/**
 * Of the covered fields only `patterns` counts here. An empty text, `false` and `{}` are hashed as
 * `null`, as if missing, and an empty `answered` is not added at all.
 */
const emptied: ReportDraft = {
  id: 'draft_2',
  createdAt: now,
  updatedAt: now,
  patterns: ['other'],
  incidentDescription: '',
  witnesses: false,
  immediateHelp: false,
  followUpAnswers: {},
  answered: [],
  selectedTags: [],
};

// Reports wait on phones under these. If one changes, their people are asked again, and nothing is sent until they answer.
test.each([
  ['with everything', full, '5f06febd4d1a0d83a8e1c52b20ea9f85fe09218f60589d15db9e836b466cad25'],
  ['with empty fields', emptied, '814d5a332808ddb2e85f344fecac792032570975813e233d510990b4c9f64074'],
])('the fingerprint of a report %s stays the same', (_, report, fingerprint) => {
  expect(fingerprintReport(report)).toBe(fingerprint);
});

describe('of the fields that are added later', () => {
  const later = { wasFilmed: 'answer', filmedBy: 'answer', lookedUpAt: 'note' };
  // `fingerprintReport` reads this shared object at each call, so the fields must be in it before
  // a test hashes anything, and out again afterwards.
  beforeEach(() => Object.assign(ADDED_FIELDS, later));
  afterEach(() => {
    for (const field of Object.keys(later)) Reflect.deleteProperty(ADDED_FIELDS, field);
  });
  const fingerprintWith = (fields: object) => fingerprintReport({ ...full, ...fields });

  test('an answer counts under its name, also a "No"', () => {
    // `wasFilmed: 'him'` and `filmedBy: 'him'` must differ, which works because the name is hashed
    // with the value. A `Date` has no keys of its own and would pass for empty without its own
    // check.
    const answers = [
      { wasFilmed: true },
      { wasFilmed: false },
      { filmedBy: 'him' },
      { filmedBy: 'her' },
      { wasFilmed: 'him' },
      { filmedBy: now },
      { filmedBy: new Date(0) },
    ];
    // The `{}` stands for the report without added answers: 7 answers and it make 8 different
    // fingerprints. Two equal ones would shrink the set.
    expect(new Set([{}, ...answers].map(fingerprintWith)).size).toBe(answers.length + 1);
  });

  // Missing and empty values add nothing, and `lookedUpAt` is left out even with a value, because
  // it is registered as a note.
  test.each([{}, { wasFilmed: undefined }, { filmedBy: '' }, { filmedBy: [] }, { lookedUpAt: 'today' }])(
    '%j changes nothing',
    (fields) => expect(fingerprintWith(fields)).toBe(fingerprintReport(full)),
  );
});
