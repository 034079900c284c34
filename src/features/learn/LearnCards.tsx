/*
 * Draws learning entries in two forms: a full card for lists and a narrower featured card for a
 * strip that scrolls sideways. The full card chooses between a wide video banner and a row with a
 * small picture, and both layouts share the same blocks for texts and facts. Pictures go through
 * one component that shows an icon when there is no address or loading fails. A press hands the
 * entry to onOpen; no link is opened here.
 */
import { type ReactNode, useState } from 'react';
import { Image, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { LEARN_COPY as COPY } from '~/i18n/learnCopy';
import { appearance } from '~/phone/appearance';
import { Card } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, layout, radii, spacing, themeColors, typography } from '~/ui/theme/tokens';
import { getLearnEntryUrl, getLearnThumbnailUrl, isLongVideo, type LearningEntry } from './learningEntries';
import { formatLearnDuration, LEARN_FORMAT_ICONS } from './learnLibrary';
import { useLineLimit } from './useLineLimit';

/**
 * Cards stay pressable when an entry has no address. The full card merely adds a chip that says
 * so, so onOpen has to cope with such entries.
 */
type LearnCardProps = { entry: LearningEntry; onOpen: (entry: LearningEntry) => void };

/** Readable on every picture and in every theme. */
const ON_PICTURE = { backgroundColor: themeColors.dark.background };
/**
 * Belongs with ON_PICTURE: both come from the dark theme whichever theme is active. Pairing either
 * one with a colour of the active theme could lose the contrast.
 */
const ON_PICTURE_TEXT = themeColors.dark.foreground;

export function LearnEntryCard({ entry, onOpen }: LearnCardProps) {
  // Both conditions count. A video without a youtubeId falls back to the row, and so does an entry
  // of another format that has one; that row can still carry a play badge.
  const isVideo = entry.format === 'Video' && Boolean(entry.youtubeId);
  return (
    <Card variant="outlined" accessibilityLabel={COPY.openEntry(entry.title)} onPress={() => onOpen(entry)}>
      {isVideo ? <VideoLayout entry={entry} /> : <RowLayout entry={entry} />}
    </Card>
  );
}

/**
 * The "watch" label lies beside the thumbnail in the tree, not inside it, so it stays when the
 * picture fails and the icon takes its place. It already tells the format, which is why Facts is
 * used without showFormat.
 */
function VideoLayout({ entry }: { entry: LearningEntry }) {
  return (
    <>
      <View>
        <RemoteThumbnail entry={entry} style={styles.banner} fallback={<FormatIcon entry={entry} size={32} />} />
        <View style={[styles.watch, ON_PICTURE]}>
          <Icon name="play" size={14} color={ON_PICTURE_TEXT} />
          <AppText type="labelMedium" style={{ color: ON_PICTURE_TEXT }}>
            {COPY.watch}
          </AppText>
        </View>
      </View>
      <View style={styles.texts}>
        <Texts entry={entry} />
        <Facts entry={entry} />
      </View>
    </>
  );
}

function RowLayout({ entry }: { entry: LearningEntry }) {
  const { colors } = useTheme();
  const { width, fontScale } = appearance.useWindow();
  // Dividing by the type scale measures the room in terms of text. A window of 390 points gives
  // 390 at scale 1 and stays a row; at scale 1.5 it gives 260, and the texts move below the
  // picture.
  const isStacked = width / fontScale < 300;
  // Fills the tile of an entry that has no thumbnail address. A picture that has an address but
  // fails to load shows the larger icon alone instead.
  const format = (
    <>
      <FormatIcon entry={entry} size={24} />
      <AppText type="labelSmall" tone="textSecondary">
        {entry.format}
      </AppText>
    </>
  );
  // Stacking affects the two kinds of tile differently: a thumbnail keeps its fixed size, while
  // the format tile shrinks to its content and puts icon and name on one line. tileInLine must
  // come after tile in the style list to override its width and height.
  return (
    <View style={[styles.row, isStacked && styles.stack]}>
      {getLearnThumbnailUrl(entry) ? (
        <View>
          <RemoteThumbnail entry={entry} style={styles.tile} fallback={<FormatIcon entry={entry} size={28} />} />
          {entry.youtubeId && (
            <View style={[styles.playBadge, ON_PICTURE]}>
              <Icon name="play" size={12} color={ON_PICTURE_TEXT} />
            </View>
          )}
        </View>
      ) : (
        <View style={[styles.tile, isStacked && styles.tileInLine, { backgroundColor: colors.surfaceAlt }]}>
          {format}
        </View>
      )}
      <View style={[styles.rowTexts, isStacked && styles.stackTexts]}>
        <Texts entry={entry} />
        <Facts entry={entry} showFormat />
      </View>
    </View>
  );
}

/** The description is shown whole: its end may warn of what is hard to watch or read. */
function Texts({ entry }: { entry: LearningEntry }) {
  const atMost = useLineLimit();
  const { colors } = useTheme();
  // The title column takes the remaining width, which keeps the "open" icon at the right edge
  // however short the title is. Category and title have line limits; the description deliberately
  // gets none.
  return (
    <>
      <View style={styles.titleRow}>
        <View style={styles.titles}>
          <AppText numberOfLines={atMost(1)} tone="primary" style={styles.category}>
            {entry.category}
          </AppText>
          <AppText numberOfLines={atMost(2)} type="titleSmall">
            {entry.title}
          </AppText>
        </View>
        <Icon name="open-outline" size={18} color={colors.textSecondary} />
      </View>
      <AppText type="bodyS" tone="textSecondary">
        {entry.description}
      </AppText>
    </>
  );
}

/**
 * Facts that don't apply leave no chip, and the rest wrap onto further lines. The duration is
 * compared with undefined, so a duration of 0 still gets its chip.
 */
function Facts({ entry, showFormat = false }: { entry: LearningEntry; showFormat?: boolean }) {
  const atMost = useLineLimit();
  return (
    <>
      <View style={styles.facts}>
        {showFormat && <Fact icon={LEARN_FORMAT_ICONS[entry.format]} text={entry.format} />}
        {entry.durationSeconds !== undefined && (
          <Fact icon="time-outline" text={formatLearnDuration(entry.durationSeconds)} />
        )}
        {isLongVideo(entry) && <Fact icon="cellular-outline" text={COPY.longVideoHint} />}
        {entry.region && <Fact icon="location-outline" text={entry.region} />}
        {!getLearnEntryUrl(entry) && <Fact icon="hourglass-outline" text={COPY.unavailable} />}
      </View>
      <AppText numberOfLines={atMost(1)} type="labelSmall" tone="textSecondary">
        {entry.source}
      </AppText>
    </>
  );
}

function Fact({ icon, text }: { icon: IconName; text: string }) {
  const { colors } = useTheme();
  // The chip can't grow wider than its row, and its text may shrink, so a long region wraps inside
  // the chip instead of running past the edge.
  return (
    <View style={[styles.fact, { backgroundColor: colors.surfaceAlt }]}>
      <Icon name={icon} size={13} color={colors.textSecondary} />
      <AppText type="labelSmall" tone="textSecondary" style={styles.factText}>
        {text}
      </AppText>
    </View>
  );
}

/**
 * A shorter form for the strip: the description is subject to a line limit here, unlike in the
 * full card, and duration, region and availability are left out.
 */
export function LearnFeaturedCard({ entry, onOpen }: LearnCardProps) {
  const { width, fontScale } = appearance.useWindow();
  const atMost = useLineLimit();
  const { colors } = useTheme();
  // Changes the wording alone; the press does the same for all formats. Any format other than
  // Video and App reads as "open".
  const action = entry.format === 'Video' ? COPY.watch : entry.format === 'App' ? COPY.getApp : COPY.open;
  // The width grows with the type but not below 220 points: scale 1.5 asks for 330, scale 0.8
  // still for 220. The window less both gutters is the upper limit, so a card never exceeds the
  // text column. The scrim and play sign are children of the thumbnail and disappear with a failed
  // picture, while the format badge is its sibling and stays.
  return (
    <Touchable
      onPress={() => onOpen(entry)}
      accessibilityLabel={COPY.openEntry(entry.title)}
      pressedStyle={styles.pressed}
      style={[
        styles.featured,
        { width: Math.min(220 * Math.max(1, fontScale), width - 2 * layout.screenGutter) },
        { backgroundColor: colors.surface, borderColor: colors.divider },
      ]}
    >
      <View>
        <RemoteThumbnail entry={entry} style={styles.featuredPicture} fallback={<FormatIcon entry={entry} size={32} />}>
          {entry.youtubeId && (
            <View style={styles.playArea}>
              <View style={[StyleSheet.absoluteFill, { backgroundColor: colors.scrim }]} />
              <View style={[styles.play, ON_PICTURE]}>
                <Icon name="play" size={18} color={ON_PICTURE_TEXT} />
              </View>
            </View>
          )}
        </RemoteThumbnail>
        <View style={[styles.formatBadge, ON_PICTURE]}>
          <Icon name={LEARN_FORMAT_ICONS[entry.format]} size={12} color={ON_PICTURE_TEXT} />
          <AppText style={[styles.category, { color: ON_PICTURE_TEXT }]}>{entry.format}</AppText>
        </View>
      </View>
      <View style={styles.featuredTexts}>
        <AppText numberOfLines={atMost(2)} type="titleSmall">
          {entry.title}
        </AppText>
        <AppText numberOfLines={atMost(1)} type="bodyS" tone="textSecondary">
          {entry.description}
        </AppText>
        <View style={styles.featuredFoot}>
          <AppText numberOfLines={atMost(1)} type="labelSmall" tone="textSecondary" style={styles.titles}>
            {entry.source}
          </AppText>
          <AppText type="labelMedium" tone="primary">
            {action}
          </AppText>
          <Icon name="open-outline" size={14} color={colors.primary} />
        </View>
      </View>
    </Touchable>
  );
}

function FormatIcon({ entry, size }: { entry: LearningEntry; size: number }) {
  const { colors } = useTheme();
  return <Icon name={LEARN_FORMAT_ICONS[entry.format]} size={size} color={colors.primary} />;
}

type RemoteThumbnailProps = {
  entry: LearningEntry;
  /**
   * Has to give the box its height. The image is positioned absolutely and adds none, so without
   * it the box would collapse around whatever else it holds.
   */
  style: StyleProp<ViewStyle>;
  fallback: ReactNode;
  /** Drawn over the picture. */
  children?: ReactNode;
};

/** Covers its box with the entry's picture, or shows the fallback when there is none or it doesn't load. */
function RemoteThumbnail({ entry, style, fallback, children }: RemoteThumbnailProps) {
  const { colors } = useTheme();
  const address = getLearnThumbnailUrl(entry);
  // Remembers which address failed instead of a plain yes or no. If the same component later gets
  // an entry with another picture, the addresses differ and the new one is tried; the failed one
  // isn't tried again until the component is mounted anew.
  const [failed, setFailed] = useState<string | null>(null);
  // Hidden from screen readers together with its content, because the cards carry a label of their
  // own. The children appear along with the image, even before it has loaded, and never over the
  // fallback.
  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={[styles.picture, { backgroundColor: colors.surfaceAlt }, style]}
    >
      {address && address !== failed ? (
        <>
          <Image
            source={{ uri: address }}
            resizeMode="cover"
            onError={() => setFailed(address)}
            style={StyleSheet.absoluteFill}
          />
          {children}
        </>
      ) : (
        fallback
      )}
    </View>
  );
}

/**
 * Some values work in pairs. stackTexts clears the flex of rowTexts, which in a column would
 * govern height instead of width. featuredTexts grows and featuredFoot has an automatic top
 * margin, so the foot sits at the bottom even when a card's texts are short. Round badges have a
 * radius of half their size and need both changed together.
 */
const styles = StyleSheet.create({
  picture: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
  banner: { height: 132 },
  watch: {
    position: 'absolute',
    right: spacing.sm,
    bottom: spacing.sm,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.xxs,
    paddingHorizontal: spacing.sm,
    paddingVertical: spacing.xxs,
    borderRadius: radii.round,
  },
  texts: { padding: spacing.md, gap: spacing.xs },
  row: { flexDirection: 'row', gap: spacing.sm, padding: spacing.sm },
  stack: { flexDirection: 'column' },
  tile: { width: 92, height: 78, borderRadius: radii.xs, alignItems: 'center', justifyContent: 'center', gap: 2 },
  tileInLine: {
    width: 'auto',
    height: 'auto',
    flexDirection: 'row',
    alignSelf: 'flex-start',
    padding: spacing.xs,
  },
  rowTexts: { flex: 1, gap: spacing.xs },
  stackTexts: { flex: undefined },
  playBadge: {
    position: 'absolute',
    right: spacing.xxs,
    bottom: spacing.xxs,
    width: 24,
    height: 24,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
  },
  titleRow: { flexDirection: 'row', gap: spacing.xs },
  titles: { flex: 1 },
  category: { ...typography.overline, textTransform: 'uppercase' },
  facts: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  fact: {
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.xxs,
    paddingHorizontal: spacing.xs,
    paddingVertical: 2,
    borderRadius: radii.chip,
  },
  factText: { flexShrink: 1 },
  featured: { minHeight: 184, borderWidth: borders.hairline, borderRadius: radii.card, overflow: 'hidden' },
  pressed: { opacity: 0.86 },
  featuredPicture: { height: 82 },
  playArea: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
  play: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
  formatBadge: {
    position: 'absolute',
    top: spacing.xs,
    left: spacing.xs,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.xxs,
    paddingHorizontal: spacing.xs,
    paddingVertical: 2,
    borderRadius: radii.chip,
  },
  featuredTexts: { flexGrow: 1, padding: spacing.sm, gap: spacing.xxs },
  featuredFoot: { flexDirection: 'row', alignItems: 'center', gap: spacing.xxs, marginTop: 'auto' },
});
