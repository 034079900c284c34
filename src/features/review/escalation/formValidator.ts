// Checks the fields of a form against lists of rules and returns the messages of those that fail.

export type ValidationRule = {
  /** Unknown rules always pass. */
  type: 'required' | 'minLength' | 'maxLength' | 'email' | 'phone' | 'custom' | (string & {});
  /** The limit of a length. */
  value?: number;
  message: string;
  validator?: (value: unknown) => boolean;
};
export type FieldValidationResult = { isValid: boolean; errors: string[] };
export type FormValidationResult = {
  isValid: boolean;
  /** Only fields that fail. */
  errors: Record<string, string[]>;
  /**
   * The first message of the first failing field, in the order of the rules; `undefined` when the
   * form is valid.
   */
  firstError?: string;
};

const withoutSpace = (value: unknown) => String(value).replace(/\s/g, '');

export class FormValidator {
  isRequired(value: unknown): boolean {
    // Only blank strings, empty arrays, `null` and `undefined` count as missing; `false` and `0`
    // are answers.
    if (typeof value === 'string') return value.trim() !== '';
    if (Array.isArray(value)) return value.length > 0;
    return value !== null && value !== undefined;
  }

  hasMinLength(value: unknown, length: number): boolean {
    // A falsy value fails whatever the limit is, unlike in the checks below, which let an empty
    // value pass and leave it to `required`.
    return Boolean(value) && String(value).length >= length;
  }

  hasMaxLength(value: unknown, length: number): boolean {
    return !value || String(value).length <= length;
  }

  isValidEmail(value: unknown): boolean {
    return !value || /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(String(value));
  }

  isValidPhone(value: unknown): boolean {
    // `+254 712 345 678` is tested as `+254712345678`. The first digit can't be zero, so
    // `0712345678` fails.
    return !value || /^\+?[1-9][\d\-()]{7,}$/.test(withoutSpace(value));
  }

  validateField(value: unknown, rules: readonly ValidationRule[]): FieldValidationResult {
    // A failing rule doesn't stop the next, so one field can collect several messages, in the
    // order of its rules.
    const errors = rules.filter((rule) => !this.passes(value, rule)).map(({ message }) => message);
    return { isValid: errors.length === 0, errors };
  }

  /** Fields are checked in the order of the rules; fields without rules are skipped. */
  validateForm(
    values: Readonly<Record<string, unknown>>,
    rules: Readonly<Record<string, readonly ValidationRule[]>>,
  ): FormValidationResult {
    const failing = Object.entries(rules)
      .map(([field, own]) => [field, this.validateField(values[field], own).errors] as const)
      .filter(([, errors]) => errors.length > 0);
    // `failing` holds pairs of field and messages, and fields without messages were filtered out,
    // so the first pair has a message to give.
    return { isValid: failing.length === 0, errors: Object.fromEntries(failing), firstError: failing[0]?.[1][0] };
  }

  /**
   * A rule without a limit counts as zero: `minLength` then accepts any truthy value, and
   * `maxLength` refuses any text that isn't empty.
   */
  private passes(value: unknown, { type, value: limit = 0, validator }: ValidationRule): boolean {
    if (type === 'required') return this.isRequired(value);
    if (type === 'minLength') return this.hasMinLength(value, limit);
    if (type === 'maxLength') return this.hasMaxLength(value, limit);
    if (type === 'email') return this.isValidEmail(value);
    if (type === 'phone') return this.isValidPhone(value);
    // A custom rule without a validator passes as well.
    return type !== 'custom' || !validator || validator(value);
  }
}

export const formValidator = new FormValidator();
