/*
 * Lists what happened to the statement, one row for each entry, in the order in which the entries
 * are handed in. It sorts and formats nothing: the time and the note appear as the entry holds
 * them, while the action picks the icon and the label.
 */
import { StyleSheet, View } from 'react-native';
import { STATEMENT_REVIEW_COPY } from '~/i18n/statementCopy';
import { TitledCard } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing } from '~/ui/theme/tokens';
import type { StatementHistoryEntry } from './useStatementReview';

const COPY = STATEMENT_REVIEW_COPY.history;
/**
 * As a `Record` over the actions, it stops compiling when an action is added without an icon.
 */
const ICONS: Record<StatementHistoryEntry['action'], IconName> = {
  loaded: 'document-text-outline',
  edited: 'create-outline',
  accepted: 'checkmark-circle-outline',
  closed: 'close-circle-outline',
  exported: 'share-outline',
};

/**
 * Each `id` must be unique, as React tells the rows apart by it. Without entries the card shows
 * its title alone.
 */
export function HistoryCard({ entries }: { entries: readonly StatementHistoryEntry[] }) {
  const { colors } = useTheme();
  return (
    <TitledCard variant="outlined" title={COPY.title} contentStyle={styles.content}>
      {entries.map(({ id, action, timestamp, note }) => (
        <View key={id} style={styles.entry}>
          <Icon name={ICONS[action]} size={18} color={colors.textSecondary} />
          <View style={styles.grow}>
            <AppText type="labelMedium">{`${COPY.actions[action]} · ${timestamp}`}</AppText>
            <AppText type="bodySmall" tone="textSecondary">
              {note}
            </AppText>
          </View>
        </View>
      ))}
    </TitledCard>
  );
}

const styles = StyleSheet.create({
  content: { gap: spacing.sm },
  entry: { flexDirection: 'row', gap: spacing.xs },
  grow: { flex: 1 },
});
