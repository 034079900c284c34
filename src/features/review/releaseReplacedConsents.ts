import { releaseConsentsOf } from '~/features/consents/partnerConsents';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import {
  type ConsentStamp,
  getPartnerConsentRecordIds,
  type PartnerSharing,
} from '~/features/drafts/record/partnerSharing';

/**
 * Withdraws consents at the server that the report no longer uses. Nobody waits for it. `before` is what was stored until then:
 * what a screen holds may lack the consents that were made since.
 */
export function releaseReplacedConsents(
  before: PartnerSharing | undefined,
  { id, partnerSharing: after }: ReportDraft,
): void {
  // What was taken back stays on record, but not in force.
  const kept = after?.withdrawnAt ? [] : getPartnerConsentRecordIds(after);
  if (!before || getPartnerConsentRecordIds(before).every((id) => kept.includes(id))) return;
  const isKept = (consent: ConsentStamp | undefined) => kept.includes(consent?.recordId ?? '');
  const { followUpConsent, callback, ...others } = before;
  void releaseConsentsOf(id, {
    ...others,
    ...(!isKept(followUpConsent) && { followUpConsent }),
    ...(!isKept(callback?.consent) && { callback }),
  });
}
