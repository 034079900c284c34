// The library that drives the model, behind our own contract. It only ever gets a file that was checked before: its own
// downloads stay unused.
import type { LiteRTLMInstance } from 'react-native-litert-lm';
import type { Files, KoraLuneLiteRtLm, LiteRtLmBridgeConfig } from '../contracts';

/** The library takes this setting when it loads a model, not with each reply. */
const TEMPERATURE = 0.2;

export function createModelRuntime(
  library: Pick<LiteRTLMInstance, 'loadModel' | 'isReady' | 'resetConversation' | 'execute' | 'unload'>,
  files: Pick<Files, 'documents' | 'info'>,
): KoraLuneLiteRtLm {
  let backend: string | null = null;
  let systemPrompt = '';
  let lastErrorCode: string | null = null;
  let cancelWriting = () => {};
  let isWriting = false;
  let last: Promise<unknown> = Promise.resolve();

  /** The library must not be unloaded or asked anew while it is at work. */
  function inTurn<T>(work: () => Promise<T>): Promise<T> {
    const turn = last.then(work, work);
    last = turn;
    return turn;
  }

  const status = (state = library.isReady() ? 'loaded' : 'idle') => ({
    state,
    runtimeAvailable: true,
    mockMode: false,
    realRuntimeLoaded: library.isReady(),
    artifactValidated: library.isReady(),
    activeBackend: backend,
    lastErrorCode,
  });

  function failure(code: string, message: string): Error {
    lastErrorCode = `ERR_LITERT_${code}`;
    return Object.assign(new Error(message), { code: lastErrorCode });
  }

  async function checkedPath(config: LiteRtLmBridgeConfig): Promise<string> {
    const { modelPath, expectedSizeBytes, backendPlan, contextWindow } = config;
    if (!config.allowRealRuntime) {
      throw failure('REAL_RUNTIME_DISABLED', 'The real model runtime is not enabled in this build.');
    }
    if (backendPlan.length === 0 || !(contextWindow > 0))
      throw failure('INVALID_CONFIG', 'The model setup is invalid.');
    if (!modelPath) throw failure('INVALID_MODEL_PATH', 'The invalid model path is empty.');
    if (!files.documents || !modelPath.startsWith(files.documents)) {
      throw failure('MODEL_PATH_OUTSIDE_APP_STORAGE', "The model lies outside the app's storage.");
    }
    const { exists, size } = await files.info(modelPath);
    if (!exists) throw failure('MODEL_FILE_MISSING', 'The model file is missing.');
    if (size !== expectedSizeBytes) throw failure('MODEL_SIZE_MISMATCH', 'The model file has another size.');
    return modelPath;
  }

  async function load(config: LiteRtLmBridgeConfig) {
    const path = await checkedPath(config);
    let trouble: unknown;
    for (const wanted of config.backendPlan) {
      const known = (['gpu', 'npu'] as const).find((name) => wanted.startsWith(name)) ?? 'cpu';
      try {
        await library.loadModel(path, {
          backend: known,
          systemPrompt: config.systemPrompt,
          maxContextTokens: config.contextWindow,
          maxOutputTokens: config.maxOutputTokens,
          temperature: TEMPERATURE,
          multimodal: false,
        });
        // If the chosen processor fails, the library uses the CPU without saying so.
        backend = known === 'cpu' ? 'cpu' : 'unknown';
        systemPrompt = config.systemPrompt;
        lastErrorCode = null;
        return status();
      } catch (error) {
        trouble = error;
      }
    }
    const hadNoRoom = trouble instanceof Error && 'code' in trouble && trouble.code === 'MEMORY_ESTIMATE_EXCEEDED';
    throw failure('LOAD_FAILED', hadNoRoom ? 'Out of memory: the model does not fit.' : messageOf(trouble));
  }

  return {
    getStatus: async () => status(),
    async prepare(config) {
      await checkedPath(config);
      return status('prepared');
    },
    load: (config) => inTurn(() => load(config)),
    generate(turns, { maxOutputTokens }) {
      let isCancelled = false;
      let isAnswered = false;
      const cancelled = new Promise<never>((_, reject) => {
        cancelWriting = () => {
          if (isAnswered) return;
          isCancelled = true;
          reject(failure('CANCELLED', 'Generation was cancelled.'));
        };
      });
      const written = inTurn(async () => {
        if (isCancelled) return '';
        // Android may have taken the model's memory back.
        if (!library.isReady()) {
          throw failure('NOT_LOADED', 'The model was released and must be loaded before generation.');
        }
        const spoken = turns.filter(({ role }) => role !== 'system');
        const earlier = spoken.slice(0, -1).map(({ role, content }) => ({
          role: role === 'assistant' ? 'model' : 'user',
          content,
        }));
        // The approved instructions always stand first; the library would let the others take their place.
        const instructions = [
          systemPrompt,
          ...turns.filter(({ role }) => role === 'system').map(({ content }) => content),
        ];
        library.resetConversation(JSON.stringify(earlier), instructions.join('\n\n'));
        isWriting = true;
        try {
          return await library.execute([{ type: 'text', text: spoken.at(-1)?.content ?? '' }], undefined, {
            maxOutputTokens,
            // The answer has few tokens, which leaves no room for it.
            thinking: { enabled: false },
          });
        } catch (error) {
          throw failure('GENERATE_FAILED', `Generation failed: ${messageOf(error)}`);
        } finally {
          isWriting = false;
        }
      });
      const answer = written.then((content) => {
        if (!content.trim()) throw failure('EMPTY_RESPONSE', 'The model gave an empty response.');
        return { content, mockMode: false, activeBackend: backend };
      });
      // The library can't be interrupted: what it still writes after a stop is heard by nobody.
      return Promise.race([cancelled, answer]).finally(() => {
        isAnswered = true;
      });
    },
    async cancel() {
      cancelWriting();
      return status();
    },
    unload() {
      cancelWriting();
      const released = inTurn(async () => {
        await library.unload();
        backend = null;
        return status();
      });
      if (!isWriting) return released;
      // Removed when the library has finished. Nobody waits for that, because deleting everything must not take so
      // long.
      released.catch(() => undefined);
      return Promise.resolve(status('idle'));
    },
  };
}

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
