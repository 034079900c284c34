/*
 * Checks which hint wins when a failure gives several, and how the phone's memory changes the kind
 * of failure that people are told about. The table sends errors through the classifier whose name,
 * code and message often disagree. The second test covers the categories and the guard for codes.
 */
import {
  categorizeLocalAiFailure,
  classifyLocalAiFailure,
  isLocalAiFailureCode,
  type LocalAiFailureCode,
} from './failures';

const named = (name: string, message: string) => Object.assign(new Error(message), { name });
const coded = (code: string, message = '') => Object.assign(new Error(message), { code });

// The order of the rules shows in the rows that contradict themselves: a stop beats 'out of
// memory', memory words beat a native code, and a native code beats the other words. 'room' and
// 'bloom' contain 'oom' but must not match, just as 'initialize' must not match 'init'. A bare
// string is read as a message, but the message of a plain object is not.
test.each<[LocalAiFailureCode, unknown]>([
  ['GENERATION_CANCELLED', named('LocalModelGenerationStoppedError', 'out of memory')],
  ['GENERATION_CANCELLED', coded('ERR_LITERT_CANCELLED', 'out of memory')],
  ['NOT_ENOUGH_MEMORY', coded('OOM', 'reply timed out')],
  ['NOT_ENOUGH_MEMORY', coded('ERR_LITERT_LOAD_FAILED', 'OutOfMemoryError')],
  ['MODEL_START_FAILED', coded('ERR_LITERT_LOAD_FAILED', 'readiness check timed out')],
  ['UNCLASSIFIED', coded('toString', 'no room left in the bloom')],
  ['DOWNLOAD_NOT_AUTHORIZED', named('ModelDownloadAuthorizationError', 'anything')],
  ['DOWNLOAD_NETWORK', named('AbortError', 'checksum mismatch')],
  ['CHECKSUM_MISMATCH', new Error('Failed to download: checksum mismatch')],
  ['READINESS_PROBE_TIMEOUT', new Error('LiteRT-LM readiness check timed out.')],
  ['READINESS_PROBE_FAILED', new Error('The readiness check said nothing')],
  ['NOT_ENOUGH_STORAGE', new Error('write failed: ENOSPC (No space left on device)')],
  ['DOWNLOAD_NETWORK', new Error('The connection went silent while fetching a.litertlm')],
  ['RUNTIME_UNAVAILABLE', new Error('KoraLune LiteRT-LM native bridge is unavailable in this build.')],
  ['ARTIFACT_UNAVAILABLE', new Error('The selected tuned model is unavailable (controls-disabled).')],
  ['CONFIG_INVALID', new Error('KoraLune LiteRT-LM bridge model path is invalid.')],
  ['MODEL_START_FAILED', new Error('init')],
  ['UNCLASSIFIED', new Error('initialize')],
  ['DOWNLOAD_NETWORK', new TypeError('fetch failed')],
  ['DOWNLOAD_NETWORK', 'Network Error'],
  ['UNCLASSIFIED', null],
  ['UNCLASSIFIED', { message: 'network error' }],
])('%s: %s', (code, failure) => {
  expect(classifyLocalAiFailure(failure)).toBe(code);
});

test('a small phone most likely had no room', () => {
  const on = (ramClassGb: number | null) => (code: LocalAiFailureCode) =>
    categorizeLocalAiFailure(code, { ramClassGb });
  const codes = ['MODEL_LOAD_TIMEOUT', 'GENERATION_FAILED', 'GENERATION_TIMEOUT'] as const;
  // On 6 GB, failed loading and failed generation turn into 'memory', while a reply that only took
  // too long stays 'reply-failed'.
  expect(codes.map(on(6))).toEqual(['memory', 'memory', 'reply-failed']);
  expect(codes.map(on(8))).toEqual(['model-start', 'reply-failed', 'reply-failed']);
  // Unknown memory is treated like enough memory, not like a small phone.
  expect(codes.map(on(null))).toEqual(codes.map(on(8)));
  // The guard is case-sensitive, and names that objects inherit, such as 'toString', are no codes.
  expect(['EMPTY_RESPONSE', 'empty_response', 'toString', 3].map(isLocalAiFailureCode)).toEqual([
    true,
    false,
    false,
    false,
  ]);
});
