// What the Learn tab says beside the texts it shares with the guides.
import { SUPPORT_CONTENT_COPY } from './supportCopy';

/**
 * The shared texts are spread in first, so a key written below replaces a shared one of the same
 * name. Moving the spread to the end would reverse that.
 */
export const LEARN_COPY = {
  ...SUPPORT_CONTENT_COPY.learn,
  sources: {
    community: { label: 'Community', eyebrow: 'Community library' },
    koralune: { label: 'KoraLune', eyebrow: 'KoraLune guides' },
  },
  title: 'Learn',
  description: 'Videos, rights, reporting, transport safety, and first-hour decisions.',
  statVideos: 'Videos',
  statTopics: 'Topics',
  picturesFrom: 'Pictures are loaded from YouTube, which sees that this phone asks for them.',
  searchPlaceholder: 'Search topics, providers, videos',
  types: 'Types',
  allTypes: 'All types',
  topics: 'Topics',
  allTopics: 'All topics',
  // Matches come first: 3 and 12 give "Showing 3 of 12".
  showing: (matches: number, all: number) => `Showing ${matches} of ${all}`,
  clear: 'Clear',
  startHere: 'Start here',
  noMatches: 'No resources match those filters.',
  clearFilters: 'Clear filters',
  // Puts the entry's title into the label, so that several entries don't all read just "Open".
  openEntry: (title: string) => `Open ${title}`,
  watch: 'Watch',
  getApp: 'Get app',
  open: 'Open',
  unavailable: 'Not available yet',
  unavailableTitle: 'Resource unavailable',
  unavailableMessage: 'No link has been attached to this item yet.',
} as const;
