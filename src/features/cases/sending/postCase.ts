/*
 * Posts a case to the server and checks the reply before handing back the case and the partner's
 * referral, if there is one. Whether routing is passed decides the path: with it the workflow goes
 * out whole, without it a referral loses its partner packet, and one that only the partner can
 * take up is refused before any request.
 */
import { z } from 'zod';
import { request } from '~/core/server/request';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { type CaseRecord, caseRow } from '../caseRecords';
import { PartnerRoutingConflictError } from '../submissionErrors';
import { type CaseWorkflowPayload, PARTNER_DASHBOARD } from './caseWorkflow';

export type PartnerRouting = {
  partnerStableId: string;
  consentRecordId: string;
  callback?: { phoneNumber: string; consentRecordId: string };
};

const partnerReferral = z.object({
  reference: z.string(),
  partnerStableId: z.string(),
  status: z.string().optional().catch(undefined),
  callbackShared: z.boolean().optional().catch(undefined),
});
export type PartnerReferral = z.infer<typeof partnerReferral>;
/**
 * A malformed referral counts as none, so it can't hide a case that was created; a malformed case
 * row still makes parsing throw.
 */
const createdReply = z.object({ case: caseRow, partnerReferral: partnerReferral.nullish().catch(null) });

/** Only the partner itself can take up this kind of referral. */
export function isForPartnerAlone(
  workflow: CaseWorkflowPayload,
): workflow is CaseWorkflowPayload & { providerId: string } {
  return workflow.workflowType === 'referral' && workflow.channel === PARTNER_DASHBOARD;
}

/** Sent with the consent's id, so that several attempts create only one case. */
export async function postCase(
  { pathwayConsent }: ReportDraft,
  workflow: CaseWorkflowPayload,
  partnerRouting?: PartnerRouting,
): Promise<{ caseRecord: CaseRecord; partnerReferral: PartnerReferral | null }> {
  if (!partnerRouting && isForPartnerAlone(workflow)) {
    throw new PartnerRoutingConflictError('confirmation_required', workflow.providerId);
  }
  const { recordId, purpose, version } = pathwayConsent ?? {};
  const reply = await request({
    path: '/cases',
    method: 'POST',
    body: {
      idempotencyKey: recordId,
      pathwayConsent: { recordId, purpose, version },
      workflow: partnerRouting ? workflow : withoutPartnerPacket(workflow),
      partnerRouting,
    },
  });
  // If this throws, the server has already answered, so the case may exist.
  const created = createdReply.parse(reply);
  return { caseRecord: created.case, partnerReferral: created.partnerReferral ?? null };
}

/**
 * Copies the referral without its packet; the caller's workflow stays intact for a later attempt
 * with routing.
 */
function withoutPartnerPacket(workflow: CaseWorkflowPayload): CaseWorkflowPayload {
  if (workflow.workflowType !== 'referral') return workflow;
  const { partnerPacket: _, ...rest } = workflow;
  return rest;
}
