/**
 * Every request of the app goes through here. None carries or keeps cookies: they would outlive the person who is signed
 * in, and tell the server who comes next. Nor does any let Android keep the answer, which would lie on the phone in plain
 * text, and might be given to the next person.
 */
export const plainFetch: typeof fetch = (input, init) => {
  const headers = new Headers(init?.headers);
  headers.set('Cache-Control', 'no-store');
  return fetch(input, { ...init, headers, credentials: 'omit' });
};
