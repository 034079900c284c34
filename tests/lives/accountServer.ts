// The accounts' server, at the far end of a line that loses, delays and doubles what goes over it. It takes any password.
import type { Random } from './life';

/**
 * An account without an email is an anonymous one. `anonymous`, `/upgrade` and `reply` all go by
 * that.
 */
type Account = { id: string; email?: string };
type Session = { account: Account; access: string; refresh: string; endsAt: number };
/**
 * What happens to one request. With "never arrives" and "busy" the server does nothing. With
 * "answer lost" it has done the work though the phone sees a failure, and "doubled" does the work
 * twice.
 */
type Fate = 'never arrives' | 'answer lost' | 'late' | 'doubled' | 'busy';

const FATES: readonly Fate[] = ['never arrives', 'answer lost', 'late', 'doubled', 'busy'];
const HOUR = 3_600_000;

export function accountServer(names: readonly string[]) {
  const accounts: Account[] = names.map((name) => ({ id: name, email: name }));
  const sessions = new Set<Session>();
  const fates: Fate[] = [];
  let count = 0;
  /** The phone's clock may be wrong, this one never is. */
  let ahead = 0;
  const now = () => Date.now() + ahead;

  function open(account: Account) {
    // Counted up for every session, so no two share a token. Opening one leaves the account's
    // others open.
    count += 1;
    const session = { account, access: `access ${count}`, refresh: `refresh ${count}`, endsAt: now() + HOUR };
    sessions.add(session);
    return reply(session);
  }

  function endAll(account: Account): number {
    const theirs = [...sessions].filter((session) => session.account === account);
    for (const session of theirs) sessions.delete(session);
    return theirs.length;
  }

  function anonymous(): Account {
    // There is at most one account without an email at a time, and each anonymous signup gets that
    // one. Once it is upgraded, the next signup makes a new one: with three accounts there, its id
    // is "anonymous 3". Accounts are never removed, so the number doesn't come twice.
    const known = accounts.find(({ email }) => email === undefined);
    if (known) return known;
    const isFirst = !accounts.some(({ id }) => id === 'anonymous');
    const account = { id: isFirst ? 'anonymous' : `anonymous ${accounts.length}` };
    accounts.push(account);
    return account;
  }

  const withToken = (request: RequestInit) => {
    const token = new Headers(request.headers).get('Authorization')?.replace('Bearer ', '');
    // Finds a session that has run out as well. Only `work` looks at `endsAt`.
    return [...sessions].find(({ access }) => access === token);
  };

  function work(url: string, request: RequestInit): Response {
    const body = JSON.parse(String(request.body ?? '{}'));
    const { pathname, searchParams } = new URL(url);
    const path = pathname.slice(pathname.lastIndexOf('/'));
    if (searchParams.get('grant_type') === 'refresh_token') {
      const session = [...sessions].find(({ refresh }) => refresh === body.refresh_token);
      if (!session) return refuse(401, 'refresh_token_invalid');
      // A renewal may be repeated: its first answer may have got lost.
      session.endsAt = now() + HOUR;
      return reply(session);
    }
    // Without the first condition, a request that names no email would match the anonymous
    // account, as both would be undefined.
    const named = accounts.find(({ email }) => email !== undefined && email === body.email);
    if (path === '/token') return named ? open(named) : refuse(400, 'invalid_credentials');
    if (path === '/signup' && body.data?.provider === 'anonymous') return open(anonymous());
    if (path === '/signup') {
      if (named) return refuse(400, 'signup_not_completed');
      const account = { id: body.email, email: body.email };
      accounts.push(account);
      return open(account);
    }
    const session = withToken(request);
    // Comes before the check of the access token: signing out one session needs only its refresh
    // token, and succeeds even if that session has gone already. With a `scope`, a valid access
    // token is needed and all sessions of the account end.
    if (path === '/logout' && !searchParams.has('scope')) {
      for (const each of sessions) if (each.refresh === body.refresh_token) sessions.delete(each);
      return Response.json({});
    }
    if (!session || session.endsAt < now()) return refuse(401, 'unauthorized');
    const { account } = session;
    if (path === '/logout') return Response.json({ revoked: endAll(account) });
    if (path === '/upgrade') {
      if (account.email || named) return refuse(409, 'upgrade_not_completed');
      // The id stays, so what belongs to the anonymous account goes on belonging to the same one.
      account.email = body.email;
      return open(account);
    }
    if (path === '/password') {
      // Ends the session that asks, too. The answer carries the only tokens that still work.
      endAll(account);
      return open(account);
    }
    return refuse(404, 'not_found');
  }

  return {
    async answer(url: string, request: RequestInit = {}): Promise<Response> {
      // Each request uses up one fate, and with none left it is simply answered.
      const fate = fates.shift();
      if (fate === 'never arrives') throw new TypeError('Network request failed');
      if (fate === 'busy') return refuse(503, 'auth_busy');
      const response = work(url, request);
      if (fate === 'answer lost') throw new TypeError('Network request failed');
      if (fate === 'late') await new Promise((resolve) => setTimeout(resolve, 3000));
      // Looked at after the wait, so a request given up in the meantime fails on the phone
      // although its work is done.
      if (request.signal?.aborted) throw new TypeError('Network request failed');
      // The phone gets the second answer. A doubled `/password` gets a 401, as the first has ended
      // the session whose token both carry.
      return fate === 'doubled' ? work(url, request) : response;
    },
    /** For the next requests, one each. */
    trouble(random: Random) {
      for (let left = 1 + random.number(3); left > 0; left -= 1) fates.push(random.pick(FATES));
    },
    delayNext: () => fates.unshift('late'),
    calm() {
      fates.length = 0;
    },
    /** The phone's clock was changed by so much. */
    phoneClockChanged(by: number) {
      // Takes back what the change adds to `Date.now()`: if the phone's clock jumps an hour ahead,
      // `ahead` falls by an hour, and `now` stays where it was.
      ahead -= by;
    },
    /** Whose token it is, or was. */
    ownerOf: (request: RequestInit) => withToken(request)?.account.id,
    nameOf: (id: string | undefined) => accounts.find((account) => account.id === id)?.email,
    isOpen: (access: string | undefined) => [...sessions].some((session) => session.access === access),
    newAddress: () => `new${accounts.length}`,
  };
}

function reply({ account: { id, email }, access, refresh }: Session): Response {
  const user = { id, email, app_metadata: { is_anonymous: email === undefined } };
  return Response.json({ access_token: access, refresh_token: refresh, expires_in: 3600, user });
}

const refuse = (status: number, code: string) => Response.json({ code, message: code }, { status });
