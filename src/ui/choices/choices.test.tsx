/*
 * Renders the choice controls and checks what they report when somebody presses them or uses a
 * screen reader action. Most tests pass one mock as the change handler and compare its whole list
 * of calls, which catches an extra or missing report as well as a wrong value. Controls are found
 * by role and accessible name, so the tests also fail when a control loses either.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import {
  CheckboxGroup,
  CheckboxGroupItem,
  ControlledCheckbox,
  ControlledRadioGroup,
  ControlledSwitch,
} from '../unused/FormChoices';
import { RadioButton } from '../unused/RadioButton';
import { Checkbox } from './Checkbox';
import { Chip } from './Chip';
import { ChoiceCard } from './ChoiceCard';
import { RadioGroup, RadioGroupItem } from './RadioGroup';
import { Slider } from './Slider';
import { Switch } from './Switch';

/**
 * Hands back what `fireEvent` returns, so that a test can await the press before it looks at the
 * result.
 */
const press = (role: string, name: string) => fireEvent.press(screen.getByRole(role, { name }));

// The mixed state counts as not yet checked: a press on it reports true, as it does from false.
test.each([
  [false, true],
  [true, false],
  ['indeterminate', true],
] as const)('a checkbox that is %s reports %s', async (checked, reported) => {
  const change = jest.fn();
  await render(<Checkbox label="Agree" checked={checked} onCheckedChange={change} />);
  await press('checkbox', 'Agree');
  expect(change.mock.calls).toEqual([[reported]]);
});

// Here the test never passes a new value in after a press, so what is shown at the end must come
// from state the controls keep themselves.
test('controls that keep their value show it and report it', async () => {
  const change = jest.fn();
  await render(
    <>
      <ControlledCheckbox label="Agree" onCheckedChange={change} />
      <ControlledSwitch label="Cues" defaultValue onValueChange={change} />
      <ControlledRadioGroup defaultValue="phone" onValueChange={change}>
        <RadioGroupItem value="phone" label="Phone" />
        <RadioGroupItem value="mail" label="Mail" />
      </ControlledRadioGroup>
    </>,
  );
  await press('checkbox', 'Agree');
  await press('switch', 'Cues');
  await press('radio', 'Mail');
  // The calls stand in the order of the presses. The checkbox starts empty and reports true; the
  // switch starts on through its bare `defaultValue` and reports false.
  expect(change.mock.calls).toEqual([[true], [false], ['mail']]);
  expect(screen.getByRole('checkbox', { name: 'Agree' })).toBeChecked();
  expect(screen.getByRole('switch', { name: 'Cues' })).not.toBeChecked();
  expect(screen.getByRole('radio', { name: 'Mail' })).toBeChecked();
  expect(screen.getByRole('radio', { name: 'Phone' })).not.toBeChecked();
});

// All six controls share one mock, so a single check at the end covers them. The radio `c` isn't
// disabled itself but takes it from its group.
test('nothing that is disabled reports a press', async () => {
  const change = jest.fn();
  await render(
    <>
      <Checkbox label="a" disabled checked={false} onCheckedChange={change} />
      <Switch label="b" disabled value={false} onValueChange={change} />
      <RadioGroup disabled value="" onValueChange={change}>
        <RadioGroupItem value="c" label="c" />
      </RadioGroup>
      <Chip label="d" disabled onPress={change} />
      <ChoiceCard title="e" disabled selected={false} onPress={change} />
      <Slider value={[1]} disabled accessibilityLabel="f" onValueChange={change} />
    </>,
  );
  for (const [role, name] of [
    ['checkbox', 'a'],
    ['switch', 'b'],
    ['radio', 'c'],
    ['button', 'd'],
    ['radio', 'e'],
  ] as const) {
    // Checked before the press, so that a control which ignores presses but doesn't tell a screen
    // reader it is disabled fails too.
    expect(screen.getByRole(role, { name })).toBeDisabled();
    await press(role, name);
  }
  // The slider is moved by an accessibility action here, since it isn't a control that a press
  // changes.
  await fireEvent(screen.getByLabelText('f'), 'accessibilityAction', { nativeEvent: { actionName: 'increment' } });
  expect(change).not.toHaveBeenCalled();
});

// The value holds `words` twice and `touch`, which has no item in this group. Removing must take
// both copies of `words` and leave `touch` alone.
test('a group adds its own items and removes every copy of one', async () => {
  const change = jest.fn();
  await render(
    <CheckboxGroup value={['words', 'touch', 'words']} onValueChange={change}>
      <CheckboxGroupItem value="words" label="Words" />
      <CheckboxGroupItem value="threat" label="Threat" />
    </CheckboxGroup>,
  );
  await press('checkbox', 'Words');
  await press('checkbox', 'Threat');
  // The test doesn't pass the first result back in, so the second press starts again from the
  // original three entries and adds `threat` at the end.
  expect(change.mock.calls).toEqual([[['touch']], [['words', 'touch', 'words', 'threat']]]);
});

// The button has the same value as the group's selected one, so it would show as checked if it
// took its state from the group.
test('a radio button inside a group stays its own', async () => {
  const group = jest.fn();
  const own = jest.fn();
  await render(
    <RadioGroup value="own" onValueChange={group}>
      <RadioButton value="own" label="Own" onPress={own} />
    </RadioGroup>,
  );
  expect(screen.getByRole('radio', { name: 'Own' })).not.toBeChecked();
  await press('radio', 'Own');
  expect([own.mock.calls.length, group.mock.calls.length]).toEqual([1, 0]);
});

test('a slider steps by the screen reader, ends at its ends and follows a value set from outside', async () => {
  const change = jest.fn();
  const slider = (value: number) => (
    <Slider value={[value]} min={0} max={2} accessibilityLabel="Level" onValueChange={change} />
  );
  const step = (actionName: string) =>
    fireEvent(screen.getByLabelText('Level'), 'accessibilityAction', { nativeEvent: { actionName } });
  const { rerender } = await render(slider(1));
  await step('increment');
  await step('increment');
  await rerender(slider(0));
  await step('increment');
  // From 1 the first step gives 2. The second reports 2 again, which is the maximum. After the
  // rerender with 0 a step gives 1, so the slider has dropped its earlier position.
  expect(change.mock.calls).toEqual([[[2]], [[2]], [[1]]]);
});
