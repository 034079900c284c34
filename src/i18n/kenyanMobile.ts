/** Accepts a number as people type it. */
export const MAX_CALLBACK_INPUT_LENGTH = 24;

const MOBILE = /^\+254(?:7\d{8}|1[01]\d{7})$/;

/** The number as "+254712345678", or `null` when it is no Kenyan mobile number. */
export function normalizeKenyanMobile(value: unknown): string | null {
  if (typeof value !== 'string' || value.length > MAX_CALLBACK_INPUT_LENGTH) return null;
  const number = value
    .replace(/[\s().-]/g, '')
    .replace(/^0(?=[17]\d{8}$)/, '+254')
    .replace(/^254(?=[17]\d{8}$)/, '+254');
  return MOBILE.test(number) ? number : null;
}

/** "0712 345 678"; any other text stays as it is. */
export function formatKenyanMobileForDisplay(text: string): string {
  return MOBILE.test(text) ? text.replace(/^\+254(\d{3})(\d{3})(\d{3})$/, '0$1 $2 $3') : text;
}
