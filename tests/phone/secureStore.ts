import type { SecureStore } from '../../src/phone/contracts';
import { lasting, onReset, operation } from './controls';

/** By "service/key"; the service is "default" when none is named. */
export const secureItems = lasting('secureStore', () => new Map<string, string>());

export const secureStore: SecureStore = {
  isAvailable: () => operation('secureStore.isAvailable', [], () => true),
  get: (key, service) =>
    operation('secureStore.get', given(key, service), () => secureItems.get(address(key, service)) ?? null),
  set: (key, value, service) =>
    operation('secureStore.set', given(key, value, service), () => {
      secureItems.set(address(key, service), value);
    }),
  remove: (key, service) =>
    operation('secureStore.remove', given(key, service), () => {
      secureItems.delete(address(key, service));
    }),
};

function address(key: string, service?: string) {
  if (!/^[\w.-]+$/.test(key)) throw new Error(`Invalid key provided to SecureStore: ${key}`);
  // A service that someone names "default" is another one than the phone's own.
  return `${service === 'default' ? '"default"' : (service ?? 'default')}/${key}`;
}

/** The arguments as the caller wrote them, without the service that was left out. */
function given(...args: (string | undefined)[]) {
  return args.filter((arg) => arg !== undefined);
}

onReset(() => secureItems.clear());
