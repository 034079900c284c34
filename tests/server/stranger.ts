// Makes the stand-in answer as another server might that keeps to the same protocols: what may be missing is missing or
// null, unknown fields come along, times have a database's form, successes have other numbers, and a cookie is set.

export type Accent = (reply: Response, request: Request) => Promise<Response>;

const MAY_BE_MISSING = ['updated_at', 'created_at', 'due_at', 'granted_at', 'expires_at', 'token_type', 'metadata'];
/** Whoever only renews a session or names an account is known already. */
const KNOWN_OWNER = /grant_type=refresh_token|\/auth\/(?:upgrade|password)/;
const MOMENT = /^(\d{4}-\d\d-\d\d)T(\d\d:\d\d:\d\d\.\d{3})Z$/;

export function speakLikeAStranger(missing: 'left out' | 'null'): Accent {
  function rewrite(value: unknown, left: readonly string[]): unknown {
    if (typeof value === 'string') return value.replace(MOMENT, '$1 $2456+00');
    if (typeof value !== 'object' || value === null) return value;
    if (Array.isArray(value)) return value.map((each) => rewrite(each, left));
    const fields = Object.entries(value).flatMap(([name, field]) => {
      if (!left.includes(name)) return [[name, rewrite(field, left)]];
      return missing === 'null' ? [[name, null]] : [];
    });
    return Object.fromEntries([...fields, ['x_revision', { number: 7 }]]);
  }

  return async (reply, request) => {
    const headers = new Headers(reply.headers);
    headers.append('Set-Cookie', 'person=known; Path=/; Max-Age=31536000');
    const isJson = headers.get('content-type')?.includes('json');
    if (!reply.ok || !isJson) return new Response(reply.body, { status: reply.status, headers });
    const body: unknown = await reply.json();
    const saysNothing = JSON.stringify(body) === '{}';
    if (saysNothing) return new Response(null, { status: 204, headers });
    const left = KNOWN_OWNER.test(request.url) ? [...MAY_BE_MISSING, 'user'] : MAY_BE_MISSING;
    const status = request.method === 'POST' ? 201 : reply.status;
    return new Response(JSON.stringify(rewrite(body, left)), { status, headers });
  };
}
