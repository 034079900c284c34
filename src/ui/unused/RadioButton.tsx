// Nothing in the app uses this at present.
// A radio mark outside any group; whoever shows it says whether it is selected.
import { RadioGroupItem, type RadioGroupItemProps } from '../choices/RadioGroup';

export type RadioButtonProps = RadioGroupItemProps & { onPress?: () => void };

export function RadioButton({ onPress, onSelect = onPress, value = 'radio-button', ...item }: RadioButtonProps) {
  return <RadioGroupItem {...item} value={value} onSelect={onSelect} />;
}
