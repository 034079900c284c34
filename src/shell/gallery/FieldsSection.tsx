/*
 * Shows the form fields of the kit side by side: plain, with a hint, with an error, disabled, with
 * icons at both ends, and as selects with one or several choices. No field gets a change handler
 * from here, so the section neither keeps nor reads what is typed or picked. The county list is
 * built once when the module loads and is shared by the three selects. The theme is read only to
 * colour the two icons.
 */
import { StyleSheet } from 'react-native';
import { ControlledSelect, Input, Section, Textarea } from '~/ui';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { ErrorLabel, Label, LabeledField } from '~/ui/unused/Label';

/**
 * Value and label are the same word, so 'Kisumu' becomes { value: 'Kisumu', label: 'Kisumu' }. The
 * default values given to the selects below have to match a name in this list letter for letter.
 */
const COUNTIES = ['Kisumu', 'Mombasa', 'Nairobi', 'Nakuru', 'Kiambu', 'Machakos', 'Uasin Gishu', 'Kilifi'].map(
  (label) => ({ value: label, label }),
);

export function FieldsSection() {
  const { colors } = useTheme();
  return (
    <Section title="Fields" contentStyle={styles.column}>
      <Input label="Route or stage" placeholder="Such as Route 44" helperText="As much as you remember." />
      <Input label="With an error" defaultValue="12" error="Use at least six characters." helperText="Hidden" />
      <Input label="Disabled" defaultValue="Can't be changed" disabled />
      <Input
        label="Search"
        variant="filled"
        size="sm"
        startAdornment={<Icon name="search" size={18} color={colors.textSecondary} />}
        endAdornment={<Icon name="close" size={18} color={colors.textSecondary} />}
      />
      <Input label="Outlined" variant="outlined" size="lg" />
      <Textarea label="What happened" placeholder="In your own words" />
      <ControlledSelect
        label="County"
        options={[
          ...COUNTIES,
          { value: 'other', label: 'Another county', description: 'You can name it later.' },
          { value: 'none', label: 'Not available', disabled: true },
        ]}
      />
      <ControlledSelect
        label="Several, with a search"
        multiple
        searchable
        options={COUNTIES}
        defaultValue={['Kisumu']}
      />
      <ControlledSelect label="Disabled" disabled options={COUNTIES} defaultValue="Nairobi" error="Choose again." />
      <LabeledField label="A label with its field" required helperText="And a hint">
        <Input accessibilityLabel="A label with its field" />
      </LabeledField>
      <Label required onPress={() => {}}>
        A label to press
      </Label>
      <ErrorLabel>An error on its own</ErrorLabel>
    </Section>
  );
}

const styles = StyleSheet.create({ column: { gap: 16 } });
