/*
 * Runs two lives in a row, each with one area whose timer writes its own key every 50 ms, and
 * expects only the second key to be asked for in the second life. The pretended clock must be
 * further on after it.
 */
import { APPEARANCE_PREFS_KEY, PRIVACY_DELETE_OUTCOME_KEY } from '~/core/storage/storageKeys';
import { type Area, live } from './life';

beforeAll(() => {
  // `setImmediate` stays real because `until` in life.ts waits on it between its steps of the
  // pretended clock.
  jest.useFakeTimers({ doNotFake: ['nextTick', 'queueMicrotask', 'setImmediate'] });
});
afterAll(() => jest.useRealTimers());

/** An app that never stops asking, as one does that sends what waits. */
function restless(key: string, asked: string[]): Area {
  return {
    start() {
      const { keyValueStore } = require('~/phone/keyValueStore') as typeof import('~/phone/keyValueStore');
      setInterval(() => {
        asked.push(key);
        keyValueStore.set(key, 'written').catch(() => {});
      }, 50);
    },
    operations: { wait: () => new Promise((resolve) => setTimeout(resolve, 500)) },
    async check() {
      const { phone } = require('../phone') as typeof import('../phone');
      await new Promise((resolve) => setTimeout(resolve, 500));
      expect([...phone.keyValues.keys()]).toEqual([key]);
    },
  };
}

test('nothing of a life that is over goes on in the next one, and time does', async () => {
  const asked: string[] = [];
  await live(1, () => [restless(APPEARANCE_PREFS_KEY, asked)]);
  const [before, time] = [asked.length, Date.now()];
  await live(2, () => [restless(PRIVACY_DELETE_OUTCOME_KEY, asked)]);
  // A first key found past `before` would come from a timer that outlived its life.
  expect([...new Set(asked.slice(before))]).toEqual([PRIVACY_DELETE_OUTCOME_KEY]);
  expect(Date.now()).toBeGreaterThan(time);
});
