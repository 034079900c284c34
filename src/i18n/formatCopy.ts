/**
 * Fills the placeholders of a text, such as "{count}". One without a value stays as it is, and an inserted value is
 * never read again: it may hold whatever a person typed.
 */
export function formatCopy(text: string, values: Readonly<Record<string, string | number>>): string {
  return text.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(values, name) ? String(values[name]) : placeholder,
  );
}
