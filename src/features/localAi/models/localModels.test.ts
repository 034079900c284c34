/*
 * Pins down which model ids lead to a model and which to a blocked entry, and under what
 * conditions a tuned manifest becomes an entry at all. The cases run against the real bundled
 * manifests and prompt, so a change of that data can fail them as well as a change of code.
 * Altered manifests are spread copies, which leaves the shared `produced` as it was for the other
 * tests.
 */
import { KORALUNE_GEMMA4_E2B_V058_ORIGINAL_419806_LITERTLM_ARTIFACT_PRODUCED_MANIFEST as produced } from '~/data/builtInModelManifests';
import { MODEL_HOST, TUNED_MODEL_FILE } from '~/data/modelFiles';
import { ON_DEVICE_SYSTEM_PROMPT } from '~/data/onDeviceSystemPrompt';
import { KENYA_POLICE_EMERGENCY_CONTACT, PRIMARY_KENYA_GBV_CONTACT } from '~/i18n/helpLines';
import { crypto } from '~/phone/crypto';
import {
  GEMMA_4_E2B_LITERTLM_CONFIG as base,
  buildQaTunedArtifactRuntimeConfig,
  buildTunedArtifactRuntimeConfig,
  formatApproximateModelSize,
  getLocalModelArtifactBlocker,
  resolveLocalModelConfig,
} from './localModels';

const { manifestSha256 } = TUNED_MODEL_FILE;

// Blank ids and bare slashes fall back to the base model, and its other names match in whatever
// case. `base.variant` matches only as it is written.
test.each([undefined, ' ', '/', ' GEMMA-4-E2B-IT.LITERTLM ', 'Gemma-4-e2b', base.variant, `${MODEL_HOST}/${base.id}/`])(
  '%s is the registered model',
  (id) => {
    expect(resolveLocalModelConfig(id)).toBe(base);
  },
);

// The variant in lower case is refused, because registered names are compared exactly.
// `sourceModelId` keeps the case of what was asked and loses only the slashes at its end.
test.each([
  ['Unsloth/gemma-3n-E4B-it-gguf/UD-IQ2_XXS//', 'retired', 'Unsloth/gemma-3n-E4B-it-gguf/UD-IQ2_XXS'],
  [base.variant.toLowerCase(), 'unregistered', base.variant.toLowerCase()],
  ['gemma-5', 'unregistered', 'gemma-5'],
])('%s is blocked, and no other takes its place', (id, kind, sourceModelId) => {
  expect(resolveLocalModelConfig(id)).toMatchObject({
    id: base.id,
    devOnly: false,
    capabilities: { textGeneration: false, audioTranscription: false, offenceTagging: false },
    artifact: { manifestId: `fail-closed-${kind}-local-model`, sourceModelId },
  });
});

test('the registered model says why it can not be set up', () => {
  expect(getLocalModelArtifactBlocker(base)).toBe(
    'KoraLune local AI is not ready for KoraLune mobile release yet. The local model is not ready for in-app setup yet. ' +
      'Use a QA build that can download and verify the approved model.',
  );
});

test('a tuned model in the making runs in test builds only, and only the very one', () => {
  // The manifest's status is "artifact-produced", which the release mode doesn't take.
  expect(buildTunedArtifactRuntimeConfig(produced, manifestSha256)).toBeNull();
  expect(buildQaTunedArtifactRuntimeConfig(produced, manifestSha256)).toMatchObject({
    qaOnly: true,
    devOnly: true,
    capabilities: { textGeneration: true },
    runtime: { vramRequiredMb: 8192, contextWindow: 2048 },
  });
  // Swapping one digit is enough to be refused. The hash has to contain a 3 for this, or `replace`
  // would change nothing.
  expect(buildQaTunedArtifactRuntimeConfig(produced, manifestSha256.replace('3', 'A'))).toBeNull();
  const smaller = { ...produced, artifact: { ...produced.artifact, sizeBytes: 5_071_837_135 } };
  expect(buildQaTunedArtifactRuntimeConfig(smaller, manifestSha256)).toBeNull();
});

test('a revoked model can still be found, and say nothing', () => {
  // The history is carried on up to "revoked" to go with the new status, as a manifest with any
  // validation error gives no entry.
  const states = ['artifact-android-verified', 'checkpoint-candidate', 'release-candidate', 'release-ready', 'revoked'];
  const revoked = {
    ...produced,
    status: 'revoked',
    stateHistory: [
      ...produced.stateHistory,
      ...states.map((state) => ({ state, enteredAt: '2026-09-01T00:00:00.000Z', evidenceRefs: ['doc'] })),
    ],
  } as typeof produced;
  // Proves that there is an entry too: for null the `?.` would give undefined, which is not false.
  expect(buildTunedArtifactRuntimeConfig(revoked, manifestSha256)?.capabilities.textGeneration).toBe(false);
});

test('sizes are told in round numbers', () => {
  const sized = (approximateSizeBytes: number) =>
    formatApproximateModelSize({ ...base, runtime: { ...base.runtime, approximateSizeBytes } });
  // Each unit is tried at its edge: 1024 ** 3 is the first size told in GB, and one byte below
  // 1024 ** 2 is still told in bytes. 2588147712 / 1024 ** 3 is about 2.41, hence "2.4 GB", and
  // 1.5 MB is rounded up to 2.
  expect([2588147712, 1024 ** 3, 1.5 * 1024 ** 2, 1024 ** 2 - 1, 0].map(sized)).toEqual([
    '2.4 GB',
    '1.0 GB',
    '2 MB',
    '1048575 bytes',
    null,
  ]);
});

test('the model is told the approved words, with the numbers that save lives', () => {
  const { text, textSha256 } = ON_DEVICE_SYSTEM_PROMPT;
  // Any edit of the prompt, even of a space, fails here until its hash is renewed with it.
  expect(crypto.sha256(text)).toBe(textSha256);
  const numbers = [...PRIMARY_KENYA_GBV_CONTACT.phoneNumbers, ...KENYA_POLICE_EMERGENCY_CONTACT.phoneNumbers];
  // Compares the missing numbers with an empty list, so a failure names them.
  expect(numbers.filter((number) => !text.includes(number))).toEqual([]);
});
