/*
 * Checks the removal of retired keys against a simulated phone, loading the module anew for each
 * start.
 */
import { phone } from 'tests/phone';
import { RETIRED_STORAGE_KEYS } from './removeRetiredRecords';

/** Each test is a start of the app of its own. */
function start() {
  // The module keeps its removal promise in a variable, so only a fresh copy will remove anything
  // again.
  jest.resetModules();
  return jest.requireActual<typeof import('./removeRetiredRecords')>('./removeRetiredRecords');
}

test('retired keys go once per start, and nothing else does', async () => {
  const [retired = ''] = RETIRED_STORAGE_KEYS;
  phone.keyValues.set(retired, 'true').set('kept', 'value');
  const { removeRetiredStorageKeys } = start();

  await removeRetiredStorageKeys();
  expect([...phone.keyValues.keys()]).toEqual(['kept']);

  // The second call returns the settled promise, so a key put back stays.
  phone.keyValues.set(retired, 'true');
  await removeRetiredStorageKeys();
  expect(phone.keyValues.has(retired)).toBe(true);
});

test('a phone that cannot remove them starts all the same', async () => {
  phone.fail('keyValueStore.removeMany', new Error('disk full'));
  await expect(start().removeRetiredStorageKeys()).resolves.toBeUndefined();
});
