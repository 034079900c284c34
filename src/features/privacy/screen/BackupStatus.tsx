import { StyleSheet } from 'react-native';
import { AppText } from '~/ui/text/AppText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { typography } from '~/ui/theme/tokens';

/** Takes the same space when it is empty, so that the buttons below don't move. */
export function Status({ text, isWarning = false }: { text: string; isWarning?: boolean }) {
  const { colors } = useTheme();
  return (
    <AppText
      accessibilityLiveRegion="polite"
      style={[styles.status, { color: isWarning ? colors.warning : colors.mutedForeground }]}
    >
      {text}
    </AppText>
  );
}

const styles = StyleSheet.create({ status: { ...typography.bodySmall, minHeight: typography.bodySmall.lineHeight } });
