import type { ReportDraft } from './draftRecord';
import { mergeDraftForLocalPersistence } from './mergeDraft';

/** One list out of two that may hold the same drafts. */
export function joinDraftCopies(stored: readonly ReportDraft[], found: readonly ReportDraft[]): ReportDraft[] {
  const byId = new Map(stored.map((draft) => [draft.id, draft]));
  for (const draft of found) {
    const known = byId.get(draft.id);
    byId.set(draft.id, known ? latest(known, draft) : draft);
  }
  return [...byId.values()];
}

/**
 * The later copy wins, the stored one when both are as late. But a report that was begun anew under its old id, while
 * the first copy was out of reach, must not wipe that out: then the later one is laid over the earlier.
 */
function latest(stored: ReportDraft, found: ReportDraft): ReportDraft {
  const [earlier, later] = found.updatedAt > stored.updatedAt ? [stored, found] : [found, stored];
  const isSameReport = earlier.createdAt.getTime() === later.createdAt.getTime();
  return isSameReport ? later : mergeDraftForLocalPersistence(earlier, later);
}
