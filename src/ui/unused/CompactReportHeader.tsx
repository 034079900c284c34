// Nothing in the app uses this at present.
// The header of a report step, with the way through the report under it.
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { QuickExitButton } from '../actions/QuickExitButton';
import { AppText } from '../text/AppText';
import { useTheme } from '../theme/ThemeProvider';
import { borders, layout, spacing } from '../theme/tokens';
import { type ProgressStep, ProgressStepper } from './ProgressStepper';

/**
 * Puts a title, an optional subtitle and a quick exit button in one row, with a ProgressStepper
 * beneath. The stepper gets neither an orientation nor a press handler, so it lies horizontally
 * and its steps can't be pressed. The header keeps no state: the caller shows progress by passing
 * other steps or another currentStepId.
 */
export type CompactReportHeaderProps = {
  title: string;
  subtitle?: string;
  steps: readonly ProgressStep[];
  currentStepId?: string;
  onQuickExitPress?: () => void;
  /**
   * Applied after the header's own styles, so it can replace the background and the border colour.
   */
  style?: StyleProp<ViewStyle>;
};

export function CompactReportHeader(props: CompactReportHeaderProps) {
  const { title, subtitle, steps, currentStepId, onQuickExitPress, style } = props;
  const { colors } = useTheme();
  return (
    <View style={[styles.header, { backgroundColor: colors.surface, borderBottomColor: colors.divider }, style]}>
      <View style={styles.row}>
        <View style={styles.texts}>
          <AppText accessibilityRole="header" numberOfLines={2} type="titleLarge">
            {title}
          </AppText>
          {subtitle ? (
            <AppText numberOfLines={2} type="bodySmall" tone="textSecondary">
              {subtitle}
            </AppText>
          ) : null}
        </View>
        <QuickExitButton variant="ghost" onPress={onQuickExitPress} />
      </View>
      <ProgressStepper steps={steps} currentStepId={currentStepId} />
    </View>
  );
}

/**
 * The texts take the width that the button leaves, and flex-start keeps the button at the top when
 * a text runs to its second line.
 */
const styles = StyleSheet.create({
  header: {
    gap: spacing.sm,
    paddingHorizontal: layout.screenGutter,
    paddingVertical: spacing.sm,
    borderBottomWidth: borders.hairline,
  },
  row: { flexDirection: 'row', alignItems: 'flex-start', gap: spacing.sm },
  texts: { flex: 1, gap: spacing.xxs },
});
