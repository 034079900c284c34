// A card that starts a longer task, with a button that explains the task first.
import { StyleSheet, View, type ViewProps } from 'react-native';
import { Touchable } from '../actions/Touchable';
import { type IllustrationKind, SafetyIllustration } from '../brand/SafetyIllustration';
import { useRoomForPictures } from '../hooks/useRoomForPictures';
import { AppText } from '../text/AppText';
import { Icon, type IconName } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { borders, radii, spacing, touchTargets } from '../theme/tokens';
import { getTonePalette, type SemanticTone } from '../theme/tonePalette';

export type JourneyCardProps = {
  title: string;
  description: string;
  icon: IconName;
  tone: SemanticTone;
  /**
   * Names the main press area, while infoLabel names the information button. The second shows
   * nothing but an icon, so without its label a screen reader would have no words for it.
   */
  accessibilityLabel: string;
  infoLabel: string;
  onPress: () => void;
  onInfoPress: () => void;
  /** Drawn as one line across its container, not as a card. */
  row?: boolean;
  /** Rows below one another can be made equally high. */
  minHeight?: number;
  /**
   * Reports the size of the outer frame, the same view that takes minHeight. A parent can
   * therefore measure several rows and hand the largest height back to all of them.
   */
  onLayout?: ViewProps['onLayout'];
};

/**
 * The two press areas are siblings inside the frame, not nested, so pressing the information
 * button does not also start the task. As a card, the button floats over the top right corner and
 * must come after the main area to lie above it. As a row, it takes its own space to the right.
 */
export function JourneyCard({
  title,
  description,
  icon,
  tone,
  accessibilityLabel,
  infoLabel,
  onPress,
  onInfoPress,
  row = false,
  minHeight,
  onLayout,
}: JourneyCardProps) {
  const { colors, visualStyle } = useTheme();
  // Matters only for rows: without room, a row drops both picture and chevron and leaves the width
  // to the texts. A card shows its picture and arrow either way.
  const hasRoom = useRoomForPictures();
  const accent = getTonePalette(colors, tone);

  // The classic style draws the given icon, other styles an illustration picked by tone, in which
  // case icon is not drawn. Both take up 40 points, so switching the style does not shift the
  // texts of a row.
  const picture =
    visualStyle === 'classic' ? (
      <View style={styles.iconBox}>
        <Icon name={icon} size={18} color={accent.color} />
      </View>
    ) : (
      <SafetyIllustration kind={ILLUSTRATIONS[tone] ?? 'journey'} size={40} />
    );
  // Shared by both layouts. In a row the texts take all the width left between picture and
  // chevron, which pushes the chevron to the end. In a card they sit below the top line at their
  // natural height.
  const texts = (
    <View style={row && styles.rowTexts}>
      <AppText type="titleSmall">{title}</AppText>
      <AppText type="bodySmall" tone="textSecondary">
        {description}
      </AppText>
    </View>
  );

  return (
    <View
      onLayout={onLayout}
      style={[
        styles.frame,
        { minHeight },
        row ? styles.row : styles.card,
        { backgroundColor: accent.muted, borderColor: colors.border },
      ]}
    >
      <Touchable
        onPress={onPress}
        accessibilityLabel={accessibilityLabel}
        pressedStyle={styles.mainPressed}
        style={row ? styles.rowMain : styles.cardMain}
      >
        {row ? (
          <>
            {hasRoom && picture}
            {texts}
            {hasRoom && <Icon name="chevron-forward" size={20} color={accent.color} />}
          </>
        ) : (
          <>
            <View style={styles.cardTop}>
              {picture}
              <View style={[styles.arrow, { backgroundColor: colors.surface }]}>
                <Icon name="arrow-forward" size={18} color={accent.color} />
              </View>
            </View>
            {texts}
          </>
        )}
      </Touchable>
      <Touchable
        onPress={onInfoPress}
        accessibilityLabel={infoLabel}
        pressedStyle={styles.infoPressed}
        style={[styles.info, !row && styles.infoInCorner]}
      >
        <Icon name="information-circle-outline" size={20} color={accent.color} />
      </Touchable>
    </View>
  );
}

/**
 * Tones missing here fall back to the 'journey' illustration: 'consent' gives 'learn', 'neutral'
 * gives 'journey'. The table stands below the component that reads it, which works because it is
 * read only on rendering, after the module has loaded.
 */
const ILLUSTRATIONS: Partial<Record<SemanticTone, IllustrationKind>> = {
  support: 'support',
  evidence: 'evidence',
  consent: 'learn',
};

/**
 * The frame has the border and background, while the main area repeats the corner radius for its
 * own shape. In a row, rowMain takes the remaining width and info keeps the minimum touch width.
 * In a card, cardMain grows with the frame, so the free space below the texts can be pressed too.
 */
const styles = StyleSheet.create({
  frame: { borderRadius: radii.card, borderWidth: borders.standard },
  card: { flexGrow: 1 },
  cardMain: { flexGrow: 1, minHeight: touchTargets.minimum, padding: spacing.sm, borderRadius: radii.card },
  cardTop: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    // Leaves room for the information button.
    paddingRight: 40,
    marginBottom: spacing.xs,
  },
  arrow: { width: 24, height: 24, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  row: { alignSelf: 'stretch', flexDirection: 'row', alignItems: 'center' },
  rowMain: {
    flex: 1,
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingVertical: spacing.xs,
    paddingLeft: spacing.sm,
    borderRadius: radii.card,
  },
  rowTexts: { flex: 1 },
  iconBox: { width: 40, height: 40, alignItems: 'center', justifyContent: 'center' },
  info: {
    width: touchTargets.minimum,
    minHeight: touchTargets.minimum,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.button,
  },
  infoInCorner: { position: 'absolute', top: 0, right: 0 },
  mainPressed: { opacity: 0.85 },
  infoPressed: { opacity: 0.8 },
});
