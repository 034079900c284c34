/*
 * Supplies the wording for choosing the app's look, in English or Swahili. The hook reads the
 * language from context with React's use, so it runs during render and a language change renders
 * its callers again. The code has to be exactly 'sw' to get Swahili; without a provider value, or
 * with another code, English is returned.
 */
import { use } from 'react';
import { LanguageContext } from './LanguageProvider';

const en = {
  appearance: 'Appearance',
  choose: 'Choose your look',
  warm: 'Warm safety',
  classic: 'Classic',
  warmDescription: 'Bright cream, lilac, clay and sage, with gentle illustrations.',
  classicDescription: 'Soft lilac and lavender, with simpler cards.',
  help: 'KoraLune follows your phone’s light or dark mode unless you pick one here. Your choice is saved on this device.',
  contrast: 'High contrast stays active with either look.',
  done: 'Done',
  saving: 'Saving…',
  close: 'Close appearance options',
  error: 'Could not save your appearance. Please try again.',
  display: 'Display mode',
  light: 'Light',
  dark: 'Dark',
  system: 'Follow phone',
  highContrast: 'High contrast',
};

/**
 * Typed after the English object, so a key missing here fails type checking instead of showing an
 * empty label. A new text goes into both objects.
 */
const sw: typeof en = {
  appearance: 'Mwonekano',
  choose: 'Chagua mwonekano wako',
  warm: 'Rangi za joto',
  classic: 'Ya kawaida',
  warmDescription: 'Rangi angavu za krimu, zambarau, udongo na kijani, pamoja na michoro tulivu.',
  classicDescription: 'Rangi laini za zambarau, pamoja na kadi rahisi zaidi.',
  help: 'KoraLune hufuata hali ya mwanga au giza ya simu yako usipochagua nyingine hapa. Chaguo lako huhifadhiwa kwenye simu hii.',
  contrast: 'Utofautishaji mkubwa wa rangi hubaki katika mwonekano wowote.',
  done: 'Nimemaliza',
  saving: 'Inahifadhi…',
  close: 'Funga chaguo za mwonekano',
  error: 'Mwonekano wako haukuhifadhiwa. Tafadhali jaribu tena.',
  display: 'Mwangaza',
  light: 'Mwanga',
  dark: 'Giza',
  system: 'Kama simu',
  highContrast: 'Utofautishaji mkubwa',
};

/** The texts about the app's look, in the chosen language. */
export const useAppearanceCopy = () => (use(LanguageContext)?.languageCode === 'sw' ? sw : en);
