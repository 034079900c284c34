/*
 * Keeps the preview's items in the browser's `secureItems` store, each under a name made of its
 * service and key.
 */
import type { SecureStore } from './contracts';
import { inBrowserStore } from './shared/browserStore';

export const secureStore: SecureStore = {
  isAvailable: async () => true,
  // The browser's store gives `undefined` for a missing key; callers get `null`.
  get: async (key, service) =>
    (await inBrowserStore<string>('secureItems', 'readonly', (store) => store.get(address(key, service)))) ?? null,
  async set(key, value, service) {
    await inBrowserStore('secureItems', 'readwrite', (store) => store.put(value, address(key, service)));
  },
  remove: (key, service) => inBrowserStore('secureItems', 'readwrite', (store) => store.delete(address(key, service))),
};

/** Refuses the names that the phone refuses. */
function address(key: string, service?: string) {
  // Runs inside the transaction's work, so a bad or empty name comes back as a rejected promise.
  if (!/^[\w.-]+$/.test(key)) throw new Error(`Invalid key provided to SecureStore: ${key}`);
  // A key can't contain a slash, so `a/b` from service `a` never meets a key stored without a
  // service.
  return service === undefined ? key : `${service}/${key}`;
}
