/** As people write a moment where the phone is; what is no date stays as it is. */
export function formatCatalogTimestamp(text: string): string {
  const at = new Date(text);
  return Number.isNaN(at.getTime()) ? text : at.toLocaleString();
}
