import { REPORT_HUB_COPY as COPY } from '~/i18n/reportCopy';
import { formatClock } from './formatClock';

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;

/** How long ago a draft was saved, or the date if that was long ago. */
export function formatSavedAt(at: Date | null | undefined, now = new Date()): string {
  const clock = formatClock(at);
  if (!at || !clock) return COPY.savedLocally;
  const passed = now.getTime() - at.getTime();
  if (passed >= 0 && passed < MINUTE_MS) return COPY.savedNow;
  if (passed >= 0 && passed < HOUR_MS) return COPY.savedMinutesAgo(Math.floor(passed / MINUTE_MS));
  const isToday = at.toDateString() === now.toDateString();
  return COPY.savedAt(isToday ? clock : at.toLocaleDateString(undefined, { month: 'short', day: 'numeric' }));
}
