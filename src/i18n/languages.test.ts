/*
 * Checks which languages are offered and that one failed condition is enough to withhold a
 * language. The first test establishes that the English entry passes; the later ones build on that
 * by altering a copy of it, or the version of its texts.
 */
import {
  APP_LANGUAGES,
  getEnabledLanguageCodes,
  getLanguageByCode,
  getSpeechLocaleForLanguage,
  isLanguageClaimable,
  isLanguageSelectable,
  isLocaleEntryRuntimeApproved,
  normalizeSelectableLanguageCode,
} from './languages';
import { LOCALE_AVAILABILITY_MATRIX, type LocaleAvailabilityEntry } from './localeMatrix';

/**
 * Relies on the matrix listing English first and Kiswahili second.
 */
const [english, kiswahili] = LOCALE_AVAILABILITY_MATRIX.locales as [LocaleAvailabilityEntry, LocaleAvailabilityEntry];

test('English alone is offered; the others say why they are not', () => {
  expect(getEnabledLanguageCodes()).toEqual(['en']);
  expect(
    APP_LANGUAGES.map(({ code, available, unavailableReason }) => [code, available, Boolean(unavailableReason)]),
  ).toEqual([
    ['en', true, false],
    ['sw', false, true],
    ['sh', false, true],
  ]);
  expect([isLanguageSelectable('sw'), isLanguageClaimable('sw'), isLanguageSelectable('EN')]).toEqual([
    false,
    false,
    false,
  ]);
  // Codes are compared exactly, so upper case finds nothing.
  expect(getLanguageByCode('EN')).toBeUndefined();
});

// Each English row breaks a single condition, so the refusal can be put down to it. The Kiswahili
// row is switched on and reviewed, and fails because no approved resource is registered for it.
test.each<[string, LocaleAvailabilityEntry]>([
  ['is switched off', { ...english, productStatus: 'disabled' }],
  ['may not be claimed', { ...english, claimStatus: 'disabled' }],
  ['has another resource', { ...english, resource: 'src/i18n/resources/en.product.v2' }],
  ['is the source language but only "approved"', { ...english, review: { ...english.review, status: 'approved' } }],
  ['has no review id', { ...english, review: { ...english.review, reviewId: '' } }],
  ['has an unreadable review date', { ...english, review: { ...english.review, reviewedAt: 'soon' } }],
  ['was reviewed in part', { ...english, review: { ...english.review, scope: english.review.scope.slice(1) } }],
  [
    'has no texts in this build',
    {
      ...kiswahili,
      productStatus: 'enabled',
      claimStatus: 'enabled',
      review: { ...english.review, status: 'approved' },
    },
  ],
])('a language is not offered when it %s', (_why, entry) => {
  expect(isLocaleEntryRuntimeApproved(entry)).toBe(false);
});

test('texts of another version than the reviewed one make English unavailable', () => {
  // The order matters: languages.ts computes its list at load, so the cache is cleared and the
  // version replaced before it is loaded again. The import at the top keeps its earlier list.
  jest.resetModules();
  jest.doMock('./resources/en.product.v1/version.json', () => ({ resourceVersion: 'product-copy.2099-01-01.1' }));
  const changed = jest.requireActual<typeof import('./languages')>('./languages');
  expect(changed.getEnabledLanguageCodes()).toEqual([]);
});

// A build carries no texts of a language that localeMatrix.ts switches off (metro.config.ts).
test('every code is shown and spoken in English', () => {
  for (const code of ['sw', 'fr', '', undefined]) {
    expect(normalizeSelectableLanguageCode(code)).toBe('en');
    expect(getSpeechLocaleForLanguage(code)).toBe('en-US');
  }
});
