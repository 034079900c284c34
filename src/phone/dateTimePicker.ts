/*
 * Turns Android's date and time dialogs, which report through callbacks, into promises: the chosen
 * date, or null when the dialog is dismissed.
 */
import { DateTimePickerAndroid } from '@react-native-community/datetimepicker';
import type { DateTimePicker } from './contracts';

type Options = Omit<Parameters<typeof DateTimePickerAndroid.open>[0], 'onChange'>;

function open(options: Options): Promise<Date | null> {
  return new Promise((resolve, reject) => {
    DateTimePickerAndroid.open({
      ...options,
      // Set after the spread, so that nothing in options can replace the callbacks that settle the
      // promise.
      onValueChange: (_event, date) => resolve(date),
      onDismiss: () => resolve(null),
      onError: reject,
    });
  });
}

export const dateTimePicker: DateTimePicker = {
  pickDate: (current, { earliest, latest } = {}) =>
    open({ mode: 'date', value: current, minimumDate: earliest, maximumDate: latest }),
  pickTime: (current) => open({ mode: 'time', value: current }),
};
