// The facts about the phone that the model needs, only as rough classes and ranges.
import { device } from '~/phone/device';
import { files } from '~/phone/files';
import { localModel } from '~/phone/localModel';

/**
 * Also the border between the buckets '6-8gb' and '8gb-plus', and the limit below which
 * failures.ts blames memory. A change here moves all of them.
 */
export const LOCAL_AI_MIN_RAM_GB = 8;
export const LOCAL_AI_RAM_BUCKETS = ['lt-2gb', '2-3gb', '4gb', '6-8gb', '8gb-plus', 'unknown'] as const;
export type LocalAiRamBucket = (typeof LOCAL_AI_RAM_BUCKETS)[number];
export const LOCAL_AI_FREE_STORAGE_BUCKETS = [
  'lt-2gb',
  '2-5gb',
  '5-6gb',
  '6-8gb',
  '8-16gb',
  '16-32gb',
  '32gb-plus',
  'unknown',
] as const;
export type LocalAiFreeStorageBucket = (typeof LOCAL_AI_FREE_STORAGE_BUCKETS)[number];
export const TUNED_ARTIFACT_DEVICE_CLASSES = [
  'android-2-3gb',
  'android-4gb',
  'android-6-8gb',
  'android-8gb-plus',
  'android-unknown',
] as const;
export type TunedArtifactDeviceClass = (typeof TUNED_ARTIFACT_DEVICE_CLASSES)[number];

export type RawDeviceFacts = ReturnType<typeof device.facts>;

export type LocalAiDeviceFacts = {
  manufacturer: string | null;
  model: string | null;
  androidVersion: string | null;
  apiLevel: number | null;
  /**
   * The installed size estimated from the report, not the reported number itself; null if unknown.
   */
  ramClassGb: number | null;
  ramBucket: LocalAiRamBucket;
};

export type LocalAiRamCheck = {
  known: boolean;
  ramClassGb: number | null;
  ramBucket: LocalAiRamBucket;
  minimumRamGb: number;
  /**
   * Also false when the memory is unknown, so read it together with `known`.
   */
  belowMinimum: boolean;
};

/** Phones report slightly less memory than they have. */
const INSTALLED_RAM_GB = [1, 1.5, 2, 3, 4, 6, 8, 10, 12, 16, 18, 24, 32];
/**
 * Lets a report lie slightly above a size without moving to the next: 8.04 still counts as 8,
 * while 8.06 counts as 10.
 */
const TOLERANCE_GB = 0.05;

/**
 * Drops characters outside the list, then joins runs of spaces: '  Acme   Phone!!' becomes 'Acme
 * Phone'. Tabs and line breaks are dropped too, so they don't separate words. A label with nothing
 * left becomes null.
 */
export function sanitizeDeviceLabel(value: unknown, longest = 40): string | null {
  if (typeof value !== 'string') return null;
  const clean = value
    .replace(/[^A-Za-z0-9 ._()+-]/g, '')
    .replace(/\s+/g, ' ')
    .trim();
  // The cut can end on a space, hence the second trim.
  return clean.slice(0, longest).trim() || null;
}

export function estimateInstalledRamClassGb(totalMemoryBytes: unknown): number | null {
  if (typeof totalMemoryBytes !== 'number' || !Number.isFinite(totalMemoryBytes) || totalMemoryBytes <= 0) return null;
  const reported = totalMemoryBytes / 1024 ** 3;
  // Takes the first size that is large enough, so the list must stay in ascending order. A report
  // of 3.6 gives 4; above the last size the number is rounded up, so 33.2 gives 34.
  return INSTALLED_RAM_GB.find((size) => reported <= size + TOLERANCE_GB) ?? Math.ceil(reported);
}

export function bucketRamClass(ramClassGb: number | null): LocalAiRamBucket {
  if (ramClassGb === null) return 'unknown';
  if (ramClassGb < 2) return 'lt-2gb';
  if (ramClassGb < 4) return '2-3gb';
  if (ramClassGb < 6) return '4gb';
  return ramClassGb < LOCAL_AI_MIN_RAM_GB ? '6-8gb' : '8gb-plus';
}

/**
 * There is no class for less than 2 GB, so those phones share the lowest one. The other buckets
 * only get the prefix, and the return type makes the compiler object to a bucket without a
 * matching class.
 */
export function deviceClassForRamBucket(bucket: LocalAiRamBucket): TunedArtifactDeviceClass {
  return bucket === 'lt-2gb' ? 'android-2-3gb' : `android-${bucket}`;
}

/**
 * Compares the estimated size, not the reported one: 7.3 counts as 8 and passes, 5.6 counts as 6
 * and doesn't. Zero, negative or missing memory is unknown and is not called too small.
 */
export function evaluateLocalAiRamRequirement(
  totalMemoryBytes: unknown,
  minimumRamGb = LOCAL_AI_MIN_RAM_GB,
): LocalAiRamCheck {
  const ramClassGb = estimateInstalledRamClassGb(totalMemoryBytes);
  return {
    known: ramClassGb !== null,
    ramClassGb,
    ramBucket: bucketRamClass(ramClassGb),
    minimumRamGb,
    belowMinimum: ramClassGb !== null && ramClassGb < minimumRamGb,
  };
}

/**
 * Counts in units of 1e9 bytes, unlike memory, which uses 1024 ** 3. Zero is a valid amount and
 * falls under 'lt-2gb'; a negative or non-finite number is 'unknown'.
 */
export function bucketFreeStorageBytes(freeBytes: unknown): LocalAiFreeStorageBucket {
  if (typeof freeBytes !== 'number' || !Number.isFinite(freeBytes) || freeBytes < 0) return 'unknown';
  const free = freeBytes / 1e9;
  if (free < 2) return 'lt-2gb';
  if (free < 5) return '2-5gb';
  if (free < 6) return '5-6gb';
  if (free < 8) return '6-8gb';
  if (free < 16) return '8-16gb';
  return free < 32 ? '16-32gb' : '32gb-plus';
}

export function normalizeLocalAiDeviceFacts(raw: RawDeviceFacts): LocalAiDeviceFacts {
  const { ramClassGb, ramBucket } = evaluateLocalAiRamRequirement(raw.totalMemory);
  // A missing level becomes 0, which the range check below turns into null.
  const apiLevel = raw.apiLevel ?? 0;
  return {
    manufacturer: sanitizeDeviceLabel(raw.manufacturer),
    model: sanitizeDeviceLabel(raw.model),
    androidVersion: sanitizeDeviceLabel(raw.osVersion, 16),
    apiLevel: Number.isInteger(apiLevel) && apiLevel >= 1 && apiLevel <= 999 ? apiLevel : null,
    ramClassGb,
    ramBucket,
  };
}

/**
 * Facts that came out unknown are kept as well, so a failed first reading is not repeated by later
 * loads.
 */
let known: LocalAiDeviceFacts | null = null;

/** Read once while the app runs; what can't be read stays unknown. */
export async function loadLocalAiDeviceFacts(): Promise<LocalAiDeviceFacts> {
  // Nothing is awaited between the test and the assignment, so calls made at the same time share
  // one reading.
  known ??= normalizeLocalAiDeviceFacts(readFacts());
  return known;
}

export function getCachedLocalAiDeviceFacts(): LocalAiDeviceFacts | null {
  return known;
}

/** The phone's RAM class in GB, as far as it is known by now. */
export function getCachedRamClass(): { ramClassGb: number | null } {
  // Doesn't start a reading: null can mean not loaded yet as well as unknown.
  return { ramClassGb: known?.ramClassGb ?? null };
}

export async function checkLocalAiRamRequirement(): Promise<LocalAiRamCheck> {
  // Fills the cache for getCachedRamClass on the way. The answer itself comes from a new reading,
  // not from the cache.
  void loadLocalAiDeviceFacts();
  return evaluateLocalAiRamRequirement(readFacts().totalMemory);
}

/** False where the model could not start now. */
export function hasMemoryFor(bytes: number | undefined, contextTokens: number): boolean {
  // A size that is undefined or 0 counts as fitting, and the phone isn't asked.
  return !bytes || localModel.fits({ bytes, contextTokens });
}

export async function readLocalAiFreeStorageBucket(): Promise<LocalAiFreeStorageBucket> {
  // A failed reading becomes null, which the bucket function reports as 'unknown'.
  return bucketFreeStorageBytes(await files.freeBytes().catch(() => null));
}

function readFacts(): RawDeviceFacts {
  try {
    return device.facts();
  } catch {
    // With no fields at all, the labels normalize to null and the memory to 'unknown', so callers
    // need no error path.
    return {};
  }
}
