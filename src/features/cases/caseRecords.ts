// The one shape of a case, whether the server sent it or this phone saved it: a new field needs its line here, nothing
// else. Texts of a wrong kind count as missing, so that one odd field never hides a case.
import { z } from 'zod';
import { readTime } from '~/core/readTime';

const time = z.unknown().transform((value, context) => {
  const read = readTime(value);
  if (!read) context.addIssue('no time');
  return read ?? z.NEVER;
});
const text = z
  .string()
  .nullish()
  .catch(null)
  .transform((value) => value ?? undefined)
  .optional();
const details = z
  .record(z.string(), z.unknown())
  .nullish()
  .catch(null)
  .transform((value) => value ?? {});

/** The server's word for what the app calls "escalate". */
export const toAppPathway = (pathway: string | undefined) => (pathway === 'escalation' ? 'escalate' : pathway);

const caseRecord = z.object({
  id: z.string(),
  draftId: text,
  pathway: text.transform(toAppPathway),
  status: z.string().catch(''),
  summary: z.unknown().optional(),
  createdAt: time,
  updatedAt: time,
});

const caseAttachment = z.object({
  id: z.string(),
  mimeType: text,
  sizeBytes: z
    .number()
    .nullish()
    .catch(null)
    .transform((value) => value ?? undefined),
  createdAt: time,
  metadata: details,
  status: text,
  antivirusStatus: text,
  quarantineStatus: text,
  retentionPolicyId: text,
});

const caseEvent = z.object({
  id: z.string(),
  caseId: text,
  ownerId: text,
  eventType: z.string().catch(''),
  payload: details,
  createdAt: time,
});

export type CaseRecord = z.infer<typeof caseRecord>;
export type CaseAttachment = z.infer<typeof caseAttachment>;
export type CaseEvent = z.infer<typeof caseEvent>;
export type CaseDetail = { caseRecord: CaseRecord; attachments: CaseAttachment[]; events: CaseEvent[] };

/** The server writes "created_at" for `createdAt`, and may leave out its times. */
function fromServer(row: unknown): unknown {
  if (typeof row !== 'object' || row === null) return row;
  const named: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(row)) {
    named[name.replace(/_([a-z])/g, (_, letter: string) => letter.toUpperCase())] = value;
  }
  const createdAt = readTime(named.createdAt) ?? new Date();
  return { ...named, createdAt, updatedAt: readTime(named.updatedAt) ?? createdAt };
}

export const caseRow = z.preprocess(fromServer, caseRecord);
export const attachmentRow = z.preprocess(fromServer, caseAttachment);
export const caseEventRow = z.preprocess(fromServer, caseEvent);

/** The readable entries of a list. */
export function readRows<Row>(schema: z.ZodType<Row>, rows: unknown): Row[] {
  return Array.isArray(rows) ? rows.flatMap((row) => schema.safeParse(row).data ?? []) : [];
}

const rowsOf = <Row>(schema: z.ZodType<Row>) =>
  z
    .unknown()
    .optional()
    .transform((rows) => readRows(schema, rows));

/** A case as this phone saved it, with whatever is readable of its files and events. */
export const savedCaseDetail: z.ZodType<CaseDetail> = z.object({
  caseRecord,
  attachments: rowsOf(caseAttachment),
  events: rowsOf(caseEvent),
});
