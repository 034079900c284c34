// What tells a real setting from the blank that a template leaves.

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
