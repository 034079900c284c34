import { StyleSheet, View } from 'react-native';
import { canUnlockCalculator, useCanUnlockCalculator } from '../features/safety/useCanUnlockCalculator';
import { resetToCalculatorDecoyIfUnlockable } from '../navigation/resetToCalculator';
import { appearance } from '../phone/appearance';
import { QuickExitButton } from '../ui/actions/QuickExitButton';
import { BrandWordmark } from '../ui/brand/BrandWordmark';
import { spacing } from '../ui/theme/tokens';

export function RootHeaderRight({ navigation }: { navigation: object }) {
  const [canQuickExit] = useCanUnlockCalculator();
  const { width } = appearance.useWindow();
  return (
    <View style={styles.row}>
      {/* On a narrow phone the title needs its room. */}
      {width >= 400 && <BrandWordmark width={canQuickExit ? 64 : 80} animated={false} />}
      {canQuickExit && (
        <QuickExitButton
          variant="ghost"
          onPress={() => void resetToCalculatorDecoyIfUnlockable(navigation, canUnlockCalculator)}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs, marginEnd: spacing.xs },
});
