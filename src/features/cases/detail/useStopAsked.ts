import { useEffect, useEffectEvent, useState } from 'react';
import { getConsentLedgerStatuses } from '~/features/consents/consentLedger';
import { getPartnerConsentRecordIds, type PartnerSharing } from '~/features/drafts/record/partnerSharing';

export type StopAsked = { isAsked: boolean; lookAgain: () => Promise<void> };

/** Whether the person has asked to stop the sharing, and the server hasn't heard of it yet. */
export function useStopAsked(sharing: PartnerSharing | undefined): StopAsked {
  const [isAsked, setAsked] = useState(false);
  async function lookAgain() {
    const ids = getPartnerConsentRecordIds(sharing);
    const statuses = await getConsentLedgerStatuses(ids).catch(() => null);
    if (statuses) setAsked([...statuses.values()].includes('withdrawal_pending'));
  }
  const onChange = useEffectEvent(lookAgain);
  useEffect(() => {
    // A "stop" may have changed it.
    void sharing;
    void onChange();
  }, [sharing]);
  return { isAsked, lookAgain };
}
