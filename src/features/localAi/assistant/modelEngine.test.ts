/*
 * Checks how `LocalModelEngine` leads the runtime through prepare, load, a trial question, replies
 * and release, also when a step hangs, fails or is overtaken by a release. Before each test a
 * three-byte model file is put on the pretended phone and a runtime with countable methods is
 * installed. The tests then compare which methods were called with what the engine says about
 * itself. The table near the end leaves the engine out and tests the bridge config directly.
 */
import { phone } from 'tests/phone';
import type { KoraLuneLiteRtLm } from '~/phone/contracts';
import { files } from '~/phone/files';
import { localModel } from '~/phone/localModel';
import { createPretendedModel } from '~/phone/shared/pretendedModel';
import { resolveFilePath } from '../files/modelPaths';
import { GEMMA_4_E2B_LITERTLM_CONFIG as base, type LocalModelConfig } from '../models/localModels';
import { createKoraLuneLiteRtLmBridgeConfig, getKoraLuneLiteRtLmBridgeStatus } from './modelBridge';
import { LocalModelEngine } from './modelEngine';

const MINUTE = 60_000;
const question = [{ role: 'user' as const, content: 'Hi' }];
/**
 * Stands for a call that hangs: the promise does not settle, so only a time limit of the engine
 * can end the wait.
 */
const never = () => new Promise<never>(() => {});

/** The file needs no proof here, only a right size. */
const model: LocalModelConfig = {
  ...base,
  files: base.files.map((file) => ({
    ...file,
    sizeBytes: 3,
    sha256: '039058c6f2c0cb492c533b0a4d14ef77cc0f78abccced5287d84a1a2011cfb81',
  })),
};
let runtime: jest.Mocked<KoraLuneLiteRtLm>;

beforeEach(async () => {
  const [file] = model.files;
  const path = resolveFilePath(model, { fileName: file?.fileName ?? '' });
  // Cuts off the file name and keeps the folder with its closing slash.
  await files.makeFolder(path.replace(/[^/]+$/, ''));
  // Three bytes, to agree with the `sizeBytes` of the entry above.
  await files.write(path, new Uint8Array([1, 2, 3]));
  const pretended = createPretendedModel(0);
  // Each method still does what the pretended model does, but its calls are counted and a test can
  // replace the result of one call.
  runtime = Object.fromEntries(
    Object.entries(pretended).map(([name, method]) => [name, jest.fn(method as () => Promise<never>)]),
  ) as unknown as jest.Mocked<KoraLuneLiteRtLm>;
  localModel.install(runtime);
});
// Done here so that a test that fails halfway does not leave fake timers to the next.
afterEach(() => jest.useRealTimers());

/**
 * Names each method as often as it was called. They come in the order of the object's keys, so
 * this proves how often, not in which order.
 */
const called = () => Object.entries(runtime).flatMap(([name, method]) => Array(method.mock.calls.length).fill(name));

test('a model is loaded and tried once, and keeps the limits of its replies', async () => {
  const engine = new LocalModelEngine();
  await engine.ensureReady(model);
  await engine.ensureReady(model);
  // The one 'generate' is the trial question; the second `ensureReady` added no call.
  expect(called()).toEqual(['prepare', 'load', 'generate']);
  expect(engine.isReady(model)).toBe(true);
  await engine.generateResponse(model, question);
  await engine.generateResponse(model, question, { temperature: 0, maxTokens: 0 });
  // The first call is the trial question and is skipped. Limits left out get the defaults, while a
  // 0 that is given stays 0.
  expect(runtime.generate.mock.calls.slice(1).map(([, limits]) => limits)).toEqual([
    { temperature: 0.2, maxOutputTokens: 128 },
    { temperature: 0, maxOutputTokens: 0 },
  ]);
});

test('a stop that comes before the model begins is heard', async () => {
  const engine = new LocalModelEngine();
  await engine.ensureReady(model);
  const reply = engine.generateResponse(model, question, { isStopped: () => true });
  await expect(reply).rejects.toMatchObject({ name: 'LocalModelGenerationStoppedError' });
  // This one call was the trial question in `ensureReady`; the stopped reply did not reach the
  // runtime.
  expect(runtime.generate).toHaveBeenCalledTimes(1);
});

test('another model takes the place of the first', async () => {
  const engine = new LocalModelEngine();
  await engine.ensureReady(model);
  // The id alone makes it another model, though the rest of the entry is the same.
  await engine.ensureReady({ ...model, id: 'another/model' });
  expect(called().filter((name) => name === 'unload')).toHaveLength(1);
  expect(engine.isReady(model)).toBe(false);
});

/** Until the step is under way, then for as long as it may take. */
async function outlast(step: { mock: { calls: unknown[] } }, minutes: number) {
  // Time moves by single milliseconds until the step is called. One big jump could pass before the
  // step has begun and its time limit is running.
  while (step.mock.calls.length === 0) await jest.advanceTimersByTimeAsync(1);
  await jest.advanceTimersByTimeAsync(minutes * MINUTE);
}

test.each(['prepare', 'load'] as const)('a %s that hangs ends, and the engine stays empty', async (step) => {
  jest.useFakeTimers();
  const engine = new LocalModelEngine();
  let finish = (_: object) => {};
  runtime[step].mockReturnValueOnce(
    new Promise((resolve) => {
      finish = resolve;
    }),
  );
  // The expectation is attached before time moves on, or the rejection would come while nothing
  // handles it.
  const loaded = expect(engine.ensureLoaded(model)).rejects.toThrow('LiteRT-LM model configuration timed out.');
  await outlast(runtime[step], 10);
  await loaded;
  // After the timeout the engine releases what the runtime may hold.
  expect(runtime.unload).toHaveBeenCalledTimes(1);
  // The answer that was given up on arrives late and must change nothing. A late prepare leads to
  // no load, and a late load does not make the engine ready.
  finish({});
  await jest.advanceTimersByTimeAsync(1);
  expect(runtime.load).toHaveBeenCalledTimes(step === 'load' ? 1 : 0);
  expect(engine.isReady(model)).toBe(false);
});

test('a model that does not answer the first question stays loaded, and is asked again', async () => {
  jest.useFakeTimers();
  const engine = new LocalModelEngine();
  runtime.generate.mockImplementationOnce(never);
  const tried = expect(engine.ensureReady(model)).rejects.toThrow('LiteRT-LM readiness check timed out.');
  await outlast(runtime.generate, 2);
  await tried;
  expect(runtime.cancel).toHaveBeenCalledTimes(1);
  // The timeout has already cancelled the trial question, so no generation is active and there is
  // nothing to cancel.
  expect(engine.cancelActiveGeneration()).toBe(false);
  jest.useRealTimers();
  await engine.ensureReady(model);
  // The second `ensureReady` repeated only the question; the model had stayed loaded.
  expect(runtime.load).toHaveBeenCalledTimes(1);
});

test('a model released while it loads does not come back', async () => {
  const engine = new LocalModelEngine();
  // Releases the engine from within the load, so the release surely comes while the load is under
  // way.
  runtime.load.mockImplementationOnce(async () => {
    await engine.unload();
    return {};
  });
  await expect(engine.ensureReady(model)).rejects.toThrow('released while it loaded');
  // The release is passed to the runtime once, although the load finishes after it.
  expect(runtime.unload).toHaveBeenCalledTimes(1);
  expect(engine.isReady(model)).toBe(false);
});

test('a failed release leaves the engine empty, and an empty one asks nothing', async () => {
  const engine = new LocalModelEngine();
  await engine.unload();
  expect(called()).toEqual([]);
  await engine.ensureReady(model);
  runtime.unload.mockRejectedValueOnce(new Error('no'));
  // The caller hears of the failure, and the engine still no longer counts the model as ready.
  await expect(engine.unload()).rejects.toThrow('no');
  expect(engine.isReady(model)).toBe(false);
});

test('a build without the runtime says so', async () => {
  // `null` stands for a build that has no bridge.
  localModel.install(null);
  expect(await getKoraLuneLiteRtLmBridgeStatus()).toEqual({
    state: 'unavailable',
    nativeAvailable: false,
    runtimeAvailable: false,
    mockMode: false,
  });
  await expect(new LocalModelEngine().ensureLoaded(model)).rejects.toThrow(
    'KoraLune LiteRT-LM native bridge is unavailable in this build.',
  );
});

// Each row names the message, which is also the title of the test, and what brings it about. The
// path ' ' is trimmed away, so that row gets past the path check to the absent file. 2 ** 53 is
// one more than `Number.MAX_SAFE_INTEGER`, and the hash has 63 digits where SHA-256 has 64.
test.each<[string, Partial<LocalModelConfig>, string | undefined]>([
  ['KoraLune local AI is not a LiteRT-LM model config.', { runtime: { ...base.runtime, kind: 'gguf' } }, undefined],
  ['KoraLune local AI is missing a manifest id.', { manifestId: '' }, undefined],
  ['KoraLune local AI has an invalid local model identity.', { storageDir: '../x' }, undefined],
  ['KoraLune LiteRT-LM bridge model path is invalid.', {}, `/a%2e/${base.runtime.modelFileName}`],
  ['KoraLune LiteRT-LM bridge requires a .litertlm model path.', {}, '/a/b.bin'],
  ['KoraLune LiteRT-LM bridge model path must match the manifest file name.', {}, '/a/b.litertlm'],
  ['KoraLune local AI is missing the LiteRT-LM model artifact metadata.', { files: [] }, ' '],
  [
    'KoraLune local AI is missing an exact artifact byte size.',
    { files: model.files.map((file) => ({ ...file, sizeBytes: 2 ** 53 })) },
    undefined,
  ],
  [
    'KoraLune local AI is missing an exact artifact SHA-256.',
    { files: model.files.map((file) => ({ ...file, sha256: 'a'.repeat(63) })) },
    undefined,
  ],
])('%s', (message, change, modelPath) => {
  expect(() => createKoraLuneLiteRtLmBridgeConfig({ ...model, ...change }, { modelPath })).toThrow(message);
});

test('nothing but the approved file reaches the runtime', async () => {
  await new LocalModelEngine().ensureLoaded(model, undefined, { allowRealLiteRtLmRuntime: true });
  // The phone holds one file, written in `beforeEach`, so its key is the full path the engine must
  // hand over.
  expect(runtime.load.mock.calls[0]?.[0]).toMatchObject({
    modelPath: [...phone.files.keys()][0],
    allowRealRuntime: true,
    mockMode: false,
    backendPlan: ['gpu', 'cpu-text'],
    systemPrompt: base.systemPrompt,
  });
});
