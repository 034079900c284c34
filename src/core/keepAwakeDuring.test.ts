/*
 * Two overlapping transfers run while the calculator comes and goes and the app leaves and
 * returns; after each of six steps the fake phone's awake state is recorded.
 */
import { pretendAppState } from 'tests/phone/appState';
import { holdForDecoy, releaseDecoyHold } from './decoyHold';
import { keepAwakeDuring } from './keepAwakeDuring';

/**
 * Phone calls go through an asynchronous queue, so the state is read only after a timer turn.
 */
const settled = () => new Promise((done) => setTimeout(done, 1));

test('the phone stays awake until the last transfer ends, but never behind the calculator', async () => {
  const ends: (() => void)[] = [];
  const transfer = () => keepAwakeDuring(() => new Promise<void>((end) => ends.push(end)));
  const transfers = [transfer(), transfer()];
  const awake: boolean[] = [];
  const steps = [
    () => ends[0]?.(),
    () => holdForDecoy(),
    () => releaseDecoyHold(),
    () => pretendAppState.leave(),
    () => pretendAppState.comeBack(),
    () => ends[1]?.(),
  ];
  for (const step of steps) {
    step();
    await settled();
    awake.push(pretendAppState.isKeptAwake());
  }
  // Ending the first transfer leaves the count at one, hence the leading true.
  expect(awake).toEqual([true, false, true, false, true, false]);
  await Promise.all(transfers);
});
