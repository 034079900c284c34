import { getConsentLedgerStatuses } from '~/features/consents/consentLedger';
import { isCoveredByConsent } from '~/features/drafts/record/consentedReport';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { isClosedReport } from '~/features/drafts/record/isClosedReport';
import { isCallWanted, isSharingWanted, markPartnerSharingWithdrawn } from '~/features/drafts/record/partnerSharing';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { ConsentOutdatedError, ConsentWithdrawnError, ReportGoneError, UnreachableError } from '../submissionErrors';

/** Lets the sending code ask whether it may continue. */
export type SendingWatch = {
  /** Throws as soon as the report must not be sent any more. */
  check(): void;
  /** Whether the result may still be stored on this phone. */
  isWanted(): boolean;
};

/** A phone that is full or whose keystore is busy passes; it says nothing about the report. */
export async function onThisPhone<Result>(work: Promise<Result>): Promise<Result> {
  try {
    return await work;
  } catch (error) {
    throw new UnreachableError(error);
  }
}

/** A report while it is being sent: it may be changed, closed or deleted at any moment. */
export class DraftOnTheWay {
  readonly id: string;
  private readonly consentId: string | undefined;
  private readonly watch: SendingWatch;

  constructor({ id, pathwayConsent }: ReportDraft, watch: SendingWatch) {
    this.id = id;
    this.consentId = pathwayConsent?.recordId;
    this.watch = watch;
  }

  /** Call this before anything is sent. Returns the report as it is now. */
  async check(): Promise<ReportDraft> {
    this.watch.check();
    const stored = await onThisPhone(draftStorage.getDraft(this.id));
    const consentId = stored?.pathwayConsent?.recordId ?? '';
    const status = (await onThisPhone(getConsentLedgerStatuses([consentId]))).get(consentId);
    this.watch.check();
    if (!stored || isClosedReport(stored)) throw new ReportGoneError();
    if (status === 'withdrawn' || status === 'withdrawal_pending') throw new ConsentWithdrawnError(consentId);
    // It may have been agreed to anew: for another way, or only to saving it.
    const isSame = consentId === this.consentId && stored.pathwayConsent?.agreedTo !== 'save';
    if (status !== 'granted' || !isSame || !isCoveredByConsent(stored)) throw new ConsentOutdatedError();
    return stored;
  }

  /** Writes the fields into the current report, and never brings back a deleted one. */
  async write(fields: Partial<ReportDraft> | ((stored: ReportDraft) => Partial<ReportDraft>)): Promise<ReportDraft> {
    const saved = await onThisPhone(
      draftStorage.updateExistingDraft(this.id, (stored) => {
        if (!this.watch.isWanted() || isClosedReport(stored)) return null;
        const change = typeof fields === 'function' ? fields(stored) : fields;
        return keepDecision(stored, change);
      }),
    );
    if (!saved) throw new ReportGoneError();
    return saved;
  }
}

/** Sharing that was turned off or stopped meanwhile stays so, whatever the partner answers. */
function keepDecision({ partnerSharing: stored }: ReportDraft, change: Partial<ReportDraft>): Partial<ReportDraft> {
  const { partnerSharing: next } = change;
  if (!stored || !next) return change;
  if (isSharingWanted(stored)) {
    const isCallOff = next.callback?.requested && !isCallWanted(stored);
    return isCallOff ? { ...change, partnerSharing: markPartnerSharingWithdrawn(next, 'callback') } : change;
  }
  // The person has to know of a partner who has the report already.
  if (!stored.requested && next.outcome?.status !== 'routed') return { ...change, partnerSharing: stored };
  const at = stored.withdrawnAt ? new Date(stored.withdrawnAt) : new Date();
  return { ...change, partnerSharing: markPartnerSharingWithdrawn(next, 'follow_up', at) };
}
