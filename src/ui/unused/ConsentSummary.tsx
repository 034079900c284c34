// Nothing in the app uses this at present.
// Shows what leaves the phone and what stays on it, before a person agrees.
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { AppText } from '../text/AppText';
import { Badge } from '../text/Badge';
import { Icon } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { borders, radii, spacing, typography } from '../theme/tokens';
import { getTonePalette, type SemanticTone } from '../theme/tonePalette';

/**
 * Renders a card that lists items as included or not, under a title, a pathway and a status badge,
 * with an optional note at the end. ConsentSummary lays out the card and hands each item to
 * SummaryItem, which turns the included flag into a tone, an icon and a spoken label. Nothing here
 * can be pressed and no state is kept, so the list is only as accurate as the items passed in.
 */
export type ConsentSummaryItem = {
  /**
   * Serves as the React key, so it must be unique within the list.
   */
  id: string;
  label: string;
  description?: string;
  included: boolean;
  /**
   * Takes effect only on an included item.
   */
  tone?: SemanticTone;
};

export type ConsentSummaryProps = {
  title?: string;
  pathwayLabel: string;
  /**
   * If given, KIT_COPY joins it with the pathway into one line; if missing or empty, the pathway
   * stands alone.
   */
  recipientLabel?: string;
  /**
   * Changes only the badge's words; its variant stays warning whatever they say.
   */
  statusLabel?: string;
  /**
   * Without it, the tinted box around the note is left out too.
   */
  retentionNote?: string;
  items: readonly ConsentSummaryItem[];
  style?: StyleProp<ViewStyle>;
};

export function ConsentSummary({
  title = KIT_COPY.consent.title,
  pathwayLabel,
  recipientLabel,
  statusLabel = KIT_COPY.consent.required,
  retentionNote,
  items,
  style,
}: ConsentSummaryProps) {
  const { colors } = useTheme();
  return (
    <View
      accessibilityRole="text"
      style={[styles.summary, { backgroundColor: colors.surface, borderColor: colors.divider }, style]}
    >
      <View style={styles.header}>
        <View style={styles.headerTexts}>
          <AppText accessibilityRole="header" type="titleS">
            {title}
          </AppText>
          <AppText type="bodyS" tone="textSecondary">
            {recipientLabel ? KIT_COPY.consent.recipient(pathwayLabel, recipientLabel) : pathwayLabel}
          </AppText>
        </View>
        <Badge variant="warning">{statusLabel}</Badge>
      </View>
      <View style={styles.items}>
        {items.map((item) => (
          <SummaryItem key={item.id} {...item} />
        ))}
      </View>
      {retentionNote && (
        <View style={[styles.note, { backgroundColor: colors.consentMuted }]}>
          <AppText tone="consent" style={styles.noteText}>
            {retentionNote}
          </AppText>
        </View>
      )}
    </View>
  );
}

/**
 * The disc is an accessible image with a label of its own, because its icon and colours alone
 * wouldn't tell a screen reader whether the item is included.
 */
function SummaryItem({ label, description, included, tone = 'consent' }: ConsentSummaryItem) {
  const { colors } = useTheme();
  // An item that isn't included loses its tone: with tone 'success' and included false, the disc
  // is neutral and the 'remove' icon is drawn in textTertiary. An included item without a tone
  // falls back to consent.
  const palette = getTonePalette(colors, included ? tone : 'neutral');
  return (
    <View style={styles.item}>
      <View
        accessible
        accessibilityRole="image"
        accessibilityLabel={included ? KIT_COPY.consent.included : KIT_COPY.consent.notIncluded}
        style={[styles.disc, { backgroundColor: palette.muted, borderColor: palette.border }]}
      >
        <Icon
          name={included ? 'checkmark' : 'remove'}
          size={16}
          color={included ? palette.color : colors.textTertiary}
        />
      </View>
      <View style={styles.itemTexts}>
        <AppText type="bodyS" style={styles.itemLabel}>
          {label}
        </AppText>
        {description && (
          <AppText type="caption" tone="textSecondary">
            {description}
          </AppText>
        )}
      </View>
    </View>
  );
}

/**
 * The header's texts start from a width of 140 and grow or shrink from there, so the badge moves
 * to a line of its own once 140, the gap and the badge no longer fit side by side. The disc's
 * radius of 14 is half of its 28, which makes it round.
 */
const styles = StyleSheet.create({
  summary: { gap: spacing.md, padding: spacing.md, borderRadius: radii.card, borderWidth: borders.standard },
  header: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-start', gap: spacing.xs },
  headerTexts: { flexGrow: 1, flexShrink: 1, flexBasis: 140, gap: spacing.xxs },
  items: { gap: spacing.sm },
  item: { flexDirection: 'row', gap: spacing.sm },
  disc: {
    width: 28,
    height: 28,
    borderRadius: 14,
    borderWidth: borders.standard,
    alignItems: 'center',
    justifyContent: 'center',
  },
  itemTexts: { flex: 1, gap: 2 },
  itemLabel: { fontWeight: '700' },
  note: { borderRadius: radii.sm, padding: spacing.sm },
  noteText: { ...typography.caption, fontWeight: '600' },
});
