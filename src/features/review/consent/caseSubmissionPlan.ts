// Decides whether a confirmed report is sent, and what the person is told about it.

import type { ReportPathway } from '~/features/drafts/record/draftRecord';
import { CASE_SUBMISSION_COPY as COPY } from '~/i18n/caseSubmissionCopy';
import { CONFIRMATION_COPY } from '~/i18n/consentCopy';
import { withPartnerName } from '~/i18n/partnerCopy';
import type { ToastRequest } from '~/ui/states/toastStack';

/** "queue_failed": this phone could not note that the report waits. */
export type CaseSubmissionPlan = 'stay_on_phone' | 'needs_sign_in' | 'queue' | 'queue_failed';

/**
 * Decides between the first three plans and never returns 'queue_failed', since that is known only
 * after an attempt to queue. Whoever makes the attempt has to set it.
 */
export function planCaseSubmission({
  pathway,
  submissionEnabled,
  hasOwnedSession,
}: {
  pathway: ReportPathway;
  submissionEnabled: boolean;
  hasOwnedSession: boolean;
}): CaseSubmissionPlan {
  // The two private pathways stay here whatever the other flags say. A referral with sending
  // enabled but no session goes on to 'needs_sign_in'.
  if ((pathway !== 'referral' && pathway !== 'escalate') || !submissionEnabled) return 'stay_on_phone';
  return hasOwnedSession ? 'queue' : 'needs_sign_in';
}

/**
 * Only plan 'queue' gives a success; each other plan has the title that nothing was sent. isOnline
 * matters just for 'queue', and pathway and partner just for 'stay_on_phone'.
 */
export function buildCaseSubmissionToast({
  pathway,
  plan,
  isOnline,
  partnerSharingChosen,
  partnerName,
}: {
  pathway: ReportPathway;
  plan: CaseSubmissionPlan;
  isOnline: boolean;
  partnerSharingChosen: boolean;
  partnerName: string;
}): ToastRequest {
  if (plan === 'queue') {
    const message = isOnline ? COPY.queuedBody : COPY.queuedOfflineBody;
    return { title: COPY.queuedTitle, message, variant: 'success' };
  }
  if (plan === 'needs_sign_in') {
    return { title: COPY.notSentTitle, message: CONFIRMATION_COPY.signInFirst, variant: 'warning' };
  }
  if (plan === 'queue_failed') {
    return { title: COPY.notSentTitle, message: CONFIRMATION_COPY.queueFailed, variant: 'warning' };
  }
  // What is left is 'stay_on_phone'. A new plan would also end up here without a type error, so
  // give it a branch above.
  const body = pathway === 'escalate' ? COPY.escalationNotSentBody : COPY.referralNotSentBody;
  const partnerNote = withPartnerName(COPY.partnerNotSentNote, partnerName);
  return {
    title: COPY.notSentTitle,
    message: partnerSharingChosen ? `${body} ${partnerNote}` : body,
    variant: 'info',
  };
}
