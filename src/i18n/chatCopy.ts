/*
 * Joins the English and Swahili chat texts in one table and picks from it by language code,
 * normalized first so that the lookup hits a key.
 */
import { CHAT_COPY_EN, type ChatLegalAidCopy } from './chatCopyEn';
import { CHAT_COPY_SW } from './chatCopySw';
import { type LanguageTable, normalizeSelectableLanguageCode } from './languages';

export const CHAT_LEGAL_AID_COPY: LanguageTable<ChatLegalAidCopy> = { en: CHAT_COPY_EN, sw: CHAT_COPY_SW };

export function getChatLegalAidCopy(languageCode?: string): ChatLegalAidCopy {
  return CHAT_LEGAL_AID_COPY[normalizeSelectableLanguageCode(languageCode)];
}
