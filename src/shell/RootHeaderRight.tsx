/*
 * Draws the right end of the root header. The leave button is there at every window width, while
 * the still wordmark joins it only from 400 up; at 399 the button stands alone.
 */
import { StyleSheet, View } from 'react-native';
import { LeaveButton } from '~/features/safety/LeaveButton';
import { appearance } from '~/phone/appearance';
import { BrandWordmark } from '~/ui/brand/BrandWordmark';
import { spacing } from '~/ui/theme/tokens';

export function RootHeaderRight() {
  const { width } = appearance.useWindow();
  return (
    <View style={styles.row}>
      {/* On a narrow phone the title needs its room. */}
      {width >= 400 && <BrandWordmark width={64} animated={false} />}
      <LeaveButton />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs, marginEnd: spacing.xs },
});
