/*
 * Turns the save state of a draft into the label, detail and variant to show. The checks run in a
 * fixed order and the first that holds wins, so an error shows even while a save runs or before a
 * draft is there.
 */
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { REPORT_PROGRESS_COPY } from '~/i18n/reportCopy';
import { formatDayAndClock } from './formatClock';

const COPY = REPORT_PROGRESS_COPY.save;

export type ReportWizardSaveStatus = {
  label: string;
  detail: string;
  variant: 'success' | 'warning' | 'destructive' | 'secondary';
};

type SaveState = { draft?: ReportDraft | null; isSaving?: boolean; lastSaved?: Date | null; error?: string | null };

export function getReportWizardSaveStatus({
  draft,
  isSaving = false,
  lastSaved,
  error,
}: SaveState): ReportWizardSaveStatus {
  if (error) return { label: COPY.failed, detail: error, variant: 'destructive' };
  if (!draft) return { label: COPY.loading, detail: COPY.loadingDetail, variant: 'secondary' };
  if (isSaving) return { label: COPY.saving, detail: COPY.savingDetail, variant: 'warning' };
  // `??` passes over null and undefined only: an invalid `lastSaved` is not replaced by
  // `updatedAt`.
  const clock = formatDayAndClock(lastSaved ?? draft.updatedAt);
  return { label: COPY.saved, detail: clock ? COPY.lastSaved(clock) : COPY.savedDetail, variant: 'success' };
}
