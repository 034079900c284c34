// Loads and unloads the one model that may be in memory, and knows whether it has answered a test question.
import type { LargeModelDownloadAuthorization } from '../files/downloadAuthorization';
import { ensureModelAvailability } from '../files/modelDownload';
import { resolveModelFilePath } from '../files/modelPaths';
import type { OnModelProgress } from '../files/modelVerification';
import type { LocalModelConfig } from '../models/localModels';
import { recordAiPilotQaDiagnostic, runWithAiPilotInFlight } from '../pilot/pilotDiagnostics';
import {
  type AssistantConversationTurn,
  cancelKoraLuneLiteRtLmBridge,
  createKoraLuneLiteRtLmBridgeConfig,
  generateKoraLuneLiteRtLmResponse,
  isLiteRtLmModelConfig,
  type LiteRtLmBridgeStatus,
  type LiteRtLmGenerateResult,
  loadKoraLuneLiteRtLmBridge,
  prepareKoraLuneLiteRtLmBridge,
  unloadKoraLuneLiteRtLmBridge,
} from './modelBridge';

/**
 * Keeps one model in the bridge and answers conversations with it in three stages that build on
 * each other: generateResponse first calls ensureReady, which first calls ensureLoaded. Two ids
 * record how far the current model has come, loaded and then verified, and unload clears both. The
 * bridge calls that load, probe or generate run inside withTimeout, which sets the limit, and
 * inside measured, which records the outcome. A release counter lets a load notice that unload was
 * called while it was still waiting.
 */
const LOAD_LIMIT_MS = 600_000;
/**
 * In milliseconds: the probe gets two minutes, a load or a reply ten.
 */
const PROBE_LIMIT_MS = 120_000;
const REPLY_LIMIT_MS = 600_000;
const DEFAULT_TEMPERATURE = 0.2;
const DEFAULT_OUTPUT_TOKENS = 128;

/** The person stopped the reply. */
export class LocalModelGenerationStoppedError extends Error {
  override name = 'LocalModelGenerationStoppedError';
  constructor() {
    super('Local assistant reply was stopped.');
  }
}

export type ModelLoadOptions = {
  /**
   * Passed on as true only when it is exactly true; leaving it out counts as false.
   */
  allowRealLiteRtLmRuntime?: boolean;
  downloadAuthorization?: LargeModelDownloadAuthorization | null;
};
export type ModelReplyOptions = ModelLoadOptions & {
  temperature?: number;
  maxTokens?: number;
  /** Asked at the last moment before the model begins: from then on it can only be cancelled. */
  isStopped?: () => boolean;
};

export class LocalModelEngine {
  private liteRtLoadedModelId: string | null = null;
  /** The loaded model, once it has answered the probe. */
  private liteRtVerifiedModelId: string | null = null;
  /**
   * Raised only while a reply is being generated, not during the load or the probe, so
   * cancelActiveGeneration returns false in those stages.
   */
  private liteRtGenerationActive = false;
  /**
   * Goes up with each unload call, even one that finds nothing loaded. A load compares the value
   * from before and after its waits.
   */
  private releases = 0;

  async ensureLoaded(entry: LocalModelConfig, onProgress?: OnModelProgress, options: ModelLoadOptions = {}) {
    assertSupported(entry);
    if (this.liteRtLoadedModelId === entry.id) return;
    if (this.liteRtLoadedModelId !== null) await this.unload();
    // Read after the unload above, which raises the counter itself; read earlier, a change of
    // model would look like a release and fail.
    const { releases } = this;
    await ensureModelAvailability(entry, onProgress, options.downloadAuthorization);
    const { modelFileName } = entry.runtime;
    const config = createKoraLuneLiteRtLmBridgeConfig(entry, {
      modelPath: resolveModelFilePath(entry, modelFileName),
      allowRealRuntime: options.allowRealLiteRtLmRuntime === true,
    });
    // Counts steps out of 100 rather than bytes: 0 when the load begins and 100 once the model is
    // recorded as loaded.
    const tell = (receivedBytes: number) =>
      onProgress?.({ fileName: modelFileName, receivedBytes, totalBytes: 100, phase: 'load' });
    tell(0);
    await measured(entry, 'load', async () => {
      const bridgeStatus = await withTimeout(
        async (isLate) => {
          await prepareKoraLuneLiteRtLmBridge(config);
          // Preparing can outlast the limit, and by then the unload has already been sent. Without
          // this check a load would still begin afterwards and leave a model in memory that no id
          // records.
          if (isLate()) throw new Error('LiteRT-LM model configuration timed out.');
          return loadKoraLuneLiteRtLmBridge(config);
        },
        LOAD_LIMIT_MS,
        'LiteRT-LM model configuration timed out.',
        unloadKoraLuneLiteRtLmBridge,
      );
      // While a load is under way both ids are null, so an unload call in that time only raises
      // the counter and returns. The model that has just arrived therefore has to be unloaded
      // here.
      if (this.releases !== releases) {
        await unloadKoraLuneLiteRtLmBridge();
        throw new Error('The selected tuned model is unavailable: it was released while it loaded.');
      }
      return { bridgeStatus };
    });
    // Set only after the load has succeeded; a failure above leaves both ids null, and the next
    // call starts over.
    this.liteRtLoadedModelId = entry.id;
    this.liteRtVerifiedModelId = null;
    tell(100);
  }

  async ensureReady(entry: LocalModelConfig, onProgress?: OnModelProgress, options: ModelLoadOptions = {}) {
    assertSupported(entry);
    await this.ensureLoaded(entry, onProgress, options);
    // One probe per load is enough: the verified id stays until the model is unloaded or another
    // is loaded.
    if (this.liteRtVerifiedModelId === entry.id) return;
    await measured(entry, 'readiness-probe', async () => {
      // The text of the answer isn't examined. That the call completes within the limit is what
      // counts as ready, so four tokens are plenty.
      const result = await withTimeout(
        () =>
          generateKoraLuneLiteRtLmResponse([{ role: 'user', content: 'Say ready.' }], {
            temperature: 0,
            maxOutputTokens: 4,
          }),
        PROBE_LIMIT_MS,
        'LiteRT-LM readiness check timed out.',
        cancelKoraLuneLiteRtLmBridge,
      );
      return { bridgeStatus: bridgeStatusFromGenerateResult(result) };
    });
    // It may have been released meanwhile.
    if (this.liteRtLoadedModelId !== entry.id) throw new Error('The model must be loaded before generation.');
    this.liteRtVerifiedModelId = entry.id;
  }

  isReady(entry: LocalModelConfig): boolean {
    return isLiteRtLmModelConfig(entry) && this.liteRtVerifiedModelId === entry.id;
  }

  async generateResponse(
    entry: LocalModelConfig,
    turns: readonly AssistantConversationTurn[],
    options: ModelReplyOptions = {},
    onProgress?: OnModelProgress,
  ): Promise<string> {
    assertSupported(entry);
    await this.ensureReady(entry, onProgress, options);
    // Raised only now, because ensureReady may take minutes. A stop during that time is noticed
    // through isStopped, right before the model begins.
    this.liteRtGenerationActive = true;
    try {
      const { replyText } = await measured(entry, 'generation', async () => {
        const result = await withTimeout(
          async () => {
            if (options.isStopped?.()) throw new LocalModelGenerationStoppedError();
            // A temperature of 0 is kept, since ?? replaces only null and undefined. The token
            // limit comes from the caller, then from the model's entry, then from the default of
            // 128.
            return generateKoraLuneLiteRtLmResponse(turns, {
              temperature: options.temperature ?? DEFAULT_TEMPERATURE,
              maxOutputTokens: options.maxTokens ?? entry.runtime.maxOutputTokens ?? DEFAULT_OUTPUT_TOKENS,
            });
          },
          REPLY_LIMIT_MS,
          'Local assistant reply timed out.',
          cancelKoraLuneLiteRtLmBridge,
        );
        return { bridgeStatus: bridgeStatusFromGenerateResult(result), replyText: result.content.trim() };
      });
      return replyText;
    } finally {
      this.liteRtGenerationActive = false;
    }
  }

  /** Returns false if no reply was being written. Doesn't wait until it has stopped. */
  cancelActiveGeneration(): boolean {
    if (!this.liteRtGenerationActive) return false;
    cancelKoraLuneLiteRtLmBridge().catch(() => undefined);
    return true;
  }

  async unload(): Promise<void> {
    // Counted before the early return, so that a load still in progress learns of the release
    // although no id is set yet.
    this.releases += 1;
    if (this.liteRtLoadedModelId === null && this.liteRtVerifiedModelId === null) return;
    try {
      await unloadKoraLuneLiteRtLmBridge();
    } finally {
      // Cleared even when the bridge fails to unload, so that the next ensureLoaded loads again
      // instead of relying on a model in an unknown state. The error still reaches the caller.
      this.liteRtLoadedModelId = null;
      this.liteRtVerifiedModelId = null;
      this.liteRtGenerationActive = false;
    }
  }

  /** No model of this app can process sound. */
  async transcribeAudio(entry: LocalModelConfig, ..._recording: unknown[]): Promise<string> {
    assertSupported(entry);
    throw new Error(`${entry.label} does not support local audio transcription.`);
  }
}

export const localModelEngine = new LocalModelEngine();
/**
 * A second name for the same instance, so both share the loaded model and its state.
 */
export const localGemmaEngine = localModelEngine;

function assertSupported(entry: LocalModelConfig) {
  if (isLiteRtLmModelConfig(entry)) return;
  const { label, runtime } = entry;
  throw new Error(`${label} uses ${runtime.kind}; KoraLune now supports only Gemma 4 E2B LiteRT-LM runtime entries.`);
}

/** Records how long the step took and how it ended. */
async function measured<Outcome extends { bridgeStatus: LiteRtLmBridgeStatus; replyText?: string }>(
  modelConfig: LocalModelConfig,
  phase: 'load' | 'readiness-probe' | 'generation',
  work: () => Promise<Outcome>,
): Promise<Outcome> {
  const startedAt = Date.now();
  // A function, so that the duration is taken when the step ends and not when it begins.
  const step = () => ({ modelConfig, phase, durationMs: Date.now() - startedAt });
  try {
    const outcome = await runWithAiPilotInFlight(phase, work);
    recordAiPilotQaDiagnostic({ ...step(), ...outcome });
    return outcome;
  } catch (error) {
    // The failure is recorded and then thrown on unchanged, because callers tell errors apart by
    // class and message.
    recordAiPilotQaDiagnostic({ ...step(), error });
    throw error;
  }
}

/** After the time limit the runtime is told to stop, and a late answer is ignored. */
async function withTimeout<T>(
  work: (isLate: () => boolean) => Promise<T>,
  limitMs: number,
  message: string,
  stop: () => Promise<unknown>,
): Promise<T> {
  let isLate = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeOut = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      isLate = true;
      // A failing stop is ignored: the caller gets the timeout error either way.
      stop().catch(() => undefined);
      reject(new Error(message));
    }, limitMs);
  });
  try {
    // The race doesn't end the work itself. Work with several steps has to ask isLate between
    // them.
    return await Promise.race([work(() => isLate), timeOut]);
  } finally {
    // Without this, a load that took one minute would still be followed by the stop call at ten
    // minutes, which would unload a model in use.
    clearTimeout(timer);
  }
}

function bridgeStatusFromGenerateResult({
  mockMode,
  activeBackend,
  backendLabel,
}: LiteRtLmGenerateResult): LiteRtLmBridgeStatus {
  // Only an explicit true counts as a mock; a missing value is reported as the real runtime. The
  // availability flags below are fixed, because an answer has just come from the runtime.
  const isMock = mockMode === true;
  return {
    state: 'loaded',
    nativeAvailable: true,
    runtimeAvailable: true,
    mockMode: isMock,
    realRuntimeLoaded: !isMock,
    artifactValidated: !isMock,
    activeBackend,
    backendLabel,
  };
}
