/*
 * Works out what the review has to say before anyone can agree. The step comes from the person's
 * choice, else from the stored report; from it follow the partner's part and, for a referral, a
 * lookup in the local directory. All of that flows into one summary, which stays null as long as
 * there is no report or the lookup is not done.
 */
import { useEffect, useState } from 'react';
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { useOnline } from '~/core/onlineStatus';
import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { withoutCall } from '~/features/drafts/record/partnerSharing';
import { getProvidersLocalOnly } from '~/features/support/directory/supportCatalog';
import type { SupportProvider } from '~/features/support/directory/supportProvider';
import { getMobileRsiSignalDecision } from '~/features/support/packet/signalDecision';
import { usePartnersNow } from '../usePartnersNow';
import { hasArrivedAs } from './consentSending';
import type { ConsentSummaryInput } from './consentSubject';
import { buildConsentSummary } from './consentSummary';
import { getPartnerOnReview } from './partnerOnReview';
import { resolveReviewPathway } from './reviewPathway';

/**
 * Typed loosely so that includes takes any value, from a route or from storage.
 */
const PATHWAYS: readonly unknown[] = ['save-private', 'anonymous-map', 'referral', 'escalate'];

/**
 * An unknown value becomes null and so falls through to the next source, instead of reaching the
 * copy tables as a key.
 */
function normalizeStoredPathway(value: unknown): ReportPathway | null {
  return PATHWAYS.includes(value) ? (value as ReportPathway) : null;
}

/** What the review tells of a report: the chosen next step, what the partner gets, and all that has to be read before agreeing. */
export function useConsentReview(draft: ReportDraft | null, initialPathway: string | undefined) {
  const { isOnline, caseSubmissionEnabled } = useOnline();
  const offered = usePartnersNow();
  // The route's step counts for the first render only; later changes come through choose.
  const [chosen, choose] = useState(() => normalizeStoredPathway(initialPathway));
  const [listings, setListings] = useState<SupportProvider[] | null>(null);
  const pathway = draft && resolveReviewPathway(chosen, normalizeStoredPathway(draft.selectedPathway));

  useEffect(() => {
    // The other steps need no listing, so their summary doesn't wait for one.
    if (!draft || pathway !== 'referral') return;
    // An answer that arrives after the report or step has changed is dropped; the newer effect
    // asks for itself.
    let isWanted = true;
    const take = (found: SupportProvider[]) => isWanted && setListings(found);
    getProvidersLocalOnly().then(take, (error) => {
      warnOfFailure('consent provider lookup failed', error);
      // The summary leaves the listing out.
      take([]);
    });
    return () => {
      isWanted = false;
    };
  }, [draft, pathway]);

  const partner = getPartnerOnReview(draft, pathway, offered);
  // What was sent stays as it was.
  const hasNumber = partner.callbackNumber !== undefined || (draft && pathway && hasArrivedAs(draft, pathway));
  const providerId = draft?.referralSelection?.providerId ?? draft?.selectedProvider;
  // For a referral null listings mean "not looked up yet" and an empty list "looked up, nothing
  // found". Only the first holds the summary back.
  const summary =
    pathway && (pathway !== 'referral' || listings)
      ? summarize({
          draft: hasNumber ? draft : draft && withoutCall(draft),
          pathway,
          isOnline,
          isSendingOn: caseSubmissionEnabled,
          sharesWith: partner.sharesWith,
          catalogProvider: pathway === 'referral' ? listings?.find(({ id }) => id === providerId) : null,
        })
      : null;
  return { pathway, choose, partner, summary };
}

/** Whether map signals are sent is decided anew with each summary: an approval may have expired. */
function summarize(input: ConsentSummaryInput) {
  const { enabled, config } = getMobileRsiSignalDecision();
  // Without permission to send, the version is withheld too, so the summary can't name an
  // agreement that isn't in force.
  const consentVersion = enabled ? config.consentVersion : null;
  return buildConsentSummary({ ...input, anonymousSignalSharing: { enabled, consentVersion } });
}
