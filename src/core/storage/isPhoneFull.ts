import { failureText } from './failureText';

const PHRASES = /no space left|enospc|disk (is )?full|sqlite_full|storage (is )?full|quota/;

/** Something could not be written because there is no room for it. */
export const isPhoneFull = (failure: unknown): boolean =>
  PHRASES.test(failureText(failure)) ||
  (failure instanceof Error && failure.cause != null && isPhoneFull(failure.cause));
