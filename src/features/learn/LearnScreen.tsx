/*
 * Shows a library of learning entries that can be searched and narrowed by topic and format. One
 * filter object holds the whole state; counts, chips, featured entries and list are worked out
 * from it on every render. Everything above the entries is the header of a single list, so the
 * page scrolls as one. While a search is on, the introduction goes away and the chips move below
 * the results.
 */
import { useState } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
import { LEARN_COPY as COPY } from '~/i18n/learnCopy';
import { Button, Chip, EmptyState, FeatureHeader, SearchInput } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { AboveKeyboard } from '~/ui/screens/AboveKeyboard';
import { asScrollPage } from '~/ui/screens/BroughtIntoView';
import { Screen } from '~/ui/screens/Screen';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { layout, radii, spacing, touchTargets } from '~/ui/theme/tokens';
import { EdgeStrip } from './EdgeStrip';
import { LearnEntryCard, LearnFeaturedCard } from './LearnCards';
import type { LearningEntry } from './learningEntries';
import {
  filterLearnEntries,
  LEARN_FORMAT_ICONS,
  LEARN_SOURCE_OPTIONS,
  LEARNING_ENTRIES,
  type LearnFilter,
  learnFormats,
  learnTopics,
} from './learnLibrary';
import { useLineLimit } from './useLineLimit';
import { useOpenLearnEntry } from './useOpenLearnEntry';

/**
 * Leaves out the source on purpose: merging this into the filter clears search, topic and type but
 * keeps the person in the library they chose.
 */
const NO_FILTER = { query: '', topic: null, type: null };
/**
 * Needs an entry for every source, since the header spreads HEADERS[source] without a fallback.
 * "as const" keeps the icon and tone names as literal types.
 */
const HEADERS = {
  community: { icon: 'library-outline', tone: 'support' },
  koralune: { icon: 'play-circle-outline', tone: 'consent' },
} as const;

export function LearnScreen() {
  const { colors } = useTheme();
  const atMost = useLineLimit();
  const openEntry = useOpenLearnEntry();
  // Drops the promise, because the cards expect a handler that returns nothing. A failure in
  // openEntry therefore can't be caught by the cards.
  const open = (entry: LearningEntry) => void openEntry(entry);
  const [filter, setFilter] = useState<LearnFilter>({ source: 'community', ...NO_FILTER });
  const { source, query, topic, type } = filter;
  // Merges into the newest state, not the one of this render, so two changes in quick succession
  // don't undo each other.
  const change = (part: Partial<LearnFilter>) => setFilter((now) => ({ ...now, ...part }));
  const clear = () => change(NO_FILTER);

  // The unfiltered library. The header figures and the total in "showing" come from here and stay
  // the same while the filter changes.
  const list = LEARNING_ENTRIES[source];
  const topics = learnTopics(source);
  const formats = learnFormats(source);
  const { featured, isFiltering, matchCount, shown } = filterLearnEntries(filter);

  // What a search finds stands right below its field; what narrows it down comes after.
  const isSearching = query.trim() !== '';
  // Changing the source also resets topic and type, because their options are derived from the
  // source and an old choice might not exist in the new one. The switch is left out when there is
  // just one source.
  const intro = (
    <>
      <FeatureHeader
        {...HEADERS[source]}
        eyebrow={COPY.sources[source].eyebrow}
        title={COPY.title}
        description={COPY.description}
        stats={[
          {
            label: COPY.statVideos,
            value: list.filter((entry) => entry.format === 'Video').length,
            icon: 'play-circle-outline',
          },
          { label: COPY.statTopics, value: topics.length, icon: 'albums-outline' },
        ]}
      >
        <AppText type="bodyS" tone="textSecondary">
          {COPY.picturesFrom}
        </AppText>
      </FeatureHeader>
      {LEARN_SOURCE_OPTIONS.length > 1 && (
        <View style={[styles.sources, { backgroundColor: colors.surfaceAlt }]}>
          {LEARN_SOURCE_OPTIONS.map((option) => (
            <LearnSourceOption
              key={option.value}
              {...option}
              selected={option.value === source}
              onPress={() => change({ source: option.value, topic: null, type: null })}
            />
          ))}
        </View>
      )}
    </>
  );
  // Built once and placed in one of two spots: in the header normally, in the footer during a
  // search. Both spots test isSearching, so the chips never appear twice. A query of nothing but
  // spaces doesn't count as a search.
  const choices = (
    <>
      <ChipGroup
        icon="grid-outline"
        title={COPY.types}
        all={COPY.allTypes}
        options={formats}
        icons={LEARN_FORMAT_ICONS}
        chosen={type}
        onChoose={(chosen) => change({ type: chosen })}
      />
      <ChipGroup
        icon="albums-outline"
        title={COPY.topics}
        all={COPY.allTopics}
        options={topics}
        chosen={topic}
        onChoose={(chosen) => change({ topic: chosen })}
      />
    </>
  );
  // Kept as an element, not as a component defined inside the screen: that would be a new type on
  // every render, and the search field would be mounted anew and lose focus while typing. The
  // hidden introduction still holds its place among the children, so the field also survives the
  // moment a search begins.
  const header = (
    <View style={styles.header}>
      {!isSearching && intro}
      <SearchInput
        placeholder={COPY.searchPlaceholder}
        value={query}
        onChangeText={(text) => change({ query: text })}
        clearLabel={COPY.clearSearchLabel}
        onClear={() => change({ query: '' })}
      />
      {!isSearching && choices}
      <View style={styles.summary}>
        <AppText numberOfLines={atMost(1)} type="labelLarge" tone="textSecondary" style={styles.grow}>
          {COPY.showing(matchCount, list.length)}
        </AppText>
        {isFiltering && (
          <Button
            title={COPY.clear}
            variant="link"
            size="sm"
            icon={<Icon name="close" size={16} color={colors.primary} />}
            onPress={clear}
          />
        )}
      </View>
      {featured.length > 0 && (
        <View style={styles.group}>
          <GroupTitle icon="sparkles-outline" title={COPY.startHere} />
          <AppText type="bodyS" tone="textSecondary">
            {COPY.picksTitle}
          </AppText>
          <EdgeStrip gap={spacing.sm}>
            {featured.map((entry) => (
              <LearnFeaturedCard key={entry.id} entry={entry} onOpen={open} />
            ))}
          </EdgeStrip>
        </View>
      )}
    </View>
  );

  // The empty state asks for matchCount, not for the length of shown: shown can be empty although
  // something matched, and "no matches" would then be wrong. With taps set to "handled", a card
  // reacts to the first tap even while the keyboard is open.
  return (
    <Screen edges={['left', 'right']}>
      <AboveKeyboard>
        <FlatList
          data={shown}
          keyExtractor={(entry) => entry.id}
          renderItem={({ item }) => <LearnEntryCard entry={item} onOpen={open} />}
          ItemSeparatorComponent={Gap}
          ListHeaderComponent={header}
          ListFooterComponent={isSearching ? <View style={styles.footer}>{choices}</View> : undefined}
          ListEmptyComponent={
            matchCount > 0 ? undefined : (
              <EmptyState icon="search" title={COPY.noMatches} actionLabel={COPY.clearFilters} onAction={clear} />
            )
          }
          renderScrollComponent={asScrollPage}
          keyboardShouldPersistTaps="handled"
          initialNumToRender={6}
          maxToRenderPerBatch={8}
          windowSize={7}
          contentContainerStyle={styles.content}
        />
      </AboveKeyboard>
    </Screen>
  );
}

type LearnSourceOptionProps = { label: string; icon: IconName; selected: boolean; onPress: () => void };

function LearnSourceOption({ label, icon, selected, onPress }: LearnSourceOptionProps) {
  const { colors } = useTheme();
  // Has to change together with the background set below, which turns primary when selected.
  const color = selected ? colors.primaryForeground : colors.foreground;
  // The label stays on one line: it first shrinks, down to 86 percent, and is cut off after that.
  return (
    <Touchable
      onPress={onPress}
      accessibilityLabel={label}
      accessibilityState={{ selected }}
      style={[styles.source, selected && { backgroundColor: colors.primary }]}
    >
      <Icon name={icon} size={18} color={color} />
      <AppText
        numberOfLines={1}
        adjustsFontSizeToFit
        minimumFontScale={0.86}
        type="labelLarge"
        style={[styles.shrink, { color }]}
      >
        {label}
      </AppText>
    </Touchable>
  );
}

/**
 * Option ties the props together, so chosen, the icons and the callback can only use values from
 * the same set as options.
 */
type ChipGroupProps<Option extends string> = {
  icon: IconName;
  title: string;
  all: string;
  /**
   * Have to be unique, as each serves as both key and label of its chip.
   */
  options: readonly Option[];
  icons?: Record<Option, IconName>;
  /**
   * Null means no restriction and marks the "all" chip as selected.
   */
  chosen: Option | null;
  onChoose: (option: Option | null) => void;
};

/** Shows nothing if there is only one option. */
function ChipGroup<Option extends string>({
  icon,
  title,
  all,
  options,
  icons,
  chosen,
  onChoose,
}: ChipGroupProps<Option>) {
  // Also covers an empty list, where not even the "all" chip would be of use.
  if (options.length < 2) return null;
  // There are two ways back to null: the "all" chip, or a second press on the chosen option. The
  // "all" chip has a check mark when selected, while the others keep their own icon, if any.
  return (
    <View style={styles.group}>
      <GroupTitle icon={icon} title={title} />
      <EdgeStrip>
        <Chip
          label={all}
          selected={chosen === null}
          leadingIcon={chosen === null ? 'checkmark' : undefined}
          onPress={() => onChoose(null)}
        />
        {options.map((option) => (
          <Chip
            key={option}
            label={option}
            selected={option === chosen}
            leadingIcon={icons?.[option]}
            onPress={() => onChoose(option === chosen ? null : option)}
          />
        ))}
      </EdgeStrip>
    </View>
  );
}

function GroupTitle({ icon, title }: { icon: IconName; title: string }) {
  const { colors } = useTheme();
  return (
    <View style={styles.groupTitle}>
      <Icon name={icon} size={18} color={colors.primary} />
      <AppText accessibilityRole="header" type="titleSmall">
        {title}
      </AppText>
    </View>
  );
}

/**
 * Defined outside the screen so that the list gets the same component on every render and doesn't
 * mount its separators anew.
 */
const Gap = () => <View style={styles.gap} />;

/**
 * The side padding of content and the negative margin in EdgeStrip use the same gutter and cancel
 * out. If one changes alone, the strips no longer reach the window's edges or stick out beyond
 * them.
 */
const styles = StyleSheet.create({
  content: { padding: layout.screenGutter, paddingBottom: spacing.xl },
  header: { gap: spacing.md, paddingBottom: spacing.md },
  footer: { gap: spacing.md, paddingTop: spacing.md },
  sources: { flexDirection: 'row', padding: spacing.xxs, borderRadius: radii.card },
  source: {
    flex: 1,
    minHeight: touchTargets.minimum,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.xs,
    paddingHorizontal: spacing.sm,
    borderRadius: radii.card,
  },
  shrink: { flexShrink: 1 },
  grow: { flex: 1 },
  group: { gap: spacing.xs },
  groupTitle: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs },
  // Reaches both edges of the window; the first card is aligned with the texts.
  strip: { marginHorizontal: -layout.screenGutter },
  chips: { paddingHorizontal: layout.screenGutter, paddingVertical: spacing.xxs, gap: spacing.xs },
  stripContent: { paddingHorizontal: layout.screenGutter, gap: spacing.sm },
  summary: { minHeight: touchTargets.minimum, flexDirection: 'row', alignItems: 'center' },
  gap: { height: 12 },
});
