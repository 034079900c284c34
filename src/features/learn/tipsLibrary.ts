/*
 * Narrows the support tips by search, focus and saved ids, and prepares how a tip looks in the
 * list. A focus is a set of categories and tags, and a tip belongs to it when either fits. Search
 * comes first, through findByWords, and the other conditions then filter its result in the same
 * order. The functions keep no state: saved ids and theme colours are passed in by the caller.
 */
import type { CatalogTip } from '~/features/support/directory/catalogLists';
import { TIPS_COPY } from '~/i18n/tipsCopy';
import type { IconName } from '~/ui/text/Icon';
import type { ThemeColorSet } from '~/ui/theme/tokens';
import { findByWords } from './findByWords';

/**
 * Taken from the keys of the copy, so a focus needs its label there before it can be used here.
 */
export type TipFocusId = keyof typeof TIPS_COPY.filters;

type TipFocusFilter = {
  id: TipFocusId;
  label: string;
  icon: IconName;
  /** Compared exactly. */
  categories: readonly string[];
  /** Whole tags, in any mix of capitals. */
  tags: readonly string[];
};

const { filters: LABELS, priority: PRIORITY } = TIPS_COPY;

/**
 * A tip can belong to more than one focus: the tag "screenshots" counts for evidence and for
 * privacy.
 */
export const TIP_FOCUS_FILTERS: readonly TipFocusFilter[] = [
  {
    id: 'urgent',
    label: LABELS.urgent,
    icon: 'time-outline',
    categories: ['Emergency contacts'],
    tags: ['time-sensitive', 'hotline', 'HIV-PEP', 'pregnancy-prevention', 'triage', 'same-day-care'],
  },
  {
    id: 'medical',
    label: LABELS.medical,
    icon: 'medkit-outline',
    categories: ['Medical care', 'Psychosocial'],
    tags: ['follow-up', 'testing', 'STIs', 'prophylaxis', 'counselling', 'aftercare', 'pregnancy', 'EC'],
  },
  {
    id: 'evidence',
    label: LABELS.evidence,
    icon: 'folder-open-outline',
    categories: ['Safety & evidence'],
    tags: ['evidence', 'documentation', 'checklist', 'forensics', 'screenshots', 'route-details'],
  },
  {
    id: 'reporting',
    label: LABELS.reporting,
    icon: 'document-text-outline',
    categories: ['Reporting', 'Legal process', 'Advocacy'],
    tags: ['reporting', 'police', 'P3', 'escalation', 'patient-rights', 'OB', 'transport-operator', 'witness-support'],
  },
  {
    id: 'rights',
    label: LABELS.rights,
    icon: 'shield-checkmark-outline',
    categories: ['Rights', 'Special populations'],
    tags: ['rights', 'consent', 'non-discrimination', 'accessibility', 'minors', 'interpretation', 'victim-rights'],
  },
  {
    id: 'privacy',
    label: LABELS.privacy,
    icon: 'lock-closed-outline',
    categories: ['Your data'],
    tags: ['privacy', 'digital-safety', 'data-minimization', 'data-rights', 'screenshots'],
  },
];

export type PriorityTipGuide = {
  tipId: string;
  label: string;
  helper: string;
  icon: IconName;
  filterId: TipFocusId;
};

/**
 * The label and helper text come from the copy by spreading. A tipId must exist among the built-in
 * tips, which a test checks.
 */
export const PRIORITY_TIP_GUIDES: readonly PriorityTipGuide[] = [
  { tipId: '1', ...PRIORITY.careClock, icon: 'time-outline', filterId: 'urgent' },
  { tipId: '2', ...PRIORITY.helpline, icon: 'call-outline', filterId: 'urgent' },
  { tipId: '3', ...PRIORITY.documents, icon: 'document-text-outline', filterId: 'reporting' },
  { tipId: '4', ...PRIORITY.evidence, icon: 'folder-open-outline', filterId: 'evidence' },
  { tipId: '6', ...PRIORITY.rights, icon: 'shield-checkmark-outline', filterId: 'rights' },
];

/**
 * Written with plain string keys because a tip may carry a category that is not listed; look it up
 * with an own-key check.
 */
const CATEGORY_TONES: Record<string, TipTone> = {
  'Medical care': 'safety',
  'Emergency contacts': 'support',
  'Safety & evidence': 'evidence',
  Reporting: 'consent',
  'Legal process': 'consent',
  Advocacy: 'consent',
  'Safety planning': 'safety',
  Rights: 'privacy',
  'Special populations': 'privacy',
  'Your data': 'privacy',
  Psychosocial: 'support',
};
/**
 * For a tone the theme needs two colours, one under its name and one with "Muted" added, such as
 * "safety" and "safetyMuted".
 */
type TipTone = 'critical' | 'safety' | 'support' | 'evidence' | 'consent' | 'privacy' | 'primary';

export function getTipCategoryStyle({ category, tags }: CatalogTip, colors: ThemeColorSet) {
  // Urgency wins over the category: a "Rights" tip tagged "Time-Sensitive" gets the critical
  // colours, not the privacy ones.
  const isUrgent = tags.some((tag) => tag.toLowerCase() === 'time-sensitive');
  // The own-key check keeps inherited names such as "toString" from passing as a tone.
  const known = Object.hasOwn(CATEGORY_TONES, category) ? CATEGORY_TONES[category] : undefined;
  const tone = isUrgent ? 'critical' : (known ?? 'primary');
  return { color: colors[tone], background: colors[`${tone}Muted`] };
}

export type TipFilter = { query: string; focus: TipFocusId | null; savedOnly: boolean };

export const isTipFilterActive = ({ query, focus, savedOnly }: TipFilter) =>
  query.trim() !== '' || focus !== null || savedOnly;

/**
 * All conditions must hold together. With the privacy focus and savedOnly, a saved tip outside
 * that focus is left out, and so is a privacy tip that is not saved.
 */
export function filterTips(tips: readonly CatalogTip[], filter: TipFilter, savedIds: readonly string[]): CatalogTip[] {
  // A null focus finds nothing here, and undefined then lets tips of any category and tag through.
  const focus = TIP_FOCUS_FILTERS.find(({ id }) => id === filter.focus);
  // Both sides are lowercased, since the lists above mix capitals, as in "HIV-PEP" and "STIs".
  const focusTags = focus?.tags.map((tag) => tag.toLowerCase());
  const textOf = (tip: CatalogTip) => [tip.title, tip.body, tip.category, ...tip.tags].join(' ');
  return findByWords(tips, filter.query, textOf).filter(
    (tip) =>
      (!filter.savedOnly || savedIds.includes(tip.id)) &&
      (!focus ||
        focus.categories.includes(tip.category) ||
        tip.tags.some((tag) => focusTags?.includes(tag.toLowerCase()))),
  );
}

/** The text cut after a whole word when it is longer than the limit. */
export function previewTip(text: string, limit: number): { text: string; isCut: boolean } {
  // Runs of spaces and line breaks shrink first, so they don't use up the limit.
  const tidy = text.replace(/\s+/g, ' ').trim();
  if (tidy.length <= limit) return { text: tidy, isCut: false };
  const slice = tidy.slice(0, limit);
  // Cuts at the last space in the slice: "one two three" with limit 8 gives "one two". Without a
  // space lastIndexOf is -1, and the Math.max turns that into an empty text; a plain -1 would drop
  // just the last character.
  const wholeWords = slice.slice(0, Math.max(0, slice.lastIndexOf(' '))).trim();
  // A single word longer than the limit is cut inside rather than shown as nothing. No dots are
  // added; isCut tells the caller.
  return { text: wholeWords || slice.trim(), isCut: true };
}
