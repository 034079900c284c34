/*
 * Settles the MIME type of an evidence file and builds a neutral name for it. The type is taken
 * from the item, then its extension, then its kind; the name builder searches the same table
 * backwards, so a type missing there gives a name without an extension.
 */
import type { EvidenceMediaFile } from '~/features/drafts/record/draftRecord';

/** By file extension. If two extensions have the same type, the first is used for new names. */
const MIME_TYPES: Readonly<Record<string, string>> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  gif: 'image/gif',
  mp4: 'video/mp4',
  mov: 'video/quicktime',
  m4a: 'audio/mp4',
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  aac: 'audio/aac',
  pdf: 'application/pdf',
  doc: 'application/msword',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
};
const BY_KIND: Readonly<Record<string, string>> = { photo: 'image/jpeg', video: 'video/mp4', audio: 'audio/mp4' };

type Item = Partial<Pick<EvidenceMediaFile, 'mimeType' | 'fileName' | 'type'>>;

export function guessMimeType({ mimeType, fileName = '', type = 'document' }: Item): string {
  const extension = fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase();
  // A plain lookup would also find inherited keys, such as "constructor".
  const known = Object.hasOwn(MIME_TYPES, extension) ? MIME_TYPES[extension] : undefined;
  return mimeType || known || BY_KIND[type] || 'application/octet-stream';
}

/** Builds a new name, never the person's own file name. */
export function buildGenericEvidenceName({ type }: Item, position: number, mimeType: string): string {
  const kind = type && ['photo', 'video', 'audio', 'document'].includes(type) ? type : 'file';
  const extension = Object.keys(MIME_TYPES).find((known) => MIME_TYPES[known] === mimeType);
  // Positions count from zero: a photo at 0 with image/jpeg becomes evidence-photo-1.jpg.
  return `evidence-${kind}-${position + 1}${extension ? `.${extension}` : ''}`;
}
