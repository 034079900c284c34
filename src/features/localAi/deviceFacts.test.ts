/*
 * Checks how raw numbers and labels from the phone become classes and ranges, and what is left
 * when the phone refuses to answer. The first three tests use functions that keep no state. The
 * last one goes through the module's cache and expects it to be empty at first, so no test before
 * it may load the facts.
 */
import { phone } from 'tests/phone';
import {
  bucketFreeStorageBytes,
  checkLocalAiRamRequirement,
  evaluateLocalAiRamRequirement,
  getCachedLocalAiDeviceFacts,
  loadLocalAiDeviceFacts,
  normalizeLocalAiDeviceFacts,
  readLocalAiFreeStorageBucket,
  sanitizeDeviceLabel,
} from './deviceFacts';

const GB = 1024 ** 3;

// 8.04 and 8.06 lie on either side of the tolerance of 0.05, so they become 8 and 10. 33.2 is
// above the largest listed size and is rounded up to 34. 7.3 counts as 8 and so meets the minimum.
test.each<[number | undefined, number | null, string, boolean]>([
  [0.9, 1, 'lt-2gb', true],
  [1.2, 1.5, 'lt-2gb', true],
  [3.6, 4, '4gb', true],
  [5.6, 6, '6-8gb', true],
  [7.3, 8, '8gb-plus', false],
  [8.04, 8, '8gb-plus', false],
  [8.06, 10, '8gb-plus', false],
  [33.2, 34, '8gb-plus', false],
  [0, null, 'unknown', false],
  [-1, null, 'unknown', false],
  [Number.NaN, null, 'unknown', false],
  [undefined, null, 'unknown', false],
])('%s GB of memory count as %s', (gb, ramClassGb, ramBucket, belowMinimum) => {
  const total = gb === undefined ? undefined : gb * GB;
  expect(evaluateLocalAiRamRequirement(total)).toEqual({
    known: ramClassGb !== null,
    ramClassGb,
    ramBucket,
    minimumRamGb: 8,
    belowMinimum,
  });
});

test('names of phones keep only harmless characters', () => {
  expect(sanitizeDeviceLabel('  Acme   Phone!!')).toBe('Acme Phone');
  expect(sanitizeDeviceLabel('好')).toBeNull();
  // The label has 41 characters. The cut at 40 leaves a space at the end, which the second trim
  // takes off.
  expect(sanitizeDeviceLabel(`${'a'.repeat(39)} b`)).toBe('a'.repeat(39));
  expect([0, 1000, 33.5, 34].map((apiLevel) => normalizeLocalAiDeviceFacts({ apiLevel }).apiLevel)).toEqual([
    null,
    null,
    null,
    34,
  ]);
});

test('free storage is told in ranges', () => {
  // A limit belongs to the range above it: 5e9 gives '5-6gb' and 32e9 gives '32gb-plus'.
  expect([0, 2e9, 5e9, 31e9, 32e9, -1, 'x'].map(bucketFreeStorageBytes)).toEqual([
    'lt-2gb',
    '2-5gb',
    '5-6gb',
    '16-32gb',
    '32gb-plus',
    'unknown',
    'unknown',
  ]);
});

test('what the phone does not tell stays unknown, and is asked once', async () => {
  expect(getCachedLocalAiDeviceFacts()).toBeNull();
  phone.fail('device.facts', new Error('no'));
  phone.fail('files.freeBytes', new Error('no'));
  expect(await checkLocalAiRamRequirement()).toMatchObject({ known: false, belowMinimum: false });
  expect(await readLocalAiFreeStorageBucket()).toBe('unknown');
  phone.heal();
  // The check above already filled the cache while the phone was failing, so the unknown facts
  // remain after it has healed.
  expect(await loadLocalAiDeviceFacts()).toMatchObject({ ramBucket: 'unknown', model: null });
  expect(getCachedLocalAiDeviceFacts()).toMatchObject({ ramBucket: 'unknown' });
});
