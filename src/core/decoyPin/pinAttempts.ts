// Counts wrong PINs and makes the waiting time longer after each.
import { z } from 'zod';
import { parseStored } from '../storage/parseStored';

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

/** An impossible record counts as zero. */
export function parseAttempts(text: string | null): PinAttemptRecord {
  return (text && parseStored(recordSchema, text)) || NO_ATTEMPTS;
}

/** The failures of this run, each with its time by a clock that nobody can set. */
const inThisRun = new Map<number, number>();

export function timeSinceFailure({ lastFailedAt }: PinAttemptRecord, now: number): number {
  return Math.min(now - lastFailedAt, performance.now() - (inThisRun.get(lastFailedAt) ?? Number.NEGATIVE_INFINITY));
}

export function afterFailure({ failedAttempts }: PinAttemptRecord, now: number): PinAttemptRecord {
  inThisRun.set(now, performance.now());
  return { failedAttempts: Math.min(failedAttempts + 1, HIGHEST_COUNT), lastFailedAt: now };
}

function lockoutMs(failures: number): number {
  if (failures <= FREE_FAILURES) return 0;
  return Math.min(FIRST_LOCKOUT_MS * 2 ** (failures - FREE_FAILURES - 1), LONGEST_LOCKOUT_MS);
}

export function isLockedOut(record: PinAttemptRecord, now: number): boolean {
  return timeSinceFailure(record, now) < lockoutMs(record.failedAttempts);
}

/** If the clock was set back, a failure in the future counts as one from now. */
export function withoutFuture(record: PinAttemptRecord, now: number): PinAttemptRecord {
  if (record.lastFailedAt <= now) return record;
  inThisRun.set(now, inThisRun.get(record.lastFailedAt) ?? performance.now());
  return { ...record, lastFailedAt: now };
}
