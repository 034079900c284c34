/*
 * Drives the toast stack through the real provider and checks what is on screen and what is read
 * aloud. Before each test a provider is rendered under fake timers, and a small component inside
 * it hands the controller to the tests. They show notices, move the clock, resize the window or
 * send the app away, and then compare the titles from top to bottom. How many cards fit depends on
 * the window, so tests that need a certain number set its size first and put it back at the end.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { StyleSheet } from 'react-native';
import { phone } from 'tests/phone';
import { pretendAppearance } from 'tests/phone/appearance';
import { pretendAppState } from 'tests/phone/appState';
import { runAppReset } from '~/core/appReset';
import { holdForDecoy, releaseDecoyHold } from '~/core/decoyHold';
import { notificationCenter } from '~/core/notices/notificationCenter';
import { runQuickExitClear } from '~/core/quickExitClearers';
import { typography } from '../theme/tokens';
import { ToastProvider, useToast } from './Toast';
import type { ToastController } from './toastStack';

/**
 * Filled whenever Holder renders, so that tests can call the controller from outside React. It is
 * usable once beforeEach has rendered.
 */
let toast: ToastController;

function Holder() {
  toast = useToast();
  return null;
}

/**
 * Finds notices by their first word, so each title in these tests has to begin with "Toast". A
 * title that does not would be missed without any error.
 */
const shown = () => screen.queryAllByText(/^Toast/).map((text) => text.props.children);
const said = () => phone.calls('accessibility.announce').flat();
/**
 * Shows all titles within one act, so they arrive at the same moment of the fake clock.
 */
const show = (...titles: string[]) =>
  act(() => {
    for (const title of titles) toast.show({ title });
  });

beforeEach(async () => {
  // Before the render, so that whatever timers the provider starts are fake ones as well.
  jest.useFakeTimers();
  await render(
    <ToastProvider>
      <Holder />
    </ToastProvider>,
  );
});
afterEach(() => {
  // Here and not in the test that sets the hold, so that it is released even if that test fails
  // halfway.
  releaseDecoyHold();
  jest.useRealTimers();
});

test('the newest stand on top, four at most, each until its time is up', async () => {
  // Three tenths of 1400 are 420, and with 96 for a card that gives 4.375, so four cards fit.
  await act(() => pretendAppearance.resize({ width: 800, height: 1400, fontScale: 1 }));
  await show('Toast 1', 'Toast 2', 'Toast 3');
  await act(() => jest.advanceTimersByTime(1000));
  await show('Toast 4', 'Toast 5');
  expect(shown()).toEqual(['Toast 5', 'Toast 4', 'Toast 3', 'Toast 2']);
  // Toasts 2 and 3 have now stood for 2500 ms and are over. Toasts 4 and 5 have stood for 1500 ms
  // and remain.
  await act(() => jest.advanceTimersByTime(1500));
  expect(shown()).toEqual(['Toast 5', 'Toast 4']);
  await fireEvent.press(screen.getAllByRole('button', { name: 'Dismiss notification' })[0] as never);
  expect(shown()).toEqual(['Toast 4']);
  await act(() => pretendAppearance.resize({ width: 360, height: 800, fontScale: 1 }));
});

test('what is told again stands there once', async () => {
  // The repeated notice moves to the top as the newest and does not appear a second time.
  await show('Toast 1', 'Toast 2', 'Toast 1');
  expect(shown()).toEqual(['Toast 1', 'Toast 2']);
});

test('a long text stays until a slow reader is through', async () => {
  const message = 'The microphone was not allowed. You can turn this on later in Settings.';
  await act(() => void toast.show({ title: 'Toast', message }));
  await act(() => jest.advanceTimersByTime(6000));
  expect(shown()).toEqual(['Toast']);
  await act(() => jest.advanceTimersByTime(2000));
  expect(shown()).toEqual([]);
});

test('who goes on with something else has read the good news, and keeps the bad', async () => {
  await act(() => {
    toast.show({ title: 'Toast saved, in many words that take long to read', variant: 'success' });
    toast.show({
      title: 'Toast deleted, in many words that take long to read',
      variant: 'warning',
      endsWithScreen: true,
    });
    toast.show({ title: 'Toast not saved, in many words that take long to read', variant: 'error' });
  });
  await act(() => toast.goOn());
  expect(shown()).toHaveLength(2);
  await act(() => jest.advanceTimersByTime(2500));
  // The same call as before, but 2500 ms later. Now the warning has to go as well, and the error
  // alone is kept.
  await act(() => toast.goOn());
  expect(shown()).toEqual(['Toast not saved, in many words that take long to read']);
});

test('a touch takes a notice away and presses nothing below it, but not the second tap on what called it', async () => {
  const touch = { cancelable: true, preventDefault: jest.fn() };
  await show('Toast');
  // The clock has not moved since the notice came, so giveWay returns early: it neither closes the
  // card nor calls preventDefault. The event starts at the text and reaches the handler on the
  // card around it.
  await fireEvent(screen.getByText('Toast'), 'touchEnd', touch);
  expect(shown()).toEqual(['Toast']);
  // In a browser this would also hold back the press on "×".
  expect(touch.preventDefault).not.toHaveBeenCalled();
  // Longer than SECOND_TAP_MS, so the next touch counts as meant for the notice.
  await act(() => jest.advanceTimersByTime(400));
  await fireEvent(screen.getByText('Toast'), 'touchEnd', touch);
  expect(shown()).toEqual([]);
  expect(touch.preventDefault).toHaveBeenCalledTimes(1);
});

test('a duration of nothing at all lasts for one turn', async () => {
  await act(() => {
    // The 0 has to be kept as a real duration. If it were treated as missing, the notice would get
    // a usual reading time and still stand after the timers of 0 ms have run.
    toast.show({ title: 'Toast', duration: 0 });
  });
  expect(shown()).toEqual(['Toast']);
  await act(() => jest.advanceTimersByTime(0));
  expect(shown()).toEqual([]);
});

test('notices from outside the screens appear as toasts', async () => {
  // Goes through the handler that ToastProvider registers in an effect, so the provider has to be
  // mounted before this call.
  await act(() => notificationCenter.notify({ title: 'Toast: saving failed', variant: 'error' }));
  expect(shown()).toEqual(['Toast: saving failed']);
});

test('the buttons and the keyboard at the bottom stay free, and quick exit at the top', async () => {
  await show('Toast');
  type Part = ReturnType<typeof screen.getByText>;
  const isLayer = ({ props }: Part) => StyleSheet.flatten(props.style)?.position === 'absolute';
  let layer: Part | null = screen.getByText('Toast');
  // Climbs from the text to the nearest absolutely placed ancestor, which is the layer that holds
  // the cards. Its top and bottom tell where the notices stand.
  while (layer && !isLayer(layer)) layer = layer.parent;
  const { top, bottom } = StyleSheet.flatten(layer?.props.style);
  expect(top).toBeGreaterThanOrEqual(48);
  expect(bottom).toBeUndefined();
});

test('a notice ends with its screen, but not the one that came with the next, nor trouble before it could be read', async () => {
  await show('Toast: saved');
  await act(() => void toast.show({ title: 'Toast: not signed in', variant: 'warning', endsWithScreen: true }));
  await act(() => void toast.show({ title: 'Toast: not sent', variant: 'error' }));
  await act(() => jest.advanceTimersByTime(1500));
  await show('Toast: next');
  // Both older notices go, the warning because it was shown with endsWithScreen. "Toast: next" has
  // only just come, and the error has had 1500 ms, too short to be read.
  await act(() => toast.leaveScreen());
  expect(shown()).toEqual(['Toast: next', 'Toast: not sent']);
});

test('good news from just before the tap that leads on stays behind, and trouble comes along', async () => {
  await show('Toast: photo added');
  await act(() => void toast.show({ title: 'Toast: photo not saved', variant: 'error' }));
  await act(() => jest.advanceTimersByTime(600));
  // The order matters: the tap comes first, then the news of its result, then the screen closes.
  // "Photo added" is 600 ms old at the tap and must not follow to the next screen.
  await act(() => toast.goOn());
  await show('Toast: report saved');
  await act(() => toast.leaveScreen());
  expect(shown()).toEqual(['Toast: report saved', 'Toast: photo not saved']);
});

test('in large type one has the room for itself: the newest, then what went wrong until it could be read', async () => {
  // The room is 0.3 × 640 = 192. Type counts as 1.3 at most, so a card needs 96 × 1.3 = 124.8, and
  // only one fits.
  await act(() => pretendAppearance.resize({ width: 320, height: 640, fontScale: 2 }));
  await show('Toast 1');
  await act(() => void toast.show({ title: 'Toast: not sent', variant: 'warning' }));
  await act(() => jest.advanceTimersByTime(1000));
  await show('Toast 2');
  expect(shown()).toEqual(['Toast 2']);
  // Toast 2 is over and makes room for the warning, which is still there 6000 ms after it came.
  await act(() => jest.advanceTimersByTime(5000));
  expect(shown()).toEqual(['Toast: not sent']);
  await act(() => jest.advanceTimersByTime(5000));
  expect(shown()).toEqual([]);
  await show('Toast 1');
  await act(() => void toast.show({ title: 'Toast: not sent', variant: 'warning' }));
  await show('Toast 2');
  // The newest comes first, then the trouble, then the rest. Closing one card brings up the next.
  for (const next of ['Toast 2', 'Toast: not sent', 'Toast 1']) {
    expect(shown()).toEqual([next]);
    await fireEvent.press(screen.getByRole('button', { name: 'Dismiss notification' }));
  }
  await act(() => pretendAppearance.resize({ width: 360, height: 800, fontScale: 1 }));
});

test('on a small phone two notices have room for a title and three lines each', async () => {
  // The room is again 192, and at normal type size two cards of 96 fit exactly.
  await act(() => pretendAppearance.resize({ width: 360, height: 640, fontScale: 1 }));
  await show('Toast 1', 'Toast 2');
  for (const title of shown()) {
    let texts = screen.getByText(title).parent;
    while (texts && texts.type !== 'RCTScrollView') texts = texts.parent;
    // One title line, the gap of 2 between the texts, and three lines of the message.
    const needed = typography.bodyS.lineHeight + 2 + 3 * typography.caption.lineHeight;
    expect(StyleSheet.flatten(texts?.props.style).maxHeight).toBeGreaterThanOrEqual(needed);
  }
  await act(() => pretendAppearance.resize({ width: 360, height: 800, fontScale: 1 }));
});

test('what comes while another app is in front is read out once she is back, if it still stands there, and only then', async () => {
  await act(() => pretendAppState.leave());
  await show('Toast 1', 'Toast 2', 'Toast 3');
  // Closes the lowest card while the app is away. What is left on screen is what has to be read
  // out later.
  await fireEvent.press(screen.getAllByRole('button', { name: 'Dismiss notification' }).at(-1) as never);
  const left = shown();
  // Coming closer is not yet being in front, so nothing may be said at this point.
  await act(() => pretendAppState.comeCloser());
  expect(said()).toEqual([]);
  await act(() => pretendAppState.comeBack());
  expect(said()).toEqual(left);
  await act(() => pretendAppState.leave());
  await act(() => pretendAppState.comeBack());
  expect(said()).toEqual(left);

  await act(() => pretendAppState.leave());
  await show('Toast 4');
  // Clears Toast 4 before the return. Its ReadOut is unmounted with it, so nothing new is said.
  await act(async () => runQuickExitClear());
  await act(() => pretendAppState.comeBack());
  expect(said()).toEqual(left);
});

test('a notice that gives way to a newer one is not read out again when it comes back', async () => {
  await act(() => pretendAppearance.resize({ width: 320, height: 640, fontScale: 2 }));
  await show('Toast 1');
  await show('Toast 2');
  expect(shown()).toEqual(['Toast 2']);
  await fireEvent.press(screen.getByRole('button', { name: 'Dismiss notification' }));
  // Toast 1 is drawn as a new card, but its ReadOut stayed mounted all the time. The effect does
  // not run again, so it is announced once.
  expect(shown()).toEqual(['Toast 1']);
  expect(said()).toEqual(['Toast 1', 'Toast 2']);
  await act(() => pretendAppearance.resize({ width: 360, height: 800, fontScale: 1 }));
});

test('nothing shows while the calculator hides the app', async () => {
  holdForDecoy();
  await show('Toast');
  expect(shown()).toEqual([]);
});

// Two separate routes lead to the controller's clear: the provider registers it for quick exit and
// hands it to useAppReset for signing out.
test.each([
  ['quick exit', () => runQuickExitClear()],
  ['signing out', () => runAppReset('sign-out')],
])('%s clears what is on screen', async (_, leave) => {
  await show('Toast 1', 'Toast 2');
  await act(async () => leave());
  expect(shown()).toEqual([]);
});
