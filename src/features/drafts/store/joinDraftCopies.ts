import type { ReportDraft } from '../record/draftRecord';
import { mergeDraftForLocalPersistence } from '../record/mergeDraft';

/**
 * Merges two lists that may contain copies of the same draft. The newest copy wins, or the stored one if both are
 * equally new.
 */
export function joinDraftCopies(stored: readonly ReportDraft[], found: readonly ReportDraft[]): ReportDraft[] {
  const byId = new Map<string, ReportDraft>();
  for (const draft of [...found, ...stored].sort((a, b) => a.updatedAt.getTime() - b.updatedAt.getTime())) {
    const earlier = byId.get(draft.id);
    byId.set(draft.id, earlier ? succeed(earlier, draft) : draft);
  }
  return [...byId.values()];
}

/**
 * A report that was begun anew under its old id, while the first copy was out of reach, must not wipe that out: it is
 * laid over it.
 */
function succeed(earlier: ReportDraft, later: ReportDraft): ReportDraft {
  if (earlier.createdAt.getTime() === later.createdAt.getTime()) return later;
  const items = [...(earlier.mediaFiles ?? []), ...(later.mediaFiles ?? [])];
  const mediaFiles = [...new Map(items.map((item) => [item.id, item])).values()];
  return { ...mergeDraftForLocalPersistence(earlier, later), mediaFiles };
}
