// What React Native's HTTP client does on Android with the answers of servers.
import { createHash } from 'node:crypto';
import { cache, fileBytes, putFile } from './files';

const isStorable = (headers: Headers) => !headers.get('Cache-Control')?.includes('no-store');

/**
 * Keeps each answer to a GET in plain text, unless the request or the answer says otherwise, and gives it to whoever asks again
 * before it is too old. Downloads go past this: another client gets them.
 */
export function keepingAnswers(fetch: typeof globalThis.fetch): typeof globalThis.fetch {
  const goodUntil = new Map<string, number>();
  return async (input, init) => {
    const uri = `${cache}http-cache/${createHash('md5').update(String(input)).digest('hex')}.1`;
    const isKept = (init?.method ?? 'GET') === 'GET' && isStorable(new Headers(init?.headers));
    const known = fileBytes.get(uri);
    if (isKept && known && Date.now() < (goodUntil.get(uri) ?? 0))
      return Response.json(JSON.parse(String(Buffer.from(known))));
    const response = await fetch(input, init);
    const isJson = response.headers.get('Content-Type')?.includes('json');
    if (!isKept || !isJson || response.status !== 200 || !isStorable(response.headers)) return response;
    const age = /max-age=(\d+)/.exec(response.headers.get('Cache-Control') ?? '')?.[1];
    goodUntil.set(uri, Date.now() + Number(age ?? 0) * 1000);
    putFile(uri, new Uint8Array(await response.clone().arrayBuffer()));
    return response;
  };
}
