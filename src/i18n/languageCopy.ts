// Texts that exist in English and in Kiswahili. Both records of a table have the same keys; which one is shown is
// decided in one place, normalizeSelectableLanguageCode.
import { KENYA_POLICE_EMERGENCY_CONTACT, PRIMARY_KENYA_GBV_CONTACT } from './helpLines';
import { type LanguageCode, normalizeSelectableLanguageCode } from './languages';

/**
 * Requires a record for each language code, so a table without one of them does not compile.
 * Readonly protects the two slots only; the texts inside a record stay assignable as far as the
 * compiler is concerned.
 */
export type LanguageTable<Copy> = Readonly<Record<LanguageCode, Copy>>;

/**
 * Written without "as const" on purpose of its type: each key is then a plain string, and the
 * Kiswahili record may hold different words under the same keys. With literal types it would have
 * to repeat the English text exactly.
 */
const photoNoticeEn = {
  evidenceScreen: "Photos and videos are sent as taken. Faces aren't blurred and location data may be included.",
  reviewStep:
    "Photos and videos you attached are sent as taken. Faces aren't blurred and location data may be included. Remove any that is not safe for you.",
};
export type EvidencePhotoNoticeCopy = typeof photoNoticeEn;
/**
 * The Kiswahili record is checked against the shape of the English one, so a missing or misspelt
 * key stops the build. Both versions carry the same warnings: sent as taken, faces not hidden,
 * location data possibly included.
 */
export const EVIDENCE_PHOTO_NOTICE_COPY: LanguageTable<EvidencePhotoNoticeCopy> = {
  en: photoNoticeEn,
  sw: {
    evidenceScreen:
      'Picha na video hutumwa jinsi zilivyopigwa. Nyuso hazifichwi, na data ya mahali inaweza kujumuishwa.',
    reviewStep:
      'Picha na video ulizoambatisha hutumwa jinsi zilivyopigwa. Nyuso hazifichwi, na data ya mahali inaweza kujumuishwa. Ondoa yoyote ambayo si salama kwako.',
  },
};

/**
 * Read once at load and used in the English and the Kiswahili message alike, so the two languages
 * can't name different numbers.
 */
const gbvPhone = PRIMARY_KENYA_GBV_CONTACT.displayPhone;
const policePhone = KENYA_POLICE_EMERGENCY_CONTACT.displayPhone;

/**
 * Only unavailableMessage carries phone numbers. It also says that the message is saved on this
 * phone, so it fits only where the message has been stored already.
 */
const assistantEn = {
  fastGreeting: 'Hi. I can help with safety, medical care, reporting, evidence, or support contacts. What do you need?',
  fallbackReply:
    'I can help with safety, reporting, medical care, evidence, or support contacts. Please send your question in simple words.',
  unavailableMessage: `AI is not ready yet. Your message is saved on this phone. For help now, call ${gbvPhone}. In an emergency, call ${policePhone}.`,
};
export type AssistantLanguageCopy = typeof assistantEn;
export const ASSISTANT_LANGUAGE_COPY: LanguageTable<AssistantLanguageCopy> = {
  en: assistantEn,
  sw: {
    fastGreeting:
      'Habari. Ninaweza kusaidia kuhusu usalama, matibabu, kuripoti, ushahidi, au mawasiliano ya msaada. Unahitaji nini?',
    fallbackReply:
      'Ninaweza kusaidia kuhusu usalama, kuripoti, matibabu, ushahidi, au mawasiliano ya msaada. Tafadhali tuma swali lako kwa maneno rahisi.',
    unavailableMessage: `AI bado haijawa tayari. Ujumbe wako umehifadhiwa kwenye simu hii. Kwa msaada sasa, piga ${gbvPhone}. Kwa dharura, piga ${policePhone}.`,
  },
};

/**
 * Not exported, so it is reached only through getAssistantLanguageInstruction. Each piece but the
 * last ends in a space, which keeps the sentences apart once they are joined. The two versions are
 * not word-for-word translations, but both let the user ask for another language and both forbid
 * the model to pose as a lawyer, clinician, counsellor, emergency responder or provider.
 */
const ASSISTANT_INSTRUCTION: LanguageTable<string> = {
  en:
    'Reply in English unless the user explicitly asks for another language. ' +
    'Keep KoraLune guidance concise, practical, survivor-centred and rooted in the Kenyan context of safety, medical care, reporting, evidence, legal rights and referral. ' +
    'Never claim to be a lawyer, clinician, counsellor, emergency responder or provider.',
  sw:
    'Jibu kwa Kiswahili sanifu kinachoeleweka nchini Kenya. ' +
    'Tumia sauti tulivu, fupi na ya vitendo. ' +
    'Hakikisha ushauri kuhusu usalama, matibabu, kuripoti, ushahidi, haki za kisheria na rufaa ni sahihi. ' +
    'Usidai kamwe kuwa wakili, daktari, mshauri nasaha, mhudumu wa dharura au mtoa huduma. ' +
    'Mtumiaji akiomba waziwazi Kiingereza au lugha nyingine, fuata ombi lake.',
};

/**
 * The offline prefix ends in a space because it is meant to stand before another text, as in
 * "Offline. Signed out". The Kiswahili prefix needs the same ending.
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
export type SettingsCopy = typeof settingsEn;
/**
 * languageMeta names the language of its own record, "English" here and "Kiswahili" there, so it
 * is not a translation like the entries around it.
 */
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

/**
 * Unlike languageMeta in the settings, fallbackLanguage means English in both records; the
 * Kiswahili one says "Kiingereza".
 */
const accessHeaderEn = {
  eyebrow: 'Language and access',
  title: 'Accessibility',
  description:
    'Tune language, reading previews, contrast cues, screen-reader hints, and haptics from one compact control panel.',
  statLanguage: 'Language',
  statTextPreview: 'Text preview',
  statHaptics: 'Haptics',
  hapticsOn: 'On',
  hapticsOff: 'Off',
  fallbackLanguage: 'English',
};
export type LanguageAccessHeaderCopy = typeof accessHeaderEn;
export const LANGUAGE_ACCESS_HEADER_COPY: LanguageTable<LanguageAccessHeaderCopy> = {
  en: accessHeaderEn,
  sw: {
    eyebrow: 'Lugha na ufikivu',
    title: 'Ufikivu',
    description:
      'Rekebisha lugha, mifano ya kusoma, utofautishaji wa rangi, vidokezo vya kisoma skrini na mtetemo mahali pamoja.',
    statLanguage: 'Lugha',
    statTextPreview: 'Mfano wa maandishi',
    statHaptics: 'Mtetemo',
    hapticsOn: 'Umewashwa',
    hapticsOff: 'Umezimwa',
    fallbackLanguage: 'Kiingereza',
  },
};

/**
 * The code may be left out. The normalizer answers "en" for every input, so the index always finds
 * a record, and the Kiswahili one is not reached this way.
 */
export function getEvidencePhotoNoticeCopy(languageCode?: string): EvidencePhotoNoticeCopy {
  return EVIDENCE_PHOTO_NOTICE_COPY[normalizeSelectableLanguageCode(languageCode)];
}

/**
 * Returns the record from the table itself, not a copy, so a caller that changed a text would
 * change it for everyone.
 */
export function getAssistantLanguageCopy(languageCode?: string): AssistantLanguageCopy {
  return ASSISTANT_LANGUAGE_COPY[normalizeSelectableLanguageCode(languageCode)];
}

/** Tells the on-device model how to speak; it goes ahead of the conversation. */
export function getAssistantLanguageInstruction(languageCode?: string): string {
  // Gives a single string rather than a record, since the instruction has no separate parts to
  // pick from.
  return ASSISTANT_INSTRUCTION[normalizeSelectableLanguageCode(languageCode)];
}

/**
 * Goes through the same normalizer as the other lookups, so the settings can't end up in another
 * language than the rest.
 */
export function getSettingsCopy(languageCode?: string): SettingsCopy {
  return SETTINGS_COPY[normalizeSelectableLanguageCode(languageCode)];
}

/**
 * Callers get a full header even for an unknown code, so they need no fallback of their own.
 */
export function getLanguageAccessHeaderCopy(languageCode?: string): LanguageAccessHeaderCopy {
  return LANGUAGE_ACCESS_HEADER_COPY[normalizeSelectableLanguageCode(languageCode)];
}
