// Counts wrong PINs and makes the waiting time longer after each.
import { z } from 'zod';
import { parseStored } from '../storage/parseStored';

const HIGHEST_COUNT = 10_000;
const FREE_FAILURES = 4;
const FIRST_LOCKOUT_MS = 15_000;
const LONGEST_LOCKOUT_MS = 60_000;
const FORGOTTEN_AFTER_MS = 3_600_000;
/** Or the clock, set forward by an hour again and again, would allow more guesses than the longest wait does. */
const FORGOTTEN_AFTER_RUNNING_MS = (FREE_FAILURES + 1) * LONGEST_LOCKOUT_MS;

const recordSchema = z.object({
  failedAttempts: z.int().min(0).max(HIGHEST_COUNT),
  lastFailedAt: z.int().min(0),
  /** By `performance.now()`; older versions didn't store it. */
  lastFailedAfter: z.number().optional(),
});

export type PinAttemptRecord = z.infer<typeof recordSchema>;

export const NO_ATTEMPTS: PinAttemptRecord = { failedAttempts: 0, lastFailedAt: 0 };

/** An impossible record counts as zero. */
export function parseAttempts(text: string | null): PinAttemptRecord {
  return (text && parseStored(recordSchema, text)) || NO_ATTEMPTS;
}

/**
 * On Android this is how long the phone has been running, which nobody can set, and which goes on when the app is closed. It stands
 * still while the phone sleeps and begins anew when it is switched on: then only the clock can tell.
 */
function runningSinceFailure({ lastFailedAfter = Number.POSITIVE_INFINITY }: PinAttemptRecord): number {
  const time = performance.now() - lastFailedAfter;
  return time < 0 ? Number.POSITIVE_INFINITY : time;
}

export function afterFailure({ failedAttempts }: PinAttemptRecord, now: number): PinAttemptRecord {
  const failures = Math.min(failedAttempts + 1, HIGHEST_COUNT);
  return { failedAttempts: failures, lastFailedAt: now, lastFailedAfter: performance.now() };
}

function lockoutMs(failures: number): number {
  if (failures <= FREE_FAILURES) return 0;
  return Math.min(FIRST_LOCKOUT_MS * 2 ** (failures - FREE_FAILURES - 1), LONGEST_LOCKOUT_MS);
}

export function isLockedOut(record: PinAttemptRecord, now: number): boolean {
  return Math.min(now - record.lastFailedAt, runningSinceFailure(record)) < lockoutMs(record.failedAttempts);
}

export function isForgotten(record: PinAttemptRecord, now: number): boolean {
  return now - record.lastFailedAt > FORGOTTEN_AFTER_MS && runningSinceFailure(record) > FORGOTTEN_AFTER_RUNNING_MS;
}

/** If the clock was set back, a failure in the future counts as one from now. */
export function withoutFuture(record: PinAttemptRecord, now: number): PinAttemptRecord {
  return record.lastFailedAt <= now ? record : { ...record, lastFailedAt: now };
}
