/*
 * Exercises the appearance control together with its sheet, from the tap to the stored value.
 * Before each test the control is drawn in a real theme provider and its sheet opened, so the
 * tests start at the radio buttons. Delaying or failing the phone's key-value store brings about
 * the saving and error states.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { Storage } from '~/core/storage/settingsStore';
import { SimpleThemeProvider } from '../theme/ThemeProvider';
import { AppearanceControl } from './AppearanceControl';

/**
 * A look's spoken label also holds its description, so looks are found by pattern and modes by
 * their exact name.
 */
const radio = (name: string | RegExp) => screen.getByRole('radio', { name });
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));

beforeEach(async () => {
  await render(
    <SimpleThemeProvider>
      <AppearanceControl />
    </SimpleThemeProvider>,
  );
  // Lets promises started by the first drawing settle before anything is pressed.
  await act(async () => {});
  await press('Appearance: Warm safety, Follow phone');
});

test('a choice shows at once and is kept on the phone', async () => {
  await fireEvent.press(radio(/^Classic/));
  await fireEvent.press(radio('High contrast'));
  expect(radio('High contrast')).toBeChecked();
  expect(screen.getByText('High contrast stays active with either look.')).toBeOnTheScreen();
  await press('Done');
  expect(screen.getByRole('button', { name: 'Appearance: Classic, High contrast' })).toBeOnTheScreen();
  expect(await Storage.getAppearance()).toMatchObject({ theme: 'highContrast', visualStyle: 'classic' });
});

test('while one choice is being saved, another tap does nothing', async () => {
  phone.delay('keyValueStore.set', 50);
  await fireEvent.press(radio('Dark'));
  expect(screen.getByText('Saving…')).toBeOnTheScreen();
  await fireEvent.press(radio('Light'));
  await waitFor(() => expect(screen.queryByText('Saving…')).toBeNull());
  expect(radio('Dark')).toBeChecked();
  // One write shows that the tap on Light was dropped, not queued until Dark was saved.
  expect(phone.calls('keyValueStore.set')).toHaveLength(1);
});

test('a choice that could not be saved is told, and forgotten with the next try', async () => {
  phone.fail('keyValueStore.set', new Error('disk full'));
  await fireEvent.press(radio('Dark'));
  expect(screen.getByRole('alert')).toHaveTextContent('Could not save your appearance. Please try again.');
  expect(radio('Follow phone')).toBeChecked();
  phone.heal();
  await fireEvent.press(radio('Dark'));
  expect(screen.queryByRole('alert')).toBeNull();
  expect(radio('Dark')).toBeChecked();
});
