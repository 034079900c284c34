// Tells a real setting from an empty one or a template's placeholder.

export const PLACEHOLDER_MESSAGE = 'must not be a placeholder value';
export const URL_MESSAGE = 'must be a valid URL';

export function isPlaceholder(text: string): boolean {
  return /^\s*(?:replace|change|your|todo|example|placeholder|xxx)/i.test(text);
}

export function parseUrl(text: string): URL | null {
  try {
    return new URL(text);
  } catch {
    return null;
  }
}

/**
 * Gives the form that `PRIVATE_HOSTS` expects: `[::1]` becomes `::1` and `api.example.` loses its
 * last dot.
 */
export function normalizedHost(url: URL): string {
  return url.hostname
    .toLowerCase()
    .replace(/^\[|\]$/g, '')
    .replace(/\.$/, '');
}

const PRIVATE_HOSTS = [
  /^(?:localhost|0\.0\.0\.0|::1)$/,
  /\.local$/,
  /^(?:127|10|192\.168|169\.254)\./,
  /^172\.(?:1[6-9]|2\d|3[01])\./,
  /^f[cd][0-9a-f]{2}:/,
  /^fe80:/,
];

/**
 * Expects a host from `normalizedHost`; with its brackets on, `[::1]` would count as public.
 */
export function isPublicHost(host: string): boolean {
  return !PRIVATE_HOSTS.some((pattern) => pattern.test(host));
}
