import { withEvidencePrivacy } from '../store/draftCodec';
import type { ReportDraft } from './draftRecord';
import { type DraftKey, mergeDraftForLocalPersistence } from './mergeDraft';

/** Some fields of a draft to write over the stored ones. A field that is present without a value is removed. */
export type DraftWrite = Partial<ReportDraft> & { id: string };

/** Returns the draft to store. Only fields in `explicitKeys` can be emptied, or change the evidence. */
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

/** The keys that a draft really has, for callers that write the whole draft back. */
function withoutAbsentFields(draft: ReportDraft): ReportDraft {
  return Object.fromEntries(Object.entries(draft).filter(([, value]) => value !== undefined)) as ReportDraft;
}

/** True if an autosave has nothing new to store. */
export function isIdleAutoSave(stored: ReportDraft, next: ReportDraft, written: DraftWrite): boolean {
  const keys = Object.keys(written) as DraftKey[];
  const changed = keys.filter((key) => JSON.stringify(next[key]) !== JSON.stringify(stored[key]));
  return changed.includes('lastAutoSave') && changed.every((key) => key === 'lastAutoSave' || key === 'updatedAt');
}
