// What a draft stores of a moment: the date and the time on the wall where the phone is, and nothing about the zone.
export const twoDigits = (number: number) => String(number).padStart(2, '0');

export function formatDraftLocalDate(at: Date): string {
  return `${at.getFullYear()}-${twoDigits(at.getMonth() + 1)}-${twoDigits(at.getDate())}`;
}

export function formatDraftLocalTime(at: Date): string {
  return `${twoDigits(at.getHours())}:${twoDigits(at.getMinutes())}`;
}

/** `null` for anything that is not a moment. */
export function parseDraftLocalTime(date: string | undefined, time: string | undefined): Date | null {
  if (!date || !time) return null;
  const at = new Date(`${date}T${time}:00`);
  return Number.isNaN(at.getTime()) ? null : at;
}
