import { withEvidencePrivacy } from './draftCodec';
import type { ReportDraft } from './draftRecord';
import { type DraftKey, mergeDraftForLocalPersistence } from './mergeDraft';

/** Some fields of a draft, to be laid over the stored ones. A field that is there without a value is removed. */
export type DraftWrite = Partial<ReportDraft> & { id: string };

/** The draft to store after a write. Only explicit keys can empty what holds something or touch the evidence. */
export function applyDraftWrite(
  stored: ReportDraft | null,
  written: DraftWrite,
  explicitKeys: ReadonlySet<DraftKey>,
  now: Date,
): ReportDraft {
  const incoming: ReportDraft = {
    ...stored,
    ...written,
    createdAt: stored?.createdAt ?? written.createdAt ?? now,
    updatedAt: now,
    status: written.status ?? stored?.status ?? 'draft',
    autoSaveEnabled: written.autoSaveEnabled ?? stored?.autoSaveEnabled ?? true,
  };
  const merged = mergeDraftForLocalPersistence(stored, incoming, explicitKeys);
  const mediaFiles = stored && !explicitKeys.has('mediaFiles') ? stored.mediaFiles : merged.mediaFiles;
  return withoutAbsentFields(withEvidencePrivacy({ ...merged, mediaFiles }));
}

/** So that whoever writes the whole draft back names only what it holds. */
function withoutAbsentFields(draft: ReportDraft): ReportDraft {
  return Object.fromEntries(Object.entries(draft).filter(([, value]) => value !== undefined)) as ReportDraft;
}

/** Whether an autosave found nothing new. */
export function isIdleAutoSave(stored: ReportDraft, next: ReportDraft, written: DraftWrite): boolean {
  const keys = Object.keys(written) as DraftKey[];
  const changed = keys.filter((key) => JSON.stringify(next[key]) !== JSON.stringify(stored[key]));
  return changed.includes('lastAutoSave') && changed.every((key) => key === 'lastAutoSave' || key === 'updatedAt');
}
