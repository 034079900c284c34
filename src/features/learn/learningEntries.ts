/*
 * Turns the bundled JSON into the two lists of learning entries and decides what happens when
 * somebody opens one. The lists are built once, when the module loads, with descriptions tidied
 * and pictures added to the picked resources. For opening, a caller reads the network state and
 * passes it with the entry to decideLearnOpen, which answers with a decision and opens nothing
 * itself.
 */
import data from '~/data/learn.json';
import type { NetworkState } from '~/phone/contracts';
import { network } from '~/phone/network';

export type LearningFormat =
  'Video' | 'Service' | 'Guide' | 'Toolkit' | 'Report' | 'Policy' | 'Law' | 'Article' | 'App';

export type LearningEntry = {
  id: string;
  /** The link and the picture are taken from here, whatever else is passed. */
  youtubeId?: string;
  url?: string;
  imageUrl?: string;
  title: string;
  description: string;
  category: string;
  format: LearningFormat;
  durationSeconds?: number;
  source: string;
  tags: string[];
  region?: string;
  featured?: boolean;
};

/**
 * A field that is missing means unknown, which is not the same as false.
 */
export type LearnNetworkSnapshot = Partial<Pick<NetworkState, 'isConnected' | 'isInternetReachable'>>;
export type LearnOpenDecision =
  | { kind: 'unavailable' }
  | { kind: 'offline' }
  | { kind: 'confirm-youtube'; url: string }
  | { kind: 'open'; url: string };

export const LONG_VIDEO_SECONDS = 900;
/**
 * Counted without the three dots, so a cut description can reach 243 characters.
 */
const MAX_DESCRIPTION_LENGTH = 240;

export function normalizeLearnDescription(text: string): string {
  const tidy = text.trim().replace(/\s+/g, ' ');
  if (tidy === '') return 'Description coming soon.';
  return tidy.length > MAX_DESCRIPTION_LENGTH ? `${tidy.slice(0, MAX_DESCRIPTION_LENGTH).trimEnd()}...` : tidy;
}

/**
 * The cast checks nothing at run time. An entry without a description would throw here, while the
 * module loads.
 */
const normalized = (entries: readonly unknown[]) =>
  (entries as LearningEntry[]).map((entry) => ({
    ...entry,
    description: normalizeLearnDescription(entry.description),
  }));

/** Copies the named entries, each with its picture; a name without an entry is left out. */
export function pickResources(
  resources: readonly LearningEntry[],
  ids: readonly string[],
  imageUrls: Record<string, string>,
): LearningEntry[] {
  return ids.flatMap((id) => {
    const resource = resources.find((entry) => entry.id === id);
    // The picture comes from the map alone: an id without one there loses any picture the resource
    // had.
    return resource ? [{ ...resource, imageUrl: imageUrls[id] }] : [];
  });
}

export const KORALUNE_LEARNING_ENTRIES: readonly LearningEntry[] = normalized(data.guides);
/**
 * Videos come first, then the resources in the order of their ids in the data.
 */
export const COMMUNITY_LEARNING_ENTRIES: readonly LearningEntry[] = [
  ...normalized(data.videos),
  ...pickResources(normalized(data.resources), data.communityResourceIds, data.imageUrls),
];

/**
 * An empty video id falls through to the link. An empty link comes back as an empty string, not
 * null, so callers must test for a falsy value.
 */
export function getLearnEntryUrl({ youtubeId, url }: LearningEntry): string | null {
  return youtubeId ? `https://www.youtube.com/watch?v=${youtubeId}` : (url ?? null);
}

export function getLearnThumbnailUrl({ youtubeId, imageUrl }: LearningEntry): string | null {
  return youtubeId ? `https://i.ytimg.com/vi/${youtubeId}/hqdefault.jpg` : (imageUrl ?? null);
}

export function isYouTubeUrl(link: string): boolean {
  if (!URL.canParse(link)) return false;
  const host = new URL(link).hostname.toLowerCase();
  // The dot before the name matters: "m.youtube.com" passes, "notyoutube.com" does not.
  return host === 'youtu.be' || host === 'youtube.com' || host.endsWith('.youtube.com');
}

/**
 * A video of unknown length does not count as long.
 */
export function isLongVideo({ format, durationSeconds }: LearningEntry): boolean {
  return format === 'Video' && durationSeconds !== undefined && durationSeconds > LONG_VIDEO_SECONDS;
}

/**
 * Unknown counts as online, so a phone that can't judge its connection blocks nobody.
 */
export function isClearlyOffline(snapshot: LearnNetworkSnapshot | null): boolean {
  return snapshot?.isConnected === false || snapshot?.isInternetReachable === false;
}

/**
 * The link is checked before the network, because an entry without one can't be opened by going
 * online either.
 */
export function decideLearnOpen(entry: LearningEntry, snapshot: LearnNetworkSnapshot | null): LearnOpenDecision {
  const url = getLearnEntryUrl(entry);
  if (!url) return { kind: 'unavailable' };
  if (isClearlyOffline(snapshot)) return { kind: 'offline' };
  return { kind: isYouTubeUrl(url) ? 'confirm-youtube' : 'open', url };
}

/** `null` when the phone can't tell. Links can be opened all the same. */
export async function readNetworkSnapshot(
  read: () => Promise<LearnNetworkSnapshot> = network.state,
): Promise<LearnNetworkSnapshot | null> {
  try {
    // The await is needed: without it a rejected read would go past the catch to the caller.
    return await read();
  } catch {
    return null;
  }
}
