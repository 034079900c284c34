// Sets the token for the maker's server: that of the account signed in on this phone, named or anonymous.
import { setAuthToken } from '~/core/server/request';
import { authClient } from './authClient';
import type { AuthSession } from './authSession';

/** The account whose reports are on this phone: `null` when there is none, `undefined` before anybody looked. */
let accountHere: string | null | undefined;

/**
 * Whoever signs in has a session at once, but is let in only when the last person's reports are settled: until then nothing
 * may be sent in their name.
 */
export function speakFor(session: AuthSession | null): void {
  accountHere = session?.user.id ?? null;
  setAuthToken(session?.access_token ?? null);
}

/** Used for all following requests. Rejects if the phone can't tell whether somebody is signed in. */
export async function getOwnedApiToken(): Promise<string | null> {
  const { session } = (await authClient.getSession()).data;
  const isHere = accountHere === undefined || session?.user.id === accountHere;
  const token = (isHere && session?.access_token) || null;
  if (token) setAuthToken(token);
  return token;
}

export async function requireOwnedApiToken(): Promise<string> {
  const token = await getOwnedApiToken();
  if (!token) throw new NotSignedInError();
  return token;
}

/** The session was read, and there is none. */
export class NotSignedInError extends Error {
  override name = 'NotSignedInError';

  constructor() {
    super('User is not authenticated');
  }
}
