/*
 * Draws the heading of a step or of a section within it: an optional eyebrow, the title and an
 * optional helper text, one below the other. Only the title has the header role, so a screen
 * reader that jumps between headings lands on it and not on the eyebrow.
 */
import { StyleSheet, View } from 'react-native';
import { AppText } from '~/ui/text/AppText';
import { spacing, typography } from '~/ui/theme/tokens';

export type ReportStepHeaderProps = {
  title: string;
  /** One line that explains the step. */
  helper?: string;
  eyebrow?: string;
};

export function ReportStepHeader({ title, helper, eyebrow }: ReportStepHeaderProps) {
  return (
    <View style={styles.header}>
      {eyebrow && (
        <AppText tone="primary" style={styles.eyebrow}>
          {eyebrow}
        </AppText>
      )}
      <AppText accessibilityRole="header" style={styles.title}>
        {title}
      </AppText>
      {helper && (
        <AppText type="bodyMedium" tone="textSecondary">
          {helper}
        </AppText>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  header: { gap: spacing.xxs },
  eyebrow: { ...typography.overline, letterSpacing: 0.6, textTransform: 'uppercase' },
  title: { ...typography.headlineMedium, letterSpacing: -0.3 },
});
