/*
 * Shows what a partner organisation has of a case and offers the ways to stop sharing. The partner
 * is worked out from the report on this phone and the events of the case, and it decides the
 * wording throughout. A summary of the same two sources gives the state, and the card draws
 * nothing when there is none. Which stop button appears depends on that state, on whether a stop
 * has already been asked for, and on whether the person is signed in; the work behind the buttons
 * is done by useStopSharing.
 */
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import { isReferralByPartner } from '~/features/drafts/record/chosenChannel';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { isPartnerClosed, mayBeWithPartner, type PartnerSharing } from '~/features/drafts/record/partnerSharing';
import { getPartnerStableIdForCase, summarizePartnerSharing } from '~/features/support/partners/partnerSummary';
import { STOP_SHARING_COPY } from '~/i18n/casesCopy';
import { withPartnerName } from '~/i18n/partnerCopy';
import { type NavigationHandle, resetReportStackToRoute } from '~/navigation/reportNavigation';
import { Button } from '~/ui';
import type { CaseEvent } from '../caseRecords';
import { DetailCard, Fact, Note } from './DetailCard';
import type { StopAsked } from './useStopAsked';
import { useStopSharing } from './useStopSharing';

type Props = {
  events: readonly CaseEvent[];
  /** What the report on this phone says of this case's partner. */
  sharing: PartnerSharing | undefined;
  /**
   * Null when there is no report to act on; the review button and the stop for a waiting report
   * are then left out.
   */
  draft: ReportDraft | null;
  asked: StopAsked;
  navigation: NavigationHandle;
  /** The report on this phone has changed. */
  onDraftChange: () => Promise<void>;
};

export function PartnerSharingCard({ events, sharing, draft, asked, navigation, onDraftChange }: Props) {
  const partnerId = getPartnerStableIdForCase({ sharing, events });
  const partner = getPartnerSharingCopyFor(partnerId);
  // Must stay above the early return below: React needs the same hooks in the same order at each
  // render, and the summary can come and go between renders.
  const stopping = useStopSharing({ asked, partnerId, partner, draft, onDraftChange });
  const summary = summarizePartnerSharing({ sharing, events });
  if (!summary) return null;

  const { caseDetail: copy, timeline, errors } = partner;
  const { state, label, reference, callbackShared, attentionMessage, stopSharing } = summary;
  const { isBusy, isSignedIn } = stopping;
  const { isAsked } = asked;
  // A stop that was asked for counts as shared even if the summary says stopping doesn't apply, so
  // that a signed-out person still gets the sign-in button.
  const isShared = stopSharing !== 'not_applicable' || isAsked;
  // Nobody else can get it, so there is no sending it without the partner.
  const isStuck = state !== 'withdrawn' && isPartnerClosed(sharing) && draft !== null && isReferralByPartner(draft);
  // Being stuck outranks the summary's own message. Either one also brings up the review button,
  // provided there is a draft, and that leads back to the consent step of that draft.
  const attention = isStuck ? errors.referral_not_accepting : attentionMessage;
  // Concerns a report still on this phone that is pending or needs attention. Its stop button
  // doesn't ask for a sign-in, and mayBeWithPartner picks the handler: stopThis if the partner may
  // already have the report, stopWaiting if not.
  const isWaiting = draft !== null && (state === 'pending' || state === 'needsAttention');
  const say = (text: string) => withPartnerName(text, partner.partnerShortName);
  // Once a stop is asked for, the status reads as pending whatever the summary's label says, and
  // the signed-in buttons shrink to "try now", so the same request isn't offered twice. Before
  // that, 'available' offers to stop this report, while 'all_reports' explains first that only a
  // stop for all reports is possible. Signed out, these give way to the sign-in button. For
  // example, signed in with 'available' and nothing asked shows the callback fact and the button
  // for this report.
  return (
    <DetailCard title={copy.cardTitle} icon="people-outline">
      <Fact label={copy.statusLabel} value={isAsked ? copy.stopPendingTitle : label} />
      {reference && <Fact label={copy.referenceLabel} value={reference} />}
      {(stopSharing === 'available' || callbackShared) && (
        <Fact label={copy.callbackLabel} value={callbackShared ? copy.callbackShared : copy.callbackNotShared} />
      )}
      {reference && (isAsked || state !== 'withdrawn') && <Note text={timeline.callHint} />}
      {attention && <Note text={attention} />}
      {attention && draft && (
        <Button
          title={copy.reviewSharing}
          variant="outline"
          onPress={() => resetReportStackToRoute(navigation, 'ConsentGate', { draftId: draft.id, editCompleted: true })}
        />
      )}
      {isWaiting && (
        <Button
          title={copy.stopButton}
          variant="destructive"
          loading={isBusy}
          onPress={mayBeWithPartner(draft) ? stopping.stopThis : stopping.stopWaiting}
        />
      )}
      {isAsked && <Note text={say(STOP_SHARING_COPY.asked)} />}
      {isShared && !isSignedIn && (
        <>
          <Note text={say(STOP_SHARING_COPY.lost)} />
          <Button
            title={STOP_SHARING_COPY.signIn}
            variant="outline"
            onPress={() => navigation.navigate('Auth', { action: 'sign-in' })}
          />
        </>
      )}
      {isSignedIn && isAsked && (
        <Button title={STOP_SHARING_COPY.tryNow} variant="outline" loading={isBusy} onPress={stopping.tryNow} />
      )}
      {isSignedIn && !isAsked && stopSharing === 'available' && (
        <Button title={copy.stopButton} variant="destructive" loading={isBusy} onPress={stopping.stopThis} />
      )}
      {isSignedIn && !isAsked && stopSharing === 'all_reports' && (
        <>
          <Note text={copy.stopUnavailableBody} />
          <Button title={copy.stopAllButton} variant="destructive" loading={isBusy} onPress={stopping.stopAll} />
        </>
      )}
    </DetailCard>
  );
}
