// Reports that people sent: their cases, the evidence with them, and the partner organisations that take them up. What
// was posted is what is listed.
import { createHash, randomUUID } from 'node:crypto';
import type { Account } from './accounts.ts';
import { Refusal, type Routes, readJson, unlessKnown } from './routing.ts';
import type { World } from './world.ts';

type Row = Record<string, unknown>;
/**
 * Starts as `pending` without bytes. The upload adds `bytes` and leaves the status alone; the
 * `complete` call then compares them with the announced size and hash, and sets `status` and
 * `uploadedAt` together.
 */
export type HeldAttachment = {
  id: string;
  caseId: string;
  fileName: string;
  mime_type: string;
  size_bytes: number;
  sha256: string;
  retention_policy_id: string;
  metadata: Row;
  status: 'pending' | 'uploaded' | 'hash_mismatch';
  created_at: string;
  uploadedAt?: number;
  bytes?: Buffer;
};
/**
 * `reply` keeps what the first submission was answered, so a repeat with the same key gets the
 * same ids and reference back.
 */
export type HeldCase = {
  id: string;
  accountId: string;
  idempotencyKey: string;
  pathway: string;
  status: string;
  summary: { schemaVersion: '1.0'; workflow: Row };
  created_at: string;
  updated_at: string;
  events: { id: string; event_type: string; payload: Row; created_at: string }[];
  /** What the partner was given, and may read until a consent is withdrawn. */
  partner?: { stableId: string; reference: string; consentIds: string[]; callbackNumber?: string };
  reply: Row;
};

/** How partner organisations behave; a test changes it. */
export const newPartnerDesk = () => ({ isReachable: true, isAccepting: true, takesCallbacks: true });

/**
 * How long a file stays in quarantine after its hash was found right. Time alone releases it.
 */
const SCAN_MS = 2000;
/**
 * `typeof` gives 'object' for null and for arrays too, so both have to be ruled out by hand.
 */
const isRecord = (value: unknown): value is Row => typeof value === 'object' && value !== null && !Array.isArray(value);
/**
 * An empty string counts as missing, just like a value of another type, so callers can use `!` or
 * `??` on the result.
 */
const textOf = (value: unknown) => (typeof value === 'string' && value !== '' ? value : undefined);

export function cases({ clock, accounts, consents, cases: held, attachments, partners }: World): Routes {
  const now = () => new Date(clock.now()).toISOString();

  // Somebody else's case gives the same 404 as one that does not exist. The routes below
  // /api/cases/:id all come through here, directly or by attachmentOf, so sign-in and ownership
  // are settled in one place.
  function caseOf(request: Request, id: string | undefined): HeldCase {
    const account = accounts.signedIn(request);
    const found = held.find((each) => each.id === id && each.accountId === account.id);
    if (!found) throw new Refusal(404, 'not_found', 'There is no such case');
    return found;
  }

  // The case is checked first, then that the evidence belongs to it; an attachment's id under
  // another case of the same account is not found.
  function attachmentOf(request: Request, path: Record<string, string | undefined>): HeldAttachment {
    const { id: caseId } = caseOf(request, path.id);
    const found = attachments.find((each) => each.id === path.attachment && each.caseId === caseId);
    if (!found) throw new Refusal(404, 'not_found', 'There is no such evidence');
    return found;
  }

  // Changes the case in place. A row that caseRow made earlier keeps its old `updated_at`, so
  // build rows after the last event.
  function tell(to: HeldCase, event_type: string, payload: Row = {}) {
    to.events.push({ id: randomUUID(), event_type, payload, created_at: now() });
    to.updated_at = now();
  }

  /** Only with the consents that this account has granted, and that still stand. */
  function share(account: Account, routing: Row): NonNullable<HeldCase['partner']> {
    const conflict = (reason: string) => new Refusal(409, 'partner_conflict', 'The report was not taken', { reason });
    const down = (reason: string) => new Refusal(503, 'partner_unavailable', 'The partner is not there', { reason });
    // The purpose has to match as well: a consent to follow-up does not cover a callback.
    const holds = (id: unknown, purpose: string) =>
      consents.some(
        (each) =>
          each.id === id && each.accountId === account.id && each.purpose === purpose && each.status === 'granted',
      );
    const { callback } = routing;
    // The state of the desk comes before the consents, so a request that fails on both counts is
    // told about the desk.
    if (!partners.isReachable) throw down('partner_unavailable');
    if (!partners.isAccepting) throw conflict('partner_not_accepting');
    if (!holds(routing.consentRecordId, 'partner_follow_up')) throw conflict('partner_consent_missing');
    const consentIds = [String(routing.consentRecordId)];
    const partner = { stableId: String(routing.partnerStableId), reference: newReference(), consentIds };
    // Without a callback the number is left out altogether, and the submission route later works
    // out `callbackShared` from its absence.
    if (!isRecord(callback)) return partner;
    if (!partners.takesCallbacks) throw down('partner_callback_unavailable');
    if (!holds(callback.consentRecordId, 'partner_callback')) throw conflict('callback_consent_missing');
    // The order matters: seenByPartner reads the follow-up consent at index 0 and the callback
    // consent at 1. `partner` holds this same array, so the id added here is in the returned
    // object too.
    consentIds.push(String(callback.consentRecordId));
    return { ...partner, callbackNumber: String(callback.phoneNumber) };
  }

  return {
    'GET /api/cases': (request) => {
      const account = accounts.signedIn(request);
      return unlessKnown(request, { cases: held.filter(({ accountId }) => accountId === account.id).map(caseRow) });
    },
    'GET /api/cases/:id': (request, { id }) => {
      const found = caseOf(request, id);
      return unlessKnown(request, {
        case: caseRow(found),
        attachments: attachments.filter(({ caseId }) => caseId === id).map((each) => attachmentRow(each, clock.now())),
        events: found.events.map((event) => ({ ...event, case_id: id, owner_id: found.accountId })),
      });
    },
    'POST /api/cases': async (request) => {
      const account = accounts.signedIn(request);
      const { idempotencyKey, pathwayConsent, workflow, partnerRouting } = await readJson(request);
      const key = textOf(idempotencyKey);
      // The consent's record id doubles as the idempotency key, so within one account a consent
      // leads to one case at most.
      if (!key || !isRecord(pathwayConsent) || pathwayConsent.recordId !== key || !isRecord(workflow)) {
        throw new Refusal(400, 'invalid_case', 'A case needs its consent and its workflow');
      }
      // A repeat gets the first answer, even if its workflow differs, with no second case or
      // referral. Nothing is awaited between this search and the push, so two requests at the same
      // time cannot both create a case.
      const made = held.find((each) => each.accountId === account.id && each.idempotencyKey === key);
      if (made) return made.reply;
      // Throws before anything is stored, so a refused referral leaves no case behind and the same
      // key can be sent again.
      const partner = isRecord(partnerRouting) ? share(account, partnerRouting) : undefined;
      // `pathway` falls back to the workflow's type when it is missing or empty. `reply` is a
      // placeholder until the events are told.
      const created: HeldCase = {
        id: randomUUID(),
        accountId: account.id,
        idempotencyKey: key,
        pathway: textOf(workflow.pathway) ?? String(workflow.workflowType),
        status: 'submitted',
        summary: { schemaVersion: '1.0', workflow },
        created_at: now(),
        updated_at: now(),
        events: [],
        ...(partner && { partner }),
        reply: {},
      };
      tell(created, 'submission', { pathway: created.pathway });
      if (partner) {
        const { stableId, reference, callbackNumber } = partner;
        const callbackShared = callbackNumber !== undefined;
        tell(created, 'partner_routed', {
          partner: stableId,
          partner_status: 'new',
          reference,
          callback_shared: callbackShared,
        });
        created.reply = { partnerReferral: { partnerStableId: stableId, reference, status: 'new', callbackShared } };
      }
      // Built after the events, so the row carries the latest `updated_at`. The spread keeps the
      // referral, if there is one, beside the case.
      created.reply = { case: caseRow(created), ...created.reply };
      held.push(created);
      return created.reply;
    },

    'POST /api/cases/:id/evidence': async (request, { id }) => {
      const { id: caseId } = caseOf(request, id);
      const { fileName, mimeType, sizeBytes, sha256, retentionPolicyId, metadata } = await readJson(request);
      // The hash must be 64 lowercase hex digits, the form that `digest('hex')` gives; one in
      // capitals could not match later.
      const isComplete = textOf(fileName) && textOf(mimeType) && /^[0-9a-f]{64}$/.test(String(sha256));
      // A size of 12 passes; '12', 1.5 and 0 do not, as strings are not converted here and an
      // empty file is refused.
      if (!isComplete || !Number.isSafeInteger(sizeBytes) || Number(sizeBytes) <= 0) {
        throw new Refusal(400, 'invalid_evidence', 'A file needs its name, type, size and hash');
      }
      const attachment: HeldAttachment = {
        id: randomUUID(),
        caseId,
        fileName: String(fileName),
        mime_type: String(mimeType),
        size_bytes: Number(sizeBytes),
        sha256: String(sha256),
        retention_policy_id: String(retentionPolicyId),
        metadata: isRecord(metadata) ? metadata : {},
        status: 'pending',
        created_at: now(),
      };
      attachments.push(attachment);
      // Resolved against the request's own URL, so the upload goes to the host and port that the
      // caller has just used. The id goes out twice, in the address and as `key`, and the upload
      // must repeat both.
      const url = new URL(`/storage/evidence/${attachment.id}`, request.url).href;
      return { upload: { url, method: 'POST', fields: { key: attachment.id } }, attachment: { id: attachment.id } };
    },
    /** Needs no sign-in: the address alone allows the upload, once. */
    'POST /storage/evidence/:attachment': async (request, { attachment: id }) => {
      // An attachment that has its bytes is no longer found, so a second upload gets the same 403
      // as an unknown id.
      const attachment = attachments.find((each) => each.id === id && !each.bytes);
      const form = (await request.formData()) as unknown as Map<string, unknown>;
      const file = form.get('file');
      if (!attachment || form.get('key') !== id || !(file instanceof Blob)) {
        throw new Refusal(403, 'upload_refused', 'This upload was not announced');
      }
      // Stored as they came; size and hash are compared in the `complete` call.
      attachment.bytes = Buffer.from(await file.arrayBuffer());
    },
    'POST /api/cases/:id/evidence/:attachment/complete': (request, path) => {
      const attachment = attachmentOf(request, path);
      const { bytes } = attachment;
      if (!bytes) throw new Refusal(409, 'upload_missing', 'The file has not arrived');
      // Judged once. A repeated call returns the verdict already reached, without a second event
      // and without starting the quarantine again.
      if (attachment.status === 'pending') {
        const isSame =
          bytes.length === attachment.size_bytes &&
          createHash('sha256').update(bytes).digest('hex') === attachment.sha256;
        attachment.status = isSame ? 'uploaded' : 'hash_mismatch';
        attachment.uploadedAt = clock.now();
        if (isSame) tell(caseOf(request, path.id), 'evidence_uploaded', { count: 1 });
      }
      return { attachment: attachmentRow(attachment, clock.now()) };
    },
    'GET /api/cases/:id/evidence/:attachment/download': (request, path) => {
      const attachment = attachmentOf(request, path);
      // A file that was not completed, or whose hash differed, ends here as well, not just one
      // still within its two seconds.
      if (!isReleased(attachment, clock.now()))
        throw new Refusal(409, 'quarantined', 'The file is still being checked');
      return { url: new URL(`/storage/evidence/${attachment.id}`, request.url).href };
    },
    'GET /storage/evidence/:attachment': (_request, { attachment: id }) => {
      const attachment = attachments.find((each) => each.id === id);
      if (!attachment?.bytes) throw new Refusal(404, 'not_found', 'There is no such file');
      return new Response(new Uint8Array(attachment.bytes), { headers: { 'Content-Type': attachment.mime_type } });
    },
  };
}

/** What a partner organisation can read now: a withdrawn consent takes it away again. */
export function seenByPartner({ cases: held, consents }: Pick<World, 'cases' | 'consents'>, stableId: string) {
  // Reads the consents at the time of the call, so a withdrawal shows at the next look without any
  // change to the case.
  const stands = (id: string | undefined) => consents.some((each) => each.id === id && each.status === 'granted');
  return held.flatMap(({ id, partner }) => {
    // The first consent carries the whole referral: without it the case drops out of the list. The
    // second guards the number alone, so withdrawing it leaves the case there with
    // `callbackNumber` undefined.
    if (partner?.stableId !== stableId || !stands(partner.consentIds[0])) return [];
    return [
      {
        id,
        reference: partner.reference,
        callbackNumber: stands(partner.consentIds[1]) ? partner.callbackNumber : undefined,
      },
    ];
  });
}

/**
 * Picks its fields by name, which keeps the account id, the idempotency key and the partner's
 * details out of the row.
 */
function caseRow({ id, pathway, status, summary, created_at, updated_at }: HeldCase): Row {
  // A phone's name for the report never reaches the server.
  return { id, draft_id: null, pathway, status, summary, created_at, updated_at };
}

/**
 * A missing `uploadedAt` becomes Infinity, so the difference can't reach the limit. A file
 * completed at 10,000 is still held at 11,999 and released at 12,000.
 */
const isReleased = ({ status, uploadedAt = Infinity }: HeldAttachment, now: number) =>
  status === 'uploaded' && now - uploadedAt >= SCAN_MS;

/**
 * The two scan fields are not stored but worked out from `now`, so they change with time and
 * without a write. A file with the wrong hash stays quarantined however long it waits.
 */
function attachmentRow(attachment: HeldAttachment, now: number): Row {
  const { id, mime_type, size_bytes, created_at, metadata, status, retention_policy_id } = attachment;
  const isScanned = isReleased(attachment, now);
  return {
    id,
    mime_type,
    size_bytes,
    created_at,
    metadata,
    status,
    antivirus_status: isScanned ? 'clean' : 'pending',
    quarantine_status: isScanned ? 'released' : 'quarantined',
    retention_policy_id,
  };
}

/**
 * The first 8 characters of a UUID are hex digits, before its first dash, which gives references
 * such as `R-1A2B3C4D`.
 */
const newReference = () => `R-${randomUUID().slice(0, 8).toUpperCase()}`;
