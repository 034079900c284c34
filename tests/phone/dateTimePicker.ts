import type { DateTimePicker } from '../../src/phone/contracts';
import { onReset, operation } from './controls';

let choice: Date | null = null;
onReset(() => {
  choice = null;
});

function choose() {
  const chosen = choice;
  choice = null;
  return chosen;
}

export const dateTimePicker: DateTimePicker = {
  pickDate: (current, limits) => operation('dateTimePicker.pickDate', [current, limits], choose),
  pickTime: (current) => operation('dateTimePicker.pickTime', [current], choose),
};

export const pretendDateTimePicker = {
  /** What the person picks in the next dialog; without it they cancel. */
  willPick(date: Date) {
    choice = date;
  },
};
