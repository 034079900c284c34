/*
 * Pins down the escalation form's rules as tables of inputs and outcomes. Aliases and plates run
 * through the real rule lists and the validator together, while single kinds of rule, the alias
 * editor and the photo notice are called directly. `check` derives the rules from the same values
 * it validates, so a rule that hangs on the contact preference or the plate sees the case under
 * test.
 */
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { canSaveAlias, getValidationRules, isPhoneLikeAlias, resolveAliasEdit } from './escalationRules';
import { formValidator } from './formValidator';
import { shouldShowPhotoSentAsTakenNotice } from './photoNotice';

/**
 * The defaults pass their rules, so an error comes from the field that a case overrides.
 */
const check = (fields: { alias?: string; vehiclePlate?: string; contactPreference?: 'none' | 'alias' }) => {
  const values = { redactionLevel: 'light', contactPreference: 'alias', alias: 'Rose', ...fields } as const;
  return formValidator.validateForm(values, getValidationRules(values));
};

// An empty alias fails two rules because `hasMinLength` refuses falsy values; two spaces are long
// enough untrimmed and fail only `required`.
test.each([
  ['', ['Alias is required for in-app messages.', 'Alias must be at least 2 characters.']],
  ['  ', ['Alias is required for in-app messages.']],
  ['a'.repeat(25), ['Alias must be at most 24 characters.']],
  ['0712345678', ['Alias should not be a phone number.']],
  ['0712 345 678', ['Alias should not be a phone number.']],
  ['Rose 12', undefined],
])('the alias "%s" gives %j', (alias, errors) => {
  expect(check({ alias }).errors.alias).toEqual(errors);
});

// One space or hyphen may part letters and digits, so two spaces fail; a blank plate gets no rule
// at all.
test.each([
  ['KDD 123A', true],
  ['kdd123a', true],
  [' KBZ 456 ', true],
  ['KMFB 123A', true],
  ['KDA-123A', true],
  ['KDA 123 A', true],
  ['KD 123A', false],
  ['KD 12', false],
  ['KDD  123A', false],
  ['   ', true],
])('the plate "%s" passes: %p', (vehiclePlate, isValid) => {
  expect(check({ vehiclePlate }).isValid).toBe(isValid);
});

test('the alias is told first, and only when it is wanted', () => {
  expect(check({ alias: '', vehiclePlate: 'x' }).firstError).toBe('Alias is required for in-app messages.');
  expect(check({ alias: '', contactPreference: 'none' }).isValid).toBe(true);
});

test('a phone number never becomes the alias', () => {
  // `12345678` is one digit short of the nine that make a phone number, and the letter in
  // `071234567a` breaks the match.
  expect([' +254 (712) 345-678', '12345678', '071234567a'].map(isPhoneLikeAlias)).toEqual([true, false, false]);
  expect(canSaveAlias('')).toBe(true);
  expect(resolveAliasEdit('Rose', '0712 345 678', 'save')).toBe('Rose');
  expect(resolveAliasEdit('Rose', 'Lily', 'cancel')).toBe('Rose');
  expect(resolveAliasEdit('Rose', '', 'save')).toBe('');
});

test.each([
  ['phone', '712345678', true],
  ['phone', '+254 712 345 678', true],
  ['phone', '0712345678', false],
  ['phone', '', true],
  ['email', 'a b@c.d', false],
  ['email', 'a@c.d', true],
  ['minLength', '', false],
  ['required', [], false],
  ['required', false, true],
  ['unheard-of', undefined, true],
])('%s of %j passes: %p', (type, value, isValid) => {
  expect(formValidator.validateField(value, [{ type, message: 'no' }]).isValid).toBe(isValid);
});

test.each([
  ['escalate', { type: 'photo' }, true],
  ['escalate', { type: 'document', mimeType: 'IMAGE/PNG' }, true],
  ['escalate', { type: 'document' }, false],
  ['escalate', { type: 'audio', mimeType: 'video/mp4' }, false],
  ['referral', { type: 'photo' }, false],
])('on %s, evidence %j is warned of: %p', (selectedPathway, item, isShown) => {
  expect(shouldShowPhotoSentAsTakenNotice({ selectedPathway, mediaFiles: [item] } as ReportDraft)).toBe(isShown);
});
