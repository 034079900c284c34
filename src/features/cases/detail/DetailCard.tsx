/*
 * Holds the building blocks that the cards of the case screen are put together from: a framed card
 * with a heading, and the pieces that go inside it. They take plain strings and hold no state, and
 * colours come from the theme at each render. Rows wrap instead of cutting their content, so that
 * long words or large text move on to another line.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Card } from '~/ui';
import { useRoomForPictures } from '~/ui/hooks/useRoomForPictures';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing } from '~/ui/theme/tokens';

type DetailCardProps = { title: string; icon?: IconName; action?: ReactNode; children?: ReactNode };

/**
 * The action sits opposite the title and drops below it when the two don't fit side by side,
 * because the head row wraps. The children follow with an even gap, so they need no margins of
 * their own.
 */
export function DetailCard({ title, icon, action, children }: DetailCardProps) {
  const { colors } = useTheme();
  return (
    <Card variant="outlined">
      <View style={styles.card}>
        <View style={styles.head}>
          <View style={styles.title}>
            {icon && <Icon name={icon} size={20} color={colors.primary} />}
            <AppText accessibilityRole="header" type="titleMedium" style={styles.shrink}>
              {title}
            </AppText>
          </View>
          {action}
        </View>
        {children}
      </View>
    </Card>
  );
}

/**
 * The outer view is one accessible element, so a screen reader says "label: value" in one go and
 * not as two loose texts. The icon is decoration: it is left out when useRoomForPictures reports
 * no room, and nothing in the spoken label depends on it.
 */
export function Fact({ icon, label, value }: { icon?: IconName; label: string; value: string }) {
  const { colors } = useTheme();
  const hasRoom = useRoomForPictures();
  return (
    <View accessible accessibilityLabel={`${label}: ${value}`} style={styles.fact}>
      {icon && hasRoom && <Icon name={icon} size={18} color={colors.textSecondary} />}
      <AppText type="bodySmall" tone="textSecondary" style={styles.label}>
        {label}
      </AppText>
      <AppText type="bodySmall" style={styles.value}>
        {value}
      </AppText>
    </View>
  );
}

export function Group({
  label,
  value,
  notes = [],
}: {
  label: string;
  value?: string;
  /**
   * False and null are accepted so that a caller can write a condition in place, such as isLate &&
   * text; those entries draw nothing. The text of a note is also its key, so two equal notes in
   * one group would clash.
   */
  notes?: (string | false | null)[];
}) {
  return (
    <View style={styles.group}>
      <AppText type="labelLarge" tone="textSecondary">
        {label}
      </AppText>
      {value && <AppText type="bodyMedium">{value}</AppText>}
      {notes.map(
        (note) =>
          note && (
            <AppText key={note} type="bodySmall" tone="textSecondary">
              {note}
            </AppText>
          ),
      )}
    </View>
  );
}

/**
 * Doubles are dropped before drawing, since each word is its own key. The Set keeps the order of
 * first appearance: ['a', 'b', 'a'] gives a, then b. An empty list returns null, which leaves no
 * empty row and no extra gap in the card around it.
 */
export function Words({ words }: { words: readonly string[] }) {
  const { colors } = useTheme();
  if (words.length === 0) return null;
  return (
    <View style={styles.words}>
      {[...new Set(words)].map((word) => (
        <View key={word} style={[styles.word, { backgroundColor: colors.surfaceAlt }]}>
          <AppText type="caption" tone="textSecondary">
            {word}
          </AppText>
        </View>
      ))}
    </View>
  );
}

/**
 * Draws its box whatever the text is, so a caller with nothing to say has to leave the whole
 * element out.
 */
export function Note({ text }: { text: string }) {
  const { colors } = useTheme();
  return (
    <View style={[styles.note, { backgroundColor: colors.surfaceAlt }]}>
      <Icon name="information-circle-outline" size={18} color={colors.textSecondary} />
      <AppText type="bodySmall" tone="textSecondary" style={styles.shrink}>
        {text}
      </AppText>
    </View>
  );
}

/**
 * The automatic left margin on value keeps it at the right edge even after it has wrapped below
 * its label. The shrink on titles and notes makes long text break within the card beside its icon.
 */
const styles = StyleSheet.create({
  card: { gap: spacing.sm, padding: spacing.md },
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: spacing.xs,
  },
  title: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs, flexShrink: 1 },
  shrink: { flexShrink: 1 },
  fact: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: spacing.xs },
  label: { flexGrow: 1 },
  value: { flexShrink: 1, marginLeft: 'auto', fontWeight: '600', textAlign: 'right' },
  group: { gap: spacing.xxs },
  words: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  word: { maxWidth: '100%', borderRadius: 12, paddingHorizontal: spacing.xs, paddingVertical: spacing.xxs },
  note: { flexDirection: 'row', gap: spacing.xs, padding: spacing.sm, borderRadius: 12 },
});
