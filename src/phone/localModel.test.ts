/*
 * Checks that fits follows the free memory, which a replaced native object reports as the test
 * sets it.
 */
import { localModel } from './localModel';

const GB = 1024 ** 3;
/**
 * Jest lets a mock factory use an outer variable only if its name starts with mock.
 */
const mockMemory = { availableMemoryBytes: 0 };
jest.mock('./files', () => ({ files: {} }));
jest.mock('react-native-nitro-modules', () => ({
  NitroModules: {
    hasHybridObject: () => true,
    createHybridObject: () => ({ getMemoryUsage: () => mockMemory }),
  },
}));

test('a phone with 8 GB holds the model only while enough of it is free', () => {
  const fits = [2, 3, 6].map((free) => {
    // Changed in place, because localModel creates its library once and keeps it.
    mockMemory.availableMemoryBytes = free * GB;
    return localModel.fits({ bytes: 2.6 * GB, contextTokens: 2048 });
  });
  expect(fits).toEqual([false, false, true]);
});
