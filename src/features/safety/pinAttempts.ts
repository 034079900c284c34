// Counts wrong PINs and makes whoever guesses wait longer and longer.
import { z } from 'zod';
import { parseStored } from '../../core/storage/parseStored';

const HIGHEST_COUNT = 10_000;
const FREE_FAILURES = 4;
const FIRST_LOCKOUT_MS = 15_000;
const LONGEST_LOCKOUT_MS = 60_000;

const recordSchema = z.object({
  failedAttempts: z.int().min(0).max(HIGHEST_COUNT),
  lastFailedAt: z.int().min(0),
});

export type PinAttemptRecord = z.infer<typeof recordSchema>;

export const NO_ATTEMPTS: PinAttemptRecord = { failedAttempts: 0, lastFailedAt: 0 };

/** A record that cannot be right counts nothing. */
export function parseAttempts(text: string | null): PinAttemptRecord {
  return (text && parseStored(recordSchema, text)) || NO_ATTEMPTS;
}

export function afterFailure({ failedAttempts }: PinAttemptRecord, now: number): PinAttemptRecord {
  return { failedAttempts: Math.min(failedAttempts + 1, HIGHEST_COUNT), lastFailedAt: now };
}

function lockoutMs(failures: number): number {
  if (failures <= FREE_FAILURES) return 0;
  return Math.min(FIRST_LOCKOUT_MS * 2 ** (failures - FREE_FAILURES - 1), LONGEST_LOCKOUT_MS);
}

export function isLockedOut({ failedAttempts, lastFailedAt }: PinAttemptRecord, now: number): boolean {
  return now - lastFailedAt < lockoutMs(failedAttempts);
}

/** A failure later than now, on a clock that was set back, counts as one of just now. */
export function withoutFuture(record: PinAttemptRecord, now: number): PinAttemptRecord {
  return record.lastFailedAt > now ? { ...record, lastFailedAt: now } : record;
}
