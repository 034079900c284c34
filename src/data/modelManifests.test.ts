/*
 * Checks the two manifest validators and the audio readiness test against the built-in records. A
 * row takes one of those records, changes some fields by path on a copy, and states the whole list
 * of problems that has to come back, with its wording and order; an empty list means accepted.
 * Because the rows start from the real records, an edit to a built-in manifest can change what a
 * row yields, and so can a new check in a validator.
 */
import {
  GEMMA_4_E2B_LITERTLM_PROTOTYPE_MANIFEST as base,
  KORALUNE_GEMMA4_E2B_V03_TUNED_LITERTLM_EXPORT_BLOCKED_MANIFEST as blocked,
  KORALUNE_GEMMA4_E2B_V058_ORIGINAL_419806_LITERTLM_ARTIFACT_PRODUCED_MANIFEST as produced,
} from './builtInModelManifests';
import { isManifestAudioTranscriptionRuntimeReady, validateLocalAiManifest } from './localAiManifest';
import { type TunedMobileArtifactManifest, validateTunedMobileArtifactManifest } from './tunedArtifactManifest';

/** The record with the fields at "a.b" changed. */
function changed<T extends object>(record: T, changes: Record<string, unknown>): T {
  // The copy has to be deep: with a shallow one, a change at a nested path would reach the shared
  // record and so the rows that run later.
  const copy = structuredClone(record);
  for (const [path, value] of Object.entries(changes)) {
    // "artifacts.0.sha256" gives the keys artifacts, 0 and sha256. The last one is taken off as
    // the field to set and the others are walked from the copy, where "0" works as an array index.
    const keys = path.split('.');
    const last = keys.pop() ?? '';
    // With a single key there is nothing to walk and the field is set on the copy itself. The
    // parent must exist, or the walk throws. An undefined value is assigned too, which is how a
    // row makes a section go missing.
    Object.assign(
      keys.reduce<object>((part, key) => Reflect.get(part, key), copy),
      { [last]: value },
    );
  }
  return copy;
}

/**
 * The expected messages name the file, so this has to equal the file name in the base manifest.
 */
const file = 'gemma-4-E2B-it.litertlm';

// Columns: the name that fills the title, the changes, the expected problems. A size of 1.5 is
// positive but not whole and gets the same message as no size at all. The rollout row changes no
// legal status, so its last two messages rest on what the built-in record says.
test.each<[string, Record<string, unknown>, string[]]>([
  ['as built in', {}, []],
  ['no schema, no id', { schema: 'x', manifestId: ' ' }, [`schema must be ${base.schema}`, 'manifestId is required']],
  ['an id that leads elsewhere', { manifestId: '../x' }, ['manifestId must be a safe path component']],
  ['a whole section missing', { license: undefined }, ['license is missing']],
  ['a list missing', { 'runtime.backendPlan': undefined }, ['runtime.backendPlan is missing']],
  [
    'no model file: nothing after it is judged',
    { artifacts: [], 'prompting.contextWindow': 0 },
    ['a required model artifact is required'],
  ],
  [
    'a capability switched on by half',
    { 'capabilities.multilingual': { enabled: true, stage: 'disabled', limitations: [] } },
    [
      'multilingual cannot be enabled while its capability stage is disabled',
      'multilingual enabled requires an evidenceRef',
      'multilingual requires at least one limitation',
    ],
  ],
  [
    'a file without proof',
    { 'artifacts.0.sha256': 'f', 'artifacts.0.sizeBytes': 1.5, 'artifacts.0.format': 'gguf' },
    [
      'litert-lm runtime requires litertlm artifact format',
      `${file} must include a 64-character SHA-256 digest`,
      `${file} must include a positive byte size`,
    ],
  ],
  [
    'offered for download before it is approved',
    { 'rollout.downloadMode': 'app-download', 'rollout.maxRolloutPercent': 5 },
    [
      'app-download mode cannot use controlledImportOnly artifacts',
      'pending or blocked legal status requires controlled-import or disabled rollout',
      'pending or blocked legal status requires maxRolloutPercent=0',
    ],
  ],
  [
    'called ready for release',
    { status: 'release-ready' },
    [
      'release-like manifest status must match releaseChannel',
      'release-like manifests require approved license evidence',
      'release-like manifests require zero critical failures and reviewer signoff',
    ],
  ],
  ['revoked, yet offered', { status: 'revoked' }, ['revoked manifests must disable rollout']],
])('a base model: %s', (_, changes, problems) => {
  expect(validateLocalAiManifest(changed(base, changes))).toEqual(problems);
});

test('only a proven audio model may listen', () => {
  // Enabled, at a stage other than disabled, with evidence and a limitation: what the half-enabled
  // row above lacks.
  const listening = { enabled: true, stage: 'prototype', evidenceRef: 'doc', limitations: ['English'] };
  const changes = { 'capabilities.audioTranscription': listening, 'runtime.acceleratorDefaults.audioBackend': 'cpu' };
  expect(isManifestAudioTranscriptionRuntimeReady(base)).toBe(false);
  expect(isManifestAudioTranscriptionRuntimeReady(changed(base, changes))).toBe(true);
  // Only the offline proof differs from the accepted case, so the refusal rests on it alone.
  expect(
    isManifestAudioTranscriptionRuntimeReady(changed(base, { ...changes, 'androidEvidence.offlineProof': false })),
  ).toBe(false);
});

/** The current tuned model, had it come further. */
const at = (status: TunedMobileArtifactManifest['status'], states: TunedMobileArtifactManifest['status'][]) => ({
  status,
  stateHistory: [
    ...produced.stateHistory,
    ...states.map((state) => ({ state, enteredAt: '2026-09-01T00:00:00.000Z', evidenceRefs: ['doc'] })),
  ],
});
/**
 * Status and history have to move together, so `at` extends the real history of the produced
 * model.
 */
const verified = at('artifact-android-verified', ['artifact-android-verified']);
/**
 * Every state on the way is listed, since a jump from produced to release-ready counts as a skip.
 * All four get the same time, which the check on order accepts.
 */
const ready = at('release-ready', [
  'artifact-android-verified',
  'checkpoint-candidate',
  'release-candidate',
  'release-ready',
]);
const history = (status: string) => `stateHistory must contain every lifecycle state through ${status} without skips`;

// Here a row also names the record it starts from. An unknown state yields only the history
// message, although the digest is null as well. The objects made by `at` serve as changes because
// their keys are paths of one key. The last row sets the phone proof, so that only the release
// problems are left.
test.each<[string, TunedMobileArtifactManifest, Record<string, unknown>, string[]]>([
  ['as built in', produced, {}, []],
  ['the blocked one', blocked, {}, []],
  ['no limitations named', produced, { limitations: [] }, []],
  ['an unknown state', produced, { status: 'shipped', 'artifact.sha256': null }, [history('shipped')]],
  ['a state skipped', produced, { stateHistory: produced.stateHistory.slice(1) }, [history('artifact-produced')]],
  [
    'a history that runs backwards',
    produced,
    { 'stateHistory.3.enteredAt': '2026-08-01T00:00:00.000Z' },
    ['stateHistory timestamps must be monotonic'],
  ],
  ['a section missing', produced, { artifact: undefined }, ['artifact is missing']],
  [
    'produced without a file',
    produced,
    { 'artifact.sha256': null, 'deviceRequirements.minRamGb': null },
    [
      'artifact-produced manifests require a 64-character artifact SHA-256',
      'artifact-produced manifests require RAM and storage requirements covering the artifact',
    ],
  ],
  [
    'blocked, yet with a digest',
    blocked,
    { 'artifact.sha256': 'A'.repeat(64) },
    ['export-blocked manifests must not invent an artifact SHA-256'],
  ],
  [
    'not proven on a phone',
    produced,
    verified,
    ['artifact-android-verified manifests require exact tuned-artifact Android evidence'],
  ],
  [
    'released without anyone agreeing',
    produced,
    { ...ready, 'androidProof.tunedArtifactPhysicalDeviceProof': true },
    [
      'release-ready manifests require approved app-download distribution',
      'release-ready manifests require organization artifact attestation',
      'release-ready manifests require legal, safety, and release approvals',
    ],
  ],
])('a tuned model: %s', (_, manifest, changes, problems) => {
  expect(validateTunedMobileArtifactManifest(changed(manifest, changes))).toEqual(problems);
});
