// The folder that holds the copies of evidence files, and which of its files the app may delete.
import { files } from '~/phone/files';
import type { ReportDraft } from '../record/draftRecord';

const FOLDER = 'koralune-evidence/';
const MANAGED_NAME = /^evidence-[0-9a-f-]+\.[a-z0-9]+$/i;

/** `null` if the phone has no documents folder. */
export const managedEvidenceFolder = () => files.documents && files.documents + FOLDER;

/** Where evidence from the server lies while it is handed to another app. */
export const downloadsFolder = () => files.cache && files.cache + FOLDER;

/** Where the phone's recorder writes, and where photos wait as well, until they are in a report. */
export const capturesFolder = () => files.documents && `${files.documents}Audio/`;

/** Where the phone's camera puts a photo. */
export const cameraFolder = () => files.cache && `${files.cache}ImagePicker/`;

/** Accepts only the app's own files, directly in this folder. Nothing else is ever deleted. */
export function isManagedEvidence(uri: string): boolean {
  const folder = managedEvidenceFolder();
  return folder !== null && uri.startsWith(folder) && MANAGED_NAME.test(uri.slice(folder.length));
}

/** The same file can have several addresses; this returns the one that the phone uses. */
function normalizeAddress(uri: string): string {
  try {
    return decodeURI(new URL(uri).href);
  } catch {
    return uri;
  }
}

/** Copies that are being added to a draft, so no draft uses them yet. */
export const copiesInHand = new Set<string>();

/** Deletes the app's own files that no draft in the list uses. */
export async function removeUnusedEvidence(uris: Iterable<string>, drafts: readonly ReportDraft[]): Promise<void> {
  const used = new Set(drafts.flatMap((draft) => (draft.mediaFiles ?? []).map(({ uri }) => normalizeAddress(uri))));
  for (const uri of new Set([...uris].map(normalizeAddress))) {
    if (isManagedEvidence(uri) && !used.has(uri) && !copiesInHand.has(uri)) await files.remove(uri);
  }
}
