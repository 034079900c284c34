import { useOnline } from '~/core/onlineStatus';
import type { OfferedPartner } from '~/features/support/partners/offeredPartners';
import { useOfferedPartners } from '~/features/support/partners/useOfferedPartners';

const NOBODY: readonly OfferedPartner[] = [];

/** Who can get a report now: nobody while reports aren't sent at all. */
export function usePartnersNow(): readonly OfferedPartner[] {
  const offered = useOfferedPartners();
  return useOnline().caseSubmissionEnabled ? offered : NOBODY;
}
