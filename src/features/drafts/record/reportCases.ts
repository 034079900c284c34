// Which cases KoraLune has of a report. Each next step that its person agreed to has a case of its own, because a case can't
// change its kind.
import type { ReportDraft, ReportPathway } from './draftRecord';

type Cases = Pick<ReportDraft, 'caseId' | 'casePathway' | 'earlierCases'>;

/** The case that was made for this next step. */
export function getCaseIdFor({ caseId, casePathway, earlierCases }: Cases, pathway: ReportPathway): string | undefined {
  // Older reports don't say what their case was made for.
  if (caseId?.trim() && (casePathway ?? pathway) === pathway) return caseId.trim();
  return earlierCases?.find((earlier) => earlier.pathway === pathway)?.caseId;
}

/** The next step that the case was made for. Older reports don't say. */
export function getPathwayOf({ caseId, casePathway, earlierCases }: Cases, id: string): ReportPathway | undefined {
  return caseId === id ? casePathway : earlierCases?.find((earlier) => earlier.caseId === id)?.pathway;
}

/** Whether the case was made from this report. */
export function hasCase({ caseId, earlierCases = [] }: Cases, id: string): boolean {
  return caseId === id || earlierCases.some((earlier) => earlier.caseId === id);
}

/** What to store when a case of this report is used from now on. */
export function withCase(stored: Cases, caseId: string, casePathway: ReportPathway): Cases {
  if (stored.caseId === caseId) return { caseId, casePathway };
  const others = (stored.earlierCases ?? []).filter((earlier) => earlier.caseId !== caseId);
  const last = stored.caseId && stored.casePathway && { caseId: stored.caseId, pathway: stored.casePathway };
  return { caseId, casePathway, earlierCases: last ? [...others, last] : others };
}
