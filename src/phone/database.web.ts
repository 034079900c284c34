import type { Databases } from './contracts';

/** The preview has none; the drafts live in the key-value store there. */
export const database: Databases = { open: async () => null };
