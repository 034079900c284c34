/*
 * Collects a vehicle plate and an operator as controlled inputs: values come from the parent, and
 * each edit goes back through onChange as a partial holding just the changed field.
 */
import { useState } from 'react';
import { ESCALATION_FORM_COPY } from '~/i18n/escalationCopy';
import { Input, TitledCard } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { spacing } from '~/ui/theme/tokens';
import { isPlateLike } from './escalationRules';
import type { EscalationFormValues } from './unsavedEscalation';

const COPY = ESCALATION_FORM_COPY.identifiers;

export function IdentifiersCard({
  vehiclePlate,
  saccoOperator,
  plateError,
  onChange,
}: Pick<EscalationFormValues, 'vehiclePlate' | 'saccoOperator'> & {
  plateError?: string;
  onChange: (next: Partial<EscalationFormValues>) => void;
}) {
  // Set on blur, not on each keystroke, so a half-typed plate draws no hint; it then stays as it
  // is until the next blur. It only puts plateHint ahead of the usual help and never alters the
  // value, while plateError is decided by the parent. An empty plate counts as fine without asking
  // isPlateLike.
  const [isPlateOdd, setPlateOdd] = useState(false);
  return (
    <TitledCard variant="outlined" title={COPY.title} description={COPY.description} contentStyle={{ gap: spacing.sm }}>
      <Input
        label={COPY.plate}
        placeholder={COPY.platePlaceholder}
        value={vehiclePlate}
        autoCapitalize="characters"
        autoCorrect={false}
        helperText={isPlateOdd ? `${COPY.plateHint} ${COPY.plateHelp}` : COPY.plateHelp}
        error={plateError}
        onChangeText={(text) => onChange({ vehiclePlate: text })}
        onBlur={() => setPlateOdd(vehiclePlate !== '' && !isPlateLike(vehiclePlate))}
      />
      <Input
        label={COPY.operator}
        placeholder={COPY.operatorPlaceholder}
        value={saccoOperator}
        onChangeText={(text) => onChange({ saccoOperator: text })}
      />
      <AppText type="caption" tone="textSecondary">
        {COPY.closing}
      </AppText>
    </TitledCard>
  );
}
