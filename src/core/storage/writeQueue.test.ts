/*
 * Hands three timed jobs to one queue at once, and checks by a log of begins and ends that they
 * take turns and that the second one's failure doesn't stop the third.
 */
import { createWriteQueue } from './writeQueue';

test('work runs in turn, past a failure that only its own caller hears of', async () => {
  const write = createWriteQueue();
  const seen: string[] = [];
  const slow = (name: string) => async () => {
    seen.push(`${name} begins`);
    // Long enough for an overlap to show in the log.
    await new Promise((resolve) => setTimeout(resolve, 5));
    seen.push(`${name} ends`);
    if (name === 'second') throw new Error('disk full');
    return name;
  };

  const outcomes = await Promise.allSettled([write(slow('first')), write(slow('second')), write(slow('third'))]);

  expect(outcomes).toEqual([
    { status: 'fulfilled', value: 'first' },
    { status: 'rejected', reason: new Error('disk full') },
    { status: 'fulfilled', value: 'third' },
  ]);
  expect(seen).toEqual(['first begins', 'first ends', 'second begins', 'second ends', 'third begins', 'third ends']);
});
