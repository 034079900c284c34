/*
 * Drives the one shared `QuickExitManager` through both of its inputs, the pan responder's
 * handlers and the pretended native touches, and counts how often its listener is told. The
 * manager keeps its settings, its rest and the time of its last exit from test to test. So
 * `beforeEach` moves the clock on, sets a PIN and switches the gesture on before a test begins.
 * Stored settings and their normalisation are covered at the end.
 */
import type { GestureResponderEvent } from 'react-native';
import { phone } from 'tests/phone';
import { pretendOwnerAuthentication } from 'tests/phone/ownerAuthentication';
import { pretendTouches } from 'tests/phone/touches';
import { holdForDecoy, releaseDecoyHold } from '~/core/decoyHold';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { QUICK_EXIT_CONFIG_KEY } from '~/core/storage/storageKeys';
import { setCachedVibrationCues } from '~/core/vibrationCues';
import { armQuickExit } from './armQuickExit';
import { readDecoyFacts } from './decoyFacts';
import { normalizeConfig, QuickExitManager } from './QuickExitManager';

const manager = QuickExitManager.getInstance();
const { panHandlers } = manager.getPanResponder();
const exits = jest.fn();
manager.addListener(exits);

/**
 * The spy reads this variable at each call, so a test moves the time by adding to it. The 5000 ms
 * before each test exceed the 1000 ms between two exits, so an exit in one test can't swallow the
 * first in the next.
 */
let now = 1_000_000;
beforeEach(async () => {
  jest.spyOn(performance, 'now').mockImplementation(() => now);
  now += 5000;
  exits.mockClear();
  setCachedVibrationCues(true);
  // An earlier test has perhaps told it that there is none.
  await DecoyPinManager.getInstance().setPinConfig('0482', false);
  // Also ends a rest that `disable` began, and puts "swipe-down" back where a test had stored
  // another gesture.
  await manager.setEnabled(true);
});
afterEach(() => {
  releaseDecoyHold();
  jest.restoreAllMocks();
});

/** Fingers side by side, as React Native reports them. */
function touch(count: number, from: { x: number; y: number }, to: { x: number; y: number }, time: number) {
  // React Native works out dx and dy from the previous and current places of the fingers. All of
  // them shift by the same amount, so their average moves exactly as far as one finger does.
  const touchBank = Array.from({ length: count }, (_, finger) => ({
    touchActive: true,
    startPageX: from.x + finger * 80,
    startPageY: from.y,
    startTimeStamp: 1,
    previousPageX: from.x + finger * 80,
    previousPageY: from.y,
    previousTimeStamp: time - 1,
    currentPageX: to.x + finger * 80,
    currentPageY: to.y,
    currentTimeStamp: time,
  }));
  return {
    nativeEvent: { touches: touchBank },
    touchHistory: { touchBank, numberActiveTouches: count, indexOfSingleActiveTouch: 0, mostRecentTimeStamp: time },
  } as unknown as GestureResponderEvent;
}

/** False when the gesture did not even take the touches. */
function swipe(fingers: number, moves: [x: number, y: number][]): boolean {
  // The moves are offsets from this starting point, not from one another: [51, 200] and then [20,
  // 210] ends 20 aside and 210 down.
  let at = { x: 100, y: 100 };
  const start = touch(fingers, at, at, 1);
  if (!panHandlers.onStartShouldSetResponderCapture?.(start)) return false;
  // Granting sets dx and dy back to zero, so a swipe doesn't begin with the distance of the one
  // before.
  panHandlers.onResponderGrant?.(start);
  moves.forEach(([x, y], index) => {
    const to = { x: 100 + x, y: 100 + y };
    // The start has time 1, and the moves count on from 2. React Native skips a move whose time it
    // has already dealt with, so they must differ.
    panHandlers.onResponderMove?.(touch(fingers, at, to, index + 2));
    at = to;
  });
  panHandlers.onResponderRelease?.(touch(0, at, at, 100));
  return true;
}

// With the default sensitivity of 100, dy must be more than 100 and dx at most 50 either way. What
// counts is where the fingers are at a move, not their path: at [51, 200] they are too far aside,
// and at [20, 210] the same swipe triggers.
test.each<[string, [number, number][], number]>([
  ['101 points down and 50 aside', [[50, 101]], 1],
  ['100 points down', [[0, 100]], 0],
  ['51 points aside', [[51, 200]], 0],
  [
    'aside and back',
    [
      [51, 200],
      [20, 210],
    ],
    1,
  ],
  ['up', [[0, -200]], 0],
])('two fingers %s', (_name, moves, times) => {
  // The touches are taken by the number of fingers alone, before a direction is known, so this is
  // true for the rows without an exit too.
  expect(swipe(2, moves)).toBe(true);
  expect(exits).toHaveBeenCalledTimes(times);
});

test('one finger scrolls as ever', () => {
  expect(swipe(1, [[0, 300]])).toBe(false);
});

// These touches bypass the pan responder and reach the manager through `onFingersMoved`. The first
// has too few fingers, the second is 60 aside where 50 is the limit, and the third passes at 101
// down.
test('the swipe also counts where a list below it scrolls and keeps the touches', () => {
  pretendTouches.move({ fingers: 1, dx: 0, dy: 200 });
  pretendTouches.move({ fingers: 2, dx: 60, dy: 200 });
  expect(exits).not.toHaveBeenCalled();
  pretendTouches.move({ fingers: 2, dx: 0, dy: 101 });
  expect(exits).toHaveBeenCalledTimes(1);
});

// All three moves lie beyond 100, so each tries to trigger, and the spacing lets one through. A
// refused try doesn't restart the wait: the second swipe at 999 ms is dropped, and the third, 1000
// ms after the first, counts.
test('a long swipe leaves once, and the next one a second later again', () => {
  const long: [number, number][] = [120, 160, 200].map((y) => [0, y]);
  swipe(2, long);
  now += 999;
  swipe(2, long);
  expect(exits).toHaveBeenCalledTimes(1);
  now += 1;
  swipe(2, long);
  expect(exits).toHaveBeenCalledTimes(2);
});

// The exit is checked without awaiting anything, so it must have been told in the same run as the
// move. The rejected vibration is swallowed in `buzz`.
test('leaving waits for no haptic, not even for one that fails', () => {
  phone.fail('haptics.impact', new Error('no motor'));
  swipe(2, [[0, 200]]);
  expect(exits).toHaveBeenCalledTimes(1);
  expect(phone.calls('haptics.impact')).toEqual([['medium']]);
});

test('over the calculator the gesture does nothing that could be felt', () => {
  holdForDecoy();
  expect(swipe(2, [[0, 200]])).toBe(false);
  expect(phone.calls('haptics.impact')).toEqual([]);
});

// Reading ends the rest before the store is asked. As the read fails, the settings in force stay,
// and those were switched on in `beforeEach`.
test('a gesture that rests works again once its settings are read, also where that fails', async () => {
  manager.disable();
  expect(swipe(2, [[0, 200]])).toBe(false);
  phone.fail('keyValueStore.get', new Error('database is locked'), { when: (key) => key === QUICK_EXIT_CONFIG_KEY });
  await manager.rehydrateFromStorage();
  expect(swipe(2, [[0, 200]])).toBe(true);
});

// A request passes the same check for PIN and calculator as the gesture. The refused one leaves
// the time of the last exit alone, so the next may follow at once.
test('quick exit can be asked for, but not over the calculator', () => {
  holdForDecoy();
  manager.requestQuickExit();
  expect([exits.mock.calls, phone.calls('haptics.impact')]).toEqual([[], []]);
  releaseDecoyHold();
  manager.requestQuickExit();
  expect(exits).toHaveBeenCalledTimes(1);
});

test('what is chosen holds for the next start, and for now even when it cannot be saved', async () => {
  await manager.rehydrateFromStorage();
  expect(swipe(2, [[0, 200]])).toBe(true);

  // The manager changes its settings in memory before it writes them. The promise therefore
  // rejects while the gesture is already off.
  phone.fail('keyValueStore.set', new Error('disk full'));
  await expect(manager.setEnabled(false)).rejects.toThrow('disk full');
  expect(swipe(2, [[0, 200]])).toBe(false);
});

test.each([
  ['works again as soon as the keystore can be read', 'unreadable', true],
  ['is off where nobody could come back', 'none', false],
])('the gesture %s', async (_name, status, works) => {
  if (status === 'unreadable') phone.fail('secureStore.get', new Error('keystore busy'));
  else await DecoyPinManager.getInstance().clearPinConfig();
  expect(await armQuickExit()).toBe(status);
  // Nothing arms the gesture again after this, so a keystore that was merely unreadable must not
  // have switched it off.
  phone.heal();
  expect(swipe(2, [[0, 200]])).toBe(works);
});

// A PIN that can't be used for want of a screen lock counts as "none", though it is stored. Arming
// again finds the lock.
test('the gesture waits for the screen lock that the PIN needs', async () => {
  await DecoyPinManager.getInstance().setPinConfig('0482', true);
  pretendOwnerAuthentication.withoutLock();
  expect(await armQuickExit()).toBe('none');
  expect(swipe(2, [[0, 200]])).toBe(false);
  pretendOwnerAuthentication.withLock();
  expect(await armQuickExit()).toBe('usable');
  expect(swipe(2, [[0, 200]])).toBe(true);
});

test('a stored "double-tap" is off until somebody switches the gesture on', async () => {
  // Written past the manager, whose memory still has the swipe switched on. The facts must follow
  // what is stored.
  phone.keyValues.set(QUICK_EXIT_CONFIG_KEY, JSON.stringify({ enabled: true, gestureType: 'double-tap' }));
  expect((await readDecoyFacts()).isGestureOn).toBe(false);
  await manager.setEnabled(true);
  expect((await readDecoyFacts()).isGestureOn).toBe(true);
  expect(JSON.parse(phone.keyValues.get(QUICK_EXIT_CONFIG_KEY) ?? '').gestureType).toBe('swipe-down');
  expect(swipe(2, [[0, 200]])).toBe(true);
});

// An absent entry is read as an empty object, whose missing fields take their defaults. Text that
// can't be parsed gets the same defaults, and in those the gesture is off.
test.each([
  ['no JSON', '{'],
  ['nothing', null],
])('%s stored leaves the gesture off', async (_name, text) => {
  if (text) phone.keyValues.set(QUICK_EXIT_CONFIG_KEY, text);
  else phone.keyValues.delete(QUICK_EXIT_CONFIG_KEY);
  await manager.rehydrateFromStorage();
  expect(swipe(2, [[0, 200]])).toBe(false);
});

// Numbers are rounded down first and then limited: 7.9 becomes 7 and then 5, and 0.5 becomes 0 and
// then 1. A value of the wrong type isn't converted, so '3' gives the default 2. One bad field
// leaves the others as stored, while something that is no object gives all the defaults.
test.each([
  [
    { fingersRequired: 7.9, sensitivity: 10 },
    { fingersRequired: 5, sensitivity: 40 },
  ],
  [
    { fingersRequired: 0.5, sensitivity: 1000 },
    { fingersRequired: 1, sensitivity: 300 },
  ],
  [
    { fingersRequired: '3', sensitivity: null },
    { fingersRequired: 2, sensitivity: 100 },
  ],
  [
    { gestureType: 'tap', enabled: 'yes' },
    { gestureType: 'swipe-down', enabled: false },
  ],
  [{ gestureType: 'double-tap' }, { gestureType: 'double-tap' }],
  ['text', { enabled: false, gestureType: 'swipe-down', fingersRequired: 2, sensitivity: 100, hapticFeedback: true }],
])('stored %j reads as %j', (stored, expected) => {
  expect(normalizeConfig(stored)).toMatchObject(expected);
});
