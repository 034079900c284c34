import { useEffect } from 'react';
import { DRAFT_COPY } from '~/i18n/draftsCopy';
import type { IncidentStep } from '../record/draftRecord';
import { type DraftState, useDraftState } from './useDraftState';
import { rememberAsActive, useReportDraftIdentity } from './useReportDraftIdentity';

/**
 * "unreadable": it is on this phone and opens as soon as the phone lets it. "gone": there is no such report, or it was
 * deleted. "none": no report was asked for.
 */
export type ReportPresence = 'opening' | 'open' | 'unreadable' | 'gone' | 'none';

export type OpenReport = DraftState & {
  presence: ReportPresence;
  /** Known once the report is open. */
  draftId: string | null;
};

type ReportOptions = {
  initialStep?: IncidentStep;
  /** If the route names no report, open the one that was last edited. */
  useActiveDraftFallback?: boolean;
  tellsSaving?: boolean;
};

/**
 * The report that a screen works on: what it holds, how to change it, and whether it is saved, can't be read now, or is
 * gone. It is read once.
 */
export function useReport(
  routeDraftId: string | undefined,
  { initialStep, useActiveDraftFallback = true, tellsSaving }: ReportOptions = {},
): OpenReport {
  const active = useReportDraftIdentity(undefined, {
    useActiveDraftFallback: !routeDraftId && useActiveDraftFallback,
  });
  // Until it is known, the last one that was looked at may be another, finished report.
  const wantedId = routeDraftId ?? (active.isResolving ? null : active.draftId);
  const draft = useDraftState(wantedId, { initialStep, tellsSaving });
  const draftId = draft.draftData?.id ?? null;

  useEffect(() => {
    if (draftId) void rememberAsActive(draftId);
  }, [draftId]);

  let presence: ReportPresence = 'gone';
  if (draftId) presence = 'open';
  else if (draft.isUnreadable) presence = 'unreadable';
  else if (draft.isLoading || (!routeDraftId && active.isResolving)) presence = 'opening';
  else if (!wantedId) presence = 'none';
  const error = presence === 'gone' ? DRAFT_COPY.gone : presence === 'none' ? active.error : draft.error;
  return { ...draft, error, presence, draftId };
}
