/*
 * Lets the person pick one export format and start the export. The chosen format lives in this
 * card alone and starts as plain text, while the export itself and its busy flag belong to the
 * `review` object passed in. The choice also decides the button's title, except while an export is
 * running.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { STATEMENT_REVIEW_COPY } from '~/i18n/statementCopy';
import { Button, TitledCard } from '~/ui';
import { RadioTile } from '~/ui/choices/RadioTile';
import { AppText } from '~/ui/text/AppText';
import { spacing } from '~/ui/theme/tokens';
import type { StatementExportFormat, StatementReview } from './useStatementReview';

const COPY = STATEMENT_REVIEW_COPY.export;
/**
 * The tiles follow the key order of the copy object. The cast is not checked, so any key added to
 * that object becomes a tile that can be exported.
 */
const FORMATS = Object.keys(COPY.formats) as StatementExportFormat[];

export function StatementExportCard({ review }: { review: StatementReview }) {
  const [format, setFormat] = useState<StatementExportFormat>('text');
  return (
    <TitledCard variant="outlined" title={COPY.title} description={COPY.description} contentStyle={styles.content}>
      <View accessibilityRole="radiogroup" accessibilityLabel={COPY.title} style={styles.formats}>
        {FORMATS.map((each) => (
          <RadioTile
            key={each}
            label={COPY.formats[each]}
            caption={each === 'structured' ? COPY.structuredCaption : undefined}
            checked={each === format}
            onPress={() => setFormat(each)}
          />
        ))}
      </View>
      <Button
        title={review.isExporting ? COPY.exporting : COPY.buttons[format]}
        loading={review.isExporting}
        fullWidth
        onPress={() => void review.export(format)}
      />
      <AppText type="caption" tone="textSecondary">
        {COPY.note}
      </AppText>
    </TitledCard>
  );
}

const styles = StyleSheet.create({
  content: { gap: spacing.sm },
  formats: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
});
