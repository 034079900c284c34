// Creates the case on the server, and shares it with a partner organisation if the person agreed. Whatever the partner
// answers, the report arrives once or waits for the person's decision.
import { notificationCenter } from '~/core/notices/notificationCenter';
import { ApiError } from '~/core/server/request';
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import {
  ensurePartnerConsentRecords,
  hasWithdrawnPartnerConsent,
  releaseUnusedPartnerConsents,
} from '~/features/consents/partnerConsents';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import {
  getPartnerConsentRecordIds,
  isCallWanted,
  isSharingWanted,
  markPartnerSharingWithdrawn,
  type PartnerReconfirmationReason,
  type PartnerSharing,
  withoutCall,
} from '~/features/drafts/record/partnerSharing';
import { withCase } from '~/features/drafts/record/reportCases';
import { hasPartnerConsentAgreement, requirePartnerReconfirmation } from '~/features/support/partners/partnerChoice';
import { classifyPartnerRoutingFailure } from '~/features/support/partners/partnerRoutingFailure';
import { getRequestedPartnerSharing } from '~/features/support/partners/requestedPartnerSharing';
import type { CaseRecord } from '../caseRecords';
import { PartnerRoutingConflictError, ReportGoneError } from '../submissionErrors';
import { buildCaseSummary, type CaseWorkflowPayload } from './caseWorkflow';
import type { DraftOnTheWay } from './draftOnTheWay';
import { isForPartnerAlone, type PartnerReferral, type PartnerRouting, postCase } from './postCase';

export type PartnerSharingOutcome =
  | {
      status: 'routed';
      reference: string;
      partnerStatus: string;
      callbackShared: boolean;
      callbackNotShared?: true;
    }
  | { status: 'unavailable' | 'withdrawn' | 'not_requested' };

export type CreatedCase = { caseRecord: CaseRecord; partnerSharing: PartnerSharingOutcome };
type Pathway = 'referral' | 'escalate';

export async function createCaseOnApi(
  draft: ReportDraft,
  pathway: Pathway,
  report: DraftOnTheWay,
): Promise<CreatedCase> {
  const submission = new CaseSubmission(draft, pathway, buildCaseSummary(draft, pathway), report);
  const sharing = getRequestedPartnerSharing(draft, pathway);
  return sharing ? submission.share(sharing) : submission.sendUnshared();
}

/** Consents for a partner who never got the report; they still have to be released. */
export async function releaseLeftoverConsents({ partnerSharing }: ReportDraft, report: DraftOnTheWay): Promise<void> {
  const isLeftOver =
    partnerSharing?.outcome?.status === 'unavailable' && getPartnerConsentRecordIds(partnerSharing).length > 0;
  if (isLeftOver) await release(report, partnerSharing, withoutPartner(partnerSharing));
}

class CaseSubmission {
  private readonly draft: ReportDraft;
  private readonly pathway: Pathway;
  private readonly workflow: CaseWorkflowPayload;
  private readonly report: DraftOnTheWay;
  /** An earlier attempt got no answer, so a refusal of this one doesn't say that there is no case. */
  private isAnswerMissing = false;

  constructor(draft: ReportDraft, pathway: Pathway, workflow: CaseWorkflowPayload, report: DraftOnTheWay) {
    this.draft = draft;
    this.pathway = pathway;
    this.workflow = workflow;
    this.report = report;
  }

  async sendUnshared(): Promise<CreatedCase> {
    const { partnerSharing } = this.draft;
    const wasWithdrawn = partnerSharing?.requested === true && partnerSharing.withdrawnAt !== undefined;
    const { caseRecord } = await this.create();
    return { caseRecord, partnerSharing: { status: wasWithdrawn ? 'withdrawn' : 'not_requested' } };
  }

  async share(requested: PartnerSharing): Promise<CreatedCase> {
    const { outcome } = requested;
    if (outcome?.status === 'needs_confirmation') return this.askAgain(requested, 'confirmation_required');
    if (outcome?.status === 'unavailable') return this.createWithoutPartner(requested);

    const sharing = await this.withoutDroppedCallback(requested);
    if (await hasWithdrawnPartnerConsent(sharing)) return this.sendWithdrawn(sharing);
    if (!hasPartnerConsentAgreement(sharing, this.pathway)) return this.askAgain(sharing, 'confirmation_required');

    await this.report.check();
    let held: PartnerSharing;
    try {
      held = await ensurePartnerConsentRecords({ draftId: this.draft.id, sharing, pathway: this.pathway });
    } catch (error) {
      if (classifyPartnerRoutingFailure(error)?.kind !== 'unavailable') throw error;
      // One of the two consents may already exist.
      const { partnerSharing } = await this.report.check();
      return this.sendToKoraLuneOnly(partnerSharing ?? sharing);
    }
    // After a "no" that came meanwhile, not every consent was made.
    const { partnerSharing: wish } = await this.report.check();
    return isSharingWanted(wish) ? this.routeToPartner(held) : this.sendWithdrawn(held);
  }

  private async sendWithdrawn(sharing: PartnerSharing): Promise<CreatedCase> {
    await this.report.write({ partnerSharing: markPartnerSharingWithdrawn(sharing, 'follow_up') });
    await releaseUnusedPartnerConsents(sharing);
    const { caseRecord, partnerSharing: reached } = await this.create();
    const { unavailableTitle, withdrawnBody } = getPartnerSharingCopyFor(sharing.partnerStableId).errors;
    if (!reached) notificationCenter.notify({ title: unavailableTitle, message: withdrawnBody, variant: 'info' });
    return { caseRecord, partnerSharing: { status: 'withdrawn' } };
  }

  private async routeToPartner(sharing: PartnerSharing): Promise<CreatedCase> {
    const routing = buildPartnerRouting(sharing);
    await this.noteAsked();
    // What comes before takes its time: sharing may have been stopped meanwhile.
    const isWithdrawn = await hasWithdrawnPartnerConsent(sharing);
    const { partnerSharing: wish } = await this.report.check();
    const isShared = isSharingWanted(wish);
    // Switched off on a form since.
    if (isShared && routing.callback && !wish?.callback?.requested) {
      return this.routeToPartner(await this.releaseCall(sharing));
    }
    if (isWithdrawn || !isShared) return this.sendWithdrawn(sharing);
    let created: Awaited<ReturnType<typeof postCase>>;
    try {
      created = await this.post(routing);
    } catch (error) {
      const failure = classifyPartnerRoutingFailure(error);
      if (failure?.kind === 'conflict') return this.askAgain(sharing, failure.reason);
      if (failure?.kind === 'unavailable') return this.sendToKoraLuneOnly(sharing);
      if (failure?.kind !== 'callback_unavailable' || !routing.callback) throw error;
      return this.routeToPartner(await this.dropCallback(sharing));
    }
    const { caseRecord, partnerReferral } = created;
    if (partnerReferral?.partnerStableId !== sharing.partnerStableId) {
      await this.keep(caseRecord, { partnerSharing: markUnavailable(sharing) });
      await release(this.report, sharing, withoutPartner(sharing));
      return { caseRecord, partnerSharing: { status: 'unavailable' } };
    }
    return this.keepRouted(caseRecord, partnerReferral, sharing);
  }

  private async keepRouted(
    caseRecord: CaseRecord,
    partnerReferral: PartnerReferral,
    sharing: PartnerSharing,
  ): Promise<CreatedCase> {
    const outcome = toRoutedOutcome(partnerReferral, sharing);
    const { callback, ...rest } = sharing;
    const { phoneNumber: _, ...callbackWithoutNumber } = callback ?? { requested: false };
    const partnerSharing = {
      ...rest,
      ...(callback && { callback: callbackWithoutNumber }),
      outcome: { ...outcome, at: new Date().toISOString() },
    };
    try {
      const kept = await this.keep(caseRecord, { partnerSharing });
      if (kept.partnerSharing?.withdrawnAt) await releaseUnusedPartnerConsents(sharing);
      else if (kept.partnerSharing?.callback?.withdrawnAt) await releaseUnusedPartnerConsents(onlyCall(sharing));
    } catch (error) {
      // The report was taken back just while the partner took it.
      if (error instanceof ReportGoneError) await releaseUnusedPartnerConsents(sharing);
      throw error;
    }
    return { caseRecord, partnerSharing: outcome };
  }

  private async dropCallback(sharing: PartnerSharing): Promise<PartnerSharing> {
    const { callback: _, ...rest } = sharing;
    const next = { ...rest, callbackDropped: true };
    await release(this.report, onlyCall(sharing), next);
    const { callbackUnavailableTitle, callbackUnavailableBody } = getPartnerSharingCopyFor(
      sharing.partnerStableId,
    ).errors;
    notificationCenter.notify({
      title: callbackUnavailableTitle,
      message: callbackUnavailableBody,
      variant: 'warning',
    });
    return next;
  }

  /** Happens if the app was closed while the callback's consent was being released. */
  private async withoutDroppedCallback(sharing: PartnerSharing): Promise<PartnerSharing> {
    return sharing.callbackDropped && sharing.callback ? this.releaseCall(sharing) : sharing;
  }

  private async releaseCall(sharing: PartnerSharing): Promise<PartnerSharing> {
    const { callback: _, ...rest } = sharing;
    await release(this.report, onlyCall(sharing), rest);
    return rest;
  }

  /** The partner can't take it now, but the person still wants it sent. */
  private async sendToKoraLuneOnly(sharing: PartnerSharing): Promise<CreatedCase> {
    if (isForPartnerAlone(this.workflow)) return this.askAgain(sharing, 'partner_not_accepting');
    await this.report.write({ partnerSharing: markUnavailable(sharing) });
    let created: CreatedCase;
    try {
      created = await this.createWithoutPartner(sharing);
    } catch (error) {
      // If the answer was lost, the case may exist and was created without the partner.
      if (isHttpErrorResponse(error)) await this.report.write({ partnerSharing: sharing });
      throw error;
    }
    if (created.partnerSharing.status !== 'unavailable') return created;
    const { unavailableTitle, unavailableBody } = getPartnerSharingCopyFor(sharing.partnerStableId).errors;
    notificationCenter.notify({ title: unavailableTitle, message: unavailableBody, variant: 'warning' });
    return created;
  }

  private async createWithoutPartner(sharing: PartnerSharing): Promise<CreatedCase> {
    const { caseRecord, partnerSharing: reached } = await this.create();
    if (reached) return { caseRecord, partnerSharing: reached };
    await release(this.report, sharing, withoutPartner(sharing));
    return { caseRecord, partnerSharing: { status: 'unavailable' } };
  }

  /** Tells of the partner only if an earlier try had reached it, and just the answer got lost. */
  private async create(): Promise<Pick<CreatedCase, 'caseRecord'> & Partial<CreatedCase>> {
    await this.noteAsked();
    const { partnerSharing } = await this.report.check();
    const { caseRecord, partnerReferral } = await this.post();
    if (partnerSharing && partnerReferral?.partnerStableId === partnerSharing.partnerStableId) {
      return this.keepRouted(caseRecord, partnerReferral, partnerSharing);
    }
    await this.keep(caseRecord);
    return { caseRecord };
  }

  /**
   * If the answer is lost, or the app is closed meanwhile, the report says that there may be a case. This comes before the
   * last look at what the person wants, which nothing may follow but the request.
   */
  private async noteAsked(): Promise<void> {
    const consentId = this.draft.pathwayConsent?.recordId;
    await this.report.write(({ unansweredConsentId }) => {
      this.isAnswerMissing = unansweredConsentId !== undefined;
      return { unansweredConsentId: unansweredConsentId ?? consentId };
    });
  }

  private async post(routing?: PartnerRouting): ReturnType<typeof postCase> {
    // That a call is wanted is told only together with the number.
    const isCallOff = isCallWanted(this.draft.partnerSharing) && !routing?.callback;
    const workflow = isCallOff ? buildCaseSummary(withoutCall(this.draft), this.pathway) : this.workflow;
    try {
      return await postCase(this.draft, workflow, routing);
    } catch (error) {
      if (isRefusal(error) && !this.isAnswerMissing) await this.report.write({ unansweredConsentId: undefined });
      throw error;
    }
  }

  /** Stored at once, because from now on the report belongs to that case, whatever happens to the app. */
  private keep({ id }: CaseRecord, fields: Partial<ReportDraft> = {}): Promise<ReportDraft> {
    return this.report.write((stored) => ({
      ...fields,
      ...withCase(stored, id, this.pathway),
      unansweredConsentId: undefined,
      caseSubmissionError: undefined,
    }));
  }

  private async askAgain(sharing: PartnerSharing, reason: PartnerReconfirmationReason): Promise<never> {
    const conflict = new PartnerRoutingConflictError(reason, sharing.partnerStableId);
    // A later try that gets no further doesn't know better why the person was asked.
    const { outcome } = sharing;
    const why = outcome?.status === 'needs_confirmation' ? outcome.reason : reason;
    await release(this.report, sharing, requirePartnerReconfirmation(sharing, why), {
      caseSubmissionError: conflict.message,
    });
    throw conflict;
  }
}

/**
 * Releases consents that no partner will use. The report lists them until that was tried, so that a closed app or a
 * lost connection can't leave one behind.
 */
async function release(
  report: DraftOnTheWay,
  unused: PartnerSharing,
  next: PartnerSharing,
  fields: Partial<ReportDraft> = {},
): Promise<void> {
  if (getPartnerConsentRecordIds(unused).length > 0) {
    const { followUpConsent = next.followUpConsent, callback } = unused;
    await report.write({
      ...fields,
      partnerSharing: {
        ...next,
        ...(followUpConsent && { followUpConsent }),
        ...(callback?.consent && { callback: { requested: false, ...next.callback, consent: callback.consent } }),
      },
    });
    await releaseUnusedPartnerConsents(unused);
  }
  await report.write({ ...fields, partnerSharing: next });
}

const onlyCall = ({ partnerStableId, requested, callback }: PartnerSharing): PartnerSharing => ({
  partnerStableId,
  requested,
  ...(callback && { callback }),
});
const unavailableNow = () => ({ status: 'unavailable' as const, at: new Date().toISOString() });
const markUnavailable = (sharing: PartnerSharing): PartnerSharing => ({ ...sharing, outcome: unavailableNow() });
const withoutPartner = ({ partnerStableId }: PartnerSharing): PartnerSharing => ({
  partnerStableId,
  requested: true,
  outcome: unavailableNow(),
});

export function isHttpErrorResponse(error: unknown): boolean {
  return error instanceof ApiError && typeof error.status === 'number';
}

/** The server has read the request and made no case. Other failures may come from something on the way. */
const isRefusal = (error: unknown) =>
  error instanceof PartnerRoutingConflictError ||
  classifyPartnerRoutingFailure(error) !== null ||
  (error instanceof ApiError && error.status !== undefined && error.status < 500 && error.status !== 408);

function buildPartnerRouting({ partnerStableId, followUpConsent, callback }: PartnerSharing): PartnerRouting {
  const consentRecordId = followUpConsent?.recordId;
  const phoneNumber = callback?.phoneNumber;
  const callbackRecordId = callback?.consent?.recordId;
  const wantsCallback = callback?.requested === true;
  if (!consentRecordId || (wantsCallback && !(phoneNumber && callbackRecordId))) {
    throw new Error('Partner consent records are missing after creation.');
  }
  return {
    partnerStableId,
    consentRecordId,
    ...(wantsCallback &&
      phoneNumber &&
      callbackRecordId && { callback: { phoneNumber, consentRecordId: callbackRecordId } }),
  };
}

function toRoutedOutcome({ reference, status, callbackShared }: PartnerReferral, { callbackDropped }: PartnerSharing) {
  return {
    status: 'routed' as const,
    reference,
    partnerStatus: status ?? 'new',
    callbackShared: callbackShared === true,
    ...(callbackDropped && { callbackNotShared: true as const }),
  };
}
