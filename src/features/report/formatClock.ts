/** Formats a time as the phone does; `null` if there is none or it is invalid. */
export function formatClock(time: Date | null | undefined): string | null {
  if (!time || Number.isNaN(time.getTime())) return null;
  return time.toLocaleTimeString(undefined, { hour: '2-digit', minute: '2-digit' });
}

/** With the day, unless that is today. */
export function formatDayAndClock(time: Date | null | undefined, now = new Date()): string | null {
  const clock = formatClock(time);
  if (!time || !clock || time.toDateString() === now.toDateString()) return clock;
  return `${time.toLocaleDateString(undefined, { month: 'short', day: 'numeric' })}, ${clock}`;
}
