import type { Cookies } from './contracts';

/** The preview's own page never had any. */
export const cookies: Cookies = { clear() {} };
