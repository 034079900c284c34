// Which languages the app may show.
import { LOCALE_AVAILABILITY_MATRIX, type LocaleAvailabilityEntry } from './localeMatrix';
import { resourceVersion } from './resources/en.product.v1/version.json';

/** The languages that the copy tables are written in. */
export type LanguageCode = 'en' | 'sw';

/** Both records have the same keys; `normalizeSelectableLanguageCode` decides which one is shown. */
export type LanguageTable<Copy> = Readonly<Record<LanguageCode, Copy>>;

export type AppLanguage = {
  code: string;
  name: string;
  flag: string;
  /** The person may choose it. */
  available: boolean;
  /** The product may say that it supports it. */
  claimable: boolean;
  unavailableReason?: string;
};

export const DEFAULT_LANGUAGE_CODE = 'en';
export const LANGUAGE_UNAVAILABLE_MESSAGE =
  'A complete versioned language pack and required human review are not available for this build.';
export const LOCALE_AVAILABILITY_MATRIX_VERSION = LOCALE_AVAILABILITY_MATRIX.matrixVersion;

const APPROVED_RESOURCES: Record<string, { path: string; version: string }> = {
  en: { path: 'src/i18n/resources/en.product.v1', version: resourceVersion },
};
const REQUIRED_REVIEW_SCOPE = ['app-shell', 'core-settings', 'accessibility', 'moderated-testing'];

/** Only a language whose texts are in this build, at the version that was reviewed in full, may be shown. */
export function isLocaleEntryRuntimeApproved(entry: LocaleAvailabilityEntry): boolean {
  const { review } = entry;
  const approved = Object.hasOwn(APPROVED_RESOURCES, entry.code) ? APPROVED_RESOURCES[entry.code] : undefined;
  return (
    entry.productStatus === 'enabled' &&
    entry.claimStatus === 'enabled' &&
    approved !== undefined &&
    entry.resource === approved.path &&
    LOCALE_AVAILABILITY_MATRIX.resourceVersion === approved.version &&
    review.status === (entry.code === 'en' ? 'source' : 'approved') &&
    Boolean(review.reviewId) &&
    !Number.isNaN(Date.parse(review.reviewedAt ?? '')) &&
    REQUIRED_REVIEW_SCOPE.every((name) => review.scope.includes(name))
  );
}

export const APP_LANGUAGES: readonly AppLanguage[] = LOCALE_AVAILABILITY_MATRIX.locales.map((entry) => {
  const approved = isLocaleEntryRuntimeApproved(entry);
  return {
    code: entry.code,
    name: entry.name,
    flag: entry.flag,
    available: approved,
    claimable: approved,
    ...(entry.unavailableReason !== null && { unavailableReason: entry.unavailableReason }),
  };
});

export function getLanguageByCode(code: string): AppLanguage | undefined {
  return APP_LANGUAGES.find((language) => language.code === code);
}

export function isLanguageSelectable(code: string): boolean {
  return getLanguageByCode(code)?.available === true;
}

export function isLanguageClaimable(code: string): boolean {
  return getLanguageByCode(code)?.claimable === true;
}

/** The language whose texts are shown for a code. English is the only reviewed one, so it answers for every code. */
export function normalizeSelectableLanguageCode(_code?: string | null): LanguageCode {
  return DEFAULT_LANGUAGE_CODE;
}

export function getEnabledLanguageCodes(): string[] {
  return APP_LANGUAGES.filter((language) => language.available).map((language) => language.code);
}

export function getSpeechLocaleForLanguage(_code?: string | null): string {
  return 'en-US';
}
