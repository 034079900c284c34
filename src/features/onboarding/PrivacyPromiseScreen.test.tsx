/*
 * Checks where accepting the privacy promise leads, by looking at the navigation state rather than
 * at calls. `open` puts the promise on top of the landing page with a given intent, and `accept`
 * presses its button. Each test then compares the route that is left.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { renderScreens } from 'tests/renderScreens';
import { PrivacyPromiseScreen } from './PrivacyPromiseScreen';

const accept = () => fireEvent.press(screen.getByRole('button', { name: 'I understand' }));

async function open(intent: 'sign-up' | 'link' = 'sign-up') {
  const container = await renderScreens({ Landing: null, PrivacyPromise: PrivacyPromiseScreen, Auth: null });
  await act(() => container.navigate('PrivacyPromise', { intent }));
  return container;
}

test('accepting leads to where the person was going, in place of the promise', async () => {
  const container = await open();
  await accept();
  await waitFor(() =>
    expect(container.getCurrentRoute()).toMatchObject({ name: 'Auth', params: { action: 'sign-up' } }),
  );
  // The promise is gone from the stack, so going back from `Auth` leads to `Landing`.
  expect(container.getRootState()?.routes.map(({ name }) => name)).toEqual(['Landing', 'Auth']);
});

test('a link from a mail that waited for it gets its page back', async () => {
  const container = await open('link');
  await accept();
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('Landing'));
});

test('whoever goes back while it is saved stays there', async () => {
  const container = await open();
  phone.delay('keyValueStore.set', 100);
  await accept();
  await act(() => container.goBack());
  // Waits well past the 100 ms save, so that a late navigation would show.
  await act(() => new Promise((resolve) => setTimeout(resolve, 250)));
  expect(container.getCurrentRoute()?.name).toBe('Landing');
});
