/*
 * Chooses which learning entries the screen lists for a source, a search, a topic and a format.
 * The search goes through findByWords over one joined text per entry; topic and format then narrow
 * its result. While nothing is filtered, community entries marked as featured move from the list
 * into a strip. The choices offered for topics and formats come from the entries themselves.
 */
import { LEARN_COPY } from '~/i18n/learnCopy';
import type { IconName } from '~/ui/text/Icon';
import { findByWords } from './findByWords';
import {
  COMMUNITY_LEARNING_ENTRIES,
  getLearnEntryUrl,
  KORALUNE_LEARNING_ENTRIES,
  type LearningEntry,
  type LearningFormat,
} from './learningEntries';

export type LearnSource = 'community' | 'koralune';

/**
 * Adding a format without an icon here is a type error. The order of the keys is also the order in
 * which formats are offered.
 */
export const LEARN_FORMAT_ICONS = {
  Video: 'play-circle-outline',
  Service: 'heart-circle-outline',
  Guide: 'reader-outline',
  Toolkit: 'construct-outline',
  Report: 'document-text-outline',
  Policy: 'library-outline',
  Law: 'shield-checkmark-outline',
  Article: 'newspaper-outline',
  App: 'phone-portrait-outline',
} as const satisfies Record<LearningFormat, IconName>;
export const LEARN_FORMAT_ORDER = Object.keys(LEARN_FORMAT_ICONS) as LearningFormat[];

export const LEARNING_ENTRIES: Record<LearnSource, readonly LearningEntry[]> = {
  community: COMMUNITY_LEARNING_ENTRIES,
  koralune: KORALUNE_LEARNING_ENTRIES,
};

/** A source is offered once one of its entries can be opened. */
export const LEARN_SOURCE_OPTIONS = (
  [
    { value: 'community', label: LEARN_COPY.sources.community.label, icon: 'library-outline' },
    { value: 'koralune', label: LEARN_COPY.sources.koralune.label, icon: 'shield-checkmark-outline' },
  ] as const
).filter(({ value }) => LEARNING_ENTRIES[value].some(getLearnEntryUrl));

const FEATURED_COUNT = 8;

/**
 * Null means no narrowing. Pass the query as typed: a space at its end tells the search that the
 * word is complete.
 */
export type LearnFilter = {
  source: LearnSource;
  query: string;
  topic: string | null;
  type: LearningFormat | null;
};

/** What the screen shows for a filter. */
export function filterLearnEntries({ source, query, topic, type }: LearnFilter) {
  const list = LEARNING_ENTRIES[source];
  // The search sees the whole source before topic and format narrow it. Close words are therefore
  // tried when the query stands nowhere in the source, not when it is merely missing from the
  // chosen topic.
  const matches = findByWords(list, query, searchText).filter(
    (entry) => (!topic || entry.category === topic) && (!type || entry.format === type),
  );
  const isFiltering = query.trim() !== '' || topic !== null || type !== null;
  const featured =
    source === 'community' && !isFiltering ? list.filter((entry) => entry.featured).slice(0, FEATURED_COUNT) : [];
  // Comparing by identity works because the search hands back the same objects as the list. The
  // match count still includes the featured ones: 20 matches with 8 featured leave 12 shown.
  return { isFiltering, featured, matchCount: matches.length, shown: matches.filter((e) => !featured.includes(e)) };
}

/**
 * Leaving out a missing region avoids a double space, which would keep a query of several words
 * from matching across two fields.
 */
function searchText({ title, description, category, format, source, region, tags }: LearningEntry): string {
  return [title, description, category, format, source, region, ...tags].filter(Boolean).join(' ');
}

export function learnTopics(source: LearnSource): string[] {
  return [...new Set(LEARNING_ENTRIES[source].map((entry) => entry.category))].sort();
}

/**
 * Keeps the fixed order of the formats and leaves out those without an entry in the source.
 */
export function learnFormats(source: LearnSource): LearningFormat[] {
  return LEARN_FORMAT_ORDER.filter((format) => LEARNING_ENTRIES[source].some((entry) => entry.format === format));
}

/**
 * Rounds down and drops the seconds from one minute on: 3661 gives 1 hour and 1 minute, "1h 1m",
 * while 45 stays "45s".
 */
export function formatLearnDuration(seconds: number): string {
  const hours = Math.floor(seconds / 3600);
  const minutes = Math.floor((seconds % 3600) / 60);
  if (hours > 0) return minutes > 0 ? `${hours}h ${minutes}m` : `${hours}h`;
  return minutes > 0 ? `${minutes} min` : `${seconds}s`;
}
