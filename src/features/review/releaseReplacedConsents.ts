import { releaseUnusedPartnerConsents } from '~/features/consents/partnerConsents';
import {
  type ConsentStamp,
  getPartnerConsentRecordIds,
  type PartnerSharing,
} from '~/features/drafts/record/partnerSharing';

/** Withdraws consents at the server that the report no longer uses. Nobody waits for it. */
export function releaseReplacedConsents(before: PartnerSharing | undefined, after: PartnerSharing | undefined): void {
  // What was taken back stays on record, but not in force.
  const kept = after?.withdrawnAt ? [] : getPartnerConsentRecordIds(after);
  if (!before || getPartnerConsentRecordIds(before).every((id) => kept.includes(id))) return;
  const isKept = (consent: ConsentStamp | undefined) => kept.includes(consent?.recordId ?? '');
  const { followUpConsent, callback, ...others } = before;
  void releaseUnusedPartnerConsents({
    ...others,
    ...(!isKept(followUpConsent) && { followUpConsent }),
    ...(!isKept(callback?.consent) && { callback }),
  });
}
