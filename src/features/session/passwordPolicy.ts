// The rules for a new password, checked before it is sent. The server has the same ones.
import { ACCOUNT_COPY } from '~/i18n/accountCopy';

export type PasswordProblem = 'too-short' | 'too-long' | 'contains-email' | 'too-repetitive' | 'too-easy';
export type PasswordHint = { message: string; ok: boolean };

const SHORTEST = 8;
const LONGEST = 1024;
const FEWEST_DIFFERENT = 5;
const FEWEST_UNPREDICTABLE = 8;
/** Shorter names are part of too many words to be forbidden. */
const SHORTEST_EMAIL_NAME = 4;

/** Removed in this order. */
const PASSWORD_BLOCKLIST = [
  'password',
  'passw0rd',
  'p@ssw0rd',
  'koralune',
  'verdaxo',
  'dorva',
  'qwerty',
  'azerty',
  'asdf',
  'zxcv',
  'letmein',
  'welcome',
  'changeme',
  'iloveyou',
  'admin',
  'nairobi',
  'mombasa',
  'kenya',
];

export function passwordProblem(password: string, email?: string | null): PasswordProblem | null {
  const characters = [...password];
  if (characters.length < SHORTEST) return 'too-short';
  if (characters.length > LONGEST) return 'too-long';
  if (containsEmail(password.toLowerCase(), (email ?? '').trim().toLowerCase())) return 'contains-email';
  if (new Set(characters).size < FEWEST_DIFFERENT) return 'too-repetitive';
  return countUnpredictable(password) < FEWEST_UNPREDICTABLE ? 'too-easy' : null;
}

function containsEmail(password: string, email: string): boolean {
  const [name = ''] = email.split('@');
  return (email !== '' && password === email) || (name.length >= SHORTEST_EMAIL_NAME && password.includes(name));
}

/**
 * Counts the characters that make a password harder to guess: well-known words, repetitions and sequences like "1234"
 * add nothing.
 */
function countUnpredictable(password: string): number {
  const gap = '\0';
  const text = PASSWORD_BLOCKLIST.reduce(
    (rest, word) => rest.replaceAll(word, gap),
    password.normalize('NFKC').toLowerCase(),
  );
  let count = 0;
  let previous = Number.NaN;
  for (const character of text) {
    const code = character.codePointAt(0) ?? 0;
    const isRun = Math.abs(code - previous) <= 1;
    if (character !== gap && !isRun) count += 1;
    previous = character === gap ? Number.NaN : code;
  }
  return count;
}

const PROBLEM_MESSAGES: Record<PasswordProblem, string> = {
  'too-short': ACCOUNT_COPY.passwordTooShort,
  'too-long': ACCOUNT_COPY.passwordTooLong,
  'contains-email': ACCOUNT_COPY.passwordContainsEmail,
  'too-repetitive': ACCOUNT_COPY.passwordTooRepetitive,
  'too-easy': ACCOUNT_COPY.passwordTooEasy,
};

export function passwordProblemMessage(problem: PasswordProblem): string {
  return PROBLEM_MESSAGES[problem];
}

/** For the line under the field, while the password is typed. */
export function newPasswordHint(password: string, email: string | null): PasswordHint {
  const problem = password === '' ? null : passwordProblem(password, email);
  if (problem) return { message: passwordProblemMessage(problem), ok: false };
  return { message: ACCOUNT_COPY.passwordHint, ok: password !== '' };
}
