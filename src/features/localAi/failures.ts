// Maps every failure of the on-device assistant to a code, and every code to a kind that people are told about.
import type { LocalAiFailureCategory } from '~/i18n/localAiCopy';
import { LOCAL_AI_MIN_RAM_GB } from './deviceFacts';

export { LOCAL_AI_FAILURE_CATEGORIES, type LocalAiFailureCategory } from '~/i18n/localAiCopy';

/** The codes are stored: none may change its name. Those that begin with ONLINE are the online assistant's. */
const CATEGORY_BY_CODE = {
  NOT_ENOUGH_MEMORY: 'memory',
  NOT_ENOUGH_STORAGE: 'storage',
  DOWNLOAD_NETWORK: 'download-incomplete',
  DOWNLOAD_INCOMPLETE: 'download-incomplete',
  DOWNLOAD_NOT_AUTHORIZED: 'not-ready',
  CHECKSUM_MISMATCH: 'download-incomplete',
  CHECKSUM_READ_FAILED: 'download-incomplete',
  MODEL_FILE_MISSING: 'download-incomplete',
  MODEL_NOT_DOWNLOADED: 'not-ready',
  MODEL_START_FAILED: 'model-start',
  MODEL_LOAD_TIMEOUT: 'model-start',
  MODEL_NOT_LOADED: 'model-start',
  READINESS_PROBE_FAILED: 'model-start',
  READINESS_PROBE_TIMEOUT: 'model-start',
  GENERATION_FAILED: 'reply-failed',
  GENERATION_TIMEOUT: 'reply-failed',
  EMPTY_RESPONSE: 'reply-failed',
  GENERATION_CANCELLED: 'reply-failed',
  RUNTIME_UNAVAILABLE: 'unavailable',
  ARTIFACT_UNAVAILABLE: 'unavailable',
  CONFIG_INVALID: 'unavailable',
  LOCAL_AI_DISABLED: 'unavailable',
  ONLINE_UNAVAILABLE: 'unavailable',
  ONLINE_CONSENT_REQUIRED: 'unavailable',
  ONLINE_RATE_LIMITED: 'unavailable',
  ONLINE_TIMEOUT: 'reply-failed',
  ONLINE_PROVIDER_ERROR: 'reply-failed',
  ONLINE_PAYLOAD_TOO_LARGE: 'reply-failed',
  ONLINE_UNAUTHORIZED: 'unavailable',
  UNCLASSIFIED: 'unknown',
} as const satisfies Record<string, LocalAiFailureCategory>;

/**
 * Both the type and the list below come from the table, so a new code is added there once, and
 * `satisfies` rejects a category that doesn't exist.
 */
export type LocalAiFailureCode = keyof typeof CATEGORY_BY_CODE;
export const LOCAL_AI_FAILURE_CODES = Object.keys(CATEGORY_BY_CODE) as readonly LocalAiFailureCode[];

/**
 * Keys must match exactly, in upper case. The table is asked only after the test for memory words,
 * so ERR_LITERT_LOAD_FAILED with 'OutOfMemoryError' in its message doesn't end as
 * MODEL_START_FAILED.
 */
const BY_NATIVE_CODE: Readonly<Record<string, LocalAiFailureCode>> = {
  ERR_LITERT_INVALID_CONFIG: 'CONFIG_INVALID',
  ERR_LITERT_UNSUPPORTED_MANIFEST: 'ARTIFACT_UNAVAILABLE',
  ERR_LITERT_INVALID_MODEL_PATH: 'CONFIG_INVALID',
  ERR_LITERT_MODEL_PATH_OUTSIDE_APP_STORAGE: 'CONFIG_INVALID',
  ERR_LITERT_MODEL_FILE_MISSING: 'MODEL_FILE_MISSING',
  ERR_LITERT_MODEL_SIZE_MISMATCH: 'DOWNLOAD_INCOMPLETE',
  ERR_LITERT_CHECKSUM_MISMATCH: 'CHECKSUM_MISMATCH',
  ERR_LITERT_REAL_RUNTIME_DISABLED: 'RUNTIME_UNAVAILABLE',
  ERR_LITERT_RUNTIME_UNAVAILABLE: 'RUNTIME_UNAVAILABLE',
  ERR_LITERT_LOAD_FAILED: 'MODEL_START_FAILED',
  ERR_LITERT_INIT_FAILED: 'MODEL_START_FAILED',
  ERR_LITERT_NOT_LOADED: 'MODEL_NOT_LOADED',
  ERR_LITERT_EMPTY_RESPONSE: 'EMPTY_RESPONSE',
  ERR_LITERT_GENERATE_FAILED: 'GENERATION_FAILED',
  ERR_LITERT_CANCELLED: 'GENERATION_CANCELLED',
};

/**
 * Only these words overrule a native code. The wider memory words in the first line of BY_MESSAGE,
 * such as 'bad_alloc', count only when no earlier rule has decided. The word borders keep 'room'
 * and 'bloom' from matching 'oom'.
 */
const OUT_OF_MEMORY = /outofmemory|out of memory|\boom\b/;

/** Words in error messages, in lower case; the first matching line decides. */
const BY_MESSAGE: readonly [RegExp, LocalAiFailureCode][] = [
  [
    /outofmemory|out of memory|\boom\b|not enough memory|insufficient memory|failed to allocate|bad_alloc/,
    'NOT_ENOUGH_MEMORY',
  ],
  [/not enough device storage|no space left|enospc|disk full|storage full/, 'NOT_ENOUGH_STORAGE'],
  [/checksum mismatch|model check failed/, 'CHECKSUM_MISMATCH'],
  [/for checksum verification|checksum read length/, 'CHECKSUM_READ_FAILED'],
  [/model configuration timed out/, 'MODEL_LOAD_TIMEOUT'],
  [/readiness check timed out/, 'READINESS_PROBE_TIMEOUT'],
  [/readiness check/, 'READINESS_PROBE_FAILED'],
  [/reply timed out/, 'GENERATION_TIMEOUT'],
  [/empty response/, 'EMPTY_RESPONSE'],
  [
    /incomplete download|size mismatch|incomplete range response|empty range response|download did not finish/,
    'DOWNLOAD_INCOMPLETE',
  ],
  [
    /network request failed|fetch failed|failed to fetch|failed to download|resumable range download|invalid range response|network error|aborterror|connection/,
    'DOWNLOAD_NETWORK',
  ],
  [
    /cannot be downloaded by this build|downloads are disabled|download consent|network type is unknown|metered-network download/,
    'DOWNLOAD_NOT_AUTHORIZED',
  ],
  [/disabled via configuration/, 'LOCAL_AI_DISABLED'],
  [
    /tuned local ai is unavailable|selected tuned model is unavailable|not approved for this build|revoked/,
    'ARTIFACT_UNAVAILABLE',
  ],
  [
    /native bridge is unavailable|runtime dependency is not available|not enabled in this build|supports only gemma 4/,
    'RUNTIME_UNAVAILABLE',
  ],
  [/model file is missing/, 'MODEL_FILE_MISSING'],
  [/must be loaded before generation|runtime is not loaded/, 'MODEL_NOT_LOADED'],
  [/generation failed/, 'GENERATION_FAILED'],
  [/failed to initialize|failed to load|load failed|could not start|init failed|\binit\b/, 'MODEL_START_FAILED'],
  [
    /invalid local model identity|is missing a manifest id|missing an exact artifact|bridge model path|invalid model path|setup is invalid/,
    'CONFIG_INVALID',
  ],
];

/** A stop by the person comes first, then the runtime's own code, then the words of the message. */
export function classifyLocalAiFailure(failure: unknown): LocalAiFailureCode {
  // The message arrives in lower case, as the patterns expect, but the code keeps its case for the
  // exact lookups below.
  const { name, code, message } = describe(failure);
  // Stands before the memory test, so a stopped reply whose message mentions memory is still a
  // cancellation.
  if (name === 'LocalModelGenerationStoppedError' || code === 'ERR_LITERT_CANCELLED') return 'GENERATION_CANCELLED';
  // The code is searched along with the message: a code 'OOM' is enough even if the message says
  // 'reply timed out'. The space between them keeps the word borders intact.
  if (OUT_OF_MEMORY.test(`${code.toLowerCase()} ${message}`)) return 'NOT_ENOUGH_MEMORY';
  // Looks at own keys only. Otherwise a code such as 'toString' would find an inherited function
  // instead of a failure code.
  if (Object.hasOwn(BY_NATIVE_CODE, code)) return BY_NATIVE_CODE[code] ?? 'UNCLASSIFIED';
  if (name === 'ModelDownloadAuthorizationError') return 'DOWNLOAD_NOT_AUTHORIZED';
  // The name decides before the message, so an AbortError that says 'checksum mismatch' is still a
  // network failure.
  if (name === 'AbortError') return 'DOWNLOAD_NETWORK';
  // Several patterns can match one message, so their order matters. 'Failed to download: checksum
  // mismatch' is a checksum failure because that line stands above the network words, and
  // 'readiness check timed out' must stay above the plain 'readiness check'. The patterns must not
  // get the g flag, since `test` would then remember its position between calls.
  return BY_MESSAGE.find(([words]) => words.test(message))?.[1] ?? 'UNCLASSIFIED';
}

/** On a phone known to be small, a model that doesn't start most likely found no room. */
export function categorizeLocalAiFailure(
  code: LocalAiFailureCode,
  { ramClassGb }: { ramClassGb: number | null },
): LocalAiFailureCategory {
  const category = CATEGORY_BY_CODE[code];
  // Unknown memory doesn't count as small, so the category from the table stays.
  const isSmall = ramClassGb !== null && ramClassGb < LOCAL_AI_MIN_RAM_GB;
  // With 6 GB, MODEL_LOAD_TIMEOUT goes from 'model-start' to 'memory', and GENERATION_FAILED from
  // 'reply-failed' to 'memory'. GENERATION_TIMEOUT remains 'reply-failed', and with 8 GB nothing
  // changes.
  return isSmall && (category === 'model-start' || code === 'GENERATION_FAILED') ? 'memory' : category;
}

/**
 * Accepts the exact spelling only, so 'empty_response' fails. The test for own keys also refuses
 * inherited names such as 'toString'.
 */
export function isLocalAiFailureCode(value: unknown): value is LocalAiFailureCode {
  return typeof value === 'string' && Object.hasOwn(CATEGORY_BY_CODE, value);
}

/**
 * Brings whatever was thrown into three strings, with '' for what is absent or not a string, so
 * the classifier can take null, a bare string or an object.
 */
function describe(failure: unknown): { name: string; code: string; message: string } {
  const name = failure instanceof Error ? failure.name : '';
  // Read from any object, not only from an Error, whereas the name and message of a plain object
  // are ignored. A numeric code ends as ''.
  const code = typeof failure === 'object' && failure !== null && 'code' in failure ? failure.code : '';
  // A thrown string serves as the message itself, so 'Network Error' can still match the patterns.
  const message = failure instanceof Error ? failure.message : failure;
  return {
    name,
    code: typeof code === 'string' ? code : '',
    message: typeof message === 'string' ? message.toLowerCase() : '',
  };
}
