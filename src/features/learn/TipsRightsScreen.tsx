/*
 * Lets people search, filter, save and read guides in one list, whose header holds the controls.
 * The search text, the focus and the saved-only switch form a filter, which filterTips applies to
 * the loaded tips to give the list its rows. A single actions object ties the cards and the
 * details to the state kept here. The opened guide and the shown sources are separate states:
 * while sources are set they take the place of the guide, which returns when they are cleared.
 */
import { type RouteProp, useRoute } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { ActivityIndicator, FlatList, StyleSheet, View } from 'react-native';
import { copyText } from '~/core/copyText';
import { useOnline } from '~/core/onlineStatus';
import type { CatalogTip } from '~/features/support/directory/catalogLists';
import { TIPS_COPY as COPY } from '~/i18n/tipsCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { appearance } from '~/phone/appearance';
import { links } from '~/phone/links';
import {
  Badge,
  Button,
  Chip,
  EmptyState,
  FeatureHeader,
  IconButton,
  SearchInput,
  SectionHeader,
  StatePill,
  useToast,
} from '~/ui';
import { useDebounce } from '~/ui/hooks/useDebounce';
import { AboveKeyboard } from '~/ui/screens/AboveKeyboard';
import { asScrollPage } from '~/ui/screens/BroughtIntoView';
import { Screen } from '~/ui/screens/Screen';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { layout, radii, spacing, touchTargets } from '~/ui/theme/tokens';
import { EdgeStrip } from './EdgeStrip';
import { LibraryTipCard, PriorityTipCard, type TipActions } from './TipCards';
import { TipDetailSheet, type TipSource, TipSourcesSheet } from './TipSheets';
import { filterTips, isTipFilterActive, PRIORITY_TIP_GUIDES, TIP_FOCUS_FILTERS, type TipFocusId } from './tipsLibrary';
import { useCatalogTips } from './useCatalogTips';
import { useSavedTips } from './useSavedTips';

/**
 * The field shows each letter at once; only the filter waits, so the list isn't worked through
 * again for each key.
 */
const SEARCH_DELAY_MS = 300;
const OFFLINE_NOTE_MS = 7600;
/** A lower window has no room for the guidance between the search and its results, once the keyboard is open. */
const ROOM_FOR_GUIDANCE = 850;

export function TipsRightsScreen() {
  const { colors } = useTheme();
  const { show } = useToast();
  const { isOnline } = useOnline();
  const { width, height, fontScale } = appearance.useWindow();
  // 0.58 of the window, kept between 214 and 238: 320 gives 214, 390 gives 226.2 and 430 gives
  // 238. Larger text widens the card in step, so a scale of 1.5 turns 226.2 into 339.3, while a
  // scale below 1 doesn't narrow it. The strip below also caps it at the window without its
  // gutters.
  const priorityCardWidth = Math.min(238, Math.max(214, 0.58 * width)) * Math.max(1, fontScale);
  const { tips, status, refreshedLine } = useCatalogTips();
  // The route's query is only the starting value. Once the screen is mounted, the field owns the
  // text and a changed parameter doesn't replace it.
  const [query, setQuery] = useState(useRoute<RouteProp<RootStackParamList, 'TipsRights'>>().params?.query ?? '');
  const [focus, setFocus] = useState<TipFocusId | null>(null);
  // Its button is drawn only while something is saved, so useSavedTips gets a callback that can
  // switch this off.
  const [savedOnly, setSavedOnly] = useState(false);
  const { savedIds, toggle } = useSavedTips(() => setSavedOnly(false));
  const [opened, setOpened] = useState<CatalogTip | null>(null);
  // When the sources are opened from a card, opened is still null and closing them leads back to
  // the list. When they are opened from the details, opened stays set and closing them leads back
  // to the guide.
  const [sources, setSources] = useState<readonly TipSource[] | null>(null);
  const offlineNote = useOfflineNote(isOnline);

  const filter = { query: useDebounce(query, SEARCH_DELAY_MS), focus, savedOnly };
  const isFiltering = isTipFilterActive(filter);
  const results = filterTips(tips, filter, savedIds);
  // Keeps the order of PRIORITY_TIP_GUIDES and drops an entry whose tip isn't among the loaded
  // ones. Returning a list of one or none does both in one pass and leaves tip typed as present.
  const priority = PRIORITY_TIP_GUIDES.flatMap((guide) => {
    const tip = tips.find(({ id }) => id === guide.tipId);
    return tip ? [{ guide, tip }] : [];
  });

  // All three go together, as each of them alone can empty the list. The field clears at once, but
  // the filter gets the empty text only after the search delay.
  function clearFilters() {
    setQuery('');
    setFocus(null);
    setSavedOnly(false);
  }

  // The cards call these without waiting. copySteps therefore catches its own failure, which would
  // otherwise be an unhandled rejection and leave the user without a message.
  const actions: TipActions = {
    open: setOpened,
    async copySteps(tip) {
      const steps = (tip.copySteps ?? []).join('\n');
      try {
        await copyText(steps);
        show({ title: COPY.stepsCopied, variant: 'success' });
      } catch {
        show({ title: COPY.copyFailed, variant: 'error' });
      }
    },
    toggleSaved: (id) => void toggle(id),
    showSources(tip) {
      setSources(tip.sources ?? []);
    },
  };

  // The sources close only after the link has opened. If opening fails, the sheet stays up and
  // another source can be tried.
  async function view({ url }: TipSource) {
    if (!url) return;
    try {
      await links.open(url);
      setSources(null);
    } catch {
      show({ title: COPY.linkFailedTitle, message: COPY.linkFailedMessage, variant: 'error' });
    }
  }

  // What a search finds stays in sight while somebody types.
  const isSearching = query.trim() !== '';
  // Dividing by the text scale measures the room in terms of text size. While searching, a height
  // of 932 keeps the guidance on top at scale 1, but at 1.2 it counts as about 777, below 850, and
  // the guidance moves under the results.
  const isGuidanceLast = isSearching && height / fontScale < ROOM_FOR_GUIDANCE;
  // Made once and placed either in the header or in the footer, so it is on screen in one place
  // whichever way isGuidanceLast goes.
  const guidance = <Note icon="information-circle-outline" text={COPY.guidance} />;
  // An element, not a component defined here: that would be a new type on each render, and the
  // search field would be mounted again and lose its focus. For the same reason the banner is
  // switched with a condition in place, which keeps the field at the same position among its
  // siblings.
  const header = (
    <View style={styles.header}>
      {!isSearching && (
        <FeatureHeader
          tone="support"
          icon="bulb-outline"
          eyebrow={isOnline ? COPY.eyebrow : COPY.eyebrowOffline}
          title={COPY.title}
          description={COPY.description}
          stats={[
            { label: COPY.statGuides, value: tips.length, icon: 'reader-outline' },
            { label: COPY.statTopics, value: new Set(tips.map((tip) => tip.category)).size, icon: 'albums-outline' },
            ...(savedIds.length > 0
              ? [{ label: COPY.statSaved, value: savedIds.length, icon: 'bookmark-outline' } as const]
              : []),
          ]}
        >
          <StatePill icon={isOnline ? 'cloud-done-outline' : 'cloud-offline-outline'} label={refreshedLine} />
        </FeatureHeader>
      )}
      <SearchInput
        placeholder={COPY.searchPlaceholder}
        value={query}
        onChangeText={setQuery}
        clearLabel={COPY.clearSearch}
        onClear={() => setQuery('')}
      />
      <EdgeStrip>
        {TIP_FOCUS_FILTERS.map(({ id, label, icon }) => (
          <Chip
            key={id}
            label={label}
            leadingIcon={icon}
            selected={id === focus}
            onPress={() => setFocus(id === focus ? null : id)}
          />
        ))}
      </EdgeStrip>
      {(savedIds.length > 0 || isFiltering) && (
        <View style={styles.line}>
          {savedIds.length > 0 && (
            <Button
              title={savedOnly ? COPY.showingSaved : COPY.savedOnly(savedIds.length)}
              variant={savedOnly ? 'secondary' : 'outline'}
              size="sm"
              icon={<Icon name={savedOnly ? 'bookmark' : 'bookmark-outline'} size={16} color={colors.primary} />}
              onPress={() => setSavedOnly(!savedOnly)}
            />
          )}
          {isFiltering && <Button title={COPY.clearFilters} variant="link" size="sm" onPress={clearFilters} />}
        </View>
      )}
      {!isGuidanceLast && guidance}
      {status === 'fallback' && <Note icon="information-circle-outline" text={COPY.loadFallbackNote} />}
      {!isFiltering && priority.length > 0 && (
        <View>
          <SectionHeader
            title={COPY.startHere}
            description={COPY.startHereLine}
            action={<Badge>{COPY.priorityCount(priority.length)}</Badge>}
          />
          <EdgeStrip>
            {priority.map(({ guide, tip }) => (
              <PriorityTipCard
                key={guide.tipId}
                guide={guide}
                tip={tip}
                width={Math.min(priorityCardWidth, width - 2 * layout.screenGutter)}
                actions={actions}
                onRelated={() => setFocus(guide.filterId)}
              />
            ))}
          </EdgeStrip>
        </View>
      )}
      <SectionHeader
        title={savedOnly ? COPY.savedGuides : COPY.library}
        description={COPY.libraryLine}
        action={<Badge>{String(results.length)}</Badge>}
      />
    </View>
  );

  // An empty list can mean loading or no match, and status tells them apart. Taps are handled
  // while the keyboard is open, so the first tap on a card or button works instead of only closing
  // the keyboard. The sheets and the offline note stand beside the list and don't scroll with it.
  return (
    <Screen edges={['bottom', 'left', 'right']}>
      <AboveKeyboard>
        <FlatList
          data={results}
          keyExtractor={(tip) => tip.id}
          renderItem={({ item }) => (
            <LibraryTipCard tip={item} isSaved={savedIds.includes(item.id)} actions={actions} />
          )}
          ItemSeparatorComponent={Gap}
          ListHeaderComponent={header}
          ListEmptyComponent={
            status === 'loading' ? (
              <View accessible accessibilityRole="progressbar" accessibilityLabel={COPY.loading} style={styles.empty}>
                <ActivityIndicator color={colors.primary} aria-hidden />
                <AppText type="bodyMedium">{COPY.loading}</AppText>
              </View>
            ) : (
              <EmptyState
                icon="search"
                title={COPY.noMatches}
                actionLabel={COPY.clearFilters}
                onAction={clearFilters}
              />
            )
          }
          ListFooterComponent={isGuidanceLast ? guidance : undefined}
          ListFooterComponentStyle={styles.footer}
          renderScrollComponent={asScrollPage}
          keyboardShouldPersistTaps="handled"
          initialNumToRender={4}
          // The first saved guide adds a row above the cards. The list must not move under the finger because of it.
          maintainVisibleContentPosition={{ minIndexForVisible: 0 }}
          contentContainerStyle={styles.content}
        />
      </AboveKeyboard>
      {/* Drawn over the list, so that nothing moves when it closes by itself. */}
      {!isOnline && offlineNote.isOpen && (
        <View style={styles.offlineNote}>
          <Note icon="cloud-offline-outline" text={COPY.offlineNote}>
            <IconButton icon="close" accessibilityLabel={COPY.dismissOfflineNote} onPress={offlineNote.dismiss} />
          </Note>
        </View>
      )}
      <TipDetailSheet
        // Comes back once its sources are closed.
        tip={sources ? null : opened}
        isSaved={opened !== null && savedIds.includes(opened.id)}
        actions={actions}
        onClose={() => setOpened(null)}
      />
      <TipSourcesSheet sources={sources} onView={(source) => void view(source)} onClose={() => setSources(null)} />
    </Screen>
  );
}

/** Closes by itself after a while, and doesn't come back once it was closed. */
function useOfflineNote(isOnline: boolean) {
  // Starts open even when online, so the note is ready for the first loss of connection; the
  // screen draws it only while offline. Nothing sets it back to true, so once closed it stays
  // closed until the screen is mounted anew.
  const [isOpen, setOpen] = useState(true);
  useEffect(() => {
    // Time counts only while the note can be seen. Coming online after 3000 ms clears the timer
    // but leaves isOpen true, so the next time offline gets the full 7600 ms.
    if (isOnline || !isOpen) return;
    const timer = setTimeout(() => setOpen(false), OFFLINE_NOTE_MS);
    // Runs on unmount as well, so no timer outlives the screen.
    return () => clearTimeout(timer);
  }, [isOnline, isOpen]);
  return { isOpen, dismiss: () => setOpen(false) };
}

/**
 * The text takes up the free width, which pushes children to the far end of the row. The offline
 * note puts its close button there.
 */
function Note({ icon, text, children }: { icon: IconName; text: string; children?: React.ReactNode }) {
  const { colors } = useTheme();
  return (
    <View style={[styles.note, { backgroundColor: colors.infoMuted }]}>
      <Icon name={icon} size={20} color={colors.info} />
      <AppText type="bodyS" style={styles.noteText}>
        {text}
      </AppText>
      {children}
    </View>
  );
}

/**
 * Defined outside the screen, so its type stays the same between renders and the separators aren't
 * mounted again each time.
 */
const Gap = () => <View style={styles.gap} />;

/**
 * Separators stand only between cards, so footer brings its own space above the guidance.
 * offlineNote repeats the gutter on both sides because, lying outside the list, it doesn't get the
 * padding of content.
 */
const styles = StyleSheet.create({
  content: { padding: layout.screenGutter, paddingBottom: spacing.xl },
  header: { gap: spacing.md, paddingBottom: spacing.md },
  // Reaches both edges of the window; the first card is aligned with the texts.
  strip: { marginHorizontal: -layout.screenGutter },
  stripContent: { paddingHorizontal: layout.screenGutter, paddingVertical: spacing.xxs, gap: spacing.xs },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: spacing.xs },
  note: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    minHeight: touchTargets.minimum,
    paddingHorizontal: spacing.sm,
    paddingVertical: spacing.xs,
    borderRadius: radii.card,
  },
  noteText: { flex: 1 },
  offlineNote: { position: 'absolute', left: layout.screenGutter, right: layout.screenGutter, bottom: spacing.md },
  gap: { height: 12 },
  footer: { paddingTop: spacing.md },
  empty: { alignItems: 'center', gap: spacing.sm, paddingVertical: spacing.xl },
});
