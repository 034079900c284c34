/*
 * Lets the user choose a redaction level by slider or by tile, and lists the labels that level
 * produces for the draft. The parent owns the level: both controls report through onChange and are
 * redrawn from the value passed back. The order of the level table sets the slider stops.
 */
import { StyleSheet, View } from 'react-native';
import type { RedactionLevel, ReportDraft } from '~/features/drafts/record/draftRecord';
import { buildEscalationPacket } from '~/features/support/packet/escalationPacket';
import { ESCALATION_FORM_COPY, REDACTION_LEVEL_COPY, REDACTION_LIMIT } from '~/i18n/escalationCopy';
import { getEvidencePhotoNoticeCopy } from '~/i18n/evidenceCopy';
import { useLanguage } from '~/i18n/LanguageProvider';
import { Badge, Button, TitledCard } from '~/ui';
import { RadioTile } from '~/ui/choices/RadioTile';
import { Slider } from '~/ui/choices/Slider';
import { Alert, AlertDescription } from '~/ui/states/Alert';
import { AppText } from '~/ui/text/AppText';
import { spacing } from '~/ui/theme/tokens';
import { shouldShowPhotoSentAsTakenNotice } from './photoNotice';

const COPY = ESCALATION_FORM_COPY.redaction;

/**
 * Object.keys follows the order in which REDACTION_LEVEL_COPY is written, so reordering that copy
 * also moves the slider stops. The cast is needed because Object.keys is typed as plain strings.
 */
export const ESCALATION_REDACTION_LEVELS = (Object.keys(REDACTION_LEVEL_COPY) as RedactionLevel[]).map((id) => ({
  id,
  ...REDACTION_LEVEL_COPY[id],
}));

export function RedactionCard({
  draft,
  level,
  onChange,
  onPreview,
}: {
  draft: ReportDraft;
  level: RedactionLevel;
  onChange: (level: RedactionLevel) => void;
  onPreview: () => void;
}) {
  const { languageCode } = useLanguage();
  const position = ESCALATION_REDACTION_LEVELS.findIndex(({ id }) => id === level);
  // Replaces the draft's stored escalationData with the level alone, so the badges follow the
  // current selection before anything is saved. The packet is rebuilt on each render and only its
  // labels are kept.
  const { appliedLabels } = buildEscalationPacket({ ...draft, escalationData: { redactionLevel: level } }).redaction;
  // The slider speaks in positions, so its handler rounds and looks up the id: 1.6 becomes 2, the
  // third level. A position outside the table keeps the current level, and an empty value array
  // falls back to position 1.
  return (
    <TitledCard variant="outlined" title={COPY.title} description={COPY.description} contentStyle={styles.content}>
      <Slider
        value={[position]}
        min={0}
        max={ESCALATION_REDACTION_LEVELS.length - 1}
        step={1}
        thumbSize={28}
        accessibilityLabel={COPY.title}
        onValueChange={([next = 1]) => onChange(ESCALATION_REDACTION_LEVELS[Math.round(next)]?.id ?? level)}
      />
      <View accessibilityRole="radiogroup" accessibilityLabel={COPY.title} style={styles.levels}>
        {ESCALATION_REDACTION_LEVELS.map(({ id, label }) => (
          <RadioTile
            key={id}
            label={label}
            accessibilityLabel={COPY.levelLabel(label)}
            checked={id === level}
            onPress={() => onChange(id)}
          />
        ))}
      </View>
      <AppText type="bodyMedium">{REDACTION_LEVEL_COPY[level].description}</AppText>
      {level !== 'none' && <AppText type="bodyMedium">{REDACTION_LIMIT}</AppText>}
      <View style={styles.chips}>
        {appliedLabels.map((label) => (
          <Badge key={label} variant="secondary">
            {label}
          </Badge>
        ))}
      </View>
      <AppText type="caption" tone="textSecondary">
        {COPY.note}
      </AppText>
      {shouldShowPhotoSentAsTakenNotice(draft) && (
        <Alert variant="warning">
          <AlertDescription>{getEvidencePhotoNoticeCopy(languageCode).reviewStep}</AlertDescription>
        </Alert>
      )}
      <Button title={COPY.preview} variant="outline" size="sm" onPress={onPreview} />
    </TitledCard>
  );
}

const styles = StyleSheet.create({
  content: { gap: spacing.sm },
  levels: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
});
