import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { getRequestedPartnerSharing } from '~/features/support/partners/requestedPartnerSharing';
import { getReportState, type SendingView } from './state/reportState';

const STILL_TO_GO: readonly string[] = ['waiting', 'on_its_way', 'held_back'];

/**
 * Reports that a partner will get as soon as they are sent. The server holds no consent for them yet that could be withdrawn.
 */
export function findWaitingSharings(reports: readonly ReportDraft[], sending: SendingView | null): ReportDraft[] {
  if (!sending) return [];
  return reports.filter((report) => {
    // Another next step has taken its place: what still waits there isn't sent.
    if (report.pathwayConsent?.agreedTo === 'save') return false;
    const sharing = getRequestedPartnerSharing(report, report.pathwayConsent?.pathway);
    if (!sharing?.followUpConsent || sharing.followUpConsent.recordId) return false;
    const state = getReportState(report, sending);
    const isTakenBack = state.kind === 'held_back' && state.why === 'taken_back';
    return STILL_TO_GO.includes(state.kind) && !isTakenBack;
  });
}
