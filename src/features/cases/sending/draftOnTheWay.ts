import { getConsentLedgerStatuses } from '~/features/consents/consentLedger';
import { isCoveredByConsent } from '~/features/drafts/record/consentedReport';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { markPartnerSharingWithdrawn } from '~/features/drafts/record/partnerSharing';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import type { SendingWatch } from '../offlineSyncManager';
import { ConsentOutdatedError, ReportGoneError } from '../submissionErrors';

const isClosed = ({ status }: ReportDraft) => status === 'closed' || status === 'archived';

/** A report while it is being sent: it may be changed, closed or deleted at any moment. */
export class DraftOnTheWay {
  readonly id: string;
  private readonly watch: SendingWatch;

  constructor(id: string, watch: SendingWatch) {
    this.id = id;
    this.watch = watch;
  }

  /** Call this before anything is sent. Returns the report as it is now. */
  async check(): Promise<ReportDraft> {
    this.watch.check();
    const stored = await draftStorage.getDraft(this.id);
    const hasConsent = stored !== null && (await hasStandingConsent(stored));
    this.watch.check();
    if (!stored || isClosed(stored)) throw new ReportGoneError();
    if (!hasConsent || !isCoveredByConsent(stored)) throw new ConsentOutdatedError();
    return stored;
  }

  /** Writes the fields into the current report, and never brings back a deleted one. */
  async write(fields: Partial<ReportDraft> | ((stored: ReportDraft) => Partial<ReportDraft>)): Promise<ReportDraft> {
    const saved = await draftStorage.updateExistingDraft(this.id, (stored) => {
      if (!this.watch.isWanted() || isClosed(stored)) return null;
      const change = typeof fields === 'function' ? fields(stored) : fields;
      return keepDecision(stored, change);
    });
    if (!saved) throw new ReportGoneError();
    return saved;
  }
}

/** It can be withdrawn at any moment. */
async function hasStandingConsent({ pathwayConsent }: ReportDraft): Promise<boolean> {
  const id = pathwayConsent?.recordId ?? '';
  return (await getConsentLedgerStatuses([id])).get(id) === 'granted';
}

/** Sharing that was turned off or stopped meanwhile stays so, whatever the partner answers. */
function keepDecision({ partnerSharing: stored }: ReportDraft, change: Partial<ReportDraft>): Partial<ReportDraft> {
  const { partnerSharing: next } = change;
  if (!stored || !next || (stored.requested && !stored.withdrawnAt)) return change;
  // The person has to know of a partner who has the report already.
  if (!stored.requested && next.outcome?.status !== 'routed') return { ...change, partnerSharing: stored };
  const at = stored.withdrawnAt ? new Date(stored.withdrawnAt) : new Date();
  return { ...change, partnerSharing: markPartnerSharingWithdrawn(next, 'follow_up', at) };
}
