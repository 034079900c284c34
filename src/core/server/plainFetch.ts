/**
 * Every request of the app goes through here. None carries or keeps cookies: they would outlive the person who is signed
 * in, and tell the server who comes next.
 */
export const plainFetch: typeof fetch = (input, init) => fetch(input, { ...init, credentials: 'omit' });
