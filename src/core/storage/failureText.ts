/** The error's message in lower case. Keystores describe their errors only in words, so these have to be searched. */
export function failureText(failure: unknown): string {
  const text = failure instanceof Error ? `${failure.name} ${failure.message}` : String(failure ?? '');
  return text.toLowerCase();
}
