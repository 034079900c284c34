// Which report a consent belongs to, and what else of that report is shared.
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { getPartnerConsentRecordIds } from '~/features/drafts/record/partnerSharing';
import { type ConsentRecord, isConsentRecord, type LedgerEntry } from './consentLedger';

type Reports = readonly ReportDraft[];

/** Only while it is on this phone. Older consents don't name it, but the report names them. */
export function findReportOf({ id, draftId }: ConsentRecord, reports: Reports): ReportDraft | undefined {
  return reports.find(
    ({ id: reportId, pathwayConsent, partnerSharing }) =>
      reportId === draftId ||
      pathwayConsent?.recordId === id ||
      getPartnerConsentRecordIds(partnerSharing).includes(id),
  );
}

/** The partner's consent that still stands beside that of the next step itself. */
export function findSharingBeside(
  consent: ConsentRecord,
  entries: readonly LedgerEntry[],
  reports: Reports,
): ConsentRecord | undefined {
  if (consent.purpose !== 'pathway_submission') return undefined;
  const report = findReportOf(consent, reports);
  const reportId = consent.draftId ?? report?.id;
  return entries
    .filter(isConsentRecord)
    .find(
      ({ id, purpose, status, pathway, draftId }) =>
        purpose === 'partner_follow_up' &&
        status === 'granted' &&
        (pathway === undefined || pathway === consent.pathway) &&
        (report?.partnerSharing?.followUpConsent?.recordId === id || (!!reportId && draftId === reportId)),
    );
}
