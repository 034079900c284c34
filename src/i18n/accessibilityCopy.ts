/*
 * Holds the texts for the language and accessibility settings, partly from a JSON resource and
 * partly written here. The header is the part with a table by language, and its getter picks the
 * entry.
 */
import { type LanguageTable, normalizeSelectableLanguageCode } from './languages';
import reviewed from './resources/en.product.v1/accessibility.json';

export const ACCESSIBILITY_SCREEN_COPY = {
  contrastHint: 'Applies the contrast setting throughout KoraLune',
  displayModeFailed: 'Could not save display mode. Please try again.',
  displayModeFailedSw: 'Hali ya mwonekano haijahifadhiwa. Tafadhali jaribu tena.',
  vibrationFailed: 'This phone could not save the vibration setting. It holds until you close the app.',
} as const;

/** They exist in English only. */
export const getLanguageAccessibilityCopy = (_languageCode?: string) => reviewed;

/**
 * Left without `as const` so that its type has plain strings. With exact texts as types, the
 * Swahili entry could not match it.
 */
const accessHeaderEn = {
  eyebrow: 'Language and access',
  title: 'Accessibility',
  description: 'Tune language, contrast cues, screen-reader hints, and haptics from one compact control panel.',
  statLanguage: 'Language',
  statTextPreview: 'Text preview',
  statHaptics: 'Haptics',
  hapticsOn: 'On',
  hapticsOff: 'Off',
  fallbackLanguage: 'English',
};
/**
 * Taken from the English texts, so a key added there is demanded of the other languages too.
 */
export type LanguageAccessHeaderCopy = typeof accessHeaderEn;
export const LANGUAGE_ACCESS_HEADER_COPY: LanguageTable<LanguageAccessHeaderCopy> = {
  en: accessHeaderEn,
  sw: {
    eyebrow: 'Lugha na ufikivu',
    title: 'Ufikivu',
    description: 'Rekebisha lugha, utofautishaji wa rangi, vidokezo vya kisoma skrini na mtetemo mahali pamoja.',
    statLanguage: 'Lugha',
    statTextPreview: 'Mfano wa maandishi',
    statHaptics: 'Mtetemo',
    hapticsOn: 'Umewashwa',
    hapticsOff: 'Umezimwa',
    fallbackLanguage: 'Kiingereza',
  },
};

export function getLanguageAccessHeaderCopy(languageCode?: string): LanguageAccessHeaderCopy {
  // The code is first turned into one that can be selected, so an unknown code gets the English
  // header, and `sw` does too for as long as it isn't offered.
  return LANGUAGE_ACCESS_HEADER_COPY[normalizeSelectableLanguageCode(languageCode)];
}
