import { openDatabaseAsync } from 'expo-sqlite';
import Storage from 'expo-sqlite/kv-store';
import type { KeyValueStore } from './contracts';

// The library's batch calls write on a second connection that does not wait for locks, so only one call runs at a time.
let last: Promise<unknown> = Promise.resolve();

function inTurn<T>(call: () => Promise<T>): Promise<T> {
  const turn = last.then(call, call);
  last = turn;
  return turn;
}

export const keyValueStore: KeyValueStore = {
  get: (key) => inTurn(() => Storage.getItem(key)),
  set: (key, value) => inTurn(() => Storage.setItem(key, value)),
  remove: (key) => inTurn(() => Storage.removeItem(key)),
  keys: () => inTurn(() => Storage.getAllKeys()),
  setMany: (pairs) => inTurn(() => Storage.multiSet(pairs)),
  removeMany: (keys) => inTurn(() => Storage.multiRemove(keys)),
  // By this name the library opens its own store, on the same connection.
  purge: () => inTurn(async () => (await openDatabaseAsync('ExpoSQLiteStorage')).execAsync('VACUUM')),
};
