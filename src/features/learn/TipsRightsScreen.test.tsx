import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { renderScreens } from 'tests/renderScreens';
import { restart } from 'tests/restart';
import { loadSavedTipIds } from './savedTipsStore';
import { TipsRightsScreen } from './TipsRightsScreen';

const press = (name: RegExp) => fireEvent.press(screen.getAllByRole('button', { name })[0] as never);
const appears = (text: string) => waitFor(() => expect(screen.getAllByText(text)[0]).toBeTruthy());

test('a guide is saved, copied, and not shown as saved when the phone could not keep it', async () => {
  restart();
  await renderScreens({ TipsRights: TipsRightsScreen });
  await appears('Guide library');
  await press(/^Save: /);
  await appears('Saved on this phone');
  expect(await loadSavedTipIds()).toEqual(['1']);
  await press(/^Copy steps: /);
  await appears('Steps copied');

  phone.fail('keyValueStore.set', new Error('full'));
  await press(/^Save: /);
  await appears("Couldn't save on this phone. Try again.");
  await appears('Saved (1)');
});

test('a search also says that its guides are general information', async () => {
  await renderScreens({ TipsRights: TipsRightsScreen });
  await fireEvent.changeText(await screen.findByPlaceholderText('Search guides'), 'bus');
  await waitFor(() => expect(screen.queryByText('Start here')).toBeNull());
  expect(screen.getByText(/^General information only\./)).toBeTruthy();
});
