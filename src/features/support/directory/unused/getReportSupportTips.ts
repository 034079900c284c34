// Nothing in the app uses this at present.
import type { CatalogTip } from '../catalogLists';

type ReportContext = { immediateHelp: boolean; severity: string; patterns: readonly string[] };

/** What each kind of incident asks for: a tip with one of the words counts for more. */
const NEEDS_OF_PATTERNS = [
  {
    patterns: ['sexual_harassment', 'physical_threat', 'physical_assault'],
    words: ['medical', 'pep', 'evidence', 'p3', 'rights', 'consent'],
    score: 5,
  },
  {
    patterns: ['stalking', 'following', 'blocking_path'],
    words: ['safety', 'planning', 'reporting', 'hotline', 'documentation'],
    score: 4,
  },
  {
    patterns: ['verbal_harassment', 'discrimination', 'workplace_retaliation'],
    words: ['rights', 'reporting', 'documentation', 'consent'],
    score: 3,
  },
];

/** The tips that fit a report best, the most fitting first. */
export function getReportSupportTips(tips: readonly CatalogTip[], report: ReportContext, limit = 3): CatalogTip[] {
  return tips
    .map((tip) => ({ tip, score: scoreOf(tip, report) }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score)
    .slice(0, limit)
    .map(({ tip }) => tip);
}

function scoreOf(tip: CatalogTip, { immediateHelp, severity, patterns }: ReportContext): number {
  const text = [tip.id, tip.title, tip.body, tip.category, ...tip.tags].join(' ').toLowerCase();
  const names = (...words: string[]) => words.some((word) => text.includes(word));
  let score = immediateHelp && names('1195', 'hotline', 'support', 'referral') ? 12 : 0;
  if (severity === 'high' && names('medical', 'pep', 'evidence', 'safety', 'hotline', 'p3')) score += 5;
  for (const need of NEEDS_OF_PATTERNS) {
    if (need.patterns.some((pattern) => patterns.includes(pattern)) && names(...need.words)) score += need.score;
  }
  return names('rights', 'consent') ? score + 1 : score;
}
