// Asks the maker's server for a reply, and says in one of seven codes why there is none.
import { z } from 'zod';
import { ApiError, request } from '~/core/server/request';
import { compactLocalAssistantConversation } from '~/features/localAi/assistant/replies';
import type { LocalAiFailureCode } from '~/features/localAi/failures';
import type { AssistantConversationTurn } from '~/phone/contracts';

export const ONLINE_ASSISTANT_PATH = '/assistant/v1/reply';
export const ONLINE_ASSISTANT_TIMEOUT_MS = 45_000;

/** Each with the code that diagnostics know it by. */
const DIAGNOSTIC_CODES = {
  unavailable: 'ONLINE_UNAVAILABLE',
  consent_required: 'ONLINE_CONSENT_REQUIRED',
  rate_limited: 'ONLINE_RATE_LIMITED',
  timeout: 'ONLINE_TIMEOUT',
  provider_error: 'ONLINE_PROVIDER_ERROR',
  payload_too_large: 'ONLINE_PAYLOAD_TOO_LARGE',
  unauthorized: 'ONLINE_UNAUTHORIZED',
} as const satisfies Record<string, LocalAiFailureCode>;

export type OnlineAssistantErrorCode = keyof typeof DIAGNOSTIC_CODES;
/**
 * Also the list by which `classify` recognises a code that the server named.
 */
export const ONLINE_ASSISTANT_ERROR_CODES = Object.keys(DIAGNOSTIC_CODES) as readonly OnlineAssistantErrorCode[];

/**
 * A status that isn't listed, such as 404 or 500, ends as "unavailable".
 */
const CODE_BY_STATUS: Readonly<Record<number, OnlineAssistantErrorCode>> = {
  401: 'unauthorized',
  403: 'consent_required',
  413: 'payload_too_large',
  429: 'rate_limited',
  502: 'provider_error',
  504: 'timeout',
};

/**
 * A reply of nothing but spaces is trimmed to nothing and fails. A missing or odd model name
 * becomes an empty string instead, so that it doesn't cost the person the reply.
 */
const answerSchema = z.object({
  source: z.literal('online'),
  reply: z.string().trim().min(1),
  model: z.string().catch(''),
});

export type OnlineAssistantReply = { content: string; model: string };

export class OnlineAssistantError extends Error {
  override name = 'OnlineAssistantError';
  readonly code: OnlineAssistantErrorCode;

  /**
   * The message is built from the code alone, so nothing of the conversation or of the server's
   * answer gets into it.
   */
  constructor(code: OnlineAssistantErrorCode) {
    super(`Online assistant failed: ${code}`);
    this.code = code;
  }
}

/** The person stopped it: never shown as a failure. */
export class OnlineAssistantStoppedError extends Error {
  override name = 'OnlineAssistantStoppedError';

  constructor() {
    super('Online assistant reply was stopped');
  }
}

export const isOnlineAssistantError = (error: unknown) => error instanceof OnlineAssistantError;
export const isOnlineAssistantStoppedError = (error: unknown) => error instanceof OnlineAssistantStoppedError;

export function onlineAssistantDiagnosticCode(code: OnlineAssistantErrorCode): LocalAiFailureCode {
  return DIAGNOSTIC_CODES[code];
}

/** Called before anything is sent. If it gives "question", the turns before that stay here. */
export type OnDispatch = () => unknown;

/** Nothing is sent before `onDispatch` has finished. */
export async function requestOnlineAssistantReply(
  turns: readonly AssistantConversationTurn[],
  {
    consentVersion,
    languageCode,
    signal,
    onDispatch,
    timeoutMs = ONLINE_ASSISTANT_TIMEOUT_MS,
  }: {
    consentVersion: string;
    languageCode: string;
    signal?: AbortSignal;
    onDispatch?: OnDispatch;
    timeoutMs?: number;
  },
): Promise<OnlineAssistantReply> {
  if (signal?.aborted) throw new OnlineAssistantStoppedError();
  const messages = compactLocalAssistantConversation(turns);
  // Also catches an empty conversation, where there is no last turn. No request has been made at
  // this point.
  if (messages.at(-1)?.role !== 'user') throw new OnlineAssistantError('provider_error');
  // Stands outside the `try` on purpose: if it rejects, the caller gets that very error, not one
  // of the codes, and nothing is sent. Any result other than "question", also that of a missing
  // `onDispatch`, lets all the compacted messages go.
  const whatMayGo = await onDispatch?.();
  let answer: unknown;
  try {
    answer = await request({
      path: ONLINE_ASSISTANT_PATH,
      method: 'POST',
      timeoutMs,
      signal,
      body: {
        consent: { purpose: 'online_assistant', version: consentVersion },
        language: languageCode,
        messages: whatMayGo === 'question' ? messages.slice(-1) : messages,
      },
    });
  } catch (error) {
    // The signal is asked first, because a stopped request fails too and `classify` could take its
    // `AbortError` for a timeout.
    throw signal?.aborted ? new OnlineAssistantStoppedError() : new OnlineAssistantError(classify(error));
  }
  // The answer may have arrived at the same moment.
  if (signal?.aborted) throw new OnlineAssistantStoppedError();
  // `safeParse` doesn't throw; an answer of the wrong shape leaves `data` undefined.
  const { data } = answerSchema.safeParse(answer);
  if (!data) throw new OnlineAssistantError('provider_error');
  return { content: data.reply, model: data.model };
}

export { classify as classifyOnlineAssistantFailure };

/**
 * An `AbortError` counts as a timeout because the request above has already sorted out the stops
 * made through its signal. Other errors that aren't an `ApiError` mean that no usable answer came,
 * hence "unavailable".
 */
function classify(failure: unknown): OnlineAssistantErrorCode {
  if (failure instanceof OnlineAssistantError) return failure.code;
  if (!(failure instanceof ApiError)) {
    return failure instanceof Error && failure.name === 'AbortError' ? 'timeout' : 'unavailable';
  }
  // A code named by the server beats the status: 403 with "rate_limited" gives "rate_limited".
  // With an unknown code the status decides, so 429 gives the same.
  const named = ONLINE_ASSISTANT_ERROR_CODES.find((code) => code === failure.code);
  // A missing status is read as 0, which the table doesn't have.
  return named ?? CODE_BY_STATUS[failure.status ?? 0] ?? 'unavailable';
}
