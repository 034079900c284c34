// What does the page after sending stand for: the server's case, or a report that still waits on this phone?

import type { ReportDraft } from '~/features/drafts/record/draftRecord';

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
