/**
 * One text for one content, whatever the order and the spacing of the JSON it came in: "sorted-json-v1". Digests are
 * taken of it.
 */
export function canonicalProviderPackJson(value: unknown): string {
  if (typeof value === 'number' && !Number.isFinite(value)) {
    throw new Error('Provider pack canonical JSON cannot contain non-finite numbers.');
  }
  if (value === null || ['boolean', 'string', 'number'].includes(typeof value)) return JSON.stringify(value);
  if (Array.isArray(value)) return `[${Array.from(value, canonicalProviderPackJson).join(',')}]`;
  if (typeof value !== 'object') {
    throw new Error('Provider pack canonical JSON contains an unsupported value.');
  }
  const members = Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1));
  return `{${members.map(([name, member]) => `${JSON.stringify(name)}:${canonicalProviderPackJson(member)}`).join(',')}}`;
}
