import type { SecureStore } from '~/phone/contracts';
import { lasting, onReset, operation, operationNow } from './controls';
import { noteItem } from './storedKeys';

/** What the app reads, by "service/key"; the service is "default" when none is named. */
export const secureItems = lasting('secureStore', () => new Map<string, string>());

/** One key per service in the keystore. An item opens only with the key that sealed it. */
const keystore = lasting('secureStore.keystore', () => new Map<string, number>());
const seals = lasting('secureStore.seals', () => new Map<string, { value: string; keystoreKey: number }>());

/**
 * Beside what fails openly, Android's store has three bad habits. A test asks for them with `phone.fail`:
 * "keystore.find": the keystore does not answer. A read then deletes the item and finds nothing, and a write replaces the
 * service's key, so that no older item of the service opens any more.
 * "keystore.use": a passing trouble is called a key that is gone for good. A read finds nothing, a write replaces the key.
 * "secureStore.commit": the disk is full. The store takes the change back.
 */
export const secureStore: SecureStore = {
  isAvailable: () => operation('secureStore.isAvailable', [], () => true),
  get: (key, service) =>
    operation('secureStore.get', given(key, service), () => {
      const item = address(key, service);
      const value = secureItems.get(item);
      if (value === undefined) return null;
      const seal = seals.get(item);
      const isOpen = seal?.value !== value || seal.keystoreKey === keystoreKey(service);
      if (fails('keystore.find', service) || !isOpen) {
        remove(item);
        return null;
      }
      return fails('keystore.use', service) ? null : value;
    }),
  set: (key, value, service) =>
    operation('secureStore.set', given(key, value, service), () => {
      noteItem(key);
      const isKeyReplaced = fails('keystore.find', service) || fails('keystore.use', service);
      if (isKeyReplaced) keystore.set(service ?? '', keystoreKey(service) + 1);
      const item = address(key, service);
      seals.set(item, { value, keystoreKey: keystoreKey(service) });
      if (!change(item, value)) throw new Error('Could not write to the disk');
    }),
  remove: (key, service) => operation('secureStore.remove', given(key, service), () => remove(address(key, service))),
};

function remove(item: string) {
  if (!change(item, undefined)) throw new Error('Could not delete the item from SecureStore');
}

const keystoreKey = (service = '') => keystore.get(service) ?? 0;

function fails(name: string, service?: string): boolean {
  try {
    operationNow(name, given(service), () => {});
    return false;
  } catch {
    return true;
  }
}

/** Returns whether it reached the disk. */
function change(item: string, value: string | undefined): boolean {
  if (fails('secureStore.commit')) return false;
  if (value === undefined) secureItems.delete(item);
  else secureItems.set(item, value);
  return true;
}

function address(key: string, service?: string) {
  if (!/^[\w.-]+$/.test(key)) throw new Error(`Invalid key provided to SecureStore: ${key}`);
  // A service that someone names "default" is another one than the phone's own.
  return `${service === 'default' ? '"default"' : (service ?? 'default')}/${key}`;
}

/** The arguments as the caller wrote them, without the service that was left out. */
function given(...args: (string | undefined)[]) {
  return args.filter((arg) => arg !== undefined);
}

onReset(() => {
  for (const memory of [secureItems, keystore, seals]) memory.clear();
});
