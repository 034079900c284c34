// What the escalation form accepts, and how it keeps a phone number out of the alias.

import type { EscalationData } from '~/features/drafts/record/draftRecord';
import { ALIAS_PHONE_MESSAGE, ESCALATION_RULE_COPY as COPY } from '~/i18n/escalationCopy';
import type { ValidationRule } from './formValidator';

export const LONGEST_ALIAS = 24;
const SHORTEST_ALIAS = 2;

/**
 * Separators are stripped before the match, so ` +254 (712) 345-678` is tested as `+254712345678`.
 * Only nine or more digits with nothing else count; `Rose 12` stays an alias.
 */
export function isPhoneLikeAlias(alias: string): boolean {
  return /^\+?\d{9,}$/.test(alias.replace(/[\s\-.()]/g, ''));
}

export function getAliasInputMessage(alias: string): string | undefined {
  return isPhoneLikeAlias(alias) ? ALIAS_PHONE_MESSAGE : undefined;
}

export function canSaveAlias(alias: string): boolean {
  return !isPhoneLikeAlias(alias);
}

/** The alias after the editor was closed. */
export function resolveAliasEdit(current: string, edited: string, action: 'save' | 'cancel'): string {
  // A refused save keeps the old alias just as cancelling does, while an empty edit is accepted
  // and clears it.
  return action === 'save' && canSaveAlias(edited) ? edited : current;
}

export function isPlateLike(plate: string): boolean {
  return /^[a-z]{3,4}[\s-]?\d{3}\s?[a-z]?$/i.test(plate.trim());
}

const custom = (passes: (text: string) => boolean, message: string): ValidationRule => ({
  type: 'custom',
  message,
  // A missing value is tested as an empty string, which `canSaveAlias` accepts and `isPlateLike`
  // refuses; that is why a blank plate gets no rule below.
  validator: (value) => passes(String(value ?? '')),
});

export function getValidationRules({
  contactPreference,
  vehiclePlate = '',
}: Pick<EscalationData, 'contactPreference' | 'vehiclePlate'>): Record<string, ValidationRule[]> {
  // The order of the keys decides which message comes first, here the alias before the plate.
  // Alias rules exist only while contact by alias is wanted, so a leftover alias can't block the
  // form.
  return {
    redactionLevel: [{ type: 'required', message: COPY.redactionLevel }],
    contactPreference: [{ type: 'required', message: COPY.contactPreference }],
    ...(contactPreference === 'alias' && {
      alias: [
        { type: 'required', message: COPY.alias },
        { type: 'minLength', value: SHORTEST_ALIAS, message: COPY.aliasShort },
        { type: 'maxLength', value: LONGEST_ALIAS, message: COPY.aliasLong },
        custom(canSaveAlias, COPY.aliasPhone),
      ],
    }),
    ...(vehiclePlate.trim() && { vehiclePlate: [custom(isPlateLike, COPY.plate)] }),
  };
}
