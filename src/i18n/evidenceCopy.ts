/*
 * Picks the notice that photos and videos are sent unaltered, in English or Swahili, by
 * normalising the language code and using it as the table's key.
 */
import { type LanguageTable, normalizeSelectableLanguageCode } from './languages';

const photoNoticeEn = {
  evidenceScreen: "Photos and videos are sent as taken. Faces aren't blurred and location data may be included.",
  reviewStep:
    "Photos and videos you attached are sent as taken. Faces aren't blurred and location data may be included. Remove any that is not safe for you.",
};
/**
 * Derived from the English texts, so a key added there is required of every translation too.
 */
export type EvidencePhotoNoticeCopy = typeof photoNoticeEn;
export const EVIDENCE_PHOTO_NOTICE_COPY: LanguageTable<EvidencePhotoNoticeCopy> = {
  en: photoNoticeEn,
  sw: {
    evidenceScreen:
      'Picha na video hutumwa jinsi zilivyopigwa. Nyuso hazifichwi, na data ya mahali inaweza kujumuishwa.',
    reviewStep:
      'Picha na video ulizoambatisha hutumwa jinsi zilivyopigwa. Nyuso hazifichwi, na data ya mahali inaweza kujumuishwa. Ondoa yoyote ambayo si salama kwako.',
  },
};

export function getEvidencePhotoNoticeCopy(languageCode?: string): EvidencePhotoNoticeCopy {
  // A missing code goes through the normaliser as well; there is no second fallback here.
  return EVIDENCE_PHOTO_NOTICE_COPY[normalizeSelectableLanguageCode(languageCode)];
}
