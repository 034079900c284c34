// The frame of the small account forms: an introduction, and below it the fields or the result.
import { type ReactNode, useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { ShellScreen } from '~/ui';
import { shieldForAMoment } from '~/ui/actions/SecondTapShield';
import { AppText } from '~/ui/text/AppText';
import { spacing } from '~/ui/theme/tokens';

export function AccountFormScreen({
  title,
  text,
  isOutcome = false,
  next,
  children,
}: {
  title: string;
  text?: string;
  /** Shown instead of the form, and read aloud at once. */
  isOutcome?: boolean;
  /** The button that leads on, in sight however long the text is. */
  next?: ReactNode;
  children?: ReactNode;
}) {
  useEffect(() => {
    if (isOutcome) shieldForAMoment();
  }, [isOutcome]);
  return (
    <ShellScreen
      keyboardSafe
      contentStyle={styles.column}
      footer={next && <View style={styles.next}>{next}</View>}
      keepsFooter
    >
      <View
        key={text}
        role={isOutcome ? 'alert' : undefined}
        accessibilityLiveRegion={isOutcome ? 'polite' : 'none'}
        style={styles.texts}
      >
        <AppText accessibilityRole="header" type="headlineMedium">
          {title}
        </AppText>
        {text && (
          <AppText type="bodyMedium" tone="textSecondary">
            {text}
          </AppText>
        )}
      </View>
      {children}
    </ShellScreen>
  );
}

const styles = StyleSheet.create({
  column: { width: '100%', maxWidth: 560, alignSelf: 'center' },
  texts: { gap: spacing.xs },
  next: { paddingBottom: spacing.sm },
});
