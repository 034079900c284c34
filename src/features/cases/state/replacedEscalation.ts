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
  const { pathwayConsent: last, selectedPathway } = draft;
  // Its sending ended when another next step was chosen, before that one is agreed to.
  const hasEnded = last?.pathway === 'escalate' && last.agreedTo === 'save';
  const next = hasEnded ? selectedPathway : last?.pathway;
  const isReplaced = next && next !== 'save-private' && getCaseIdFor(draft, next) !== caseId;
  if (!isReplaced || status === 'closed' || isClosedReport(draft) || getCaseIdFor(draft, 'escalate') !== caseId)
    return null;
  const files = countArrivedFiles(draft);
  if (files.arrived >= files.all) return null;
  const arrived = { caseId, pathway: 'escalate', files } as const;
  return { kind: 'held_back', why: 'replaced', remedy: 'review', arrived, onlyFiles: true };
}
