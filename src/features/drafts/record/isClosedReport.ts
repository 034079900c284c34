import type { ReportDraft } from './draftRecord';

/** Its person is done with it: nothing more of it is sent. */
export function isClosedReport({ status }: Pick<ReportDraft, 'status'>): boolean {
  return status === 'closed' || status === 'archived';
}
