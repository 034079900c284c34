/*
 * Sends four notices around handler changes and a decoy hold, and expects just one to arrive.
 */
import { holdForDecoy, releaseDecoyHold } from '../decoyHold';
import { notificationCenter } from './notificationCenter';

// The hold is module state, so it must be released even when the test fails halfway.
afterEach(releaseDecoyHold);

test('a notice reaches the last handler at once, and nobody later or behind the calculator', () => {
  const [first, last] = [jest.fn(), jest.fn()];
  notificationCenter.notify({ title: 'too early' });
  notificationCenter.setHandler(first);
  notificationCenter.setHandler(last);
  notificationCenter.notify({ title: 'Saved', variant: 'success' });
  holdForDecoy();
  notificationCenter.notify({ title: 'over the calculator' });
  releaseDecoyHold();
  notificationCenter.clearHandler();
  notificationCenter.notify({ title: 'too late' });
  // `first` was replaced before anything could reach it.
  expect([first.mock.calls, last.mock.calls]).toEqual([[], [[{ title: 'Saved', variant: 'success' }]]]);
});
