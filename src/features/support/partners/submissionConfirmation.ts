/*
 * Picks the words for the screen after sending, in the texts of the partner that the report was to
 * be shared with. The checks run from the least certain case to the most: offline, draft not read
 * yet, withdrawn, unavailable, not routed. Only a report that passes them all shows a reference or
 * a callback note.
 */
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import { isSharingWanted, type PartnerSharing } from '~/features/drafts/record/partnerSharing';

export type SubmissionConfirmationCopy = {
  statusLabel: string;
  title: string;
  subtitle: string;
  reference: string | null;
  referenceHint: string | null;
  callbackNote: string | null;
};

/** The message after a report was sent or queued on the phone. */
export function buildSubmissionConfirmationCopy({
  isOffline,
  sharing,
  sharingKnown = true,
}: {
  isOffline: boolean;
  sharing?: PartnerSharing | null;
  /** False until the draft was read. */
  sharingKnown?: boolean;
}): SubmissionConfirmationCopy {
  const { confirmation: copy, caseDetail, errors } = getPartnerSharingCopyFor(sharing?.partnerStableId);
  // Spread into every early return, so no reference or note appears unless the partner has the
  // report.
  const nothingShared = { reference: null, referenceHint: null, callbackNote: null };
  const outcome = sharing?.outcome;

  if (isOffline) {
    // A partner already known to be unavailable is not promised for later.
    const isWanted = isSharingWanted(sharing) && outcome?.status !== 'unavailable';
    const subtitle = sharingKnown && isWanted ? copy.subtitleQueuedPartner : copy.subtitleQueued;
    return { statusLabel: copy.statusQueued, title: copy.titleQueued, subtitle, ...nothingShared };
  }
  const sent = { statusLabel: copy.statusSent, title: copy.titleSent };
  if (!sharingKnown) return { ...sent, subtitle: copy.subtitleSent, ...nothingShared };
  if (sharing?.withdrawnAt && outcome?.status === 'routed') {
    // The partner had it until then.
    return { ...sent, subtitle: `${copy.subtitleSent} ${caseDetail.stopDoneBody}`, ...nothingShared };
  }
  // Reached only if no partner had the report. If sharing was switched off as well, the plain text
  // about no partner follows below.
  if (sharing?.withdrawnAt && sharing.requested) return { ...sent, subtitle: errors.withdrawnBody, ...nothingShared };
  if (outcome?.status === 'unavailable') return { ...sent, subtitle: copy.subtitleUnavailable, ...nothingShared };
  if (outcome?.status !== 'routed') {
    return { ...sent, subtitle: `${copy.subtitleSent} ${copy.subtitleNotRouted}`, ...nothingShared };
  }
  // Stays `null` when the outcome says nothing about a number, and then no note is shown.
  const notShared = outcome.callbackNotShared ? copy.callbackNotShared : null;
  return {
    ...sent,
    subtitle: copy.subtitleRouted,
    reference: outcome.reference,
    referenceHint: copy.referenceHint,
    callbackNote: outcome.callbackShared ? copy.callbackShared : notShared,
  };
}
