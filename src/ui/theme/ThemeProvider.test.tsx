/*
 * Runs the provider against a pretended phone and its storage, on fake timers. A component inside
 * it copies both contexts into variables at each render, so the tests read the latest look from
 * there and call its setters as a screen would. Time moves only through `pass`, which decides
 * whether the stored appearance arrives before or after the waiting limit or a choice.
 */
import { act, render } from '@testing-library/react-native';
import { useTheme as useMaterialTheme } from 'react-native-paper/src/core/theming';
import { phone } from 'tests/phone';
import { pretendAppearance } from 'tests/phone/appearance';
import { Storage } from '~/core/storage/settingsStore';
import { SimpleThemeProvider, type ThemeContextValue, useTheme } from './ThemeProvider';

let theme: ThemeContextValue;
let materialTheme: ReturnType<typeof useMaterialTheme>;

function Reader() {
  theme = useTheme();
  materialTheme = useMaterialTheme();
  return null;
}

const open = () =>
  render(
    <SimpleThemeProvider>
      <Reader />
    </SimpleThemeProvider>,
  );
/**
 * The async form also lets promises settle between timers, so `pass(0)` is enough for an undelayed
 * read to arrive.
 */
const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));
/**
 * The choice, the mode that results from it, and the visual style.
 */
const look = () => [theme.theme, theme.mode, theme.visualStyle];

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('follows the phone until the person chooses a mode', async () => {
  await open();
  await pass(0);
  expect(look()).toEqual(['system', 'light', 'warm']);
  await act(() => pretendAppearance.switchPhone('dark'));
  expect(theme).toMatchObject({ mode: 'dark', colorScheme: 'dark', isHighContrast: false });

  await act(() => theme.setTheme('highContrast'));
  // High contrast is a mode of its own but counts as a light scheme, hence the dark bar icons on
  // white below.
  expect(theme).toMatchObject({ mode: 'highContrast', colorScheme: 'light', isHighContrast: true });
  expect(phone.calls('appearance.setBars').at(-1)).toEqual(['#FFFFFF', 'dark']);

  // Back to the phone's own scheme, which the app's choice had covered.
  await act(() => theme.setTheme('system'));
  await pass(250);
  expect(look()).toEqual(['system', 'dark', 'warm']);
});

test('shows what was stored, even when it takes long to read', async () => {
  await Storage.saveAppearance({ theme: 'dark', visualStyle: 'classic' });
  phone.delay('keyValueStore.get', 900);
  await open();
  // The limit is 600 ms and the read takes 900: at 599 the app still waits, at 600 it goes on with
  // the defaults, and 300 later the stored look replaces them.
  await pass(599);
  expect(theme.isThemeHydrated).toBe(false);
  await pass(1);
  expect(theme.isThemeHydrated).toBe(true);
  expect(look()).toEqual(['system', 'light', 'warm']);
  await pass(300);
  expect(look()).toEqual(['dark', 'dark', 'classic']);
  expect(theme.colors.primary).toBe('#CBB5DE');
  expect(materialTheme).toBe(theme.materialTheme);
  expect(materialTheme).toMatchObject({ dark: true, roundness: 14, colors: { primary: '#CBB5DE' } });
});

test('a stored mode that is read late does not undo a choice made meanwhile', async () => {
  const stored = jest.spyOn(Storage, 'getAppearance');
  stored.mockImplementation(
    () => new Promise((resolve) => setTimeout(() => resolve({ theme: 'dark', visualStyle: 'classic' }), 500)),
  );
  await open();
  await act(() => theme.setTheme('light'));
  await pass(500);
  // Each choice is guarded by itself: the mode was chosen, so the stored "dark" is dropped, but
  // the untouched style still becomes "classic".
  expect(look()).toEqual(['light', 'light', 'classic']);
  stored.mockRestore();
});

test('a choice that cannot be saved is not shown', async () => {
  await open();
  await pass(0);
  phone.fail('keyValueStore.set', new Error('disk full'));
  // The setter saves before it applies, so the rejection comes before any state changes.
  await act(() => expect(theme.setTheme('dark')).rejects.toThrow('disk full'));
  await act(() => expect(theme.setVisualStyle('classic')).rejects.toThrow('disk full'));
  expect(look()).toEqual(['system', 'light', 'warm']);
});
