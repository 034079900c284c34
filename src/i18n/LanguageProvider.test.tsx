/*
 * Runs the language provider against a fake phone store that can hold values or fail. Whatever is
 * saved or broken, the app has to end up with a language it offers.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { LanguageProvider, useLanguage } from './LanguageProvider';

const KEY = 'kora_lune_language_preference';

async function renderLanguage() {
  const { result } = await renderHook(useLanguage, { wrapper: LanguageProvider });
  // Before this the code is the default anyway, so a test that didn't wait would pass without the
  // saved value being read.
  await waitFor(() => expect(result.current.isHydrated).toBe(true));
  return result;
}

test.each([undefined, '', 'sw', 'garbage'])('a saved %p opens in English', async (saved) => {
  // Undefined leaves the key out of the store, which differs from an empty value.
  if (saved !== undefined) phone.keyValues.set(KEY, saved);
  expect((await renderLanguage()).current.languageCode).toBe('en');
});

test('a phone that cannot read or save the choice still gives a language', async () => {
  phone.fail('keyValueStore.get', new Error('disk'));
  phone.fail('keyValueStore.set', new Error('disk full'));
  const language = await renderLanguage();
  // A failed save still resolves true, because the language is applied for this run.
  await act(async () => expect(await language.current.setLanguage('en')).toBe(true));
  expect(language.current.languageCode).toBe('en');
});

test('only a language that is offered is applied and saved', async () => {
  const language = await renderLanguage();
  await act(async () => {
    expect(await language.current.setLanguage('sw')).toBe(false);
    expect(await language.current.setLanguage('fr')).toBe(false);
  });
  // A refused code returns before saving, so it leaves no key behind.
  expect(phone.keyValues.has(KEY)).toBe(false);
  await act(async () => expect(await language.current.setLanguage('en')).toBe(true));
  expect(phone.keyValues.get(KEY)).toBe('en');
});
