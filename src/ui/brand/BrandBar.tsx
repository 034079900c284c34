// The strip that carries the wordmark on top of a screen.
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useTheme } from '../theme/ThemeProvider';
import { spacing } from '../theme/tokens';
import { BrandWordmark } from './BrandWordmark';

/**
 * Children take the place of the wordmark. Only null or undefined brings it back; `false` leaves
 * an empty bar.
 */
export function BrandBar({ children }: { children?: ReactNode }) {
  const { colors } = useTheme();
  return (
    <View style={[styles.bar, { backgroundColor: colors.canvas }]}>{children ?? <BrandWordmark width={140} />}</View>
  );
}

/**
 * The height is a minimum, so taller children stretch the bar instead of being cut off.
 */
const styles = StyleSheet.create({
  bar: {
    minHeight: 52,
    alignItems: 'flex-start',
    justifyContent: 'center',
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.xs,
  },
});
