import { StyleSheet } from 'react-native';
import { AppText } from '~/ui/text/AppText';
import { typography } from '~/ui/theme/tokens';

/** Takes the same space when it is empty, so that the buttons below don't move. */
export function Status({ text, isWarning = false }: { text: string; isWarning?: boolean }) {
  return (
    <AppText accessibilityLiveRegion="polite" tone={isWarning ? 'warning' : 'mutedForeground'} style={styles.status}>
      {text}
    </AppText>
  );
}

const styles = StyleSheet.create({ status: { ...typography.bodySmall, minHeight: typography.bodySmall.lineHeight } });
