/*
 * Keeps the app's records in a map that outlasts a restart and that tests can read or fill
 * directly. Both ways of writing pass each pair to `noteRecord` before storing it.
 */
import type { KeyValueStore } from '~/phone/contracts';
import { lasting, onReset, operation } from './controls';
import { noteRecord } from './storedKeys';

export const keyValues = lasting('keyValueStore', () => new Map<string, string>());

export const keyValueStore: KeyValueStore = {
  // Only a missing key gives null; an empty string is returned as it is.
  get: (key) => operation('keyValueStore.get', [key], () => keyValues.get(key) ?? null),
  set: (key, value) =>
    operation('keyValueStore.set', [key, value], () => {
      noteRecord(key, value);
      keyValues.set(key, value);
    }),
  remove: (key) =>
    operation('keyValueStore.remove', [key], () => {
      keyValues.delete(key);
    }),
  keys: () => operation('keyValueStore.keys', [], () => [...keyValues.keys()]),
  setMany: (pairs) =>
    operation('keyValueStore.setMany', [pairs], () => {
      // Pairs are stored in order, so of two with the same key the later one stays.
      for (const [key, value] of pairs) {
        noteRecord(key, value);
        keyValues.set(key, value);
      }
    }),
  purge: () => operation('keyValueStore.purge', [], () => {}),
  removeMany: (keys) =>
    operation('keyValueStore.removeMany', [keys], () => {
      for (const key of keys) keyValues.delete(key);
    }),
};

onReset(() => keyValues.clear());
