// The app's calls to the case server, always for the account that is signed in on this phone.
import { z } from 'zod';
import { ApiError, request } from '~/core/server/request';
import { createChangeReader } from '~/core/server/requestIfChanged';
import { isValidUuid } from '~/core/uuid';
import { requireOwnedApiToken } from '~/features/session/ownedApiToken';
import {
  attachmentRow,
  type CaseAttachment,
  type CaseDetail,
  type CaseEvent,
  type CaseRecord,
  caseEventRow,
  caseRow,
  readRows,
} from './caseRecords';

/**
 * The rows stay unchecked here and are left to `readRows`. In `caseReply` the case itself must fit
 * at once, or parsing throws.
 */
const caseList = z.object({ cases: z.unknown() });
const caseReply = z.object({ case: caseRow, attachments: z.unknown().optional(), events: z.unknown().optional() });
const downloadReply = z.object({ url: z.string().min(1) });

const pathOf = (caseId: string) => `/cases/${encodeURIComponent(caseId)}`;
/**
 * Leaving out the attachment id gives the path of all the evidence. Encoding keeps an id in one
 * segment: `a/b` becomes `a%2Fb`.
 */
export const evidencePath = (caseId: string, attachmentId?: string) =>
  `${pathOf(caseId)}/evidence${attachmentId === undefined ? '' : `/${encodeURIComponent(attachmentId)}`}`;

/**
 * Both readers are made once for the module, because a reader has to outlast a call to give back
 * its earlier result.
 */
const readCases = createChangeReader((reply) => readRows(caseRow, caseList.parse(reply).cases));
const readOpenCase = createChangeReader(toCaseDetail);

/** The same list as before, as long as nothing has changed. */
export async function fetchCases(): Promise<CaseRecord[]> {
  // Comes before the read, so if this throws, no request is made.
  await requireOwnedApiToken();
  return readCases('/cases');
}

/** The same as before, as long as nothing has changed. */
export async function fetchCaseDetail(caseId: string): Promise<CaseDetail> {
  // Checked before the token and the network, so a report that has only a local id of another form
  // fails here.
  if (!isValidUuid(caseId)) throw new Error('Case details are only available after the report finishes syncing.');
  await requireOwnedApiToken();
  return readOpenCase(pathOf(caseId));
}

/** `null`: the server knows no such case. */
export async function fetchCaseById(caseId: string): Promise<CaseRecord | null> {
  try {
    return (await readCase(caseId)).caseRecord;
  } catch (error) {
    // Only a 404 means that there is no such case. Other errors are passed on, so that a lost
    // connection is not taken for a missing case.
    if (error instanceof ApiError && error.status === 404) return null;
    throw error;
  }
}

export async function fetchCaseAttachments(caseId: string): Promise<CaseAttachment[]> {
  return (await readCase(caseId)).attachments;
}

export async function fetchCaseEvents(caseId: string): Promise<CaseEvent[]> {
  return (await readCase(caseId)).events;
}

/**
 * Keeps nothing between calls: asking for the attachments and then the events of one case sends
 * two requests for the same path.
 */
async function readCase(caseId: string): Promise<CaseDetail> {
  await requireOwnedApiToken();
  return toCaseDetail(await request({ path: pathOf(caseId) }));
}

function toCaseDetail(reply: unknown): CaseDetail {
  const { case: caseRecord, attachments, events } = caseReply.parse(reply);
  return {
    caseRecord,
    attachments: readRows(attachmentRow, attachments),
    events: readRows(caseEventRow, events),
  };
}

export async function createAttachmentDownloadUrl({
  caseId,
  attachment,
}: {
  caseId: string;
  attachment: Pick<CaseAttachment, 'id'>;
}): Promise<string> {
  await requireOwnedApiToken();
  // An empty `url` does not pass the schema, so the caller gets an error instead of an unusable
  // address.
  return downloadReply.parse(await request({ path: `${evidencePath(caseId, attachment.id)}/download` })).url;
}
