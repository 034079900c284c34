/** Formats a time as the phone does; `null` if there is none or it is invalid. */
export function formatClock(time: Date | null | undefined): string | null {
  if (!time || Number.isNaN(time.getTime())) return null;
  return time.toLocaleTimeString(undefined, { hour: '2-digit', minute: '2-digit' });
}
