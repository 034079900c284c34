import { StyleSheet, View } from 'react-native';
import { BroughtIntoView } from '~/ui/screens/BroughtIntoView';
import { AppText } from '~/ui/text/AppText';
import { SteadyText } from '~/ui/text/SteadyText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { typography } from '~/ui/theme/tokens';

type FormMessageProps = {
  isError?: boolean;
  /** Where something below it can be pressed, the message has its room before it comes: this is the longest one. */
  longest?: string;
  /** Stands in that room until then. */
  meanwhile?: string;
  /** That text belongs to what stands below the room, not above. */
  atEnd?: boolean;
  children: string | null;
};

/** The result of a form, shown near its button and read aloud at once. */
export function FormMessage({ isError = false, longest, meanwhile, atEnd, children }: FormMessageProps) {
  const { colors } = useTheme();
  const plain = [typography.bodySmall, { color: colors.textSecondary }];
  if (!children) {
    return longest ? (
      <SteadyText atEnd={atEnd} longest={longest} type="bodySmall" tone="textSecondary">
        {meanwhile}
      </SteadyText>
    ) : null;
  }
  // Only the message is brought into view, not its room: nothing moves for what is empty.
  const message = (
    <BroughtIntoView key={children}>
      <AppText role="alert" accessibilityLiveRegion="polite" style={[plain, isError && { color: colors.destructive }]}>
        {children}
      </AppText>
    </BroughtIntoView>
  );
  if (!longest) return message;
  return (
    <View>
      <SteadyText longest={children.length > longest.length ? children : longest} type="bodySmall" />
      <View style={StyleSheet.absoluteFill}>{message}</View>
    </View>
  );
}
