/** The time of day for today, else the day with it. */
export function formatMessageTime(time: Date, languageCode: string, unknown: string, now = new Date()): string {
  // Formatting an invalid date would show "Invalid Date" to the person.
  if (Number.isNaN(time.getTime())) return unknown;
  const locale = languageCode === 'sw' ? 'sw-KE' : undefined;
  const clock = { hour: '2-digit', minute: '2-digit' } as const;
  return isSameDay(time, now)
    ? time.toLocaleTimeString(locale, clock)
    : time.toLocaleString(locale, { month: 'short', day: 'numeric', ...clock });
}

export function isSameDay(one: Date, other: Date): boolean {
  // Compares calendar days in the phone's time zone, so 23:59 and 00:01 are different days though
  // two minutes apart.
  return one.toDateString() === other.toDateString();
}

/** Nothing where the size isn't known. */
export function formatFileSize(bytes?: number): string | undefined {
  // Zero counts as unknown too.
  if (!bytes || !Number.isFinite(bytes) || bytes < 0) return undefined;
  if (bytes < 1024) return `${bytes} B`;
  const [size, unit] = bytes < 1024 ** 2 ? [bytes / 1024, 'KB'] : [bytes / 1024 ** 2, 'MB'];
  // One decimal below 100, none from there on: 1536 bytes give "1.5 KB", 153600 give "150 KB".
  return `${size.toFixed(size >= 100 ? 0 : 1)} ${unit}`;
}
