/*
 * Lets the person choose a time of day from an hour column and a minute column. The picked numbers
 * live in local state, apart from `value`: opening copies the shown time into them, each pick
 * changes one of them, and only applying hands a new time to `onChange`.
 */
import { useState } from 'react';
import { twoDigits } from '~/features/drafts/record/draftLocalTime';
import { DATE_TIME_PICKER_COPY as COPY } from '~/i18n/reportCopy';
import { numbersFrom, PickerField } from './PickerField';

type TimeFieldProps = {
  label: string;
  /** On a clock of 24 hours, as "18:05". */
  value: string;
  /** Whether the person chose the value; otherwise the picker only begins there. */
  isSet: boolean;
  onChange: (value: string) => void;
  /** The minutes are offered in steps of this size. */
  step?: number;
};

/**
 * With the default step the minute column has Math.ceil(60 / 5) = 12 entries. Opening rounds down
 * to an offered minute: 18:07 begins at 18:05, because 7 - 7 % 5 = 5.
 */
export function TimeField({ label, value, isSet, onChange, step = 5 }: TimeFieldProps) {
  const [shownHour = 0, shownMinute = 0] = value.split(':').map(Number);
  const [{ hour, minute }, setPicked] = useState({ hour: 0, minute: 0 });
  // Merges into the latest state, so that picking a minute keeps the hour picked just before.
  const pick = (part: Partial<{ hour: number; minute: number }>) => setPicked((before) => ({ ...before, ...part }));

  return (
    <PickerField
      text={`${label}: ${isSet ? value : COPY.notSet}`}
      title={COPY.timeTitle}
      columns={[
        { label: COPY.hour, values: numbersFrom(0, 24), picked: hour, onPick: (hour) => pick({ hour }) },
        {
          label: COPY.minute,
          values: numbersFrom(0, Math.ceil(60 / step), step),
          picked: minute,
          onPick: (minute) => pick({ minute }),
        },
      ]}
      onOpen={() => pick({ hour: shownHour, minute: shownMinute - (shownMinute % step) })}
      onApply={() => onChange(`${twoDigits(hour)}:${twoDigits(minute)}`)}
    />
  );
}
