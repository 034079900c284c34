/*
 * Provides the building blocks of the privacy cards: the card itself, a notice, a line and a
 * bulleted list. Notices and lines pass their text through breakAtSlash, and bullets do so by way
 * of Line, so callers hand over plain strings.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '~/ui';
import { Alert, AlertDescription, type AlertProps } from '~/ui/states/Alert';
import { AppText } from '~/ui/text/AppText';
import { breakAtSlash } from '~/ui/text/breakAtSlash';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, spacing } from '~/ui/theme/tokens';

type PrivacyCardProps = { title: string; description: string; isDestructive?: boolean; children: ReactNode };

/**
 * A destructive card gets a coloured border and title. Otherwise both style props receive false,
 * which React Native takes as no style.
 */
export function PrivacyCard({ title, description, isDestructive = false, children }: PrivacyCardProps) {
  const { colors } = useTheme();
  const frame = { borderWidth: borders.emphasized, borderColor: colors.destructive };
  return (
    <Card variant="elevated" surfaceStyle={isDestructive && frame}>
      <CardHeader>
        <CardTitle style={isDestructive && { color: colors.destructive }}>{title}</CardTitle>
        <CardDescription>{description}</CardDescription>
      </CardHeader>
      <CardContent style={styles.content}>{children}</CardContent>
    </Card>
  );
}

export function Notice({ text, variant }: { text: string } & Pick<AlertProps, 'variant'>) {
  return (
    <Alert variant={variant} size="sm">
      <AlertDescription>{breakAtSlash(text)}</AlertDescription>
    </Alert>
  );
}

export function Line({ text }: { text: string }) {
  return <AppText type="bodySmall">{breakAtSlash(text)}</AppText>;
}

/**
 * Each text is also its React key, so the texts of one list must differ. The rows come back
 * without a wrapper, so the gap of the surrounding view falls between them too. An empty list
 * draws nothing.
 */
export function Bullets({ texts }: { texts: readonly string[] }) {
  // The text sits in a view that takes the rest of the row, so a long one wraps beside its bullet.
  return texts.map((text) => (
    <View key={text} style={styles.bullet}>
      <Line text="•" />
      <View style={styles.fill}>
        <Line text={text} />
      </View>
    </View>
  ));
}

const styles = StyleSheet.create({
  bullet: { flexDirection: 'row', gap: spacing.xs },
  fill: { flex: 1 },
  content: { gap: spacing.sm, paddingBottom: spacing.md },
});
