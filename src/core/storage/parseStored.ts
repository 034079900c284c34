import type { z } from 'zod';

/** What a stored JSON text holds, or `null` when it is not what the schema says. */
export function parseStored<T>(schema: z.ZodType<T>, text: string): T | null {
  try {
    return schema.safeParse(JSON.parse(text)).data ?? null;
  } catch {
    return null;
  }
}
