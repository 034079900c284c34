// The names of files that the app makes for the person, by which they are found again to be deleted.
import { files } from '~/phone/files';

const UUID = '[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}';
const TIME = String.raw`\d{4}-\d{2}-\d{2}T\d{2}-\d{2}-\d{2}-\d{3}Z`;

const GENERATED_NAMES: readonly RegExp[] = [
  /^koralune_privacy_export_/i,
  /^koralune_local_backup_/i,
  /^KoraLune_Statement_/,
  /^KoraLune_Case_/,
  /^complete_data_export_/i,
  /^bulk_export_/i,
  new RegExp(`^(?:case[-_][a-z0-9_-]{1,100}|${UUID})_${TIME}\\.(?:json|pdf|sealed)$`, 'i'),
];

/** Such as 2026-03-07T10-20-30-123Z: not every file system takes colons. */
export function timeInFileName(isoTime: string): string {
  return isoTime.replace(/[:.]/g, '-');
}

export function shouldDeleteGeneratedFileName(name: string): boolean {
  return GENERATED_NAMES.some((pattern) => pattern.test(name));
}

/** Folders in the cache that files only pass through: from pickers, to the printer, from and to the server. */
const PASSAGE = /^(?:ImagePicker|DocumentPicker|Print|koralune-evidence|upload-.+)$/;
export const findPassageFolders = () => addressesIn(files.cache, (name) => PASSAGE.test(name));

/** Exports, backups and statements, wherever the app put them. */
export async function findGeneratedFiles(): Promise<string[]> {
  return [
    ...(await addressesIn(files.documents, shouldDeleteGeneratedFileName)),
    ...(await addressesIn(files.cache, shouldDeleteGeneratedFileName)),
  ];
}

export async function addressesIn(folder: string | null, isMeant = (_name: string) => true): Promise<string[]> {
  if (!folder) return [];
  return (await files.list(folder)).filter(isMeant).map((name) => folder + name);
}
