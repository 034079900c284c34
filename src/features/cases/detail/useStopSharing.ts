// Takes a report back from the partner that it is shared with, or will be.
import { useEffect, useRef, useState } from 'react';
import {
  devPrivacyError,
  getPrivacySafeErrorReason,
  getPrivacySafeHttpStatus,
} from '~/core/diagnostics/privacyDiagnostics';
import { confirm } from '~/core/dialogs/dialogs';
import {
  PartnerSharingConsentUnknownError,
  stopAllPartnerSharing,
  stopPartnerSharing,
} from '~/features/consents/partnerConsents';
import { isOfAnotherAccount, RemoteConsentWithdrawalPendingError } from '~/features/consents/withdrawal';
import { isReferralByPartner } from '~/features/drafts/record/chosenChannel';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { wasWithPartner } from '~/features/drafts/record/partnerSharing';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { useAuth } from '~/features/session/AuthProvider';
import { type OwnAct, sinceLastOwnAct } from '~/features/session/ownActs';
import { STOP_SHARING_COPY } from '~/i18n/casesCopy';
import { type PartnerCopy, withPartnerName } from '~/i18n/partnerCopy';
import { HISTORY_COPY } from '~/i18n/privacyCopy';
import { useToast } from '~/ui';
import type { ToastRequest } from '~/ui/states/toastStack';
import type { StopAsked } from './useStopAsked';

type Options = {
  asked: StopAsked;
  partnerId: string;
  partner: PartnerCopy;
  draft: ReportDraft | null;
  /** The report on this phone has changed. */
  onDraftChange: () => Promise<void>;
};

/**
 * All ways of stopping go through `run`, which keeps the busy flag, turns failures into toasts and
 * has `asked` look again. `stop` handles one report and falls back to `stopAll` when its consent
 * can't be told; `stopAll` covers everything shared with `partnerId`.
 */
export function useStopSharing({ asked, partnerId, partner, draft, onDraftChange }: Options) {
  const { caseDetail: copy, partnerShortName } = partner;
  const { show: showToast, dismiss } = useToast();
  // Set at the start of each `run` and read by `show`. It is null until the first one, and then
  // toasts appear unhindered.
  const asking = useRef<OwnAct | null>(null);
  /** Whoever has the phone next learns nothing of it, however late the answer comes. */
  const show = (toast: ToastRequest) => (asking.current?.isOvertaken() ? '' : showToast(toast));
  const isAnybodySignedIn = useAuth().session !== null;
  /** Another account has sent the report: only that one can stop the sharing. */
  const [isOfAnother, setOfAnother] = useState(false);
  // False also for a signed-in person whose account didn't send the report; `run` finds that out
  // only from a failed attempt.
  const isSignedIn = isAnybodySignedIn && !isOfAnother;
  const [isBusy, setBusy] = useState(false);
  const { isAsked, lookAgain } = asked;
  // The toast from the last failure, kept so that it can be taken away once the request is no
  // longer pending.
  const pendingNotice = useRef('');
  useEffect(() => {
    // It has been confirmed meanwhile.
    if (!isAsked) dismiss(pendingNotice.current);
  }, [isAsked, dismiss]);
  const say = (text: string) => withPartnerName(text, partnerShortName);

  const isWanted = (title: string, message: string, confirmLabel: string) =>
    confirm({ title, message, confirmLabel, cancelLabel: copy.stopCancel, destructive: true });

  /** `unnoted` is said when neither this phone nor the server has noted the wish. */
  async function run(work: () => Promise<void>, pending: string, unnoted?: ToastRequest) {
    setBusy(true);
    // Renewed before the work begins, so toasts of this run are measured against its own start and
    // not against an earlier run.
    asking.current = sinceLastOwnAct();
    try {
      await work();
    } catch (error) {
      // Left to `stop`, which answers it with the wider question. The `finally` below still runs
      // first, so the busy flag is cleared before that question opens.
      if (error instanceof PartnerSharingConsentUnknownError) throw error;
      devPrivacyError('partner sharing could not be stopped', {
        reason: getPrivacySafeErrorReason(error),
        status: getPrivacySafeHttpStatus(error),
      });
      const isNoted = error instanceof RemoteConsentWithdrawalPendingError;
      const isUnknown = isOfAnotherAccount(error);
      // Another kind of failure sets this back to false; a success leaves it as it was.
      setOfAnother(isUnknown);
      // `isSignedIn` still has the value of the render that started this run, so the fresh
      // `isUnknown` must be checked beside it.
      const message = isSignedIn && !isUnknown ? pending : say(STOP_SHARING_COPY.lost);
      const notice = { title: copy.stopPendingTitle, message, variant: 'warning' } as const;
      // With `unnoted` given, a failure that isn't `RemoteConsentWithdrawalPendingError` shows
      // that toast. `stopAll` gives none, so there the same failure shows the pending notice.
      pendingNotice.current = show(isNoted || !unnoted ? notice : unnoted);
    } finally {
      // Runs after success and failure alike, and before the buttons are freed, so `isAsked` is up
      // to date when the next tap is possible.
      await lookAgain();
      setBusy(false);
    }
  }

  async function stopAll() {
    if (!(await isWanted(copy.stopAllConfirmTitle, copy.stopAllConfirmBody, copy.stopAllConfirmAction))) return;
    await run(async () => {
      const count = await stopAllPartnerSharing(partnerId);
      await onDraftChange();
      // A count of 2 says that sharing was stopped; 0 isn't a failure, but is told as information
      // that there was nothing to stop.
      const message = count > 0 ? copy.stopAllDoneBody : copy.stopAllNoneBody;
      show({ title: copy.stopDoneTitle, message, variant: count > 0 ? 'success' : 'info' });
    }, copy.stopPendingBody);
  }

  // `done` is said if the partner never had the report; otherwise `stopDoneBody` is used. Errors
  // other than an unknown consent are normally dealt with inside `run` and don't reach the `catch`
  // here.
  async function stop(report: ReportDraft, done: string) {
    try {
      await run(
        async () => {
          const partnerSharing = await stopPartnerSharing(report);
          await onDraftChange();
          // It may have been sent while the question stood open.
          const stopped = (await draftStorage.getDraft(report.id).catch(() => null)) ?? { ...report, partnerSharing };
          // Judged by the report as stored now. If it can't be read or is gone, the one passed in
          // is used, with the sharing that `stopPartnerSharing` returned.
          const message = wasWithPartner(stopped) ? copy.stopDoneBody : done;
          show({ title: copy.stopDoneTitle, message, variant: 'success' });
        },
        say(`${STOP_SHARING_COPY.asked} ${STOP_SHARING_COPY.goesByItself}`),
        HISTORY_COPY.failed,
      );
    } catch {
      // This phone doesn't know which consent belongs to this report.
      show({ title: copy.stopPendingTitle, message: copy.stopUnavailableBody, variant: 'info' });
      // Stopping everything reaches further than what was agreed to, so `stopAll` puts its own
      // question before it acts.
      await stopAll();
    }
  }

  async function stopThis() {
    // Without the report there is no single consent to point to, so only stopping everything for
    // this partner is left.
    if (!draft) return stopAll();
    if (!(await isWanted(copy.stopConfirmTitle, copy.stopConfirmBody, copy.stopConfirmAction))) return;
    await stop(draft, copy.stopDoneBody);
  }

  async function stopWaiting() {
    const { waitingTitle, waitingBody, waitingReferralBody, waitingAction, waitingDone } = STOP_SHARING_COPY;
    if (!draft) return;
    const body = isReferralByPartner(draft) ? waitingReferralBody : waitingBody;
    if (!(await isWanted(say(waitingTitle), say(body), waitingAction))) return;
    await stop(draft, say(waitingDone));
  }

  return {
    isBusy,
    isSignedIn,
    stopThis: () => void stopThis(),
    stopWaiting: () => void stopWaiting(),
    stopAll: () => void stopAll(),
    // Goes ahead without the question that `stopThis` asks; one appears only if `stop` has to fall
    // back to `stopAll`.
    tryNow: () => draft && void stop(draft, copy.stopDoneBody),
  };
}
