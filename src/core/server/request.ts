// Every call to the maker's server goes through here: JSON, a time limit, and the token of the signed-in person.
import { getRuntimeConfigSnapshot } from '../config/runtimeConfig';
import { abortAfter } from './abortAfter';
import { plainFetch } from './plainFetch';

export type ApiRequestOptions = {
  /** Such as "/cases", below the configured address. */
  path: string;
  method?: string;
  /** Entries without a value are left out. */
  query?: Record<string, string | number | boolean | null | undefined>;
  body?: unknown;
  headers?: Record<string, string>;
  /** Of a session that has ended on this phone; otherwise that of the signed-in person is used. */
  token?: string | undefined;
  timeoutMs?: number;
  signal?: AbortSignal;
  /** Gets the headers of an answer that is no refusal. */
  onHeaders?(headers: Headers): void;
};

export class ApiError extends Error {
  override name = 'ApiError';
  /** Absent when the server never answered. */
  readonly status?: number;
  readonly code?: unknown;
  readonly details?: unknown;
  /** How long the server wants to be left alone. */
  readonly retryAfterMs?: number;

  constructor(message: string, { status, code, details, retryAfterMs }: ApiErrorFacts = {}) {
    super(message);
    this.status = status;
    this.code = code;
    this.details = details;
    this.retryAfterMs = retryAfterMs;
  }
}

type ApiErrorFacts = {
  status?: number | undefined;
  code?: unknown;
  details?: unknown;
  retryAfterMs?: number | undefined;
};
/** Gives the next token, or `null` if the session has ended. Rejects while that isn't known. */
type RenewToken = (refused: string) => Promise<string | null>;

let authToken: string | null = null;
/** The id of the account that the token is for. */
let authOwner: string | null = null;
let renewToken: RenewToken = async () => null;

/** For every call made from now on, by anyone. Without an owner it is another token of the same person. */
export function setAuthToken(token: string | null, owner = authOwner): void {
  authToken = token;
  authOwner = owner;
}

/** What happens, once for each call, when the server refuses the token. */
export function setTokenRenewal(renew: RenewToken): void {
  renewToken = renew;
}

/** Gives the decoded answer: a JSON value, a text, or nothing. */
export async function request(options: ApiRequestOptions): Promise<unknown> {
  const token = authToken;
  const owner = authOwner;
  try {
    return await requestOnce(options);
  } catch (error) {
    if (!token || options.token || !(error instanceof ApiError) || error.status !== 401) throw error;
    // What one person was still sending must never go out in the name of the next.
    const isSomebodyElseIn = () => authOwner !== owner;
    if (isSomebodyElseIn() || !(await renewToken(token)) || isSomebodyElseIn()) throw error;
    return requestOnce(options);
  }
}

async function requestOnce(options: ApiRequestOptions): Promise<unknown> {
  const { method = 'GET', timeoutMs, signal: caller } = options;
  const { apiBaseUrl, apiTimeoutMs } = getRuntimeConfigSnapshot();
  const url = resolveApiUrl(apiBaseUrl, options.path, options.query);
  const headers = new Headers(options.headers);
  if (!headers.has('Accept')) headers.set('Accept', 'application/json');
  const body = encodeBody(options.body, headers);
  const token = options.token ?? authToken;
  if (token) headers.set('Authorization', `Bearer ${token}`);

  const { signal, stop } = abortAfter(timeoutMs ?? apiTimeoutMs, caller);
  try {
    const response = await plainFetch(url, { method, headers, body, signal });
    if (!response.ok) throw await toApiError(response);
    options.onHeaders?.(response.headers);
    return await decode(response);
  } catch (error) {
    if (signal.aborted && !(error instanceof ApiError)) throw new ApiError('Request timed out', { code: 'timeout' });
    throw error;
  } finally {
    stop();
  }
}

function resolveApiUrl(base: string, path: string, query: ApiRequestOptions['query'] = {}): string {
  const url = new URL(path.replace(/^\//, ''), base.endsWith('/') ? base : `${base}/`);
  // The token must never reach another server, whatever the path contains.
  if (url.origin !== new URL(base).origin) throw new Error('API path leads to another server');
  for (const [name, value] of Object.entries(query)) {
    if (value !== null && value !== undefined) url.searchParams.append(name, String(value));
  }
  return url.toString();
}

/** Sets the content type in `headers`, unless the caller has set one. */
function encodeBody(body: unknown, headers: Headers): BodyInit | undefined {
  if (body === null || body === undefined) return undefined;
  const isJson = typeof body === 'string' || (typeof body === 'object' && !isBinary(body));
  if (!isJson) return body as BodyInit;
  if (!headers.has('Content-Type')) headers.set('Content-Type', 'application/json');
  return typeof body === 'string' ? body : JSON.stringify(body);
}

function isBinary(body: object): boolean {
  return body instanceof FormData || body instanceof Blob || body instanceof ArrayBuffer || ArrayBuffer.isView(body);
}

async function decode(response: Response): Promise<unknown> {
  if (response.status === 204 || response.headers.get('content-length') === '0') return undefined;
  return isJson(response) ? response.json() : response.text();
}

async function toApiError(response: Response): Promise<ApiError> {
  const { status, statusText, headers } = response;
  const retryAfterMs = readRetryAfter(headers.get('retry-after'));
  try {
    if (!isJson(response)) return new ApiError(await response.text(), { status, retryAfterMs });
    const { message, code, details } = (await response.json()) ?? {};
    return new ApiError(message ?? 'Request failed', { status, code, details, retryAfterMs });
  } catch {
    return new ApiError(statusText, { status, retryAfterMs });
  }
}

/** Seconds, or a date. */
function readRetryAfter(value: string | null): number | undefined {
  if (!value) return undefined;
  const ms = /^\s*\d+\s*$/.test(value) ? Number(value) * 1000 : Date.parse(value) - Date.now();
  return ms > 0 ? ms : undefined;
}

function isJson(response: Response): boolean {
  return response.headers.get('content-type')?.includes('application/json') === true;
}
