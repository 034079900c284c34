// Several screens hold copies of the same draft, some of them old. These rules keep an old copy from wiping out what
// was saved meanwhile, and still let a writer empty a field by naming it.
import type { ReportDraft } from './draftRecord';

export type DraftKey = keyof ReportDraft;
export type DraftPatch = Partial<Omit<ReportDraft, 'id'>>;

const hasItems = (value: unknown) => Array.isArray(value) && value.length > 0;
const hasWords = (value: unknown) => typeof value === 'string' && value.trim() !== '';

/** Fields that are emptied only if the write names them, with a check for whether they have content. */
const GUARDED: { [Key in DraftKey]?: (value: ReportDraft[Key]) => boolean } = {
  patterns: hasItems,
  location: (place) => Boolean(place?.address || place?.description || place?.type || place?.coordinates),
  datetime: (time) => time != null,
  mediaFiles: hasItems,
  textEvidence: hasWords,
};

export function getDraftUpdateKeys(patch: Partial<ReportDraft>): Set<DraftKey> {
  return new Set(Object.keys(patch) as DraftKey[]);
}

export function mergeDraftForLocalPersistence(
  stored: ReportDraft | null | undefined,
  incoming: ReportDraft,
  explicitKeys: ReadonlySet<DraftKey> = new Set(),
): ReportDraft {
  if (!stored || stored.id !== incoming.id) return incoming;
  const steps = [...new Set([...(stored.completedSteps ?? []), ...(incoming.completedSteps ?? [])])];
  const merged: ReportDraft = {
    ...stored,
    ...incoming,
    createdAt: stored.createdAt ?? incoming.createdAt,
    completedSteps: steps.length > 0 ? steps : undefined,
    followUpAnswers: { ...stored.followUpAnswers, ...incoming.followUpAnswers },
  };
  for (const [key, hasContent] of Object.entries(GUARDED) as [DraftKey, (value: unknown) => boolean][]) {
    if (explicitKeys.has(key) || !hasContent(stored[key]) || hasContent(incoming[key])) continue;
    Object.assign(merged, { [key]: stored[key] });
  }
  return merged;
}
