/*
 * Runs the model runtime against a fake library that remembers only whether a model is loaded, and
 * a fake file check that reports five bytes. Each test takes a fresh set from `start()`, loads
 * `config` or a changed copy of it, and reads from the recorded calls what reached the library.
 * One test holds an answer back to see what a stop does meanwhile.
 */
import type { LiteRtLmBridgeConfig } from './contracts';
import { createModelRuntime } from './shared/modelRuntime';

/**
 * Lies under the `documents` folder given in `start()`; a path elsewhere is refused.
 */
const path = 'file:///files/models/a.litertlm';
/**
 * The size agrees with the 5 bytes that `info` reports. The hash only has the right length, 64
 * characters.
 */
const config: LiteRtLmBridgeConfig = {
  modelId: 'a',
  manifestId: 'a',
  modelPath: path,
  mockMode: false,
  allowRealRuntime: true,
  maxOutputTokens: 128,
  expectedFileName: 'a.litertlm',
  expectedSizeBytes: 5,
  expectedSha256: 'a'.repeat(64),
  contextWindow: 2048,
  backendPlan: ['gpu', 'cpu-text'],
  cachePolicy: 'app-cache',
  systemPrompt: 'Be kind.',
};
/**
 * Fewer tokens than the 128 of `config`, so the first test can tell that the request's own limit
 * reaches `execute`.
 */
const limits = { temperature: 0.2, maxOutputTokens: 64 };

function start() {
  // Made anew by each `start()`, so no test sees a model that another one loaded.
  let isLoaded = false;
  const library = {
    loadModel: jest.fn(async () => {
      // Runs only with this default behaviour: a test that makes `loadModel` reject replaces it,
      // and the library stays not ready.
      isLoaded = true;
    }),
    isReady: jest.fn(() => isLoaded),
    resetConversation: jest.fn(),
    execute: jest.fn(async () => 'Hello.'),
    unload: jest.fn(async () => {
      isLoaded = false;
    }),
  };
  const info = jest.fn(async () => ({ exists: true, isDirectory: false, size: 5 }));
  return { library, info, runtime: createModelRuntime(library, { documents: 'file:///files/', info }) };
}

test('it answers the last turn, knowing those before and its instructions', async () => {
  const { library, runtime } = start();
  await runtime.load(config);
  const answer = await runtime.generate(
    [
      { role: 'system', content: 'In English.' },
      { role: 'user', content: 'Hi' },
      { role: 'assistant', content: 'Yes?' },
      { role: 'user', content: 'Where to?' },
    ],
    limits,
  );
  expect(answer.content).toBe('Hello.');
  // The history travels as JSON text with `assistant` renamed to `model`. The system turn is left
  // out, as it joins the instructions, and so is the last question, which goes to `execute`.
  const earlier = '[{"role":"user","content":"Hi"},{"role":"model","content":"Yes?"}]';
  expect(library.resetConversation).toHaveBeenCalledWith(earlier, expect.stringContaining('Be kind.'));
  expect(library.resetConversation).toHaveBeenCalledWith(earlier, expect.stringContaining('In English.'));
  expect(library.execute).toHaveBeenCalledWith(
    [{ type: 'text', text: 'Where to?' }],
    undefined,
    expect.objectContaining({ maxOutputTokens: 64 }),
  );
});

test('where one backend fails it takes the next, and tells which one runs', async () => {
  const { library, runtime } = start();
  library.loadModel.mockRejectedValueOnce(new Error('no GPU'));
  expect(await runtime.load(config)).toMatchObject({ state: 'loaded', activeBackend: 'cpu' });
  // The plan's 'cpu-text' reaches the library as 'cpu'. The mock is typed without parameters,
  // hence the detour to read its second argument.
  expect(library.loadModel.mock.calls.map((call: unknown[]) => Reflect.get(Object(call[1]), 'backend'))).toEqual([
    'gpu',
    'cpu',
  ]);
});

test.each<[string, Partial<LiteRtLmBridgeConfig>]>([
  ['REAL_RUNTIME_DISABLED', { allowRealRuntime: false }],
  ['INVALID_CONFIG', { backendPlan: [] }],
  ['INVALID_MODEL_PATH', { modelPath: '' }],
  ['MODEL_PATH_OUTSIDE_APP_STORAGE', { modelPath: 'file:///sdcard/a.litertlm' }],
  ['MODEL_SIZE_MISMATCH', { expectedSizeBytes: 6 }],
])('%s refuses before the library hears of it', async (code, change) => {
  const { library, runtime } = start();
  await expect(runtime.load({ ...config, ...change })).rejects.toMatchObject({ code: `ERR_LITERT_${code}` });
  expect(library.loadModel).not.toHaveBeenCalled();
});

test('a model that finds no room says so', async () => {
  const { library, runtime } = start();
  // Rejects each time, not once, so the second backend in the plan can't save the load.
  library.loadModel.mockRejectedValue(Object.assign(new Error('Refusing'), { code: 'MEMORY_ESTIMATE_EXCEEDED' }));
  await expect(runtime.load(config)).rejects.toThrow('Out of memory');
});

test('a stop and a release are answered at once, and happen when the library is free', async () => {
  const { library, runtime } = start();
  await runtime.load(config);
  // Replaced as soon as the promise below is made, since its executor runs at once; the test can
  // then end the answer when it likes.
  let finish = (_: string) => {};
  library.execute.mockReturnValueOnce(
    new Promise<string>((resolve) => {
      finish = resolve;
    }),
  );
  const first = runtime.generate([{ role: 'user', content: 'Long' }], limits);
  // Attached before the stop: a rejection that nobody listens to yet would count as unhandled.
  const stopped = expect(first).rejects.toMatchObject({ code: 'ERR_LITERT_CANCELLED' });
  // Gives `generate` time to reach the library, so that the stop meets a running answer.
  await new Promise((resolve) => setTimeout(resolve, 0));
  await runtime.unload();
  await stopped;
  // `unload()` has already resolved here, but the library is still busy with the first answer.
  expect(library.unload).not.toHaveBeenCalled();
  finish('late');
  await new Promise((resolve) => setTimeout(resolve, 0));
  expect(library.unload).toHaveBeenCalledTimes(1);
  await expect(runtime.generate([{ role: 'user', content: 'Hi' }], limits)).rejects.toMatchObject({
    code: 'ERR_LITERT_NOT_LOADED',
  });
});
