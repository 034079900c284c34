// A case as the maker's server knows it. Its rows bear the server's own names; everything else here uses these records.
import { z } from 'zod';

const time = z.union([z.string(), z.number(), z.date()]).pipe(z.coerce.date());
const text = z
  .string()
  .nullish()
  .transform((value) => value ?? undefined);
const details = z
  .record(z.string(), z.unknown())
  .nullish()
  .catch(null)
  .transform((value) => value ?? {});

/** The server's word for what the app calls "escalate". */
export const toAppPathway = (pathway: string | undefined) => (pathway === 'escalation' ? 'escalate' : pathway);
const pathway = text.transform(toAppPathway);

export const caseRow = z
  .object({
    id: z.string(),
    draft_id: text,
    pathway,
    status: z.string().catch(''),
    summary: z.unknown().optional(),
    created_at: time,
    updated_at: time,
  })
  .transform(({ draft_id, created_at, updated_at, ...row }) => ({
    ...row,
    draftId: draft_id,
    createdAt: created_at,
    updatedAt: updated_at,
  }));

export const attachmentRow = z
  .object({
    id: z.string(),
    mime_type: text,
    size_bytes: z.number().nullish().catch(null),
    created_at: time,
    metadata: details,
    status: text,
    antivirus_status: text,
    quarantine_status: text,
    retention_policy_id: text,
  })
  .transform((row) => ({
    id: row.id,
    mimeType: row.mime_type,
    sizeBytes: row.size_bytes ?? undefined,
    createdAt: row.created_at,
    metadata: row.metadata,
    status: row.status,
    antivirusStatus: row.antivirus_status,
    quarantineStatus: row.quarantine_status,
    retentionPolicyId: row.retention_policy_id,
  }));

export const caseEventRow = z
  .object({
    id: z.string(),
    case_id: text,
    owner_id: text,
    event_type: z.string().catch(''),
    payload: details,
    created_at: time,
  })
  .transform(({ case_id, owner_id, event_type, created_at, ...row }) => ({
    ...row,
    caseId: case_id,
    ownerId: owner_id,
    eventType: event_type,
    createdAt: created_at,
  }));

export type CaseRecord = z.infer<typeof caseRow>;
export type CaseAttachment = z.infer<typeof attachmentRow>;
export type CaseEvent = z.infer<typeof caseEventRow>;
export type CaseDetail = { caseRecord: CaseRecord; attachments: CaseAttachment[]; events: CaseEvent[] };

/** The readable entries of a list from the server. */
export function readRows<Row>(schema: z.ZodType<Row>, rows: unknown): Row[] {
  return Array.isArray(rows) ? rows.flatMap((row) => schema.safeParse(row).data ?? []) : [];
}
