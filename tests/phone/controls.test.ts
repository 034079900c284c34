/*
 * Checks that stored values and a planned failure are still there after the app's modules are
 * loaded anew.
 */
import { phone } from 'tests/phone';
import { keyValueStore } from '~/phone/keyValueStore';
import { acceptAnyKey } from './storedKeys';

beforeEach(acceptAnyKey);

test('what the phone keeps, and what is wrong with it, outlives a restart of the app', async () => {
  await keyValueStore.set('draft', 'kept');
  // Planned before the restart and for one call: the first `remove` afterwards fails, the second
  // goes through.
  phone.fail('keyValueStore.remove', new Error('disk full'), { times: 1 });
  jest.resetModules();
  const restarted: typeof import('~/phone/keyValueStore') = require('~/phone/keyValueStore');
  // Shows that the module really was loaded again; with the old instance, the rest would prove
  // nothing about a restart.
  expect(restarted.keyValueStore).not.toBe(keyValueStore);
  expect(await restarted.keyValueStore.get('draft')).toBe('kept');
  await expect(restarted.keyValueStore.remove('draft')).rejects.toThrow('disk full');
  await restarted.keyValueStore.remove('draft');
  expect(phone.keyValues.size).toBe(0);
});
