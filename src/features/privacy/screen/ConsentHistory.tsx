// Lists the person's consents and data requests, with buttons to withdraw consents.
import { useCallback, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { confirm, showDialog } from '~/core/dialogs/dialogs';
import { useRunningPrivacyTask } from '~/core/privacyTask';
import { lookUntilRead } from '~/core/storage/readAgain';
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import { buildDraftCaseListItem } from '~/features/cases/list/caseListModel';
import type { SendingView } from '~/features/cases/state/reportState';
import { readWithSending, useReportChanges } from '~/features/cases/useReportChanges';
import { findWaitingSharings } from '~/features/cases/waitingSharings';
import { withdrawOnlineAssistantReplies } from '~/features/chat/online/onlineAssistantSettings';
import {
  type ConsentRecord,
  isConsentRecord,
  type LedgerEntry,
  listPrivacyHistory,
} from '~/features/consents/consentLedger';
import { findReportOf, findSharingBeside } from '~/features/consents/consentReports';
import { stopPartnerSharing, withdrawConsentFromPrivacySettings } from '~/features/consents/partnerConsents';
import {
  describeConsentEntry,
  getConsentPurposeLabel,
  getPartnerOfConsent,
  isPartnerPurpose,
  selectPrivacyHistoryForDisplay,
} from '~/features/consents/privacyHistory';
import { fetchRightsRequests, type RightsRequest } from '~/features/consents/rightsRequests';
import { isOfAnotherAccount, RemoteConsentWithdrawalPendingError } from '~/features/consents/withdrawal';
import { isReferralByPartner } from '~/features/drafts/record/chosenChannel';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { wasWithPartner } from '~/features/drafts/record/partnerSharing';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { useAuth } from '~/features/session/AuthProvider';
import { STOP_SHARING_COPY } from '~/i18n/casesCopy';
import { type PartnerCopy, withPartnerName } from '~/i18n/partnerCopy';
import { HISTORY_COPY as COPY, RIGHTS_COPY } from '~/i18n/privacyCopy';
import { Button, useToast } from '~/ui';
import { shieldForAMoment } from '~/ui/actions/SecondTapShield';
import { useBusy } from '~/ui/actions/useBusy';
import type { ToastRequest } from '~/ui/states/toastStack';
import { spacing } from '~/ui/theme/tokens';
import { Line, Notice, PrivacyCard } from './PrivacyCard';

const formatDate = (date: Date) => date.toLocaleDateString();

/**
 * Shows the data requests, fetched once when the card appears. The state is either the list or a
 * word that is also the key of its text in `RIGHTS_COPY`, so 'loading' and 'unavailable' need no
 * branches of their own. A failed fetch becomes 'unavailable', which keeps it apart from an empty
 * list.
 */
export function RightsCard() {
  const [requests, setRequests] = useState<RightsRequest[] | 'loading' | 'unavailable'>('loading');
  useEffect(() => {
    // Keeps an answer that comes after the card has closed from setting its state.
    let isOpen = true;
    void fetchRightsRequests()
      .catch(() => 'unavailable' as const)
      .then((found) => isOpen && setRequests(found));
    return () => {
      isOpen = false;
    };
  }, []);

  return (
    <PrivacyCard title={RIGHTS_COPY.title} description={RIGHTS_COPY.description}>
      {typeof requests === 'string' ? (
        <Line text={RIGHTS_COPY[requests]} />
      ) : requests.length === 0 ? (
        <Line text={RIGHTS_COPY.none} />
      ) : (
        requests.map(({ id, requestType, status, dueAt }) => (
          <Line key={id} text={RIGHTS_COPY.line(requestType, status, dueAt ? formatDate(dueAt) : null)} />
        ))
      )}
      <Notice variant="warning" text={RIGHTS_COPY.notAccepted} />
    </PrivacyCard>
  );
}

/** `entries` is `null` until it could be read. */
type History = { entries: LedgerEntry[] | null; reports: ReportDraft[]; sending: SendingView | null };

/**
 * Joins two lists: reports whose sharing with a partner still waits, and the ledger of consents.
 * `load` reads ledger, reports and sending state together and runs on opening, on report changes
 * and after each confirmed action. The buttons go through `ask` or `confirm` first, then withdraw,
 * tell the result and load again, so the lists follow what was stored and not what the screen
 * assumed.
 */
export function HistoryCard() {
  const { show, dismiss } = useToast();
  // The latest toast for each consent or report, by its id. It is a ref because no rendering
  // depends on it.
  const told = useRef(new Map<string, string>());
  const [{ entries, reports, sending }, setHistory] = useState<History>({ entries: null, reports: [], sending: null });
  const [isBusy, run] = useBusy();
  // A restore or deletion changes the same ledger and reports that a withdrawal writes to, so the
  // buttons wait for any privacy task as well as for the card's own work.
  const isBlocked = useRunningPrivacyTask() !== null || isBusy;
  const isSignedIn = useAuth().session !== null;

  /** If a list can't be read, the old one stays on screen. */
  const load = useCallback(async () => {
    // Each list catches its own failure, so that one unreadable list doesn't throw away the other.
    const { value, sending } = await readWithSending(() =>
      Promise.all([listPrivacyHistory().catch(() => null), draftStorage.getAllDrafts().catch(() => null)]),
    );
    const [found, drafts] = value;
    // Only `null` falls back to the old list. An empty one is a real answer and replaces it.
    setHistory((before) => ({ entries: found ?? before.entries, reports: drafts ?? before.reports, sending }));
  }, []);
  useEffect(() => void load(), [load]);
  useReportChanges(load);
  const isRead = entries !== null;
  useEffect(() => {
    // Once read, `entries` never becomes `null` again, because `load` falls back to the earlier
    // list. So the repeated looking ends for good after its first success.
    if (isRead) return;
    return lookUntilRead(listPrivacyHistory, (found) => {
      setHistory((before) => ({ ...before, entries: found }));
      // The reports may have been out of reach, too.
      void load();
    });
  }, [isRead, load]);
  const waiting = findWaitingSharings(reports, sending);
  // Joined to one string so that the effect below compares contents, not array identity. Two
  // waiting reports give 'a,b'; when the first has been sent this becomes 'b' and the effect runs,
  // while a mere re-render leaves it alone.
  const shown = waiting.map(({ id }) => id).join();
  useEffect(() => {
    // What stands below moves down when the list comes, and up when a report has been sent.
    void [shown, isRead];
    shieldForAMoment();
  }, [shown, isRead]);

  const nameOf = (report: ReportDraft) => COPY.report(buildDraftCaseListItem(report).title);
  function nameReport(consent: ConsentRecord): string | undefined {
    const report = findReportOf(consent, reports);
    // A consent that belongs to no report gets no name. One whose report can't be found says that
    // the report is gone.
    return report ? nameOf(report) : consent.draftId && COPY.reportGone;
  }

  /** "Not confirmed" must not stand beside what a later try says, or come back after it. */
  function tell(about: string, notice: ToastRequest) {
    dismiss(told.current.get(about) ?? '');
    told.current.set(about, show(notice));
  }

  function tellFailure(about: string, error: unknown, partner: PartnerCopy | null) {
    // Only the pending error means that the withdrawal still has to reach the server. Anything
    // else is told as a plain failure.
    if (!(error instanceof RemoteConsentWithdrawalPendingError)) return tell(about, COPY.failed);
    // The plain pending notice is for consents without a partner, and for a person signed in to
    // the right account. If a partner is concerned and the person is signed out or the error is
    // about another account, the notice names the partner instead.
    if (!partner || (isSignedIn && !isOfAnotherAccount(error))) return tell(about, COPY.pending);
    const message = withPartnerName(STOP_SHARING_COPY.lost, partner.partnerShortName);
    tell(about, { title: partner.caseDetail.stopPendingTitle, message, variant: 'warning' });
  }

  /** One report may have several consents. */
  const describe = (consent: ConsentRecord) =>
    [getConsentPurposeLabel(consent.purpose, consent.version), nameReport(consent)].filter(Boolean).join('. ');

  /** The consents to withdraw; none if the person thinks better of it. */
  async function ask(consent: ConsentRecord): Promise<ConsentRecord[]> {
    const message = [describe(consent), COPY.question.message].join('\n\n');
    const sharing = findSharingBeside(consent, entries ?? [], reports);
    // Without a sharing beside it, a yes or no is enough. With one, withdrawing this consent alone
    // would leave the partner's sharing in place, so the person chooses between one and both.
    if (!sharing) {
      return (await confirm({ ...COPY.question, message, destructive: true })) ? [consent] : [];
    }
    const partner = getPartnerOfConsent(sharing).partnerShortName;
    const answer = await showDialog({
      title: COPY.question.title,
      message: `${message}\n\n${COPY.stillShared(partner)}`,
      dismissible: true,
      actions: [
        { label: COPY.question.cancelLabel, style: 'cancel' },
        { label: COPY.withdrawOnly },
        { label: COPY.withdrawBoth(partner), style: 'destructive' },
      ],
    });
    if (!answer || answer.style === 'cancel') return [];
    // The answer is recognised by its style, so a new action or a changed style needs a change
    // here too. The button for this consent alone has no style and ends in the last case. The
    // sharing must stay last in the list, because `withdraw` takes the partner for its failure
    // notice from the last consent.
    return answer.style === 'destructive' ? [consent, sharing] : [consent];
  }

  async function withdraw(consent: ConsentRecord) {
    const asked = await ask(consent);
    // Undefined when the person declined. Then nothing is withdrawn, told or loaded again.
    const last = asked.at(-1);
    if (!last) return;
    try {
      // Consent to online assistant replies is withdrawn through the assistant's own settings, not
      // by its id. The others go one after the other, in the order that `ask` gave.
      if (consent.purpose === 'online_assistant') await withdrawOnlineAssistantReplies();
      else for (const { id } of asked) await withdrawConsentFromPrivacySettings(id);
      tell(consent.id, COPY.withdrawn);
    } catch (error) {
      // Where two were to be withdrawn, only the last one, the partner's, goes to the server.
      tellFailure(consent.id, error, isPartnerPurpose(last.purpose) ? getPartnerOfConsent(last) : null);
    }
    // Also after a failure: if the ledger now has the withdrawal as pending, the entry's button
    // changes from withdrawing to trying again.
    await load();
  }

  // Stops a sharing before the report has gone out. It starts from the report, not from a consent
  // record, so its notices are kept under the report's id.
  async function keepFromPartner(report: ReportDraft) {
    const { caseDetail, partnerShortName } = getPartnerSharingCopyFor(report.partnerSharing?.partnerStableId);
    const { waitingTitle, waitingBody, waitingReferralBody, waitingAction, waitingDone } = STOP_SHARING_COPY;
    const say = (text: string) => withPartnerName(text, partnerShortName);
    const message = `${nameOf(report)}\n\n${say(isReferralByPartner(report) ? waitingReferralBody : waitingBody)}`;
    const question = { title: say(waitingTitle), message, confirmLabel: waitingAction, destructive: true };
    if (!(await confirm({ ...question, cancelLabel: caseDetail.stopCancel }))) return;
    try {
      const partnerSharing = await stopPartnerSharing(report);
      // It may have been sent while the question stood open.
      const stopped = (await draftStorage.getDraft(report.id).catch(() => null)) ?? { ...report, partnerSharing };
      // Decided by the report as stored after the stop. If it did reach the partner, the text for
      // a stopped sharing is shown; otherwise the one for a report that was still waiting. If the
      // report can't be read again, the earlier copy with the new sharing state decides.
      const done = wasWithPartner(stopped) ? caseDetail.stopDoneBody : say(waitingDone);
      tell(report.id, { title: caseDetail.stopDoneTitle, message: done, variant: 'success' });
    } catch (error) {
      tellFailure(report.id, error, getPartnerSharingCopyFor(report.partnerSharing?.partnerStableId));
    }
    await load();
  }

  // Until the ledger could be read, neither entries nor the line for an empty history appear, so
  // an unread ledger doesn't pass for an empty one. A granted consent can be withdrawn, and one
  // that is pending on the server can be tried again; both buttons lead to `withdraw`.
  return (
    <PrivacyCard title={COPY.title} description={COPY.description}>
      {waiting.map((report) => {
        const partner = getPartnerSharingCopyFor(report.partnerSharing?.partnerStableId);
        return (
          <View key={report.id} style={styles.entry}>
            <Line text={COPY.waiting(partner.partnerShortName)} />
            <Line text={nameOf(report)} />
            <Button
              title={partner.caseDetail.stopButton}
              about={nameOf(report)}
              variant="outline"
              size="sm"
              disabled={isBlocked}
              style={styles.action}
              onPress={() => void run(() => keepFromPartner(report))}
            />
          </View>
        );
      })}
      {entries?.length === 0 && <Line text={COPY.none} />}
      {selectPrivacyHistoryForDisplay(entries ?? []).map((entry) =>
        isConsentRecord(entry) ? (
          <View key={entry.id} style={styles.entry}>
            <Line text={describeConsentEntry(entry, formatDate)} />
            <ReportName text={nameReport(entry)} />
            {(entry.status === 'granted' || entry.remoteWithdrawalStatus === 'pending') && (
              <Button
                title={entry.status === 'granted' ? COPY.withdraw : COPY.retry}
                about={describe(entry)}
                variant="outline"
                size="sm"
                disabled={isBlocked}
                style={styles.action}
                onPress={() => void run(() => withdraw(entry))}
              />
            )}
          </View>
        ) : (
          <Line
            key={entry.id}
            text={COPY.policyLine(entry.documentType, entry.version, formatDate(new Date(entry.acceptedAt)))}
          />
        ),
      )}
      <Notice variant="info" text={COPY.draftPolicies} />
    </PrivacyCard>
  );
}

const ReportName = ({ text }: { text: string | undefined }) => (text ? <Line text={text} /> : null);

const styles = StyleSheet.create({ entry: { gap: spacing.xs }, action: { alignSelf: 'flex-start' } });
