import { AppText } from '../../ui/text/AppText';
import { useTheme } from '../../ui/theme/ThemeProvider';
import { typography } from '../../ui/theme/tokens';

/** A line that a form answers with: shown where the person looks, and read out at once. */
export function FormMessage({ isError = false, children }: { isError?: boolean; children: string | null }) {
  const { colors } = useTheme();
  if (!children) return null;
  return (
    <AppText
      role="alert"
      accessibilityLiveRegion="polite"
      style={[typography.bodySmall, { color: isError ? colors.destructive : colors.textSecondary }]}
    >
      {children}
    </AppText>
  );
}
