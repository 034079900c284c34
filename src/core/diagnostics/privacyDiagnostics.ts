// The only way to tell what went wrong: a fixed message and fields that carry nothing of the person's.

type DiagnosticFields = Readonly<Record<string, unknown>>;

/**
 * The reporting calls are silent on purpose: nothing may reach a console, a file or the network of a phone that
 * somebody else may read. They mark the places worth a look when a developer puts a breakpoint here.
 */
export function devPrivacyInfo(_message: string, _fields?: DiagnosticFields): void {}
export function devPrivacyWarn(_message: string, _fields?: DiagnosticFields): void {}
export function devPrivacyError(_message: string, _fields?: DiagnosticFields): void {}

/** Names the kind of a failure, never its words: those may quote what somebody wrote. */
export function getPrivacySafeErrorReason(value: unknown): string {
  if (value instanceof Error) return value.name || 'Error';
  if (typeof value === 'string') return 'Error';
  if (value === null || value === undefined) return 'unknown';
  return typeof value;
}

export function getPrivacySafeHttpStatus(value: unknown): number | undefined {
  if (typeof value !== 'object' || value === null || !('status' in value)) return undefined;
  return typeof value.status === 'number' ? value.status : undefined;
}

const MAX_TEXT_LENGTH = 96;

/** In this order: a token or an address may itself contain what a later pattern looks for. */
const REDACTIONS: readonly (readonly [RegExp, string])[] = [
  [/\b(?:Bearer|Basic)\s+[a-z0-9._~+/=-]+/gi, '[redacted-token]'],
  [/\b(?:https?|file|content):\/\/\S*/gi, '[redacted-url]'],
  [/\b[a-z0-9._%+-]+@[a-z0-9.-]+\.[a-z]{2,}\b/gi, '[redacted-email]'],
  [/\b[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}\b/gi, '[redacted-id]'],
  [/\b[0-9a-f]{32,}\b/gi, '[redacted-hash]'],
];

/** Gives the value without tokens, addresses, identifiers and digests; whole objects become their kind. */
export function sanitizeConsoleArg(value: unknown): unknown {
  if (value instanceof Error) return { error: value.name || 'Error' };
  if (Array.isArray(value)) return `[redacted-array:${value.length}]`;
  if (typeof value === 'object' && value !== null) return `[redacted-${value.constructor?.name || 'Object'}]`;
  if (typeof value !== 'string') return value;
  const clean = REDACTIONS.reduce((text, [pattern, replacement]) => text.replace(pattern, replacement), value);
  return clean.length > MAX_TEXT_LENGTH ? `${clean.slice(0, MAX_TEXT_LENGTH - 3)}...` : clean;
}
