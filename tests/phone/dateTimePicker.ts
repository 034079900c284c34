/*
 * Answers the date and the time dialog from one choice that a test sets beforehand, or with null
 * when there is none.
 */
import type { DateTimePicker } from '../../src/phone/contracts';
import { operation } from './controls';
import { pretended } from './pretended';

const state = pretended('dateTimePicker', () => ({ choice: null as Date | null }));

function choose() {
  const { choice } = state;
  // A choice serves one dialog: after a single `willPick`, `pickDate` gets the date and a
  // following `pickTime` gets null.
  state.choice = null;
  return choice;
}

export const dateTimePicker: DateTimePicker = {
  pickDate: (current, limits) => operation('dateTimePicker.pickDate', [current, limits], choose),
  pickTime: (current) => operation('dateTimePicker.pickTime', [current], choose),
};

export const pretendDateTimePicker = {
  /** What the person picks in the next dialog; without it they cancel. */
  willPick(date: Date) {
    state.choice = date;
  },
};
