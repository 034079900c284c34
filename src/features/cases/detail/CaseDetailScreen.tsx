/*
 * Shows one case or report, whether it comes from the server, a saved copy or a draft on this
 * phone. `useCaseDetail` supplies the data; from it the screen derives one presentation, one state
 * of sending and one timeline, and hands them to the cards. When a report opened by its draft
 * arrives at the server, the screen switches its own route to the new case. What still hinders the
 * sending stands in notices at the foot, outside the part that scrolls.
 */
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { type ComponentRef, useEffect, useRef, useState } from 'react';
import { RefreshControl, ScrollView, StyleSheet, View } from 'react-native';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { useOnline } from '~/core/onlineStatus';
import { isValidUuid } from '~/core/uuid';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { CASE_DETAIL_LOAD_COPY, CASE_INFO_COPY, CASE_SCREEN_COPY as COPY } from '~/i18n/casesCopy';
import { CONSENT_GATE_COPY } from '~/i18n/consentCopy';
import { PRIMARY_KENYA_GBV_CONTACT } from '~/i18n/helpLines';
import type { NavigationHandle } from '~/navigation/reportNavigation';
import type { RootStackParamList } from '~/navigation/routes';
import { Button, EmptyState, LoadingState, ShellScreen, StatusBanner, useToast } from '~/ui';
import { shieldForAMoment } from '~/ui/actions/SecondTapShield';
import { useDial } from '~/ui/actions/useDial';
import { useScrollsWhole } from '~/ui/screens/useScrollsWhole';
import { AppText } from '~/ui/text/AppText';
import { layout, spacing } from '~/ui/theme/tokens';
import { formatCaseDateTime } from '../caseFormats';
import { FootNotices } from '../FootNotices';
import { normalizeCaseSummaryPayload } from '../readCaseSummary';
import { getQueueItemsForDraft, takesInfo } from '../state/caseDisplayState';
import { describeReportState } from '../state/describeReportState';
import { isTakenUp, presentArrived, presentCase, presentReport, withMissingFiles } from '../state/presentReport';
import { getReplacedEscalation } from '../state/replacedEscalation';
import { getReportState, type ReportState } from '../state/reportState';
import { useRemedy } from '../useRemedy';
import { AdditionalInfoCard } from './AdditionalInfoCard';
import { CaseSummaryCard } from './CaseSummaryCard';
import { CaseTimeline } from './CaseTimeline';
import { getTypedCaseInfo } from './caseAdditionalInfo';
import { cachedCaseNotice } from './caseDetailLoad';
import { buildCaseTimeline } from './caseTimeline';
import { readCaseValues } from './caseValues';
import { EvidenceAttachmentsCard } from './EvidenceAttachmentsCard';
import { getSharingOfCase } from './getSharingOfCase';
import { PartnerSharingCard } from './PartnerSharingCard';
import { ReportDetailsCard } from './ReportDetailsCard';
import { SupportContextCard } from './SupportContextCard';
import { useCaseDetail } from './useCaseDetail';
import { useCaseRecordActions } from './useCaseRecordActions';
import { useStopAsked } from './useStopAsked';

/**
 * All hooks stand before the early returns for loading and for a missing record, since React needs
 * them in the same order on every render. Values that need a record are worked out only after
 * those returns.
 */
export function CaseDetailScreen() {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList, 'CaseDetail'>>();
  const { caseId, openAddInfo = false } = useRoute<RouteProp<RootStackParamList, 'CaseDetail'>>().params;
  const { show } = useToast();
  const { syncStatus } = useOnline();
  const detail = useCaseDetail(caseId);
  const { record, attachments, events, draft, sending, info, kind, isRemote, isFromReport } = detail;
  // A replaced escalation takes precedence over the general state of the report. Without a draft,
  // or before the sending data is there, `state` is null and the cards must do without it.
  const replaced = draft && record && getReplacedEscalation(draft, record);
  const state = replaced ?? (draft && sending ? getReportState(draft, sending) : null);
  const sharing = getSharingOfCase(draft, record?.id);
  const asked = useStopAsked(sharing);
  // The route parameter counts only for the first render. After that the user decides, or words
  // left unsent for this case open the form; finding none never closes it.
  const [isInfoOpen, setInfoOpen] = useState(openAddInfo);
  useEffect(() => {
    getTypedCaseInfo(caseId).then(
      (typed) => typed && setInfoOpen(true),
      (error) => noteFailure('typed case info load failed', error),
    );
  }, [caseId]);
  const scroll = useRef<ComponentRef<typeof ScrollView>>(null);
  // Null until the card has been laid out, so that nothing scrolls to a place not yet known.
  const infoTop = useRef<number | null>(null);
  // Set only while the page shows the draft itself and not a case made from it. Many choices below
  // hang on this: editing and closing need it, adding information excludes it. With neither record
  // nor draft, both ids are undefined and equal, but the result is still null.
  const localRecord = !isRemote && record?.id === draft?.id ? draft : null;
  // Comparing with the route's id limits the switch to pages opened by the draft's id. Once the
  // parameter has changed this is false, so the effect below does not run in a circle.
  const hasArrived = localRecord?.id === caseId && presentReport(localRecord, sending).state === 'submitted';
  const arrivedAs = hasArrived ? state?.arrived?.caseId : undefined;
  useEffect(() => {
    // Without a proper case id there is nothing to switch to, and the page stays with the draft.
    if (!isValidUuid(arrivedAs)) return;
    // It can no longer be edited or deleted here: other buttons stand where those were.
    shieldForAMoment();
    // Changes the parameter of this same screen instead of opening another, so going back does not
    // lead to the old draft page. The new `caseId` makes `useCaseDetail` and the lookup of typed
    // words start again.
    navigation.setParams({ caseId: arrivedAs });
  }, [arrivedAs, navigation]);
  // Gets null for a server case, so these actions have a draft to work on only while the page
  // shows one.
  const actions = useCaseRecordActions({ draft: localRecord, navigation, onClosed: detail.showDraft });

  if (detail.isLoading) {
    return (
      <ShellScreen showNetworkStatus={false} contentStyle={styles.centred}>
        <LoadingState title={COPY.loading} />
      </ShellScreen>
    );
  }
  const goBack = <Button title={COPY.goBack} variant="ghost" onPress={() => navigation.goBack()} />;
  if (!record) {
    const isUnreachable = isRemote && kind === 'unreachable';
    // Trying again makes sense if the server was out of reach or a draft failed to load. It is not
    // offered for a draft that is gone, nor for a remote case that failed in another way.
    const mayRetry = isUnreachable || (!isRemote && detail.error !== COPY.draftGone);
    return (
      <ShellScreen showNetworkStatus={false} contentStyle={styles.centred}>
        <EmptyState
          icon={isUnreachable ? 'cloud-offline-outline' : 'alert-circle-outline'}
          title={
            isUnreachable
              ? CASE_DETAIL_LOAD_COPY.unreachableTitle
              : (detail.error ?? CASE_DETAIL_LOAD_COPY.notFoundTitle)
          }
          message={isUnreachable ? CASE_DETAIL_LOAD_COPY.unreachableBody : undefined}
          actionLabel={mayRetry ? CASE_DETAIL_LOAD_COPY.retry : undefined}
          onAction={mayRetry ? detail.retry : undefined}
          secondaryAction={goBack}
        />
      </ShellScreen>
    );
  }

  const values = readCaseValues(record, attachments, draft);
  // True also for a record built from the report on this phone, even if its id is that of the case
  // and not of the draft.
  const isOwnCopy = isFromReport || record.id === draft?.id;
  // A draft is presented from its own sending state. For a case, the user's own copy goes by what
  // is known of its arrival, anything else by its record and events. Missing files are added only
  // if `state` speaks of this very case, or another case's files would be reported here.
  const presentation = localRecord
    ? presentReport(localRecord, sending, syncStatus)
    : withMissingFiles(
        isOwnCopy && state?.arrived ? presentArrived(state.arrived) : presentCase(record, events, draft),
        state?.arrived?.caseId === record.id ? state : null,
      );
  /** `state` speaks of the case on this page: another next step that waits has none yet, or one of its own. */
  const isOfCase = localRecord !== null || (state?.onlyFiles && state.arrived?.caseId === record.id);
  /** Nobody works on it any more, so it needs no files that came later. */
  const isOver = state?.kind === 'not_sent' && record.status === 'closed';
  // A report that has not left yet is edited instead, so it takes no additions. For a case, its
  // presented state decides.
  const canAddInfo = !localRecord && takesInfo(presentation.state);
  // Joins the server's events with what only this phone knows: added information, the queue, and a
  // request to stop sharing.
  const timeline = buildCaseTimeline({
    record,
    summary: normalizeCaseSummaryPayload(record.summary),
    attachments,
    events,
    info,
    localRecord,
    sharing,
    isStopAsked: asked.isAsked,
    queue: getQueueItemsForDraft(sending?.items ?? [], draft?.id ?? ''),
    sending,
    syncStatus,
  });
  const isCached = kind === 'cached' && detail.savedAt !== null;
  // The age of a saved copy goes before an error, as there is room for one notice only.
  const notice = isCached && detail.savedAt ? cachedCaseNotice(detail.savedAt, formatCaseDateTime) : detail.error;

  function openInfo() {
    // The form lies in a card that is not drawn while `canAddInfo` is false, so opening it would
    // show nothing; a message explains that instead.
    if (canAddInfo) setInfoOpen(true);
    else show({ ...CASE_INFO_COPY.unavailable, variant: 'error' });
  }

  return (
    <ShellScreen keyboardSafe scrollable={false} showNetworkStatus={false} contentStyle={styles.frame}>
      <ScrollView
        ref={scroll}
        showsVerticalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        refreshControl={<RefreshControl refreshing={detail.isRefreshing} onRefresh={detail.refresh} />}
        contentContainerStyle={styles.page}
      >
        <CaseSummaryCard
          record={record}
          values={values}
          presentation={presentation}
          isLocalRecord={localRecord !== null}
          canClose={localRecord !== null && localRecord.status !== 'closed'}
          canAddInfo={canAddInfo}
          onAddInfo={openInfo}
          actions={actions}
        />
        <PartnerSharingCard
          events={events}
          sharing={sharing}
          draft={draft}
          asked={asked}
          navigation={navigation}
          onDraftChange={async () => detail.readDraft()}
        />
        {canAddInfo && (
          <View
            onLayout={({ nativeEvent }) => {
              // Measured within the scrolled content, so it stays right wherever the page is
              // scrolled to.
              infoTop.current = nativeEvent.layout.y;
            }}
          >
            <AdditionalInfoCard
              record={record}
              entries={info}
              isOpen={isInfoOpen}
              onOpenChange={setInfoOpen}
              onSaved={detail.addInfo}
              scrollToForm={(top) => {
                // With the card at 400 and the form 60 into it, the page scrolls to 460 less a
                // small gap. The lower bound keeps the target from falling above the top of the
                // page.
                if (infoTop.current !== null)
                  scroll.current?.scrollTo({ y: Math.max(0, infoTop.current + top - spacing.xs) });
              }}
              navigation={navigation}
            />
          </View>
        )}
        <SupportContextCard
          values={values}
          isReceived={record.pathway === 'referral' && isTakenUp(events)}
          onOpenTips={() => navigation.navigate('TipsRights')}
        />
        <ReportDetailsCard
          values={isFromReport ? { ...values, isOwnReport: true } : values}
          onReadStatement={
            draft && !values.source.isAnonymousMapRecord
              ? () => navigation.navigate('StatementReview', { draftId: draft.id })
              : undefined
          }
        />
        <EvidenceAttachmentsCard
          caseId={record.id}
          attachments={attachments}
          values={values}
          isHere={() => navigation.isFocused()}
        />
        <CaseTimeline entries={timeline} />
        <View style={styles.privacy}>
          <AppText type="bodySmall" tone="textSecondary">
            {COPY.privacyNote}
          </AppText>
          <Button
            title={COPY.privacySettings}
            variant="ghost"
            size="sm"
            flush
            onPress={() => navigation.navigate('PrivacyData')}
          />
        </View>
      </ScrollView>
      <Notices
        notice={notice}
        isCached={isCached || isFromReport}
        onRetry={isRemote ? detail.refresh : undefined}
        draft={draft}
        state={isOfCase && !isOver ? state : null}
        navigation={navigation}
      />
    </ShellScreen>
  );
}

type NoticesProps = {
  /**
   * Either the age of a saved copy or an error; `isCached` decides between the tone of a warning
   * and that of a failure.
   */
  notice: string | null;
  isCached: boolean;
  onRetry: (() => void) | undefined;
  draft: ReportDraft | null;
  state: ReportState | null;
  navigation: NavigationHandle;
};

/**
 * One form of the number is for reading, on the button; the other is for dialling, where the first
 * entry is used.
 */
const { displayPhone, phoneNumbers } = PRIMARY_KENYA_GBV_CONTACT;

/** Only what concerns this report: others may wait while it has long arrived. */
function Notices({ notice, isCached, onRetry, draft, state, navigation }: NoticesProps) {
  const { isOnline, syncStatus, syncNow } = useOnline();
  // In large type only the button has room; the sentence stands at the top of the page, too.
  const isCramped = useScrollsWhole();
  const isSyncing = syncStatus === 'syncing';
  const applyRemedy = useRemedy(navigation);
  const dial = useDial();
  // Only kinds that still hinder or delay the sending count here; with any other the report's
  // banner is left out.
  const unsent = state && ['not_sent', 'waiting', 'held_back', 'on_its_way'].includes(state.kind) ? state : null;
  const isForCall = unsent?.kind === 'held_back' && unsent.why === 'referral_closed';
  useEffect(() => {
    // A second tap on "Sync now" must not open the dialler.
    if (isForCall) shieldForAMoment();
  }, [isForCall]);
  // Stands after the hooks, which must run even when nothing is shown. Being offline alone is
  // enough to go on.
  if (!notice && isOnline && !unsent) return null;
  const text = unsent && describeReportState(unsent);
  // A report not sent leads to the review, a held back one brings its own remedy, which may be
  // null, and the rest can only be tried again.
  const remedy = unsent?.kind === 'not_sent' ? 'review' : unsent?.kind === 'held_back' ? unsent.remedy : 'try_again';
  // Takes the button away where a tap would achieve nothing. A waiting report without internet has
  // the remedy 'try_again' and `isOnline` false, so only the sentence stands there; back online,
  // the button returns, unless only files are left and the text names no action.
  const isDone =
    unsent?.kind === 'on_its_way' ||
    remedy === null ||
    (remedy === 'try_again' && !isOnline) ||
    (!text?.action && unsent?.onlyFiles);
  const help = isForCall ? CONSENT_GATE_COPY.partner.call(displayPhone) : text?.action;
  const action = help ?? (isSyncing ? COPY.syncing : COPY.syncNow);
  // While a sync runs the button keeps its place and says so, but a tap starts no second one.
  const sync = () => (isSyncing ? undefined : syncNow());
  // Left out for a saved copy or a record made from the report. It is an element or false, placed
  // at one of two spots below: first as a rule, but after the report's banner if the remedy is a
  // review.
  const offline = !isOnline && !isCached && (
    <StatusBanner title={COPY.offline} tone="offline" icon="cloud-offline-outline" />
  );
  return (
    <FootNotices>
      {remedy !== 'review' && offline}
      {text && draft && (
        <StatusBanner
          title={text.label}
          message={text.sentence}
          compact={isCramped}
          tone="queued"
          icon="cloud-upload-outline"
          actionLabel={isDone ? undefined : action}
          onAction={() => (isForCall ? void dial(phoneNumbers[0]) : applyRemedy(remedy, draft.id, sync))}
        />
      )}
      {/* Neither a call nor the review needs internet, and below another notice their button would lie out of sight. */}
      {remedy === 'review' && offline}
      {notice && (
        <StatusBanner
          title={notice}
          tone={isCached ? 'warning' : 'destructive'}
          icon={isCached ? 'cloud-offline-outline' : 'alert-circle-outline'}
          actionLabel={onRetry && CASE_DETAIL_LOAD_COPY.retry}
          onAction={onRetry}
        />
      )}
    </FootNotices>
  );
}

/**
 * The frame gives up its padding so that the scrolled page and the notices reach the edges; `page`
 * brings the gutter back for the cards.
 */
const styles = StyleSheet.create({
  centred: { justifyContent: 'center' },
  frame: { padding: 0, gap: 0 },
  page: { gap: spacing.md, padding: layout.screenGutter },
  privacy: { alignItems: 'flex-start', gap: spacing.xs, paddingVertical: spacing.md },
});
