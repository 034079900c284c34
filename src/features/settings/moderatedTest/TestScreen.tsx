/*
 * Gives the moderated test screens one common look: a scrolling frame with a heading, a notice and
 * an outlined card. The pieces hold no state and draw only what they are given.
 */
import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { Card, CardContent, CardDescription, CardTitle, SettingsTemplate } from '~/ui';
import { Alert, AlertDescription, type AlertProps, AlertTitle } from '~/ui/states/Alert';
import { AppText } from '~/ui/text/AppText';
import { spacing } from '~/ui/theme/tokens';

/** The frame of the three screens of a moderated test. */
export function TestScreen({ title, text, children }: { title: string; text?: string; children: ReactNode }) {
  return (
    <SettingsTemplate scrollContentStyle={styles.content}>
      <AppText accessibilityRole="header" type="headlineMedium">
        {title}
      </AppText>
      {text && <AppText type="bodyMedium">{text}</AppText>}
      {children}
    </SettingsTemplate>
  );
}

/**
 * The variant's type comes from the alert itself, so both accept the same values.
 */
export function TestNotice({ variant, title, text }: Pick<AlertProps, 'variant'> & { title: string; text: string }) {
  return (
    <Alert variant={variant}>
      <AlertTitle>{title}</AlertTitle>
      <AlertDescription>{text}</AlertDescription>
    </Alert>
  );
}

/**
 * Text and children are both optional: a card may carry just a message, or leave the text out when
 * it has rows to show.
 */
export function TestCard({ title, text, children }: { title: string; text?: string; children?: ReactNode }) {
  return (
    <Card variant="outlined">
      <CardContent style={styles.card}>
        <CardTitle>{title}</CardTitle>
        {text && <CardDescription>{text}</CardDescription>}
        {children}
      </CardContent>
    </Card>
  );
}

/**
 * The gaps set the distance between neighbours, so the children need no margins of their own.
 */
const styles = StyleSheet.create({
  content: { gap: spacing.md, paddingVertical: spacing.md },
  card: { gap: spacing.xs, paddingVertical: spacing.md },
});
