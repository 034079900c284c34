/*
 * Chooses the locale for spoken text, and asks the phone for its voices only when the language is
 * Swahili.
 */
import { getSpeechLocaleForLanguage } from '~/i18n/languages';
import { speech } from '~/phone/speech';

/** `usedFallback`: the phone has no voice for the language. */
export type SpeechLocaleChoice = { locale: string; usedFallback: boolean };

export async function resolveSpeechLocale(languageCode: string): Promise<SpeechLocaleChoice> {
  if (languageCode !== 'sw') return { locale: getSpeechLocaleForLanguage(languageCode), usedFallback: false };
  const voices = await speech.languages().catch(() => []);
  // Case doesn't matter: 'sw-KE' and 'SW' both match. A failed or empty list matches nothing and
  // leads to 'en-US' with `usedFallback` set.
  const swahili = voices.find((tag) => typeof tag === 'string' && tag.toLowerCase().startsWith('sw'));
  return swahili ? { locale: swahili, usedFallback: false } : { locale: 'en-US', usedFallback: true };
}
