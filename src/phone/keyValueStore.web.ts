/*
 * Keeps the preview's key-value pairs in the browser store. Setting or removing one key goes
 * through the batch call, so that writing and deleting each have one place.
 */
import type { KeyValueStore } from './contracts';
import { inBrowserStore } from './shared/browserStore';

// Not localStorage, which is too small for drafts.
export const keyValueStore: KeyValueStore = {
  // An absent key gives undefined, which callers get as null.
  get: async (key) => (await inBrowserStore<string>('keyValues', 'readonly', (store) => store.get(key))) ?? null,
  set: (key, value) => keyValueStore.setMany([[key, value]]),
  remove: (key) => keyValueStore.removeMany([key]),
  keys: async () => ((await inBrowserStore('keyValues', 'readonly', (store) => store.getAllKeys())) ?? []).map(String),
  setMany: (pairs) =>
    inBrowserStore('keyValues', 'readwrite', (store) => {
      // Puts run in order, so for a key given twice the later value stays.
      for (const [key, value] of pairs) store.put(value, key);
      return undefined;
    }),
  purge: async () => {},
  removeMany: (keys) =>
    inBrowserStore('keyValues', 'readwrite', (store) => {
      for (const key of keys) store.delete(key);
      return undefined;
    }),
};
