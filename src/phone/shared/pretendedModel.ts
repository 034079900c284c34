// Keeps the contract of the model's runtime without any model: for the preview and the tests.
import type { KoraLuneLiteRtLm, LiteRtLmBridgeConfig } from '../contracts';

/** `writingMs` is how long an answer takes. */
export function createPretendedModel(writingMs: number): KoraLuneLiteRtLm {
  // Only whether it is set matters here; nothing reads the settings inside.
  let loaded: LiteRtLmBridgeConfig | null = null;
  // Does nothing until the first `generate`, so `cancel` and `unload` may be called at any time.
  let stopWriting = () => {};
  const status = async () => ({
    state: loaded ? 'loaded' : 'idle',
    runtimeAvailable: true,
    mockMode: true,
    activeBackend: 'mock',
  });
  return {
    getStatus: status,
    prepare: status,
    load(config) {
      loaded = config;
      return status();
    },
    async generate(turns) {
      if (!loaded) throw failure('ERR_LITERT_NOT_LOADED', 'The model must be loaded before generation.');
      await new Promise<void>((resolve, reject) => {
        const timer = setTimeout(resolve, writingMs);
        // Clears the timer and rejects the waiting answer. Once the answer is out, a late call
        // changes nothing, because a settled promise ignores the rejection.
        stopWriting = () => {
          clearTimeout(timer);
          reject(failure('ERR_LITERT_CANCELLED', 'Generation was cancelled.'));
        };
      });
      return {
        content: `No model runs here. You wrote: ${turns.at(-1)?.content}`,
        mockMode: true,
        activeBackend: 'mock',
      };
    },
    cancel() {
      stopWriting();
      return status();
    },
    unload() {
      // Ends a running answer first, so that its caller gets the cancellation error instead of
      // waiting on for a model that is gone.
      stopWriting();
      loaded = null;
      return status();
    },
  };
}

function failure(code: string, message: string): Error {
  return Object.assign(new Error(message), { code });
}
