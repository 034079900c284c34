/*
 * Runs the whole screen against a simulated phone and network, and checks what a person sees and
 * which links the phone was asked to open.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { setNetwork } from 'tests/phone/network';
import { renderScreens } from 'tests/renderScreens';
import { LearnScreen } from './LearnScreen';

/**
 * Takes the first match, as several buttons may share a name. A plain string has to match the full
 * name, so 'Open' finds the dialog's button and not "Open The 5-4-3-2-1 Method".
 */
const press = (name: string | RegExp) => fireEvent.press(screen.getAllByRole('button', { name })[0] as never);
const appears = (text: string | RegExp) => waitFor(() => expect(screen.getAllByText(text)[0]).toBeTruthy());

test('a video is opened only once the person agrees to leave', async () => {
  await renderScreens({ Landing: LearnScreen });
  await press(/^Open The 5-4-3-2-1 Method/);
  await appears('Open YouTube?');
  await press('Cancel');
  await waitFor(() => expect(screen.queryByText('Open YouTube?')).toBeNull());
  // Cancelling must leave no trace of an opened link.
  expect(phone.calls('links.open')).toEqual([]);

  await press(/^Open The 5-4-3-2-1 Method/);
  await appears('Open YouTube?');
  await press('Open');
  await waitFor(() => expect(phone.calls('links.open')).toHaveLength(1));

  // Comes last, because the earlier steps need a connection.
  await act(async () => setNetwork({ isConnected: false, isInternetReachable: false }));
  await press(/^Open The 5-4-3-2-1 Method/);
  await appears("You're offline");
});

test('search finds nothing, and the way back is one press', async () => {
  await renderScreens({ Landing: LearnScreen });
  await fireEvent.changeText(screen.getByLabelText('Search topics, providers, videos'), 'zzz');
  await appears('No resources match those filters.');
  await press('Clear filters');
  await appears('Start here');
});
