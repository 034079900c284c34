/*
 * Drives request against a spied fetch and checks both directions: the address, headers and body
 * that go out, and how answers, refusals and aborts come back. `answer` sets the next reply and
 * `sent` reads the last call. The token, the configured address and the spy are shared by the
 * tests, so they are set anew before each one.
 */
import { clearRuntimeConfigOverride, setRuntimeConfigOverride } from '../config/runtimeConfig';
import { ApiError, request, setAuthToken } from './request';

const fetched = jest.spyOn(globalThis, 'fetch');
/**
 * Builds a new Response for each call, because a body can be read only once.
 */
const answer = (body: string | null, init: ResponseInit = {}) =>
  fetched.mockImplementation(async () => new Response(body, init));
const json = { headers: { 'Content-Type': 'application/json; charset=utf-8' } };

/** What went out with the last call. */
function sent() {
  const [url, init] = fetched.mock.lastCall ?? [];
  // Caching is checked here and taken out, so that the tests can compare the remaining headers
  // exactly.
  const { 'cache-control': caching, ...headers } = Object.fromEntries(new Headers(init?.headers));
  expect(caching).toBe('no-store');
  return { url, method: init?.method, body: init?.body, headers };
}

beforeEach(async () => {
  setAuthToken(null);
  answer('{"ok":true}', json);
  await setRuntimeConfigOverride({ apiBaseUrl: 'https://api.example/v1' });
});
afterAll(clearRuntimeConfigOverride);

// Both spellings must keep "v1": without a slash after it, resolving "cases" against the address
// would replace that last segment.
test.each([
  ['https://api.example/v1', '/cases', 'https://api.example/v1/cases'],
  ['https://api.example/v1/', 'cases', 'https://api.example/v1/cases'],
])('%s with %s goes to %s', async (apiBaseUrl, path, url) => {
  await setRuntimeConfigOverride({ apiBaseUrl });
  // Only null and undefined are left out; 0 and false are real values and must be sent.
  const query = { limit: 0, open: false, after: null, word: 'a b&c' };
  await expect(request({ path, query })).resolves.toEqual({ ok: true });
  expect(sent()).toEqual({
    url: `${url}?limit=0&open=false&word=a+b%26c`,
    method: 'GET',
    headers: { accept: 'application/json' },
  });
});

test('no cookies go along or are kept', async () => {
  await request({ path: '/cases' });
  expect(fetched.mock.lastCall?.[1]?.credentials).toBe('omit');
});

// URL parsing treats backslashes like slashes here, so such paths can name a host. The last one
// differs only in its scheme, which is part of the origin too.
test.each([
  'https://evil.example/cases',
  '//\\evil.example',
  '\\\\evil.example/x',
  'file:///etc',
  'http://api.example/v1',
])('the token never leaves for %s', async (path) => {
  // Calls from earlier tests would otherwise count against the check that nothing was fetched.
  fetched.mockClear();
  setAuthToken('secret');
  await expect(request({ path })).rejects.toThrow('API path leads to another server');
  expect(fetched).not.toHaveBeenCalled();
});

// A text counts as JSON that is already encoded, so it isn't quoted again. Bytes pass through
// without a content type.
test.each<[unknown, Record<string, string>, unknown, string | undefined]>([
  [{ a: 1 }, {}, '{"a":1}', 'application/json'],
  ['{"a":1}', {}, '{"a":1}', 'application/json'],
  ['a,b', { 'content-type': 'text/csv' }, 'a,b', 'text/csv'],
  [new Uint8Array([1]), {}, new Uint8Array([1]), undefined],
  [null, {}, undefined, undefined],
])('the body %j', async (body, headers, encoded, type) => {
  await request({ path: '/cases', method: 'POST', body, headers });
  expect(sent().body).toEqual(encoded);
  expect(sent().headers['content-type']).toBe(type);
});

test('the token replaces what the caller says, and none is sent without one', async () => {
  setAuthToken('t1');
  await request({ path: '/cases', headers: { authorization: 'Basic x', accept: 'text/csv' } });
  expect(sent().headers).toEqual({ authorization: 'Bearer t1', accept: 'text/csv' });
  // An empty token counts as none, so no bare "Bearer" header goes out.
  setAuthToken('');
  await request({ path: '/cases' });
  expect(sent().headers).toEqual({ accept: 'application/json' });
});

// The 204 row claims to be JSON but has no body; parsing it would throw, so the status is looked
// at first.
test.each<[string | null, ResponseInit, unknown]>([
  [null, { status: 204, ...json }, undefined],
  ['', { headers: { 'Content-Length': '0', ...json.headers } }, undefined],
  ['hello', { headers: { 'Content-Type': 'text/plain' } }, 'hello'],
])('the answer %j %j', async (body, init, decoded) => {
  answer(body, init);
  await expect(request({ path: '/cases' })).resolves.toBe(decoded);
});

// A JSON null has no fields to read and falls back to the general message. The broken "{" can't be
// parsed, so the status text is used.
test.each<[string, ResponseInit, Partial<ApiError>]>([
  ['{"message":"No","code":"auth","details":[1]}', json, { message: 'No', code: 'auth', details: [1] }],
  ['null', json, { message: 'Request failed', code: undefined }],
  ['<p>down</p>', { headers: { 'Content-Type': 'text/html' } }, { message: '<p>down</p>' }],
  ['{', { ...json, statusText: 'Unauthorized' }, { message: 'Unauthorized' }],
])('the failure %j', async (body, init, error) => {
  // No token is set here, so a 401 is thrown straight away, without asking for a renewal.
  answer(body, { ...init, status: 401 });
  const failure = await request({ path: '/cases' }).catch((reason) => reason);
  expect(failure).toBeInstanceOf(ApiError);
  expect(failure).toMatchObject({ name: 'ApiError', status: 401, ...error });
});

test('a call ends with its time or its caller, and other failures stay what they are', async () => {
  // This fetch never answers by itself; it ends only through the signal it was given.
  fetched.mockImplementation(
    (_, init) =>
      new Promise((_resolve, reject) => {
        const abort = () => reject(new Error('The operation was aborted.'));
        // A signal that has already aborted sends no further event, so without this check the call
        // made after the caller's abort would hang.
        if (init?.signal?.aborted) abort();
        init?.signal?.addEventListener('abort', abort);
      }),
  );
  // An abort by the caller is reported just like an expired time limit, and without a status,
  // since no answer came.
  const timeout = { message: 'Request timed out', code: 'timeout', status: undefined };
  await expect(request({ path: '/cases', timeoutMs: 5 })).rejects.toMatchObject(timeout);
  const caller = new AbortController();
  const call = request({ path: '/cases', signal: caller.signal });
  caller.abort();
  await expect(call).rejects.toMatchObject(timeout);
  await expect(request({ path: '/cases', signal: caller.signal })).rejects.toMatchObject(timeout);
  // The signal hasn't aborted in this case, so the very same error object must come through.
  const offline = new TypeError('Network request failed');
  fetched.mockRejectedValue(offline);
  await expect(request({ path: '/cases' })).rejects.toBe(offline);
});

test.each([
  ['90', 90_000],
  [new Date(Date.now() + 3_600_000).toUTCString(), 3_600_000],
  ['soon', undefined],
])('a busy server that says "Retry-After: %s" is believed', async (header, ms) => {
  answer('{}', { status: 429, headers: { ...json.headers, 'Retry-After': header } });
  const failure = await request({ path: '/cases' }).catch((reason) => reason);
  const { retryAfterMs } = failure as { retryAfterMs: number };
  // The date in the header has whole seconds and was made when the table was built, so the wait
  // comes out slightly shorter than an hour.
  if (ms === undefined) expect(retryAfterMs).toBeUndefined();
  else expect(Math.abs(retryAfterMs - ms)).toBeLessThan(60_000);
});
