import { formatCopy } from './formatCopy';
import resource from './resources/en.product.v1/reportOffline.json';

export const REPORT_OFFLINE_COPY = resource;
export type ReportOfflineCopy = typeof REPORT_OFFLINE_COPY;

/** Says how many older drafts cannot be opened; null when there is nothing to say. */
export function formatUnreadableDraftsMessage(
  count: number,
  copy: Pick<ReportOfflineCopy, 'unreadableDraftsOne' | 'unreadableDraftsMany'> = REPORT_OFFLINE_COPY,
): string | null {
  if (!Number.isFinite(count) || count <= 0) return null;
  if (count === 1) return copy.unreadableDraftsOne;
  return formatCopy(copy.unreadableDraftsMany, { count: Math.floor(count) });
}
