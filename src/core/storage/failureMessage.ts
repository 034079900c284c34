import { DRAFT_COPY } from '~/i18n/draftsCopy';
import { isPhoneFull } from './isPhoneFull';

/** What a person is told when something could not be done here: on a full phone, what to do about it. */
export function failureMessage(failure: unknown, otherwise: string): string {
  if (isPhoneFull(failure)) return DRAFT_COPY.phoneFull;
  return (failure instanceof Error && failure.message) || otherwise;
}
