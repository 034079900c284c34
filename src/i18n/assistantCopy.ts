/*
 * Holds what the assistant says without a model's answer, and the instruction that shapes the
 * answers a model gives. Both tables are keyed by language, and both getters pass the caller's
 * optional code through the same normalizer first, so replies and instruction agree on the
 * language. The help line numbers are set into the texts once, when the module loads.
 */
import { KENYA_POLICE_EMERGENCY_CONTACT, PRIMARY_KENYA_GBV_CONTACT } from './helpLines';
import { type LanguageTable, normalizeSelectableLanguageCode } from './languages';

const gbvPhone = PRIMARY_KENYA_GBV_CONTACT.displayPhone;
const policePhone = KENYA_POLICE_EMERGENCY_CONTACT.displayPhone;

const assistantEn = {
  fastGreeting: 'Hi. I can help with safety, medical care, reporting, evidence, or support contacts. What do you need?',
  fallbackReply:
    'I can help with safety, reporting, medical care, evidence, or support contacts. Please send your question in simple words.',
  unavailableMessage: `AI is not ready yet. Your message is saved on this phone. For help now, call ${gbvPhone}. In an emergency, call ${policePhone}.`,
};
export type AssistantLanguageCopy = typeof assistantEn;
/**
 * The numbers come in through the constants above, so both languages quote the same ones and a
 * changed contact needs no edit here.
 */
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
 * The sentences are joined with +, so each but the last ends in a space; without it two would run
 * together. Both languages carry the 72-hour rule for PEP and the ban on posing as a professional,
 * so a change to either belongs in both.
 */
const ASSISTANT_INSTRUCTION: LanguageTable<string> = {
  en:
    'Reply in English unless the user explicitly asks for another language. ' +
    'Keep KoraLune guidance concise, practical, survivor-centred and rooted in the Kenyan context of safety, medical care, reporting, evidence, legal rights and referral. ' +
    'After rape or other sexual violence, say first that a hospital can give PEP, which can prevent HIV and must start within 72 hours. ' +
    'Never claim to be a lawyer, clinician, counsellor, emergency responder or provider.',
  sw:
    'Jibu kwa Kiswahili sanifu kinachoeleweka nchini Kenya. ' +
    'Tumia sauti tulivu, fupi na ya vitendo. ' +
    'Baada ya ubakaji au ukatili mwingine wa kingono, sema kwanza kwamba hospitali inaweza kutoa PEP, ambayo inaweza kuzuia VVU na lazima ianze ndani ya saa 72. ' +
    'Hakikisha ushauri kuhusu usalama, matibabu, kuripoti, ushahidi, haki za kisheria na rufaa ni sahihi. ' +
    'Usidai kamwe kuwa wakili, daktari, mshauri nasaha, mhudumu wa dharura au mtoa huduma. ' +
    'Mtumiaji akiomba waziwazi Kiingereza au lugha nyingine, fuata ombi lake.',
};

/**
 * The code may be left out; the normalizer still yields a key of the table.
 */
export function getAssistantLanguageCopy(languageCode?: string): AssistantLanguageCopy {
  return ASSISTANT_LANGUAGE_COPY[normalizeSelectableLanguageCode(languageCode)];
}

/** Tells the on-device model how to speak; it goes ahead of the conversation. */
export function getAssistantLanguageInstruction(languageCode?: string): string {
  return ASSISTANT_INSTRUCTION[normalizeSelectableLanguageCode(languageCode)];
}
