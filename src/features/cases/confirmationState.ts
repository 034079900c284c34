import type { ReportDraft } from '~/features/drafts/record/draftRecord';

/** The state shown after sending: the server's case if there is one, otherwise the report that waits on this phone. */
export type ConfirmationState = { queued: boolean; caseId: string };

export function resolveConfirmationState({
  draft,
  routeIsOffline,
  routeCaseId,
}: {
  draft: Pick<ReportDraft, 'status' | 'caseId'> | null | undefined;
  routeIsOffline: boolean;
  routeCaseId: string;
}): ConfirmationState {
  if (!draft) return { queued: routeIsOffline, caseId: routeCaseId };
  const caseId = draft.status === 'submitted' && draft.caseId?.trim();
  return caseId ? { queued: false, caseId } : { queued: true, caseId: routeCaseId };
}
