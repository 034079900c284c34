import { useState } from 'react';
import { twoDigits } from '~/features/drafts/record/draftLocalTime';
import { DATE_TIME_PICKER_COPY as COPY } from '~/i18n/reportCopy';
import { numbersFrom, PickerField } from './PickerField';

type DateFieldProps = {
  label: string;
  /** A day as "2026-12-22". */
  value: string;
  /** Whether the person chose the value; otherwise the picker only begins there. */
  isSet: boolean;
  onChange: (value: string) => void;
};

const YEARS_BACK = 5;

/** Day 0 of the next month is the last day of this month. */
const daysIn = (year: number, month: number) => new Date(year, month, 0).getDate();

export function DateField({ label, value, isSet, onChange }: DateFieldProps) {
  const [shownYear = 0, shownMonth = 1, shownDay = 1] = value.split('-').map(Number);
  const [picked, setPicked] = useState({ year: shownYear, month: shownMonth, day: shownDay });
  const pick = (part: Partial<typeof picked>) => setPicked((before) => ({ ...before, ...part }));
  const { year, month } = picked;
  const dayCount = daysIn(year, month);
  const day = Math.min(picked.day, dayCount);
  const thisYear = new Date().getFullYear();
  const firstYear = Math.min(shownYear, thisYear) - YEARS_BACK;
  // A phone's clock may be behind, and a wrong year is put right at once.
  const lastYear = Math.max(shownYear + 1, thisYear);

  return (
    <PickerField
      text={`${label}: ${isSet ? value : COPY.notSet}`}
      title={COPY.dateTitle}
      columns={[
        {
          label: COPY.year,
          values: numbersFrom(firstYear, lastYear - firstYear + 1),
          picked: year,
          onPick: (year) => pick({ year }),
        },
        { label: COPY.month, values: numbersFrom(1, 12), picked: month, onPick: (month) => pick({ month }) },
        { label: COPY.day, values: numbersFrom(1, dayCount), picked: day, onPick: (day) => pick({ day }) },
      ]}
      onOpen={() => setPicked({ year: shownYear, month: shownMonth, day: shownDay })}
      onApply={() => onChange([year, twoDigits(month), twoDigits(day)].join('-'))}
    />
  );
}
