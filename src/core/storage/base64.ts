const CODES = new TextEncoder().encode('ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/');
const PADDING_CODE = '='.charCodeAt(0);

/**
 * Long drafts are sealed while somebody types. This takes a fraction of the time of `fromByteArray` of base64-js, which
 * puts the text together piece by piece.
 */
export function bytesToBase64(bytes: Uint8Array): string {
  const text = new Uint8Array(Math.ceil(bytes.length / 3) * 4);
  const code = (six: number) => CODES[six & 63] ?? 0;
  for (let from = 0, to = 0; from < bytes.length; from += 3, to += 4) {
    const group = ((bytes[from] ?? 0) << 16) | ((bytes[from + 1] ?? 0) << 8) | (bytes[from + 2] ?? 0);
    text[to] = code(group >> 18);
    text[to + 1] = code(group >> 12);
    text[to + 2] = code(group >> 6);
    text[to + 3] = code(group);
  }
  const padding = (3 - (bytes.length % 3)) % 3;
  return new TextDecoder().decode(text.fill(PADDING_CODE, text.length - padding));
}
