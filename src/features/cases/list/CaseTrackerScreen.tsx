/*
 * Shows a person's drafts and cases in three tabs, with search, sorting and a banner for failed
 * loading or sending. Drafts, server cases and the sending queue come from useCaseTracker and are
 * merged into one collection, which is then filtered, sorted and counted for each tab. From those
 * counts and the load errors one view state is selected, and it decides between the loading page,
 * the list and an empty body. Presses on cards go to useCaseCardActions, which works on the same
 * tracker. The tab, the sort key and the typed search live here; the rest is derived again in each
 * render.
 */
import { type NavigationProp, useIsFocused, useNavigation } from '@react-navigation/native';
import { useDeferredValue, useState } from 'react';
import { FlatList, RefreshControl, StyleSheet, View } from 'react-native';
import { useOnline } from '~/core/onlineStatus';
import { CASES_TRACKER_COPY as COPY } from '~/i18n/casesCopy';
import { resetReportStackToRoute } from '~/navigation/reportNavigation';
import type { RootStackParamList } from '~/navigation/routes';
import { Button, EmptyState, FeatureHeader, LoadingState, SearchInput, StatusBanner } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { SafetyIllustration } from '~/ui/brand/SafetyIllustration';
import { AboveKeyboard } from '~/ui/screens/AboveKeyboard';
import { asScrollPage } from '~/ui/screens/BroughtIntoView';
import { Screen } from '~/ui/screens/Screen';
import { useScrollsWhole } from '~/ui/screens/useScrollsWhole';
import { AppText } from '~/ui/text/AppText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { layout, radii, spacing, touchTargets } from '~/ui/theme/tokens';
import { FootNotices } from '../FootNotices';
import type { CaseSection } from '../state/caseDisplayState';
import { CaseCard } from './CaseCard';
import { buildCaseCollection } from './caseListModel';
import {
  type CaseSortKey,
  filterCases,
  selectCaseTrackerBanner,
  selectCaseTrackerViewState,
  selectTabEmptyKind,
  sortCases,
} from './caseTrackerView';
import { useCaseCardActions } from './useCaseCardActions';
import { useCaseNotice } from './useCaseNotice';
import { useCaseTracker } from './useCaseTracker';

/**
 * The order of the keys in the copy is the order of the tabs, and also the order in which a tab
 * with a report is looked for. The cast is unchecked: each key must be a section of the
 * collection, or the lookups by tab below give undefined.
 */
const TABS = Object.keys(COPY.tabs) as CaseSection[];
const SORTS = Object.keys(COPY.sorts) as CaseSortKey[];

export function CaseTrackerScreen() {
  const navigation = useNavigation<NavigationProp<RootStackParamList>>();
  const { colors } = useTheme();
  const { syncStatus, syncMessage } = useOnline();
  // In large type a notice below the list would take half of the screen: it scrolls with the page.
  const isCramped = useScrollsWhole();
  const tracker = useCaseTracker();
  const { drafts, cases, sending, isLoading } = tracker;
  const { act, removeAll } = useCaseCardActions(tracker);
  // Only a first guess: the check during render below moves it on if there are no drafts but other
  // reports.
  const [tab, setTab] = useState<CaseSection>('drafts');
  const isFocused = useIsFocused();
  // Becomes true once the focused screen has had a report to show, and isn't set back. From then
  // on the tab changes by itself only while the screen is out of focus.
  const [isOpen, setOpen] = useState(false);
  const [sortKey, setSortKey] = useState<CaseSortKey>('recent');
  const [typed, setTyped] = useState('');
  // The search field updates at once, a long list a moment later.
  const query = useDeferredValue(typed);

  // The queue argument stays empty because it only feeds the default of `sending`, which is passed
  // here. A null `sending` doesn't trigger that default and goes through as null.
  const collection = buildCaseCollection(drafts, cases, [], syncStatus, sending);
  // A tab without a report gives way to the first that has one, but never while somebody looks at it.
  const firstTab = TABS.find((each) => collection[each].length > 0);
  // State is set during render, so React renders again at once, before the wrong tab is painted.
  // This ends because each setter removes its own reason: the new tab has a report, and isOpen
  // closes the condition. With 0 drafts and 2 active reports, the screen opens on the active tab.
  if (firstTab && !(isFocused && isOpen)) {
    if (collection[tab].length === 0) setTab(firstTab);
    if (isFocused) setOpen(true);
  }
  // All three sections are filtered, not just the chosen one, because the tab labels show how many
  // matches each holds.
  const visible = {
    drafts: sortCases(filterCases(collection.drafts, query), sortKey),
    active: sortCases(filterCases(collection.active, query), sortKey),
    closed: sortCases(filterCases(collection.closed, query), sortKey),
  };
  const visibleRecords = visible.drafts.length + visible.active.length + visible.closed.length;
  // The view state gets the deferred query, the same one that made the counts. With `typed` a
  // fresh search could be judged by the matches of the one before.
  const state = selectCaseTrackerViewState({
    isLoading,
    localLoadFailed: tracker.hasLocalFailed,
    remoteLoadFailed: tracker.remoteError !== null,
    totalRecords: collection.all.length,
    visibleRecords,
    searchQuery: query,
  });
  // What only waits goes by itself, and what has arrived needs nobody.
  const isAnyHeldBack = collection.active.some(({ presentation }) => presentation.state === 'failed_sync');
  // The queue may say that nothing was sent, which isn't true of a report that has a case.
  const waiting = sending?.items.map(({ data }) => data.draftId) ?? [];
  // True if a draft that already has a case still has an entry in the queue. The message of the
  // queue is then kept out of the banner.
  const isAnySent = drafts.some(({ id, caseId }) => caseId && waiting.includes(id));
  // An error of the queue reaches the banner only if some active report is in failed_sync;
  // otherwise it counts as idle. Load errors are passed on unchanged.
  const banner = selectCaseTrackerBanner({
    syncStatus: syncStatus === 'error' && !isAnyHeldBack ? 'idle' : syncStatus,
    syncMessage: isAnySent ? undefined : syncMessage,
    draftFetchError: tracker.draftError,
    remoteFetchError: tracker.remoteError,
  });
  // This hook has to stay above the return for loading, since React needs the same hooks in each
  // render.
  useCaseNotice({ isSignedIn: tracker.isSignedIn, hasBanner: banner !== null });

  const startReport = () => resetReportStackToRoute(navigation, 'WhatHappened');
  const clearSearch = () => setTyped('');
  // Loading counts as a list because records that are already there stay visible while more are
  // fetched. Loading without any record leaves at the return below.
  const isList = state === 'list' || state === 'loading';

  if (state === 'loading' && collection.all.length === 0) {
    return (
      <Screen edges={['left', 'right']}>
        <View style={styles.loading}>
          <LoadingState title={COPY.loading} />
        </View>
      </Screen>
    );
  }

  // Handed to the list as an element. A function made anew in each render would be a new component
  // type, and the search field would be mounted again and lose the focus while somebody types. The
  // field also stays when sorts and tabs are hidden, so a search without results can be changed.
  const header = (
    <View style={styles.header}>
      <FeatureHeader
        eyebrow={COPY.eyebrow}
        title={COPY.title}
        description={COPY.description}
        icon="folder-open-outline"
        tone="evidence"
      />
      <SearchInput
        placeholder={COPY.searchPlaceholder}
        value={typed}
        onChangeText={setTyped}
        clearLabel={COPY.clearSearchLabel}
        onClear={clearSearch}
      />
      {isList && (
        <>
          <View style={styles.sorts}>
            <AppText type="labelLarge" tone="textSecondary">
              {COPY.sortBy}
            </AppText>
            {SORTS.map((key) => (
              <Option
                key={key}
                label={COPY.sorts[key]}
                accessibilityLabel={`${COPY.sortBy} ${COPY.sorts[key]}`}
                isSelected={key === sortKey}
                onPress={() => setSortKey(key)}
              />
            ))}
          </View>
          <View accessibilityRole="tablist" style={[styles.tabs, { backgroundColor: colors.surfaceAlt }]}>
            {TABS.map((each) => (
              <Option
                key={each}
                role="tab"
                label={`${COPY.tabs[each]} ${visible[each].length}`}
                isSelected={each === tab}
                onPress={() => setTab(each)}
              />
            ))}
          </View>
        </>
      )}
    </View>
  );

  // Called in each render, but the list shows the result only when its data is empty. The states
  // of the whole screen are tested first; what is left is a single tab without anything to show.
  function emptyBody() {
    const clear = <Button title={COPY.clearSearch} variant="outline" size="sm" onPress={clearSearch} />;
    if (state === 'loadError') {
      // If both loads failed, the local error is the one that is told.
      const message = tracker.hasLocalFailed ? COPY.localLoadError : COPY.remoteLoadError;
      return (
        <EmptyState
          icon="alert-circle-outline"
          title={COPY.loadErrorTitle}
          message={message}
          actionLabel={COPY.retry}
          onAction={tracker.refresh}
        />
      );
    }
    if (state === 'noResults') {
      const message = COPY.noResultsAnywhere(query.trim());
      return <EmptyState icon="search" title={COPY.noResults} message={message} secondaryAction={clear} />;
    }
    if (state === 'empty') {
      return (
        <View style={styles.empty}>
          <SafetyIllustration kind="evidence" size={88} />
          <AppText accessibilityRole="header" type="titleMedium">
            {COPY.emptyTitle}
          </AppText>
          <AppText type="bodyMedium" tone="textSecondary" style={styles.centred}>
            {COPY.emptyMessage}
          </AppText>
          <Button title={COPY.startReport} onPress={startReport} style={styles.middle} />
        </View>
      );
    }
    // Here other tabs may still have matches. If only the active tab has some, the title names
    // that tab, while the message says that the chosen one has none.
    if (selectTabEmptyKind(query) === 'noResults') {
      const message = COPY.noResultsIn(COPY.tabs[tab], query.trim());
      const others = TABS.filter((each) => visible[each].length > 0).map((each) => COPY.tabs[each]);
      const title = others.length > 0 ? COPY.foundIn(others) : COPY.noResults;
      return <EmptyState icon="search" title={title} message={message} secondaryAction={clear} />;
    }
    const { title, message, action } = COPY.emptyTabs[tab];
    // The closed tab leads to the advice screen, the other two to a new report. The label comes
    // from the copy of the same tab, so the two have to be changed together.
    const onAction = tab === 'closed' ? () => navigation.navigate('TipsRights') : startReport;
    return (
      <EmptyState icon="folder-open-outline" title={title} message={message} actionLabel={action} onAction={onAction} />
    );
  }

  // The delete button hands over the visible drafts only: with 5 drafts and a search that matches
  // 2, those 2 go to removeAll. The result line counts the matches of all tabs, not of the open
  // one.
  const footer = isList ? (
    <View style={styles.footer}>
      {tab === 'drafts' && visible.drafts.length > 0 && (
        <Button title={COPY.deleteAll.button} variant="ghost" flush onPress={() => void removeAll(visible.drafts)} />
      )}
      {query !== '' && (
        <AppText type="bodySmall" tone="textSecondary">
          {COPY.results(visibleRecords, query)}
        </AppText>
      )}
    </View>
  ) : undefined;

  // The same banner serves failed loading and failed sending, and its action tells them apart.
  // Anything but retrySync makes the button load again.
  const isAboutSending = banner?.action === 'retrySync';
  // As long as nobody is connected, no other try helps.
  const disconnected = isAboutSending
    ? collection.active.find(({ presentation: { remedy } }) => remedy === 'connect' || remedy === 'sign_in')
    : undefined;
  // If an active report needs a connection or a sign-in, the button runs the remedy of the first
  // such report, and the banner takes its label from that report too. Otherwise the whole queue is
  // tried again.
  const sendAgain = disconnected ? () => act('remedy', disconnected) : tracker.sync;
  const notice = banner && (
    <StatusBanner
      title={banner.title}
      message={banner.message}
      tone={banner.tone}
      icon={banner.tone === 'destructive' ? 'alert-circle-outline' : 'cloud-offline-outline'}
      actionLabel={disconnected?.presentation.nextActionLabel ?? banner.actionLabel}
      onAction={isAboutSending ? sendAgain : tracker.refresh}
    />
  );
  // Outside the list states the data is empty, which makes the list show emptyBody while header
  // and pull-to-refresh stay. The notice has one of two places: in the footer when cramped, else
  // fixed below the list. Handled taps let a button work at the first touch while the keyboard is
  // open.
  return (
    <Screen edges={['left', 'right']}>
      <AboveKeyboard>
        <FlatList
          data={isList ? visible[tab] : []}
          keyExtractor={({ id }) => id}
          renderItem={({ item }) => <CaseCard item={item} isSyncing={syncStatus === 'syncing'} onAction={act} />}
          ItemSeparatorComponent={CaseListSeparator}
          ListHeaderComponent={header}
          ListEmptyComponent={emptyBody()}
          ListFooterComponent={
            <>
              {footer}
              {isCramped && notice}
            </>
          }
          refreshControl={<RefreshControl refreshing={tracker.isRefreshing} onRefresh={tracker.refresh} />}
          renderScrollComponent={asScrollPage}
          keyboardShouldPersistTaps="handled"
          initialNumToRender={6}
          windowSize={7}
          contentContainerStyle={styles.content}
        />
      </AboveKeyboard>
      {notice && !isCramped && <FootNotices>{notice}</FootNotices>}
    </Screen>
  );
}

/**
 * Defined outside the screen so that the list gets the same component type in each render and
 * keeps its separators mounted.
 */
const CaseListSeparator = () => <View style={styles.separator} />;

type OptionProps = {
  label: string;
  accessibilityLabel?: string;
  role?: 'tab' | 'button';
  isSelected: boolean;
  onPress: () => void;
};

/**
 * Serves both the sort buttons and the tabs. The sort buttons pass a longer accessibility label,
 * because a bare sort name read aloud doesn't say that it sorts.
 */
function Option({ label, accessibilityLabel = label, role = 'button', isSelected, onPress }: OptionProps) {
  const { colors } = useTheme();
  const isTab = role === 'tab';
  // These colours apply only to the selected option; the others have no fill and the normal text
  // colour.
  const chosen = isTab
    ? { fill: colors.primary, text: colors.primaryForeground }
    : { fill: colors.primaryMuted, text: colors.primary };
  return (
    <Touchable
      onPress={onPress}
      accessibilityRole={role}
      accessibilityLabel={accessibilityLabel}
      accessibilityState={{ selected: isSelected }}
      style={[styles.option, isTab && styles.tab, isSelected && { backgroundColor: chosen.fill }]}
    >
      <AppText type="labelLarge" style={{ color: isSelected ? chosen.text : colors.foreground }}>
        {label}
      </AppText>
    </Touchable>
  );
}

/**
 * flexGrow on the content lets a short or empty page fill the height of the list.
 */
const styles = StyleSheet.create({
  loading: { flex: 1, justifyContent: 'center', padding: layout.screenGutter },
  content: { flexGrow: 1, padding: layout.screenGutter },
  header: { gap: spacing.md, paddingBottom: spacing.md },
  sorts: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: spacing.xs },
  tabs: { flexDirection: 'row', flexWrap: 'wrap', borderRadius: radii.sm, padding: spacing.xxs, gap: spacing.xxs },
  option: {
    minHeight: touchTargets.minimum,
    justifyContent: 'center',
    alignItems: 'center',
    paddingHorizontal: spacing.sm,
    borderRadius: radii.sm,
  },
  tab: { flexGrow: 1 },
  separator: { height: 12 },
  empty: { alignItems: 'center', gap: spacing.sm, paddingVertical: spacing.lg },
  centred: { textAlign: 'center' },
  middle: { alignSelf: 'center' },
  footer: { alignItems: 'center', gap: spacing.xs, paddingVertical: spacing.md },
});
