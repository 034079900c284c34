import { useState } from 'react';
import { twoDigits } from '~/features/drafts/record/draftLocalTime';
import { DATE_TIME_PICKER_COPY as COPY } from '~/i18n/reportCopy';
import { numbersFrom, PickerField } from './PickerField';

/** A day as "2026-12-22". */
type DateFieldProps = { label: string; value: string; onChange: (value: string) => void };

const YEARS_BACK = 5;

/** Day 0 of the next month is the last day of this month. */
const daysIn = (year: number, month: number) => new Date(year, month, 0).getDate();

export function DateField({ label, value, onChange }: DateFieldProps) {
  const [shownYear = 0, shownMonth = 1, shownDay = 1] = value.split('-').map(Number);
  const [year, setYear] = useState(shownYear);
  const [month, setMonth] = useState(shownMonth);
  const [pickedDay, setDay] = useState(shownDay);
  const dayCount = daysIn(year, month);
  const day = Math.min(pickedDay, dayCount);

  return (
    <PickerField
      text={`${label}: ${value}`}
      title={COPY.dateTitle}
      columns={[
        {
          label: COPY.year,
          values: numbersFrom(shownYear - YEARS_BACK, YEARS_BACK + 2),
          picked: year,
          onPick: setYear,
        },
        { label: COPY.month, values: numbersFrom(1, 12), picked: month, onPick: setMonth },
        { label: COPY.day, values: numbersFrom(1, dayCount), picked: day, onPick: setDay },
      ]}
      onApply={() => onChange([year, twoDigits(month), twoDigits(day)].join('-'))}
    />
  );
}
