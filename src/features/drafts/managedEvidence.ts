// The folder that holds the copies of evidence files, and which of its files the app may delete.
import { files } from '../../phone/files';
import type { ReportDraft } from './draftRecord';

const FOLDER = 'koralune-evidence/';
const MANAGED_NAME = /^evidence-[0-9a-f-]+\.[a-z0-9]+$/i;

/** `null` where the phone has no documents folder. */
export const managedEvidenceFolder = () => files.documents && files.documents + FOLDER;

/** Where evidence from the server lies while it is handed to another app. */
export const downloadsFolder = () => files.cache && files.cache + FOLDER;

/** Where the phone's recorder writes a hidden recording, until it is copied into a report. */
export const recordingsFolder = () => files.documents && `${files.documents}Audio/`;

/** Only files of our own making, directly in the folder: nothing else is ever deleted. */
export function isManagedEvidence(uri: string): boolean {
  const folder = managedEvidenceFolder();
  return folder !== null && uri.startsWith(folder) && MANAGED_NAME.test(uri.slice(folder.length));
}

/** One file can be written in several ways; this is the one that the phone itself uses. */
function normalizeAddress(uri: string): string {
  try {
    return decodeURI(new URL(uri).href);
  } catch {
    return uri;
  }
}

/** Copies on their way into a draft: nobody uses them yet. */
export const copiesInHand = new Set<string>();

/** Deletes those of the files that are ours and that no draft of the list uses. */
export async function removeUnusedEvidence(uris: Iterable<string>, drafts: readonly ReportDraft[]): Promise<void> {
  const used = new Set(drafts.flatMap((draft) => (draft.mediaFiles ?? []).map(({ uri }) => normalizeAddress(uri))));
  for (const uri of new Set([...uris].map(normalizeAddress))) {
    if (isManagedEvidence(uri) && !used.has(uri) && !copiesInHand.has(uri)) await files.remove(uri);
  }
}
