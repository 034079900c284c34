/*
 * Puts the wordmark at three widths, two forms of the appearance control and a sample line for
 * each text style on one page, to be compared by eye. The lines come from `typography`, so a style
 * added there shows up here by itself.
 */
import { StyleSheet, View } from 'react-native';
import { Section } from '~/ui';
import { BrandWordmark } from '~/ui/brand/BrandWordmark';
import { AppearanceControl } from '~/ui/panels/AppearanceControl';
import { AppText } from '~/ui/text/AppText';
import { typography } from '~/ui/theme/tokens';

/**
 * The name of a style is both its key and part of its sample text.
 */
export function BrandSection() {
  return (
    <Section title="Wordmark and type" contentStyle={styles.column}>
      <BrandWordmark width={200} />
      <BrandWordmark width={132} animated={false} />
      <BrandWordmark width={76} animated={false} />
      <View style={styles.row}>
        <AppearanceControl compact />
        <AppearanceControl inHeader />
      </View>
      {Object.entries(typography).map(([name, style]) => (
        <AppText key={name} style={style}>
          {name} Habari ya asubuhi
        </AppText>
      ))}
      <AppText type="bodyMedium" tone="textSecondary">
        Running text with a <AppText style={styles.strong}>strong part</AppText>, in the secondary colour.
      </AppText>
    </Section>
  );
}

const styles = StyleSheet.create({
  column: { gap: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  strong: { fontWeight: '700' },
});
