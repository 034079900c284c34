/*
 * Shows how many sources a statement has and unfolds their list at a tap. Whether it is open is
 * known to this card alone, so it starts closed whenever it is mounted anew.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { STATEMENT_REVIEW_COPY as COPY } from '~/i18n/statementCopy';
import { Card, InfoModalBullet } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing, touchTargets } from '~/ui/theme/tokens';

/**
 * The texts themselves serve as React keys, so no source may appear twice. With none, the header
 * still shows and opens an empty list.
 */
export function SourcesCard({ sources }: { sources: readonly string[] }) {
  const { colors } = useTheme();
  // Drives the list, the chevron and the `expanded` state for screen readers together, so that
  // they cannot disagree.
  const [isOpen, setOpen] = useState(false);
  return (
    <Card variant="outlined">
      <Touchable
        accessibilityLabel={COPY.sources(sources.length)}
        accessibilityState={{ expanded: isOpen }}
        onPress={() => setOpen(!isOpen)}
        style={styles.header}
      >
        <AppText type="titleSmall" style={styles.grow}>
          {COPY.sources(sources.length)}
        </AppText>
        <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={20} color={colors.textSecondary} />
      </Touchable>
      {isOpen && (
        <View style={styles.list}>
          {sources.map((source) => (
            <InfoModalBullet key={source}>{source}</InfoModalBullet>
          ))}
        </View>
      )}
    </Card>
  );
}

/**
 * The minimum height keeps the header large enough to tap, even when its single line of text is
 * lower.
 */
const styles = StyleSheet.create({
  header: {
    minHeight: touchTargets.minimum,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.xs,
  },
  grow: { flex: 1 },
  list: { gap: spacing.xs, paddingHorizontal: spacing.md, paddingBottom: spacing.md },
});
