import { registerAppResetHandler } from '../appReset';
import { ApiError, request } from './request';

/**
 * For what is asked again and again while somebody looks at it: the server sends it only when it has changed. Until then
 * the caller gets the very same object. One path is remembered, until another is asked or the person leaves.
 */
export function createChangeReader<Answer>(read: (reply: unknown) => Answer): (path: string) => Promise<Answer> {
  let last: { path: string; etag: string; answer: Answer } | undefined;
  let people = 0;
  registerAppResetHandler(() => {
    last = undefined;
    people += 1;
  });

  return async (path) => {
    const person = people;
    const known = last?.path === path ? last : undefined;
    let etag: string | null = null;
    try {
      const reply = await request({
        path,
        headers: known ? { 'If-None-Match': known.etag } : {},
        onHeaders: (headers) => {
          etag = headers.get('ETag');
        },
      });
      const answer = read(reply);
      if (person === people) last = etag ? { path, etag, answer } : undefined;
      return answer;
    } catch (error) {
      if (known && error instanceof ApiError && error.status === 304) return known.answer;
      throw error;
    }
  };
}
