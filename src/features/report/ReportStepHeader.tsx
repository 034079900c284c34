import { StyleSheet, View } from 'react-native';
import { AppText } from '~/ui/text/AppText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing, typography } from '~/ui/theme/tokens';

export type ReportStepHeaderProps = {
  title: string;
  /** One line that explains the step. */
  helper?: string;
  eyebrow?: string;
};

export function ReportStepHeader({ title, helper, eyebrow }: ReportStepHeaderProps) {
  const { colors } = useTheme();
  return (
    <View style={styles.header}>
      {eyebrow && <AppText style={[styles.eyebrow, { color: colors.primary }]}>{eyebrow}</AppText>}
      <AppText accessibilityRole="header" style={styles.title}>
        {title}
      </AppText>
      {helper && <AppText style={[typography.bodyMedium, { color: colors.textSecondary }]}>{helper}</AppText>}
    </View>
  );
}

const styles = StyleSheet.create({
  header: { gap: spacing.xxs },
  eyebrow: { ...typography.overline, letterSpacing: 0.6, textTransform: 'uppercase' },
  title: { ...typography.headlineMedium, letterSpacing: -0.3 },
});
