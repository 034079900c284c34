/*
 * Draws a bordered surface around its children, as wide as its parent up to 520 and centred beyond
 * that, and sets the gap between them, so that they need no margins of their own.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, radii, spacing } from '~/ui/theme/tokens';

/** The card for everything that is shown in place of the chat. */
export function SetupCard({ label, children }: { label?: string; children: ReactNode }) {
  const { colors } = useTheme();
  return (
    <View aria-label={label} style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.border }]}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    width: '100%',
    maxWidth: 520,
    alignSelf: 'center',
    gap: spacing.sm,
    padding: spacing.md,
    borderWidth: borders.standard,
    borderRadius: radii.card,
  },
});
