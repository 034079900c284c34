/*
 * Draws one incident pattern as a checkbox tile, in one of two layouts. The badge, the mark and
 * the texts are built once and then arranged: badge and mark above the texts in a half tile, all
 * three in one line in a full row. Whether it is selected comes from the parent, and a press only
 * reports back, so the look changes when the parent passes a new value.
 */
import { StyleSheet, View } from 'react-native';
import type { IncidentPattern } from '~/features/drafts/record/draftRecord';
import { WHAT_HAPPENED_COPY as COPY, INCIDENT_PATTERN_COPY } from '~/i18n/reportCopy';
import { Touchable } from '~/ui/actions/Touchable';
import { useRoomForPictures } from '~/ui/hooks/useRoomForPictures';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, radii, spacing } from '~/ui/theme/tokens';

/**
 * Typed as a full Record, so a new pattern doesn't compile until it has an icon.
 */
const ICONS: Record<IncidentPattern, IconName> = {
  verbal_harassment: 'chatbubble-ellipses-outline',
  sexual_harassment: 'hand-left-outline',
  physical_threat: 'alert-circle-outline',
  stalking: 'eye-outline',
  discrimination: 'people-outline',
  unsafe_transport: 'bus-outline',
  property_damage: 'bag-handle-outline',
  other: 'ellipsis-horizontal-circle-outline',
};

type PatternTileProps = {
  pattern: IncidentPattern;
  selected: boolean;
  /** True if two tiles share a row, false if the tile has its own. */
  isHalf: boolean;
  onPress: () => void;
};

export function PatternTile({ pattern, selected, isHalf, onPress }: PatternTileProps) {
  const { colors } = useTheme();
  // Matters only in the full row, where the badge is left out if there is no room. A half tile
  // shows its badge in any case.
  const hasRoom = useRoomForPictures();
  const { title, description } = INCIDENT_PATTERN_COPY[pattern];
  // Also used for the padding below. Say hairline is 1, emphasized 2 and spacing.sm 12: unselected
  // gives 1 + 12, selected 2 + 11, so the content starts 13 from the edge both times.
  const borderWidth = selected ? borders.emphasized : borders.hairline;

  const badge = (
    <View style={[styles.badge, { backgroundColor: selected ? colors.surface : colors.surfaceAlt }]}>
      <Icon name={ICONS[pattern]} size={22} color={selected ? colors.primary : colors.textSecondary} />
    </View>
  );
  // Drawn in both states with the same size and border width, as an empty ring or a filled one
  // with a checkmark, so selecting doesn't shift the texts beside it.
  const mark = (
    <View
      style={[
        styles.mark,
        selected
          ? { backgroundColor: colors.primary, borderColor: colors.primary }
          : { backgroundColor: colors.surface, borderColor: colors.input },
      ]}
    >
      {selected && <Icon name="checkmark" size={16} color={colors.primaryForeground} />}
    </View>
  );
  // In the full row flex: 1 gives the texts the width between badge and mark. In a half tile they
  // stand in a column, where the same style would act on the height, so it is left off.
  const texts = (
    <View style={!isHalf && styles.texts}>
      <AppText type="labelLarge">{title}</AppText>
      <AppText type="bodySmall" tone="textSecondary">
        {description}
      </AppText>
    </View>
  );

  return (
    <Touchable
      onPress={onPress}
      accessibilityRole="checkbox"
      accessibilityState={{ checked: selected }}
      accessibilityLabel={COPY.patternLabel(title, description)}
      accessibilityHint={selected ? COPY.patternSelectedHint : COPY.patternHint}
      pressedStyle={styles.pressed}
      style={[
        styles.tile,
        isHalf ? styles.half : styles.row,
        // The padding shrinks as the border grows, so that nothing moves.
        { borderWidth, padding: spacing.sm + borders.hairline - borderWidth },
        selected
          ? { backgroundColor: colors.primaryMuted, borderColor: colors.primary }
          : { backgroundColor: colors.surface, borderColor: colors.border },
      ]}
    >
      {isHalf ? (
        <>
          <View style={styles.top}>
            {badge}
            {mark}
          </View>
          {texts}
        </>
      ) : (
        <>
          {hasRoom && badge}
          {texts}
          {mark}
        </>
      )}
    </Touchable>
  );
}

/**
 * In a wrapping row two tiles of 45% take 90% and leave the rest for the gap, while a third would
 * need 135% and wraps. flexGrow then fills the row.
 */
const styles = StyleSheet.create({
  tile: { borderRadius: radii.card, gap: spacing.xs },
  half: { flexGrow: 1, flexBasis: '45%' },
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm, width: '100%' },
  pressed: { opacity: 0.85 },
  top: { flexDirection: 'row', justifyContent: 'space-between', alignItems: 'flex-start' },
  badge: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
  mark: {
    width: 24,
    height: 24,
    borderRadius: 12,
    borderWidth: borders.emphasized,
    alignItems: 'center',
    justifyContent: 'center',
  },
  texts: { flex: 1 },
});
