/*
 * Drives the whole tips screen by the accessible names of its buttons and checks saving, copying,
 * calling, searching and the way between the two sheets. Results arrive asynchronously, so most
 * steps wait for a text before the next press.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { renderScreens } from 'tests/renderScreens';
import { restart } from 'tests/restart';
import { links } from '~/phone/links';
import { loadSavedTipIds } from './savedTipsStore';
import { TipsRightsScreen } from './TipsRightsScreen';

/**
 * Many cards have a button whose name starts the same way, so the first match is taken. With no
 * match, getAllByRole throws and the test fails here.
 */
const press = (name: RegExp) => fireEvent.press(screen.getAllByRole('button', { name })[0] as never);
const appears = (text: string) => waitFor(() => expect(screen.getAllByText(text)[0]).toBeTruthy());

test('a guide is saved, copied, and not shown as saved when the phone could not keep it', async () => {
  restart();
  await renderScreens({ TipsRights: TipsRightsScreen });
  await appears('Guide library');
  await press(/^Save: /);
  await appears('Saved on this phone');
  // Asks the store, not the screen, so a mark that was only drawn would not pass.
  expect(await loadSavedTipIds()).toEqual(['1']);
  await press(/^Copy steps: /);
  await appears('Steps copied');

  // Writes fail from here on. The count has to stay at 1, although another save was tried.
  phone.fail('keyValueStore.set', new Error('full'));
  await press(/^Save: /);
  await appears("Couldn't save on this phone. Try again.");
  await appears('Saved (1)');
});

test('a guide’s help lines can be called, its steps are numbered, and its sources lead back to it', async () => {
  const opens = jest.spyOn(links, 'open');
  await renderScreens({ TipsRights: TipsRightsScreen });
  await appears('Guide library');
  await press(/^Open Call 1195/);
  await fireEvent.press(screen.getAllByRole('link', { name: '1195' })[0] as never);
  await waitFor(() => expect(opens).toHaveBeenCalledWith('tel:1195'));
  for (const number of ['1.', '2.', '3.', '4.']) expect(screen.getByText(number)).toBeTruthy();

  const guide = () => screen.queryByLabelText('Close guide details');
  // The details are drawn after the list, so the last match is their button and not a card's.
  await fireEvent.press(screen.getAllByRole('button', { name: /^Sources: Call 1195/ }).at(-1) as never);
  expect(guide()).toBeNull();
  await press(/^Close sources$/);
  expect(guide()).toBeTruthy();
});

test('a search also says that its guides are general information', async () => {
  await renderScreens({ TipsRights: TipsRightsScreen });
  await fireEvent.changeText(await screen.findByPlaceholderText('Search guides'), 'bus');
  // Start here leaves only once the delayed search text counts as a filter, hence the wait.
  await waitFor(() => expect(screen.queryByText('Start here')).toBeNull());
  expect(screen.getByText(/^General information only\./)).toBeTruthy();
});
