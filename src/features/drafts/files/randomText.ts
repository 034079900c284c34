import { crypto } from '~/phone/crypto';

const LETTERS = '0123456789abcdefghijklmnopqrstuvwxyz';
/** The largest byte range that 36 letters divide evenly. */
const FAIR = 252;

/** Digits and lower-case letters from the phone's secure random source. */
export function randomText(length = 9): string {
  let text = '';
  while (text.length < length) {
    for (const byte of crypto.randomBytes(length)) {
      if (byte < FAIR && text.length < length) text += LETTERS[byte % LETTERS.length];
    }
  }
  return text;
}
