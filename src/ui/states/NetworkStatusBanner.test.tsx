/*
 * Checks when the network banner shows, what it offers, and that a change on an open screen shifts
 * nothing. The banner reads its status from a context, so a test renders it with one status and
 * rerenders it with another. A fresh render counts as opening a screen, while a rerender counts as
 * a change on the same one.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import { NOTHING_TO_SEND, type OnlineStatus, OnlineStatusContext } from '~/core/onlineStatus';
import { NetworkStatusBanner } from './NetworkStatusBanner';

const syncNow = jest.fn(async () => true);
const connected: OnlineStatus = { ...NOTHING_TO_SEND, syncNow };
const banner = (status: Partial<OnlineStatus>, place?: 'top' | 'end') => (
  <OnlineStatusContext value={{ ...connected, ...status }}>
    <NetworkStatusBanner place={place} />
  </OnlineStatusContext>
);
/**
 * Finds any of the banner's titles by its first word. Without a banner there is no match, so the
 * result is undefined.
 */
const title = () => screen.queryByText(/^(Offline|Sync|Items)/)?.props.children;

test('tells what waits, and sends it on a press when that is possible', async () => {
  await render(banner({ syncStatus: 'success' }));
  expect(title()).toBeUndefined();

  await screen.rerender(banner({ isOnline: false, queueSize: 3 }));
  expect(title()).toBe('Offline mode');
  expect(screen.getByText('3')).toBeOnTheScreen();
  // Offline there is nothing to press, so the body is plain text and not a button.
  expect(screen.queryByRole('button', { name: /^Offline mode/ })).toBeNull();

  await screen.rerender(banner({ syncStatus: 'error' }));
  expect(title()).toBe('Sync needs attention');
  // NetworkStatusBanner turns a queue of 0 into undefined, which leaves out the pill.
  expect(screen.queryByText('0')).toBeNull();

  await screen.rerender(banner({ queueSize: 1 }));
  await fireEvent.press(screen.getByRole('button', { name: /^Items queued/ }));
  expect(syncNow).toHaveBeenCalledTimes(1);
});

test('stays dismissed only until something changes', async () => {
  await render(banner({ queueSize: 2 }));
  await fireEvent.press(screen.getByRole('button', { name: 'Dismiss banner' }));
  expect(title()).toBeUndefined();
  await screen.rerender(banner({ queueSize: 2 }));
  expect(title()).toBeUndefined();
  await screen.rerender(banner({ queueSize: 3 }));
  expect(title()).toBe('Items queued');
  // Going back to 2 does not hide it again: the change to 3 already cleared what was dismissed.
  await screen.rerender(banner({ queueSize: 2 }));
  expect(title()).toBe('Items queued');
});

test('what changes while a screen is open moves nothing in it', async () => {
  // Offline from the start belongs to the top banner, so the one at the end draws nothing.
  await render(banner({ isOnline: false }, 'end'));
  expect(title()).toBeUndefined();
  await render(banner({}, 'end'));
  await screen.rerender(banner({ isOnline: false }, 'end'));
  expect(title()).toBe('Offline mode');

  await render(banner({ isOnline: false }, 'top'));
  // No real layout happens here. Without this height the top place would have no room to keep and
  // would not say "Online".
  await fireEvent(screen.getByLabelText(/^Offline mode/).parent as never, 'layout', {
    nativeEvent: { layout: { height: 64 } },
  });
  await screen.rerender(banner({}, 'top'));
  expect(title()).toBeUndefined();
  expect(screen.toJSON()).toMatchObject({ props: { style: { height: 64 } } });
  expect(screen.getByText('Online')).toBeOnTheScreen();
});
