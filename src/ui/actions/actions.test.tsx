/*
 * Exercises the pressable controls, banners, error views and notices of the UI kit through what a
 * screen reader or a finger would find: roles, names, states and calls. Components are rendered
 * for real and only their callbacks are mocks, so a test passes by what reached a handler. The
 * last two tests run on fake timers, because what they check happens some time after a press or a
 * render.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { Card } from '../cards/Card';
import { ActionSheet } from '../panels/ActionSheet';
import { ListRow } from '../rows/ListRow';
import { Alert } from '../states/Alert';
import { ErrorState } from '../states/StateView';
import { OfflineBanner } from '../states/StatusBanner';
import { Button } from './Button';
import { IconButton } from './IconButton';

test('a button that works or is disabled ignores presses and says why', async () => {
  // One mock serves the four controls that take a handler, so a single check at the end covers
  // them. The Close button gets neither a handler nor `disabled`, and is still expected to be
  // disabled.
  const press = jest.fn();
  await render(
    <>
      <Button title="Save" loading onPress={press} />
      <Button title="Send" disabled onPress={press} />
      <IconButton icon="close" accessibilityLabel="Close" />
      <Card disabled accessibilityLabel="Report" onPress={press} />
      <ListRow title="Language" disabled onPress={press} />
    </>,
  );
  for (const name of ['Save', 'Send', 'Close', 'Report', 'Language']) {
    const button = screen.getByRole('button', { name });
    expect(button).toBeDisabled();
    await fireEvent.press(button);
  }
  expect(press).not.toHaveBeenCalled();
  expect(screen.getByRole('button', { name: 'Save' })).toBeBusy();
});

test('closing a banner does not press it', async () => {
  const press = jest.fn();
  const dismiss = jest.fn();
  // A count of zero is passed on purpose: it is falsy, yet the banner must still show it as "0".
  await render(<OfflineBanner onPress={press} onDismiss={dismiss} queuedCount={0} />);
  await fireEvent.press(screen.getByRole('button', { name: 'Dismiss banner' }));
  // Both counts are compared at once, so a press that leaks from the dismiss button to the banner
  // gives [1, 1] and fails.
  expect([press.mock.calls.length, dismiss.mock.calls.length]).toEqual([0, 1]);
  expect(screen.getByText('0')).toBeVisible();
});

test('an error without a way to retry offers none', async () => {
  await render(<ErrorState details="Code 7" retryLabel="Again" />);
  expect(screen.getByText('Code 7')).toBeVisible();
  expect(screen.queryByRole('button')).toBeNull();
});

describe('with time', () => {
  // The fake clock must be in place before a component renders, or its timers would run on the
  // real one.
  beforeEach(() => jest.useFakeTimers());
  afterEach(() => jest.useRealTimers());

  test('an action starts only after its sheet was asked to close', async () => {
    const events: string[] = [];
    const action = (title: string, disabled = false) => ({ title, disabled, onPress: () => void events.push(title) });
    await render(
      <ActionSheet visible onClose={() => events.push('close')} actions={[action('Copy', true), action('Delete')]} />,
    );
    // Copy is disabled, so this press must leave no trace. If it did, the list below would hold
    // more than the one "close".
    await fireEvent.press(screen.getByRole('button', { name: 'Copy' }));
    await fireEvent.press(screen.getByRole('button', { name: 'Delete' }));
    // No time has passed yet, so the sheet has been asked to close but the action is still
    // waiting.
    expect(events).toEqual(['close']);
    await act(() => jest.advanceTimersByTime(100));
    expect(events).toEqual(['close', 'Delete']);
  });

  test('a notice leaves by itself only where it may be dismissed', async () => {
    const dismiss = jest.fn();
    const keep = jest.fn();
    await render(
      <>
        <Alert dismissible onDismiss={dismiss} autoDismissMs={3000} />
        <Alert onDismiss={keep} autoDismissMs={3000} />
      </>,
    );
    // Ten seconds is well past the 3000 ms of both notices, so the second one stays for lack of
    // `dismissible`, not for lack of time.
    await act(() => jest.advanceTimersByTime(10_000));
    expect([dismiss.mock.calls.length, keep.mock.calls.length]).toEqual([1, 0]);
  });
});
