/** Formats a date and time as usual in the phone's region. A text that is no date stays as it is. */
export function formatCatalogTimestamp(text: string): string {
  const at = new Date(text);
  return Number.isNaN(at.getTime()) ? text : at.toLocaleString();
}
