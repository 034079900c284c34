// Turns a moment into the local date and time that a draft stores, without a time zone.
export const twoDigits = (number: number) => String(number).padStart(2, '0');

export function formatDraftLocalDate(at: Date): string {
  return `${at.getFullYear()}-${twoDigits(at.getMonth() + 1)}-${twoDigits(at.getDate())}`;
}

export function formatDraftLocalTime(at: Date): string {
  return `${twoDigits(at.getHours())}:${twoDigits(at.getMinutes())}`;
}

/** `null` if it is no valid date. */
export function parseDraftLocalTime(date: string | undefined, time: string | undefined): Date | null {
  if (!date || !time) return null;
  const at = new Date(`${date}T${time}:00`);
  return Number.isNaN(at.getTime()) ? null : at;
}
