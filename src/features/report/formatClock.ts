/** The time of day as the phone writes it; `null` for no time or an invalid one. */
export function formatClock(time: Date | null | undefined): string | null {
  if (!time || Number.isNaN(time.getTime())) return null;
  return time.toLocaleTimeString(undefined, { hour: '2-digit', minute: '2-digit' });
}
