/*
 * Holds the alerts of Android and of the pretended phone to the same rules about questions. Each
 * test asks something, plays the person or the app's state through `device`, and checks the
 * answer: the index of a button, or null for a question that ended without one. Android's side is
 * a small model built on mocks of `Alert` and `AppState`.
 */
import { Alert, AppState } from 'react-native';
import { pretendAlerts, alerts as pretendedAlerts } from 'tests/phone/alerts';
import { pretendAppState } from 'tests/phone/appState';
import { alerts as androidAlerts } from './alerts';
import type { Alerts } from './contracts';

type Dialog = Parameters<Alerts['alert']>;

/** Android's dialogs as far as React Native shows them: one at a time, none in the background. */
const android = {
  alerts: androidAlerts,
  onScreen: undefined as Dialog | undefined,
  listeners: new Set<(state: string) => void>(),
  // The state goes back to 'active' first, since a test may have ended in the background, where
  // the mocked `alert` shows nothing.
  prepare() {
    android.change('active');
    android.onScreen = undefined;
    jest.mocked(AppState.addEventListener).mockImplementation((_event, listener) => {
      android.listeners.add(listener as (state: string) => void);
      return { remove: () => android.listeners.delete(listener as (state: string) => void) } as never;
    });
    jest.spyOn(Alert, 'alert').mockImplementation((...dialog) => {
      // In the background the call is lost without a sign: neither `onPress` nor `onDismiss` will
      // ever come for it.
      if (AppState.currentState !== 'active') return;
      const earlier = android.onScreen;
      android.onScreen = dialog as Dialog;
      // The new dialog is already in place when the replaced one hears that it was dismissed.
      earlier?.[3]?.onDismiss?.();
    });
  },
  change(state: 'active' | 'background') {
    AppState.currentState = state;
    // Goes over a copy, because a listener may remove itself while it is being called.
    for (const listener of [...android.listeners]) listener(state);
  },
  leave: () => android.change('background'),
  comeBack: () => android.change('active'),
  title: () => android.onScreen?.[0],
  // Leaves the dialog in `onScreen`. The next one therefore also calls the `onDismiss` of a
  // question that was already answered, which must not change its answer.
  press: (text: string) => android.onScreen?.[2]?.find((button) => button.text === text)?.onPress?.(),
  dismiss: () => android.onScreen?.[3]?.onDismiss?.(),
};

const inMemory = {
  alerts: pretendedAlerts,
  prepare() {},
  ...pretendAppState,
  title: () => pretendAlerts.onScreen()?.title,
  press: pretendAlerts.press,
  dismiss: pretendAlerts.dismiss,
};

describe.each([
  ['Android', android],
  ['the pretended phone', inMemory],
])('alerts on %s', (_name, device) => {
  const { alerts } = device;
  const choices = [{ text: 'Stay' }, { text: 'Leave' }];
  const ask = (title: string) => alerts.ask(title, '', choices, { dismissible: true });
  const original = alerts.alert;
  beforeEach(() => {
    device.prepare();
  });
  // Two tests put a function that shows nothing in place of `alerts.alert`; the change has to end
  // with the test.
  afterEach(() => {
    alerts.alert = original;
  });

  test('a question gives the pressed button, or null when left', async () => {
    const pressed = ask('Leave?');
    device.press('Leave');
    const left = ask('Leave?');
    device.dismiss();
    // 'Leave' is the second of `choices`, so its index is 1.
    expect([await pressed, await left]).toEqual([1, null]);
  });

  test('a question that a guard drops still gets an answer', async () => {
    alerts.alert = () => {};
    expect(await ask('Leave?')).toBeNull();
  });

  test('a question asked in the background waits until the person is back', async () => {
    device.leave();
    const answer = ask('Recording saved');
    expect(device.title()).toBeUndefined();
    device.comeBack();
    expect(device.title()).toBe('Recording saved');
    device.press('Stay');
    expect(await answer).toBe(0);
  });

  test('a waiting question never shows over the calculator that came up meanwhile', async () => {
    device.leave();
    const answer = ask('Recording saved');
    // Replaced after the question was asked: a waiting question has to look up `alerts.alert` when
    // it shows, not keep the one from before.
    alerts.alert = () => {};
    device.comeBack();
    expect(await answer).toBeNull();
    expect(device.title()).toBeUndefined();
  });

  test('of two questions in the background the later one shows and the earlier one ends', async () => {
    device.leave();
    const earlier = ask('First');
    const later = ask('Second');
    // Awaited before `comeBack`, so the earlier question must end without waiting for the return.
    expect(await earlier).toBeNull();
    device.comeBack();
    device.press('Stay');
    expect(await later).toBe(0);
  });
});
