import { INCIDENT_PATTERN_COPY, REPORT_HUB_COPY } from '~/i18n/reportCopy';
import type { IncidentPattern, ReportDraft } from './draftRecord';

const PATTERNS = Object.keys(INCIDENT_PATTERN_COPY) as IncidentPattern[];

/** What happened, short enough to tell one draft from another; nothing before a pattern was chosen. */
export function nameDraft({ patterns = [] }: ReportDraft): string | undefined {
  const [first, ...others] = PATTERNS.filter((id) => patterns.includes(id));
  return first && REPORT_HUB_COPY.patterns(INCIDENT_PATTERN_COPY[first].title, others.length);
}
