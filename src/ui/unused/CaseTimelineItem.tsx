// Nothing in the app uses this at present.
// One step of a case's history, on a rail that leads to the next.
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { AppText } from '../text/AppText';
import { Icon, type IconName } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { borders, radii, spacing, typography } from '../theme/tokens';
import { getTonePalette, type SemanticTone } from '../theme/tonePalette';

/**
 * Draws one entry of a timeline: a rail with a round marker and a line, and beside it a bordered
 * card with the texts. This table gives each status a tone and a glyph; getTonePalette turns the
 * tone into the marker's colours, while the card and the line use plain theme colours. The item
 * isn't told its place in the list, so a continuous rail comes about only by stacking items.
 */
const TIMELINE_STATUSES = {
  complete: { tone: 'success', glyph: 'checkmark' },
  current: { tone: 'case', glyph: 'ellipse' },
  pending: { tone: 'queued', glyph: 'time-outline' },
  failed: { tone: 'destructive', glyph: 'alert' },
  blocked: { tone: 'warning', glyph: 'pause' },
} satisfies Record<string, { tone: SemanticTone; glyph: IconName }>;

/**
 * Follows the table, so a new row there is at once an allowed status. The satisfies check verifies
 * the rows without widening their keys to string.
 */
export type CaseTimelineStatus = keyof typeof TIMELINE_STATUSES;

export type CaseTimelineItemProps = {
  title: string;
  description?: string;
  /**
   * Shown as given, so the caller formats the time.
   */
  timestampLabel?: string;
  status?: CaseTimelineStatus;
  /** Shown instead of the status's icon. */
  icon?: IconName;
  style?: StyleProp<ViewStyle>;
};

export function CaseTimelineItem({
  title,
  description,
  timestampLabel,
  status = 'pending',
  icon,
  style,
}: CaseTimelineItemProps) {
  const { colors } = useTheme();
  // An item without a status counts as pending and so gets the queued tone and the time-outline
  // glyph.
  const { tone, glyph } = TIMELINE_STATUSES[status];
  // The marker uses three colours of the palette: muted fills it, border outlines it and color
  // draws the icon.
  const palette = getTonePalette(colors, tone);
  return (
    <View style={[styles.item, style]}>
      <View style={styles.rail}>
        <View style={[styles.marker, { backgroundColor: palette.muted, borderColor: palette.border }]}>
          <Icon name={icon ?? glyph} size={14} color={palette.color} />
        </View>
        <View style={[styles.line, { backgroundColor: colors.divider }]} />
      </View>
      <View style={[styles.content, { backgroundColor: colors.surface, borderColor: colors.divider }]}>
        <View style={styles.heading}>
          <AppText tone="foreground" style={styles.title}>
            {title}
          </AppText>
          {timestampLabel && (
            <AppText type="caption" tone="textSecondary" style={styles.timestamp}>
              {timestampLabel}
            </AppText>
          )}
        </View>
        {description && (
          <AppText type="bodyS" tone="textSecondary">
            {description}
          </AppText>
        )}
      </View>
    </View>
  );
}

/**
 * The rail is as wide as the marker, and the radius of 16 is half of 32, which makes the marker a
 * circle. A row stretches its children to equal height by default, so the line can fill what the
 * card's height leaves below the marker, and it keeps at least 16 beside a short card.
 */
const styles = StyleSheet.create({
  item: { flexDirection: 'row', gap: spacing.sm },
  rail: { width: 32, alignItems: 'center', gap: spacing.xs },
  marker: {
    width: 32,
    height: 32,
    borderRadius: 16,
    borderWidth: borders.standard,
    alignItems: 'center',
    justifyContent: 'center',
  },
  line: { flex: 1, width: 1, minHeight: 16 },
  content: {
    flex: 1,
    gap: spacing.xs,
    padding: spacing.md,
    borderRadius: radii.sm,
    borderWidth: borders.standard,
  },
  // The title and the time share a line only if both fit.
  heading: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: spacing.xs },
  title: { ...typography.bodyM, fontWeight: '700', flexGrow: 1, flexShrink: 1 },
  timestamp: { flexShrink: 0 },
});
