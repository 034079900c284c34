import type { IconName } from '~/ui/text/Icon';

/** The details open under it; a row without any has none. */
export type ConsentSummaryRow = { icon: IconName; label: string; value: string; details?: string[] };

export function row(icon: IconName, label: string, value: string, details: readonly string[] = []): ConsentSummaryRow {
  const lines = details.filter(Boolean);
  return { icon, label, value, ...(lines.length > 0 && { details: lines }) };
}
