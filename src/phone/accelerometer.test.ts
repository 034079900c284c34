/*
 * Moves a pretended sensor every 10 ms under fake timers and counts the samples that
 * `accelerometer.listen` lets through, before and after the clock jumps back by a day.
 */
import { pretendAccelerometer } from 'tests/phone/accelerometer';
import { accelerometer } from './accelerometer';

beforeEach(() => jest.useFakeTimers({ now: Date.parse('2026-03-02T20:00:00Z') }));
afterEach(() => jest.useRealTimers());

test('samples go on coming after somebody has set the clock back', () => {
  const heard = jest.fn();
  const moveFor = (ms: number) => {
    heard.mockClear();
    for (let time = 0; time < ms; time += 10) {
      jest.advanceTimersByTime(10);
      pretendAccelerometer.move({ x: 0, y: 0, z: 1 });
    }
    return heard.mock.calls.length;
  };
  const stop = accelerometer.listen(50, heard);
  // 300 moves in 3000 ms, but at one sample per 50 ms no more than 60 may arrive.
  expect(moveFor(3000)).toBeLessThanOrEqual(60);
  jest.setSystemTime(Date.parse('2026-03-01T20:00:00Z'));
  // Not judged: the one-second silence timer first needs time to fire after the jump.
  moveFor(2000);
  expect(moveFor(1000)).toBeGreaterThan(10);
  expect(moveFor(1000)).toBeLessThanOrEqual(20);

  stop();
  jest.setSystemTime(Date.parse('2026-02-28T20:00:00Z'));
  accelerometer.listen(50, heard);
  expect(moveFor(1000)).toBeGreaterThan(10);
});
