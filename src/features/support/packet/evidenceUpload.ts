/*
 * Gives an evidence file a neutral name for upload, together with metadata on its redaction level
 * and privacy requests. The name is put together from the file's type, its place in the list and
 * an ending from a fixed list; the original name serves only to find that ending. An unknown type
 * becomes "evidence", and an unknown ending is left out.
 */
import type { EvidenceMediaFile, EvidencePrivacySettings, RedactionLevel } from '~/features/drafts/record/draftRecord';
import { summarizeEvidencePrivacyRequests } from '~/features/drafts/record/evidencePrivacy';
import { PACKET_LEVEL_COPY } from '~/i18n/packetCopy';

export type EvidenceUploadDescriptor = {
  fileName: string;
  metadata: {
    mediaType: EvidenceMediaFile['type'];
    packetRedactionLevel: RedactionLevel;
    displayName: string;
    packetMetadataStatus: string;
    privacyRequests: string[];
  };
};

const TYPES: readonly string[] = ['photo', 'video', 'audio', 'document'] satisfies EvidenceMediaFile['type'][];

const ENDING_OF: Readonly<Record<string, string>> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/gif': 'gif',
  'video/mp4': 'mp4',
  'video/quicktime': 'mov',
  'audio/aac': 'aac',
  'audio/mp4': 'm4a',
  'audio/mpeg': 'mp3',
  'audio/wav': 'wav',
  'application/pdf': 'pdf',
  'application/msword': 'doc',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document': 'docx',
};
const ENDINGS = [...Object.values(ENDING_OF), 'jpeg'];

/** The name under which a file is sent. It is never the original name, which may reveal something. */
export function buildEscalationEvidenceUploadDescriptor(
  file: Pick<EvidenceMediaFile, 'type' | 'mimeType' | 'fileName'>,
  index: number,
  level: RedactionLevel = 'light',
  privacySettings?: EvidencePrivacySettings,
): EvidenceUploadDescriptor {
  // The index counts from 0 and the name from 1: a video at index 4 is "video-5".
  const base = `${TYPES.includes(file.type) ? file.type : 'evidence'}-${index + 1}`;
  const ending = endingOf(file);
  const fileName = ending ? `${base}.${ending}` : base;
  return {
    fileName,
    metadata: {
      mediaType: file.type,
      packetRedactionLevel: level,
      displayName: fileName,
      packetMetadataStatus: PACKET_LEVEL_COPY[level].metadata,
      privacyRequests: summarizeEvidencePrivacyRequests(privacySettings),
    },
  };
}

/**
 * The MIME type decides if it is known, whatever its case. Otherwise the text after the last dot
 * is compared with the known endings, so "Statement Final.DOCX" gives "docx" and "clip.avi" gives
 * undefined. Without a dot, lastIndexOf() returns -1 and the whole name is compared: "aac" is
 * accepted, "Jane Doe" is not.
 */
function endingOf({ mimeType = '', fileName = '' }: Pick<EvidenceMediaFile, 'mimeType' | 'fileName'>) {
  const type = mimeType.toLowerCase();
  if (Object.hasOwn(ENDING_OF, type)) return ENDING_OF[type];
  const own = fileName
    .slice(fileName.lastIndexOf('.') + 1)
    .toLowerCase()
    .replace(/[^a-z0-9]/g, '');
  // Returns the entry of the list, so no other part of the original name can get into the new one.
  return ENDINGS.find((ending) => ending === own);
}
