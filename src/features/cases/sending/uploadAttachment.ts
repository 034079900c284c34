// Uploads one evidence file: announces it with size and hash, sends it to the address that the server names, and
// confirms it. The file is never read into memory as a whole.
import { z } from 'zod';
import { keepAwakeDuring } from '~/core/keepAwakeDuring';
import { ApiError, request } from '~/core/server/request';
import type {
  EvidenceMediaFile,
  EvidencePrivacySettings,
  RedactionLevel,
  ReportPathway,
} from '~/features/drafts/record/draftRecord';
import { buildEvidencePrivacyStatus, EVIDENCE_PRIVACY_FEATURES } from '~/features/drafts/record/evidencePrivacy';
import { buildEscalationEvidenceUploadDescriptor } from '~/features/support/packet/evidenceUpload';
import { files } from '~/phone/files';
import { transfers } from '~/phone/transfers';
import { evidencePath, fetchCaseAttachments } from '../caseApi';
import { attachmentRow, type CaseAttachment } from '../caseRecords';
import { isTakenBack, UnreachableError } from '../submissionErrors';
import { buildGenericEvidenceName, guessMimeType } from './evidenceMimeTypes';

const RETENTION_POLICY = 'submitted-case-pending-legal-v1';
/** A large file may be on its way for hours. */
const LOOK_MS = 3000;

const announcedReply = z.object({
  upload: z.object({
    url: z.string(),
    method: z
      .string()
      .toUpperCase()
      .pipe(z.enum(['POST', 'PUT', 'PATCH'])),
    fields: z.record(z.string(), z.coerce.string()).catch({}),
  }),
  attachment: z.object({ id: z.string() }),
});
const completedReply = z.object({ attachment: attachmentRow });

export type EvidenceUpload = {
  caseId: string;
  media: EvidenceMediaFile;
  pathway: ReportPathway;
  /** The position in the report's list, starting with 0. */
  position: number;
  privacySettings?: EvidencePrivacySettings | undefined;
  redactionLevel?: RedactionLevel | undefined;
  /** Called before the file is sent, so that a later attempt can ask whether it arrived. */
  onAnnounced?: (attachmentId: string) => Promise<unknown>;
  /** Rejects once the person has taken the file back: then the rest of it stays here. */
  check?: () => Promise<unknown>;
};

export async function uploadAttachmentToApi({
  caseId,
  media,
  pathway,
  position,
  privacySettings,
  redactionLevel,
  onAnnounced,
  check = async () => {},
}: EvidenceUpload): Promise<{ attachment: CaseAttachment; mimeType: string }> {
  if (!media.uri) throw new Error('Media item missing URI');
  const privacyStatus = buildEvidencePrivacyStatus(media, privacySettings);
  const unfinished = EVIDENCE_PRIVACY_FEATURES.filter((feature) => privacyStatus[feature].status === 'processing');
  if (unfinished.length > 0) throw new Error(`Evidence privacy processing is incomplete: ${unfinished.join(', ')}`);

  const mimeType = guessMimeType(media);
  const descriptor =
    pathway === 'escalate'
      ? buildEscalationEvidenceUploadDescriptor(media, position, redactionLevel, privacySettings)
      : undefined;
  const displayName = descriptor?.fileName ?? buildGenericEvidenceName(media, position, mimeType);
  const { packetRedactionLevel, packetMetadataStatus, privacyRequests } = descriptor?.metadata ?? {};

  const sizeBytes = await measure(media);
  const sha256 = await files.sha256(media.uri);
  if (!/^[0-9a-f]{64}$/.test(sha256)) throw new Error('Evidence checksum generation failed.');

  const { upload, attachment } = announcedReply.parse(
    await request({
      path: evidencePath(caseId),
      method: 'POST',
      body: {
        fileName: displayName,
        mimeType,
        sizeBytes,
        sha256,
        retentionPolicyId: RETENTION_POLICY,
        metadata: {
          displayName,
          mediaType: media.type,
          privacyStatus,
          packetRedactionLevel,
          packetMetadataStatus,
          privacyRequests,
        },
      },
    }),
  );
  await onAnnounced?.(attachment.id);
  await check();
  const { status } = await transfer(upload, { uri: media.uri, name: displayName, mimeType }, check);
  if (status < 200 || status > 299) {
    // The address alone allows the upload, so a refusal says nothing about who is signed in.
    throw new ApiError(`Evidence upload failed with ${status}`, { status: status === 401 ? 403 : status });
  }
  await check();

  const completed = await complete(caseId, attachment.id);
  if (completed.status !== 'uploaded') throw new Error('Evidence upload verification failed');
  return { attachment: completed, mimeType };
}

async function complete(caseId: string, attachmentId: string): Promise<CaseAttachment> {
  const path = `${evidencePath(caseId, attachmentId)}/complete`;
  return completedReply.parse(await request({ path, method: 'POST', body: {} })).attachment;
}

/** Finds a file that an earlier attempt uploaded although its answer was lost. */
export async function findUploadedAttachment(caseId: string, attachmentId: string): Promise<CaseAttachment | null> {
  const known = (await fetchCaseAttachments(caseId)).find(({ id }) => id === attachmentId);
  if (!known || known.status === 'uploaded') return known ?? null;
  try {
    const completed = await complete(caseId, attachmentId);
    return completed.status === 'uploaded' ? completed : null;
  } catch (error) {
    // Uploads again only if the server clearly says that the file is missing. After other errors it may be there, and
    // would be stored twice.
    if (error instanceof ApiError && [400, 404, 409, 410, 422].includes(error.status ?? 0)) return null;
    throw error;
  }
}

async function measure({ uri, size }: EvidenceMediaFile): Promise<number> {
  const info = await files.info(uri);
  if (!info.exists || info.isDirectory) throw new Error('Evidence file is unavailable');
  if (!info.size || !Number.isSafeInteger(info.size)) throw new Error('Media item has no readable size');
  // A size of 0 was never measured.
  if (size !== 0 && size !== info.size) throw new Error('Evidence size does not match the readable file');
  return info.size;
}

/** No time limit: on a slow line a photo takes as long as it takes. The phone ends an upload that stands still. */
async function transfer(
  to: z.infer<typeof announcedReply>['upload'],
  file: { uri: string; name: string; mimeType: string },
  check: () => Promise<unknown>,
): Promise<{ status: number }> {
  const takenBack = new AbortController();
  // The phone's own signal carries no reason.
  let reason: unknown;
  const look = () =>
    check().catch((error) => {
      if (!isTakenBack(error)) return;
      reason = error;
      takenBack.abort();
    });
  const looking = setInterval(look, LOOK_MS);
  try {
    return await keepAwakeDuring(() => transfers.upload(to, file, takenBack.signal));
  } catch (error) {
    throw reason ?? new UnreachableError(error);
  } finally {
    clearInterval(looking);
  }
}
