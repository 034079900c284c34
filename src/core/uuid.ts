const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/i;

/** What the server names has such an id; what only this phone knows has another. */
export function isValidUuid(value: unknown): value is string {
  return typeof value === 'string' && UUID.test(value);
}
