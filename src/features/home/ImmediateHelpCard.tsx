/*
 * Draws a bordered card with two separate press targets: a large one that calls onPress and a
 * smaller one for information that calls onInfoPress. Nothing is measured here; the parent passes
 * both layout flags, and the theme alone decides the colours. Stacked, the information target
 * moves below the main one and gains a visible text; otherwise it is a narrow column with the icon
 * alone.
 */
import { StyleSheet, View } from 'react-native';
import { HOME_COPY } from '~/i18n/homeCopy';
import { Touchable } from '~/ui/actions/Touchable';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, radii, spacing } from '~/ui/theme/tokens';

/**
 * The flags act independently: isCompact drops the leading warning icon, isStacked turns the row
 * into a column. homeLayout sets isCompact whenever it sets isStacked.
 */
type ImmediateHelpCardProps = { isCompact: boolean; isStacked: boolean; onPress: () => void; onInfoPress: () => void };

export function ImmediateHelpCard({ isCompact, isStacked, onPress, onInfoPress }: ImmediateHelpCardProps) {
  const { colors, mode } = useTheme();
  const { title, line, openLabel, more, moreLabel } = HOME_COPY.immediateHelp;
  // In the dark theme a solid red would be too bright.
  const isMuted = mode === 'dark';
  // Must match the background chosen below: the muted one takes the ordinary foreground, the solid
  // one criticalForeground.
  const text = isMuted ? colors.foreground : colors.criticalForeground;
  // Colours the icons and the dividing line. On the solid background it has to equal the text
  // colour, since critical on critical would vanish.
  const accent = isMuted ? colors.critical : text;
  return (
    <View
      style={[
        styles.card,
        !isStacked && styles.beside,
        { backgroundColor: isMuted ? colors.criticalMuted : colors.critical, borderColor: colors.critical },
      ]}
    >
      <Touchable onPress={onPress} accessibilityLabel={openLabel} style={[styles.main, !isStacked && styles.grow]}>
        {!isCompact && <Icon name="warning-outline" size={28} color={accent} />}
        <View style={styles.grow}>
          <AppText type="titleMedium" style={{ color: text }}>
            {title}
          </AppText>
          <AppText type="bodySmall" style={{ color: text }}>
            {line}
          </AppText>
        </View>
        <Icon name="chevron-forward" size={22} color={accent} />
      </Touchable>
      <Touchable
        onPress={onInfoPress}
        accessibilityLabel={moreLabel}
        style={[styles.info, isStacked ? styles.infoBelow : styles.infoBeside, { borderColor: accent }]}
      >
        <Icon name="information-circle-outline" size={22} color={accent} />
        {isStacked && (
          <AppText type="labelLarge" style={{ color: text }}>
            {more}
          </AppText>
        )}
      </Touchable>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderRadius: radii.card, borderWidth: borders.standard, overflow: 'hidden' },
  beside: { flexDirection: 'row' },
  grow: { flex: 1 },
  main: { minHeight: 64, flexDirection: 'row', alignItems: 'center', gap: spacing.sm, padding: spacing.sm },
  info: { minHeight: 48, alignItems: 'center', justifyContent: 'center' },
  infoBeside: { width: 52, borderLeftWidth: StyleSheet.hairlineWidth },
  infoBelow: { flexDirection: 'row', gap: spacing.xs, borderTopWidth: StyleSheet.hairlineWidth },
});
