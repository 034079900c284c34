import { AUTH_ERROR_COPY } from '../../i18n/accountCopy';
import { AppText } from '../../ui/text/AppText';
import { SteadyText } from '../../ui/text/SteadyText';
import { useTheme } from '../../ui/theme/ThemeProvider';
import { typography } from '../../ui/theme/tokens';

type FormMessageProps = {
  isError?: boolean;
  /** The message has its room before it comes: what stands below must not move away under a finger. */
  keepsRoom?: boolean;
  children: string | null;
};

/** The result of a form, shown near its button and read aloud at once. */
export function FormMessage({ isError = false, keepsRoom = false, children }: FormMessageProps) {
  const { colors } = useTheme();
  const alert = {
    role: 'alert',
    accessibilityLiveRegion: 'polite',
    style: [typography.bodySmall, { color: isError ? colors.destructive : colors.textSecondary }],
  } as const;
  if (keepsRoom) {
    return (
      <SteadyText {...alert} longest={AUTH_ERROR_COPY.serviceDown}>
        {children}
      </SteadyText>
    );
  }
  return children ? <AppText {...alert}>{children}</AppText> : null;
}
