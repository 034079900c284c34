/*
 * Asks one and the same function before, during and after a decoy hold, and once the screen is
 * gone.
 */
import { renderHook } from '@testing-library/react-native';
import { holdForDecoy, releaseDecoyHold } from './decoyHold';
import { useIsHere } from './useIsHere';

test('whoever has closed the screen, or sees only the calculator, is not here', async () => {
  const { result, unmount } = await renderHook(useIsHere);
  // Kept from the first render, as code waiting on an `await` would keep it.
  const isHere = result.current;
  expect(isHere()).toBe(true);
  holdForDecoy();
  expect(isHere()).toBe(false);
  releaseDecoyHold();
  expect(isHere()).toBe(true);
  await unmount();
  expect(isHere()).toBe(false);
});
