// Reads the partner organisations that the maker's server says may be offered.

export type PartnerPathway = 'referral' | 'escalate';

export type PartnerProviderEntry = {
  stableId: string;
  displayName: string;
  /** The wording of the follow-up consent that the partner accepts. */
  followUpVersion: string;
  callbackVersion: string | null;
  pathways: PartnerPathway[];
};

const STABLE_ID = /^[a-z0-9]+(?:-[a-z0-9]+)*$/;
const MAX_STABLE_ID_LENGTH = 80;
const MAX_VERSION_LENGTH = 120;
const MAX_NAME_LENGTH = 160;

/** Drops every entry it can't trust, never the list; of two entries with one id the first stands. */
export function parsePartnerProviders(value: unknown): PartnerProviderEntry[] {
  if (!Array.isArray(value)) return [];
  const entries = new Map<string, PartnerProviderEntry>();
  for (const element of value) {
    const entry = parseEntry(element);
    if (entry && !entries.has(entry.stableId)) entries.set(entry.stableId, entry);
  }
  return [...entries.values()];
}

function parseEntry(value: unknown): PartnerProviderEntry | null {
  if (typeof value !== 'object' || value === null) return null;
  const { stableId, displayName, followUpVersion, callbackVersion, pathways } = value as Record<string, unknown>;
  if (typeof stableId !== 'string' || stableId.length > MAX_STABLE_ID_LENGTH || !STABLE_ID.test(stableId)) return null;
  if (!isVersion(followUpVersion)) return null;
  const name = typeof displayName === 'string' ? displayName.trim() : '';
  return {
    stableId,
    displayName: name.slice(0, MAX_NAME_LENGTH) || stableId,
    followUpVersion,
    callbackVersion: isVersion(callbackVersion) ? callbackVersion : null,
    pathways: Array.isArray(pathways) ? pathways.filter(isPathway) : [],
  };
}

function isVersion(value: unknown): value is string {
  return typeof value === 'string' && value.length > 0 && value.length <= MAX_VERSION_LENGTH;
}

function isPathway(value: unknown): value is PartnerPathway {
  return value === 'referral' || value === 'escalate';
}
