/*
 * Turns seconds into a short text: less than a minute, whole minutes, or hours with the minutes
 * left over.
 */
import { DOWNLOAD_TIME_COPY as COPY } from '~/i18n/chatModeCopy';

/** Empty if the time is unknown. */
export function formatRemainingDownloadTime(seconds?: number | null): string | undefined {
  if (!seconds || !Number.isFinite(seconds) || seconds < 0) return undefined;
  if (seconds < 60) return COPY.underOneMinute;
  const minutes = Math.round(seconds / 60);
  // Rounding comes first, so 3570 seconds are 60 minutes and read as 1 hour.
  return minutes < 60 ? COPY.minutes(minutes) : COPY.hours(Math.floor(minutes / 60), minutes % 60);
}
