import { useState } from 'react';
import { DATE_TIME_PICKER_COPY as COPY } from '../../i18n/reportCopy';
import { formatDraftLocalDate } from '../drafts/draftLocalTime';
import { numbersFrom, PickerField } from './PickerField';

type DateFieldProps = { label: string; value: Date; onChange: (value: Date) => void };

const YEARS_BACK = 5;

/** Day 0 of the next month is the last one of this. */
const daysIn = (year: number, month: number) => new Date(year, month, 0).getDate();

export function DateField({ label, value, onChange }: DateFieldProps) {
  const [year, setYear] = useState(value.getFullYear());
  const [month, setMonth] = useState(value.getMonth() + 1);
  const [pickedDay, setDay] = useState(value.getDate());
  const dayCount = daysIn(year, month);
  const day = Math.min(pickedDay, dayCount);

  return (
    <PickerField
      text={`${label}: ${formatDraftLocalDate(value)}`}
      title={COPY.dateTitle}
      columns={[
        {
          label: COPY.year,
          values: numbersFrom(value.getFullYear() - YEARS_BACK, YEARS_BACK + 2),
          picked: year,
          onPick: setYear,
        },
        { label: COPY.month, values: numbersFrom(1, 12), picked: month, onPick: setMonth },
        { label: COPY.day, values: numbersFrom(1, dayCount), picked: day, onPick: setDay },
      ]}
      onApply={() => onChange(new Date(year, month - 1, day, value.getHours(), value.getMinutes(), value.getSeconds()))}
    />
  );
}
