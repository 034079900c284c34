// Sets the token for the maker's server: that of the account signed in on this phone, named or anonymous.
import { setAuthToken } from '../../core/server/request';
import { authClient } from './authClient';

/** Used for all following requests. Rejects if the phone can't tell whether somebody is signed in. */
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
