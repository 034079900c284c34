// The header inside larger screens: what the screen is about, with a few figures.
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { AppText } from '../text/AppText';
import { Icon, type IconName } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { radii, spacing, typography } from '../theme/tokens';
import { getTonePalette } from '../theme/tonePalette';

/**
 * The label doubles as the React key in the header's list, so two stats in one header must not
 * share a label. The type of value decides the order on screen: the number 3 with "Videos" shows
 * as "3 Videos", while the string "3" would come after its label.
 */
export type FeatureStat = { label: string; value: number | string; icon?: IconName };

export type FeatureHeaderProps = {
  eyebrow?: string;
  title: string;
  /**
   * Required, but a description that is blank after trimming draws nothing, so a screen without
   * one can pass an empty text and gets no stray margin.
   */
  description: string;
  icon: IconName;
  tone?: 'primary' | 'support' | 'evidence' | 'privacy' | 'safety' | 'critical' | 'consent';
  /**
   * Leaving this out and passing an empty list come to the same thing: no row of chips and no
   * margin for it.
   */
  stats?: readonly FeatureStat[];
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
};

/**
 * Stacks disc and eyebrow, title, description, stats and children. Each optional block carries its
 * own top margin, so leaving one out closes the gap as well. The caller's style reaches only the
 * outermost view.
 */
export function FeatureHeader({
  eyebrow,
  title,
  description,
  icon,
  tone = 'primary',
  stats = [],
  children,
  style,
}: FeatureHeaderProps) {
  const { colors } = useTheme();
  // One palette ties the parts together: its muted colour fills the disc, and its strong colour is
  // used for the icon in it, the eyebrow and the icons of the stats. Title and description keep
  // the theme's text colours whatever the tone.
  const palette = getTonePalette(colors, tone);
  return (
    <View style={style}>
      <View style={styles.eyebrowRow}>
        <View style={[styles.disc, { backgroundColor: palette.muted }]}>
          <Icon name={icon} size={14} color={palette.color} />
        </View>
        {eyebrow && <AppText style={[styles.eyebrow, { color: palette.color }]}>{eyebrow}</AppText>}
      </View>
      <AppText accessibilityRole="header" tone="foreground" style={styles.title}>
        {title}
      </AppText>
      {description.trim() !== '' && (
        <AppText tone="textSecondary" style={styles.description}>
          {description}
        </AppText>
      )}
      {stats.length > 0 && (
        <View style={styles.stats}>
          {stats.map((stat) => (
            <StatChip key={stat.label} {...stat} iconColor={palette.color} />
          ))}
        </View>
      )}
      {children && <View style={styles.children}>{children}</View>}
    </View>
  );
}

/** Numbers are read before the label, words after it: "3 Videos", "Quick-Exit On". */
function StatChip({ label, value, icon, iconColor }: FeatureStat & { iconColor: string }) {
  const { colors } = useTheme();
  // Value and label are built first because the two branches below differ only in which of them
  // comes first. Both sit inside one outer text, separated by a space.
  const shownValue = (
    <AppText tone="foreground" style={styles.value}>
      {value}
    </AppText>
  );
  const shownLabel = (
    <AppText tone="textSecondary" style={styles.label}>
      {label}
    </AppText>
  );
  // The chip is a single stop for screen readers and is read label first in both cases, so "3
  // Videos" on screen is heard as "Videos: 3".
  return (
    <View
      accessible
      accessibilityRole="text"
      accessibilityLabel={`${label}: ${value}`}
      style={[styles.stat, { backgroundColor: colors.surfaceAlt }]}
    >
      {icon && <Icon name={icon} size={14} color={iconColor} />}
      {typeof value === 'number' ? (
        <AppText style={styles.statText}>
          {shownValue} {shownLabel}
        </AppText>
      ) : (
        <AppText style={styles.statText}>
          {shownLabel} {shownValue}
        </AppText>
      )}
    </View>
  );
}

/**
 * Chips wrap onto further lines. A chip is never wider than its row, and its text may shrink, so a
 * long stat breaks inside the chip instead of running past the edge.
 */
const styles = StyleSheet.create({
  eyebrowRow: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs, marginBottom: spacing.xs },
  disc: { width: 24, height: 24, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  eyebrow: { ...typography.overline, letterSpacing: 0.6, textTransform: 'uppercase', flexShrink: 1 },
  title: { ...typography.headlineMedium, letterSpacing: -0.3 },
  description: { ...typography.bodyMedium, marginTop: spacing.xxs },
  stats: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs, marginTop: spacing.sm },
  stat: {
    minHeight: 28,
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.xxs,
    paddingHorizontal: spacing.sm,
    borderRadius: radii.chip,
  },
  statText: { ...typography.labelMedium, flexShrink: 1 },
  value: { fontWeight: '700' },
  label: { fontWeight: '500' },
  children: { marginTop: spacing.sm },
});
