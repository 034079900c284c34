/*
 * Lets a person choose between contact under an alias and no contact at all. The form above owns
 * both values and gets every change as a partial update, while the card itself remembers just
 * whether the alias dialog is open and how often a choice was tapped. The alias, its button and
 * its error show only while contact by alias is chosen.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ESCALATION_FORM_COPY } from '~/i18n/escalationCopy';
import { Button, ChoiceCard, TitledCard } from '~/ui';
import { BroughtIntoView } from '~/ui/screens/BroughtIntoView';
import { AppText } from '~/ui/text/AppText';
import { Badge } from '~/ui/text/Badge';
import { spacing } from '~/ui/theme/tokens';
import { AliasEditor } from './AliasEditor';
import type { EscalationFormValues } from './unsavedEscalation';

const COPY = ESCALATION_FORM_COPY.contact;

export function ContactCard({
  contactPreference,
  alias,
  aliasError,
  onChange,
}: Pick<EscalationFormValues, 'contactPreference' | 'alias'> & {
  aliasError?: string;
  /**
   * Takes just the fields that changed; the caller has to merge them into the rest.
   */
  onChange: (next: Partial<EscalationFormValues>) => void;
}) {
  const [isEditing, setEditing] = useState(false);
  // A counter and not a flag, so that each tap gives BroughtIntoView a new value, even a tap on
  // the choice already made.
  const [timesChosen, setTimesChosen] = useState(0);
  return (
    <TitledCard variant="outlined" title={COPY.title} description={COPY.description}>
      <View accessibilityRole="radiogroup" accessibilityLabel={COPY.title} style={styles.choices}>
        {(['alias', 'none'] as const).map((preference) => (
          <ChoiceCard
            key={preference}
            {...COPY[preference]}
            selected={preference === contactPreference}
            onPress={() => {
              // The alias is left alone here, so it is still there after switching to "none" and
              // back.
              onChange({ contactPreference: preference });
              setTimesChosen(timesChosen + 1);
            }}
          />
        ))}
      </View>
      <BroughtIntoView asked={timesChosen}>
        {contactPreference === 'alias' && (
          <View style={styles.alias}>
            <Badge variant="secondary" style={styles.chip}>
              {alias ? COPY.aliasChip(alias) : COPY.aliasNotSet}
            </Badge>
            <Button title={COPY.change} variant="ghost" size="sm" onPress={() => setEditing(true)} />
          </View>
        )}
      </BroughtIntoView>
      {contactPreference === 'alias' && aliasError && (
        <BroughtIntoView>
          <AppText accessibilityLiveRegion="polite" type="bodySmall" tone="destructive">
            {aliasError}
          </AppText>
        </BroughtIntoView>
      )}
      {isEditing && (
        <AliasEditor
          alias={alias}
          onClose={(next) => {
            // Called on cancel too, with whatever alias the dialog settled on. Unmounting the
            // dialog afterwards discards its typing.
            onChange({ alias: next });
            setEditing(false);
          }}
        />
      )}
    </TitledCard>
  );
}

const styles = StyleSheet.create({
  choices: { gap: spacing.xs },
  chip: { alignSelf: 'center' },
  alias: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: spacing.xs, marginTop: spacing.xs },
});
