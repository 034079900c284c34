// Who speaks to the maker's server for a person: the account signed in on this phone, an anonymous one too.
import { setAuthToken } from '../../core/server/request';
import { authClient } from './authClient';

/** Every request sent from now on bears it. Rejects while the phone can't tell whether somebody is signed in. */
export async function getOwnedApiToken(): Promise<string | null> {
  const { data } = await authClient.getSession();
  const token = data.session?.access_token || null;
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
