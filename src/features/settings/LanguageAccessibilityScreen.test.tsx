/*
 * Renders the language and accessibility screen on a simulated phone and checks what a person sees
 * after a press, what is stored and which speech locale is picked. Failures are set in the middle
 * of a test, so the steps before them run on a working phone.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { renderScreens } from 'tests/renderScreens';
import { Storage } from '~/core/storage/settingsStore';
import { areVibrationCuesEnabled } from '~/core/vibrationCues';
import { LanguageAccessibility } from './LanguageAccessibilityScreen';
import { resolveSpeechLocale } from './speechLocale';

const appears = (text: string) => waitFor(() => expect(screen.getByText(text)).toBeTruthy());

test('a language without reviewed texts stays out of reach', async () => {
  await renderScreens({ LanguageAccessibility });
  // The row is disabled in its accessibility state only, so the press still reaches the handler
  // and the message can appear.
  await fireEvent.press(screen.getByRole('radio', { name: 'Kiswahili (SW)' }));
  await appears('Language unavailable');
  await fireEvent.press(screen.getByRole('radio', { name: 'English (EN)' }));
  await appears('Language updated');
  // It isn't true any more.
  expect(screen.queryByText('Language unavailable')).toBeNull();
});

test('"Done" leads to Home if a link opened this screen, and nothing stays below', async () => {
  const container = await renderScreens({ LanguageAccessibility, MainTabs: null });
  await fireEvent.press(screen.getByRole('button', { name: 'Done' }));
  // toMatchObject compares the length of arrays too, so a route left under MainTabs would fail
  // here.
  expect(container.getRootState()?.routes).toMatchObject([{ name: 'MainTabs', params: { screen: 'Home' } }]);
});

test('vibration cues are kept, and a phone that cannot keep them says so', async () => {
  await renderScreens({ LanguageAccessibility });
  const toggle = () => fireEvent.press(screen.getByRole('switch', { name: 'Enable haptics' }));
  await toggle();
  await waitFor(async () => expect((await Storage.getSettings()).stealthHapticsEnabled).toBe(false));
  expect(areVibrationCuesEnabled()).toBe(false);
  expect(screen.getByRole('button', { name: 'Test haptic' })).toBeDisabled();

  // Set after the first change was stored, so that only the second one meets the failure.
  phone.fail('secureStore.set', new Error('full'));
  await toggle();
  await appears('This phone could not save the vibration setting. It holds until you close the app.');
});

test('speaks Kiswahili only with a voice that knows it', async () => {
  expect(await resolveSpeechLocale('en')).toEqual({ locale: 'en-US', usedFallback: false });
  // English was resolved before this point. For Kiswahili, a list of voices that cannot be read
  // must lead to the English fallback.
  phone.fail('speech.languages', new Error('no engine'));
  expect(await resolveSpeechLocale('sw')).toEqual({ locale: 'en-US', usedFallback: true });
});
