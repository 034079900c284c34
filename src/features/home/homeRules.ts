// What Home decides: greetings, where a search leads, and how its cards tell the state of things.

import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import type { ReportProgressSnapshot } from '~/features/drafts/record/wizardSteps';
import { HOME_COPY } from '~/i18n/homeCopy';
import { hintFits } from '~/ui/fields/hintFits';

export function greetingAt(hour: number): string {
  const { morning, afternoon, evening } = HOME_COPY.greeting;
  if (hour < 12) return morning;
  return hour < 17 ? afternoon : evening;
}

export type SearchTarget = 'cases' | 'support' | 'tips' | 'learn' | 'report' | 'empty' | 'none';

/** The order matters: "draft report" means the drafts, "report my rights" the rights. */
const KEYWORDS: [SearchTarget, string[]][] = [
  ['cases', ['case', 'draft']],
  ['support', ['support', 'help', 'chat', 'msaada', 'nisaidie']],
  ['tips', ['tip', 'right']],
  ['learn', ['learn', 'video']],
  ['report', ['report', 'ripoti']],
];

export function searchTarget(text: string): SearchTarget {
  const words = text.trim().toLowerCase();
  if (!words) return 'empty';
  return KEYWORDS.find(([, keywords]) => keywords.some((keyword) => words.includes(keyword)))?.[0] ?? 'none';
}

export function draftStatusLine(draft: ReportDraft | null, progress: ReportProgressSnapshot | null): string {
  const { none, steps, savedLocally, updated } = HOME_COPY.draftStatus;
  if (!draft || !progress) return none;
  const time = new Date(draft.updatedAt);
  const saved = Number.isNaN(time.getTime())
    ? savedLocally
    : updated(time.toLocaleDateString(undefined, { month: 'short', day: 'numeric' }));
  return steps(progress.completedSteps, progress.totalSteps, saved);
}

export function providerPreviewLine(names: readonly string[]): string {
  const { none, separator, more } = HOME_COPY.providers;
  if (names.length === 0) return none;
  return names.slice(0, 3).join(separator) + (names.length > 3 ? more : '');
}

/** How the cards adapt to narrow windows and large type. */
export function homeLayout({ width, fontScale }: { width: number; fontScale: number }) {
  return {
    isWide: width >= 400 && fontScale < 1.3,
    isCompact: width < 350 || fontScale >= 1.3,
    isStacked: fontScale >= 1.6 || (width < 350 && fontScale >= 1.3),
  };
}

/** What stands beside the hint in the search field, and beside the field. */
const BESIDE_HINT = 138;

/** The fullest hint that the search field shows whole. */
export function searchHint(window: { width: number; fontScale: number }): string {
  const { placeholder, shorterHints } = HOME_COPY.search;
  return [placeholder, ...shorterHints].find((hint) => hintFits(hint, window, BESIDE_HINT)) ?? '';
}
