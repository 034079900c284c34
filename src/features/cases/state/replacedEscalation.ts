// Which files of an escalation did another next step keep back?

import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { isClosedReport } from '~/features/drafts/record/isClosedReport';
import { getCaseIdFor } from '~/features/drafts/record/reportCases';
import type { CaseRecord } from '../caseRecords';
import { countArrivedFiles } from './arrivedFiles';
import type { ReportState } from './reportState';

/** `null` unless this case lacks files that nothing sends any more. Who saves the report privately since wants them here. */
export function getReplacedEscalation(
  draft: ReportDraft,
  { id: caseId, status }: Pick<CaseRecord, 'id' | 'status'>,
): ReportState | null {
  const agreed = draft.pathwayConsent?.pathway;
  const isReplaced = agreed && agreed !== 'save-private' && getCaseIdFor(draft, agreed) !== caseId;
  if (!isReplaced || status === 'closed' || isClosedReport(draft) || getCaseIdFor(draft, 'escalate') !== caseId)
    return null;
  const files = countArrivedFiles(draft);
  if (files.arrived >= files.all) return null;
  const arrived = { caseId, pathway: 'escalate', files } as const;
  return { kind: 'held_back', why: 'replaced', remedy: 'review', arrived, onlyFiles: true };
}
