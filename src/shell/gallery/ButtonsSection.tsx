/*
 * Shows the buttons side by side: each variant enabled and disabled, then the sizes, the loading
 * state and a title too long for a small button. The rows are built from the two lists below, so a
 * variant has to be added there to be seen.
 */
import { StyleSheet, View } from 'react-native';
import { Button, IconButton, Section } from '~/ui';

const VARIANTS = ['primary', 'secondary', 'outline', 'ghost', 'link', 'destructive'] as const;
/**
 * The same variants without `link`. Each name also serves as the accessibility label, which tells
 * the icons apart.
 */
const ICON_VARIANTS = ['primary', 'secondary', 'outline', 'ghost', 'destructive'] as const;
/**
 * Does nothing. Buttons that are given no `onPress` at all are shown as well, to compare the two.
 */
const press = () => {};

export function ButtonsSection() {
  return (
    <Section title="Buttons" contentStyle={styles.column}>
      <View style={styles.row}>
        {VARIANTS.map((variant) => (
          <Button key={variant} title={variant} variant={variant} onPress={press} />
        ))}
      </View>
      <View style={styles.row}>
        {VARIANTS.map((variant) => (
          <Button key={variant} title={variant} variant={variant} disabled />
        ))}
      </View>
      <View style={styles.row}>
        {(['xs', 'sm', 'md', 'lg', 'xl'] as const).map((size) => (
          <Button key={size} title={size} size={size} />
        ))}
        <Button title="Saving" loading />
      </View>
      <Button title="Continue with the report and decide later what happens to it" fullWidth onPress={press} />
      <View style={styles.row}>
        {ICON_VARIANTS.map((variant) => (
          <IconButton
            key={variant}
            icon="call-outline"
            accessibilityLabel={variant}
            variant={variant}
            onPress={press}
          />
        ))}
        <IconButton icon="call-outline" accessibilityLabel="No action" variant="outline" />
        <IconButton icon="call-outline" accessibilityLabel="Loading" loading onPress={press} />
      </View>
    </Section>
  );
}

const styles = StyleSheet.create({
  column: { gap: 12 },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
});
