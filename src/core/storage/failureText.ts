/** What a failure says of itself, in lower case: keystores tell their trouble in words only. */
export function failureText(failure: unknown): string {
  const text = failure instanceof Error ? `${failure.name} ${failure.message}` : String(failure ?? '');
  return text.toLowerCase();
}
