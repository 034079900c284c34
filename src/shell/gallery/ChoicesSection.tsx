/*
 * Shows checkboxes, switches, radio buttons, chips, choice cards, sliders and steppers in their
 * sizes and states. Some can be tried out: their values live in the state of `ChoicesSection` or
 * start from a default handed to them. Others are given a fixed value and a handler that does
 * nothing, so that a state such as ticked and disabled stays in view. Nothing chosen here is
 * stored.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  Checkbox,
  CheckboxGroup,
  CheckboxGroupItem,
  Chip,
  ChoiceCard,
  ControlledCheckbox,
  ControlledSwitch,
  ProgressStepper,
  Section,
  Switch,
} from '~/ui';
import { RadioGroupItem } from '~/ui/choices/RadioGroup';
import { Slider } from '~/ui/choices/Slider';
import { Separator } from '~/ui/text/Separator';
import { ControlledRadioGroup } from '~/ui/unused/FormChoices';
import { RadioButton } from '~/ui/unused/RadioButton';
import { REPORT_SHELL_STEPS } from '~/ui/unused/reportShellSteps';
import { SectionSeparator, SeparatorWithText } from '~/ui/unused/Separators';

/**
 * For the examples with a fixed value. A press reaches this and changes nothing, so they go on
 * showing the state they are there for.
 */
const change = () => {};
/**
 * Long enough to need several lines on a phone. Chip, checkbox, switch, radio button and choice
 * card all get it, to show how each one wraps beside its glyph or control.
 */
const LONG = 'On the way home from work, in a matatu or a bus that somebody else had waved down for me';

/**
 * The four states show the shapes that a value can have: lists for chips and checkboxes, where
 * several may be chosen, a single string for the two transport cards, and a list with one number
 * for the slider.
 */
export function ChoicesSection() {
  // A chip is known by its label, so the first value has to be spelt like one of the labels below
  // to be shown as selected.
  const [chips, setChips] = useState(['Matatu']);
  // One value for both cards: choosing `stage` takes the selection from `bus` without further
  // code.
  const [transport, setTransport] = useState('bus');
  const [kinds, setKinds] = useState(['words']);
  // The slider runs from 0 to 2, so it starts in the middle.
  const [level, setLevel] = useState([1]);
  // Takes the chip out if it is there and otherwise adds it at the end: from `Matatu` a press on
  // `Bus` gives `Matatu, Bus`, and then one on `Matatu` leaves `Bus`. Both ways make a new array,
  // because React compares by reference and wouldn't draw again for the same one changed in place.
  const toggle = (chip: string) =>
    setChips(chips.includes(chip) ? chips.filter((other) => other !== chip) : [...chips, chip]);

  return (
    <Section title="Choices" contentStyle={styles.column}>
      {(['sm', 'md', 'lg'] as const).map((size) => (
        <ControlledCheckbox
          key={size}
          size={size}
          label="I want to be told what happens next"
          description="By a message that says nothing about why."
          defaultChecked={size === 'md'}
        />
      ))}
      <Checkbox checked="indeterminate" onCheckedChange={change} label="Some of them" />
      <Checkbox checked disabled onCheckedChange={change} label="Ticked and disabled" />
      <Checkbox checked variant="destructive" onCheckedChange={change} label="Delete everything" />
      <CheckboxGroup value={kinds} onValueChange={setKinds}>
        <CheckboxGroupItem value="words" label="Words" />
        <CheckboxGroupItem value="touch" label="Touch" />
      </CheckboxGroup>
      {(['sm', 'md', 'lg'] as const).map((size) => (
        <ControlledSwitch key={size} size={size} label="Vibration cues" defaultValue={size !== 'md'} />
      ))}
      <Switch value disabled onValueChange={change} label="On and disabled" description="With a description" />
      <Switch value={false} onValueChange={change} label="At the right" labelPosition="left" />
      <ControlledRadioGroup defaultValue="phone">
        <RadioGroupItem value="phone" label="By phone" />
        <RadioGroupItem value="mail" label="By e-mail" description="You can change this later." />
        <RadioGroupItem value="none" label="Not at all" disabled />
      </ControlledRadioGroup>
      <RadioButton selected label="On its own" />
      <View style={styles.chips}>
        {['Matatu', 'Bus', 'Boda boda', 'Taxi', 'Train'].map((chip) => (
          <Chip key={chip} label={chip} selected={chips.includes(chip)} onPress={() => toggle(chip)} />
        ))}
        <Chip label="With a glyph" leadingIcon="time-outline" onPress={change} />
        <Chip label="Disabled" disabled selected onPress={change} />
        <Chip label="Only text" />
        <Chip label={LONG} leadingIcon="time-outline" onPress={change} />
      </View>
      <Checkbox checked onCheckedChange={change} label={LONG} />
      <Switch value onValueChange={change} label={LONG} labelPosition="left" />
      <RadioButton selected label={LONG} />
      <ChoiceCard kind="checkbox" title={LONG} icon="bus-outline" selected onPress={change} />
      {['bus', 'stage'].map((value) => (
        <ChoiceCard
          key={value}
          title={value === 'bus' ? 'On the bus' : 'At the stage'}
          description="Where it began is enough."
          icon={value === 'bus' ? 'bus-outline' : 'location-outline'}
          selected={transport === value}
          onPress={() => setTransport(value)}
        />
      ))}
      <ChoiceCard kind="checkbox" title="Share it" meta="Optional" selected onPress={change} />
      <ChoiceCard
        title="Not possible now"
        description="Without a connection."
        selected={false}
        disabled
        onPress={change}
      />
      <Slider value={level} onValueChange={setLevel} min={0} max={2} thumbSize={28} accessibilityLabel="Level" />
      <Slider value={[40]} disabled accessibilityLabel="Disabled level" />
      <Separator />
      <Separator variant="dashed" />
      <SeparatorWithText>or</SeparatorWithText>
      <SectionSeparator title="A section" subtitle="With a line under it" />
      <ProgressStepper steps={REPORT_SHELL_STEPS} currentStepId="WhereWhen" />
      <ProgressStepper steps={REPORT_SHELL_STEPS} currentStepId="EvidenceDetail" orientation="vertical" />
    </Section>
  );
}

/**
 * The chips wrap onto new lines, whereas everything else stands in one column with the same gap of
 * 12.
 */
const styles = StyleSheet.create({
  column: { gap: 12 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
});
