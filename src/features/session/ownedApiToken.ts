// Sets the token for the maker's server: that of the account signed in on this phone, named or anonymous.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { setAuthToken, setTokenRenewal } from '~/core/server/request';
import { authClient } from './authClient';
import { AuthRequestError } from './authErrors';
import type { AuthSession } from './authSession';
import { identityFromSession, isNamed } from './sessionChange';

/** The account whose reports are on this phone: `null` when there is none, `undefined` before anybody looked. */
let accountHere: string | null | undefined;

/** Whoever is here has no account that they could sign in to again. */
let isGuest = true;
export const isGuestHere = () => isGuest;

/**
 * Whoever signs in has a session at once, but is let in only when the last person's reports are settled: until then nothing
 * may be sent in their name.
 */
export function speakFor(session: AuthSession | null): void {
  accountHere = session?.user.id ?? null;
  isGuest = !isNamed(identityFromSession(session));
  setAuthToken(session?.access_token ?? null, accountHere);
}

/** Used for all following requests. Rejects if the phone can't tell whether somebody is signed in. */
export async function getOwnedApiToken(): Promise<string | null> {
  const asking = accountHere;
  const { session } = (await authClient.getSession()).data;
  // Somebody else may have come in while the session was renewed, and would get what the one before was sending.
  if (asking && asking !== accountHere) return null;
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

/** A refused token says nothing about the person: they stay signed in until the server has ended their session. */
setTokenRenewal(async (refused) => {
  try {
    const session = await authClient.renewSession(refused);
    if (session?.access_token !== refused) return session && (await getOwnedApiToken());
  } catch (error) {
    noteFailure('refused token could not be renewed', error);
  }
  throw new AuthRequestError('Network request failed');
});

/** The session was read, and there is none. */
export class NotSignedInError extends Error {
  override name = 'NotSignedInError';

  constructor() {
    super('User is not authenticated');
  }
}
