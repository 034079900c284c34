/*
 * Supplies the settings texts in English and Swahili. The English object also sets the type, and
 * the table holds one full set per language. Callers hand a language code, or none, to
 * `getSettingsCopy`, which normalises it and returns the whole set, so a screen does one lookup
 * and then reads plain fields.
 */
import { type LanguageTable, normalizeSelectableLanguageCode } from './languages';

/**
 * `offlinePrefix` ends in a space in both languages, so that another sentence can be joined
 * straight on; trimming it would run the two together.
 */
const settingsEn = {
  checkingCatalogStatus: 'Checking saved catalog status...',
  catalogStatusUnavailable: 'Catalog status could not be checked. Bundled entries remain available.',
  catalogUpdateFailed: 'Catalog update failed. Saved or bundled catalogs remain available.',
  catalogUpdateFailedTitle: 'Catalog update failed',
  offlinePrefix: 'Offline. ',
  signedOut: 'Signed out',
  signOutFailed: 'Sign out failed',
  noAccountRider: 'No-account rider',
  noAccountSession: 'No-account session',
  profileAccount: 'Profile & account',
  account: 'Account',
  signInOrCreate: 'Sign in or create an account',
  signOut: 'Sign out',
  preferences: 'Preferences',
  safetySettings: 'Safety Settings',
  privacyData: 'Privacy & Data',
  refreshingCatalogs: 'Refreshing catalogs...',
  refreshSupportCatalogs: 'Refresh support catalogs',
  catalogMeta: 'Providers, tips, and rights tags',
  languageAccessibility: 'Language & Accessibility',
  languageMeta: 'English',
  supportInfo: 'Support & information',
  tipsRights: 'Tips & Rights',
  aboutLegal: 'About & Legal',
  settingsEyebrow: 'Settings',
};
/**
 * Without `as const` the fields are plain `string`, so a translation may differ in its words but
 * has to keep these keys.
 */
export type SettingsCopy = typeof settingsEn;
export const SETTINGS_COPY: LanguageTable<SettingsCopy> = {
  en: settingsEn,
  sw: {
    checkingCatalogStatus: 'Inaangalia hali ya orodha zilizohifadhiwa...',
    catalogStatusUnavailable: 'Hali ya orodha haikuweza kuangaliwa. Orodha zilizo ndani ya programu bado zinapatikana.',
    catalogUpdateFailed: 'Orodha hazikusasishwa. Orodha zilizohifadhiwa au zilizo ndani ya programu bado zinapatikana.',
    catalogUpdateFailedTitle: 'Orodha hazikusasishwa',
    offlinePrefix: 'Nje ya mtandao. ',
    signedOut: 'Umeondoka kwenye akaunti',
    signOutFailed: 'Imeshindwa kuondoka kwenye akaunti',
    noAccountRider: 'Abiria bila akaunti',
    noAccountSession: 'Kipindi bila akaunti',
    profileAccount: 'Wasifu na akaunti',
    account: 'Akaunti',
    signInOrCreate: 'Ingia au fungua akaunti',
    signOut: 'Ondoka kwenye akaunti',
    preferences: 'Mapendeleo',
    safetySettings: 'Mipangilio ya Usalama',
    privacyData: 'Faragha na Data',
    refreshingCatalogs: 'Inasasisha orodha...',
    refreshSupportCatalogs: 'Sasisha orodha za msaada',
    catalogMeta: 'Watoa huduma, vidokezo na lebo za haki',
    languageAccessibility: 'Lugha na Ufikivu',
    languageMeta: 'Kiswahili',
    supportInfo: 'Msaada na taarifa',
    tipsRights: 'Vidokezo na Haki',
    aboutLegal: 'Kuhusu na Sheria',
    settingsEyebrow: 'Mipangilio',
  },
};

export function getSettingsCopy(languageCode?: string): SettingsCopy {
  // There is no fallback at this point: the normaliser has to turn a missing or unknown code into
  // a key of the table, or the result would be undefined.
  return SETTINGS_COPY[normalizeSelectableLanguageCode(languageCode)];
}
