import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { Animated } from 'react-native';
import { pretendAccessibility } from 'tests/phone/accessibility';
import { pretendAppState } from 'tests/phone/appState';
import { BrandWordmark } from './BrandWordmark';

/**
 * Eight letter lights and the layer of letters above them. The plain logo has no `onLoad` and
 * isn't counted.
 */
const IMAGES = 9;
let end: ((result: { finished: boolean }) => void) | undefined;
let running = false;
const sweeps = jest.fn();

beforeEach(() => {
  // The mock is shared by the tests, so calls from the one before must not count.
  sweeps.mockClear();
  // This test is about whether the animation runs, not how it looks.
  jest.spyOn(Animated, 'timing').mockImplementation((_, { duration }) => {
    sweeps(duration);
    return {
      start(callback) {
        running = true;
        end = callback;
      },
      stop() {
        running = false;
      },
      reset() {},
    } as Animated.CompositeAnimation;
  });
});
afterEach(() => jest.restoreAllMocks());

/** Waits for the lights, which are loaded a moment later. */
async function showWordmark() {
  await render(<BrandWordmark />);
  // Must stay longer than the 400 ms the component waits before it mounts the lights.
  await act(() => new Promise((resolve) => setTimeout(resolve, 450)));
}

async function loadImages(count: number) {
  const images = screen
    .getByRole('image', { name: 'KoraLune logo' })
    .queryAll((element) => typeof element.props.onLoad === 'function');
  for (const image of images.slice(0, count)) await fireEvent(image, 'load');
}

test('the light passes once, when all of it is there and the person looks on', async () => {
  await showWordmark();
  await loadImages(IMAGES - 1);
  expect(sweeps).not.toHaveBeenCalled();
  // The first eight load a second time here. The component keeps a set of image numbers, so only
  // the ninth is new.
  await loadImages(IMAGES);
  expect(sweeps).toHaveBeenCalledWith(12_800);

  await act(() => pretendAppState.leave());
  expect(running).toBe(false);
  await act(() => pretendAppState.comeBack());
  // The sweep was cut short, so coming back starts another. Once one has finished, as below,
  // coming back starts none.
  expect(sweeps).toHaveBeenCalledTimes(2);

  await act(() => end?.({ finished: true }));
  await act(() => pretendAppState.leave());
  await act(() => pretendAppState.comeBack());
  expect(sweeps).toHaveBeenCalledTimes(2);
});

test('nothing moves for people who asked for less motion', async () => {
  pretendAccessibility.reduceMotion(true);
  await showWordmark();
  await loadImages(IMAGES);
  expect(sweeps).not.toHaveBeenCalled();
});
