/*
 * Compares the encoder with Node's Buffer for lengths 0 to 259, covering every padding case.
 */
import { bytesToBase64 } from './base64';

test('writes the standard form, whatever the length', () => {
  for (let length = 0; length < 260; length++) {
    const bytes = Uint8Array.from({ length }, (_, index) => (index * 31 + length) % 256);
    expect(bytesToBase64(bytes)).toBe(Buffer.from(bytes).toString('base64'));
  }
});
