// The fixed replies of a chat that has no model to answer: short, and always with numbers that can be called now.
import {
  KENYA_POLICE_EMERGENCY_CONTACT,
  KENYA_SUPPORT_SOURCE_LABELS,
  OFFLINE_CHAT_RESPONSES,
  PRIMARY_KENYA_GBV_CONTACT,
} from './helpLines';
import { type LanguageTable, normalizeSelectableLanguageCode } from './languages';

/**
 * One language's whole set of replies. A new language has to fill in each text, because the table
 * below is typed with this and no field is optional.
 */
export type OfflineChatResponseCopy = {
  /** Its last line says that nobody received the chat; the chat takes that sentence out once it is no longer true. */
  greeting: string;
  reporting: string;
  medical: string;
  support: string;
  /**
   * In Kiswahili it puts the whole help-now list under the saved notice, so this reply carries the
   * numbers even though it names no topic.
   */
  default: string;
  sources: readonly string[];
};

/**
 * Labels, numbers and hours are read from the shared contacts, so a changed number reaches the
 * Kiswahili texts without editing a sentence here.
 */
const gbv = PRIMARY_KENYA_GBV_CONTACT;
const police = KENYA_POLICE_EMERGENCY_CONTACT;

/**
 * Shared by the greeting, reporting and default replies. The greeting gives it a paragraph of its
 * own at the end, which lets it be cut without harming the text around it.
 */
const NO_PROVIDER_SW = 'Hakuna mtoa huduma aliyepokea mazungumzo haya.';
/**
 * Left out of the greeting, which only says that the chat can be kept on the phone.
 */
const SAVED_SW = 'Ujumbe wako umehifadhiwa kwenye simu hii.';
/**
 * Runs while the module loads, before `lines` appears in the file. That works because function
 * declarations are hoisted; as a `const` arrow function, `lines` would throw here.
 */
const HELP_NOW_SW = lines(
  `- Msaada wa ukatili wa kijinsia: Piga ${gbv.displayPhone} (${gbv.availability}).`,
  `- Polisi na huduma za dharura: Piga ${police.displayPhone}.`,
  '- Matibabu: Nenda kituo cha afya cha umma au hospitali iliyo karibu na uulize kuhusu huduma za haraka.',
);
/**
 * Two list items in one string. Placed as the last argument of another `lines` call, they continue
 * that list, since both levels join with a single line break.
 */
const NUMBERS_TO_CALL_SW = lines(
  `- Piga ${gbv.displayPhone} kwa msaada kuhusu ukatili wa kijinsia`,
  `- Polisi na huduma za dharura: Piga ${police.displayPhone}`,
);

/**
 * For English, `sources` comes after the spread, so these labels win over a field of that name in
 * the spread object.
 */
export const OFFLINE_CHAT_RESPONSE_COPY: LanguageTable<OfflineChatResponseCopy> = {
  en: { ...OFFLINE_CHAT_RESPONSES, sources: KENYA_SUPPORT_SOURCE_LABELS },
  sw: {
    greeting: paragraphs(
      'Habari. KoraLune inaweza kuhifadhi mazungumzo haya kwenye simu yako. Ukihitaji msaada sasa:',
      HELP_NOW_SW,
      'Unaweza kuuliza kuhusu kuripoti, matibabu, ushahidi, au mawasiliano ya msaada.',
      NO_PROVIDER_SW,
    ),
    reporting: paragraphs(
      'Njia za msingi za kuripoti nchini Kenya. Huu si ushauri wa kisheria:',
      lines(
        '- Unaweza kuripoti katika kituo cha polisi na kuomba kuonana na afisa wa Dawati la Jinsia',
        '- Uliza kuhusu fomu ya P3 ikiwa unahitaji ripoti ya matibabu',
        NUMBERS_TO_CALL_SW,
      ),
      `${SAVED_SW} ${NO_PROVIDER_SW}`,
    ),
    medical: paragraphs(
      'Njia za kupata msaada wa afya:',
      lines(
        '- Nenda kituo cha afya cha umma au hospitali iliyo karibu mapema uwezavyo',
        '- Muulize mhudumu wa afya kuhusu PEP, ambayo lazima ianze ndani ya saa 72, dawa za dharura za kuzuia mimba, matibabu ya magonjwa ya zinaa, na kurekodiwa kwa majeraha',
        '- Unaweza kupata matibabu kabla ya kuamua kama utaripoti',
        NUMBERS_TO_CALL_SW,
      ),
      SAVED_SW,
    ),
    support: paragraphs(
      'Mawasiliano ya msaada nchini Kenya:',
      lines(
        `- ${gbv.label}: ${gbv.displayPhone} (${gbv.availability})`,
        `- ${police.label}: ${police.displayPhone}`,
        '- Matibabu: kituo cha afya cha umma au hospitali iliyo karibu',
      ),
      SAVED_SW,
    ),
    default: paragraphs(`${SAVED_SW} Njia za kupata msaada:`, HELP_NOW_SW, NO_PROVIDER_SW),
    sources: [
      'Orodha ya msaada ya KoraLune nchini Kenya',
      'Simu ya msaada ya HAK 1195 kuhusu ukatili wa kijinsia',
      'Mawasiliano ya dharura ya Huduma ya Taifa ya Polisi ya Kenya',
    ],
  },
};

/**
 * The normalized code is used as the key with no fallback here, so each code the normalizer can
 * return needs an entry in the table.
 */
export function getOfflineChatResponseCopy(languageCode?: string): OfflineChatResponseCopy {
  return OFFLINE_CHAT_RESPONSE_COPY[normalizeSelectableLanguageCode(languageCode)];
}

function lines(...texts: string[]): string {
  return texts.join('\n');
}

/**
 * Leaves one blank line between the parts: 'a' and 'b' become 'a', an empty line, then 'b'.
 */
function paragraphs(...texts: string[]): string {
  return texts.join('\n\n');
}
