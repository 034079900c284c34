/*
 * Draws one step of the overview as a row with an icon, a title, a status badge and a description.
 * It keeps no state: the card picks the texts, icon and colours, the status picks the badge, and
 * both presses are handed to the parent.
 */
import { StyleSheet, View } from 'react-native';
import { DRAFT_OVERVIEW_COPY as COPY } from '~/i18n/reportCopy';
import { Badge, IconButton } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, radii, spacing, touchTargets } from '~/ui/theme/tokens';
import { getTonePalette } from '~/ui/theme/tonePalette';
import type { OverviewCard, OverviewCardStatus } from './draftOverview';

/**
 * Read with the card's status as key, so a status added to OverviewCardStatus needs an entry here
 * and in COPY.states. The const assertion keeps the values as literals, which the badge's variant
 * can be checked against.
 */
const STATUS_BADGES = { complete: 'success', current: 'default', upcoming: 'outline' } as const;

type OverviewCardRowProps = {
  card: OverviewCard;
  status: OverviewCardStatus;
  /**
   * The first row has no line above it, because the frame around the list already draws that edge.
   */
  isFirst: boolean;
  onOpen: () => void;
  onExplain: () => void;
};

/**
 * The row holds two press targets side by side. The explaining button is outside the large
 * Touchable, so asking about a step doesn't also open it.
 */
export function OverviewCardRow({ card, status, isFirst, onOpen, onExplain }: OverviewCardRowProps) {
  const { colors } = useTheme();
  // The texts are looked up by id, so each card id needs its entry in the copy.
  const { title, description } = COPY.cards[card.id];
  const palette = getTonePalette(colors, card.tone);
  return (
    <View style={[styles.row, !isFirst && { borderTopWidth: borders.hairline, borderTopColor: colors.divider }]}>
      <Touchable
        onPress={onOpen}
        accessibilityLabel={COPY.openLabel(title)}
        accessibilityHint={COPY.openHint}
        style={styles.main}
      >
        <View style={[styles.mark, { backgroundColor: palette.muted }]}>
          <Icon name={card.icon} size={20} color={palette.color} />
        </View>
        <View style={styles.texts}>
          <View style={styles.head}>
            <AppText type="labelLarge" style={styles.title}>
              {title}
            </AppText>
            <Badge size="sm" variant={STATUS_BADGES[status]}>
              {COPY.states[status]}
            </Badge>
          </View>
          <AppText type="bodySmall" tone="textSecondary">
            {description}
          </AppText>
        </View>
      </Touchable>
      <IconButton icon="information-circle-outline" accessibilityLabel={COPY.moreLabel(title)} onPress={onExplain} />
    </View>
  );
}

/**
 * The main part takes the width that the icon button leaves. In the head the title may shrink and
 * the badge may wrap below it, so long titles or large type don't push the badge out of the row.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  main: {
    flex: 1,
    flexDirection: 'row',
    gap: spacing.sm,
    minHeight: touchTargets.row,
    paddingVertical: spacing.sm,
    paddingLeft: spacing.md,
  },
  mark: { width: 40, height: 40, borderRadius: radii.button, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, gap: spacing.xxs },
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: spacing.xs },
  title: { flexShrink: 1 },
});
