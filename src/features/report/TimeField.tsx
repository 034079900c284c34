import { useState } from 'react';
import { DATE_TIME_PICKER_COPY as COPY } from '../../i18n/reportCopy';
import { formatDraftLocalTime } from '../drafts/draftLocalTime';
import { numbersFrom, PickerField } from './PickerField';

type TimeFieldProps = {
  label: string;
  value: Date;
  onChange: (value: Date) => void;
  /** The minutes offered are its multiples. */
  step?: number;
};

export function TimeField({ label, value, onChange, step = 5 }: TimeFieldProps) {
  const [hour, setHour] = useState(value.getHours());
  const [minute, setMinute] = useState(value.getMinutes() - (value.getMinutes() % step));

  function apply() {
    const next = new Date(value);
    next.setHours(hour, minute);
    onChange(next);
  }

  return (
    <PickerField
      text={`${label}: ${formatDraftLocalTime(value)}`}
      title={COPY.timeTitle}
      columns={[
        { label: COPY.hour, values: numbersFrom(0, 24), picked: hour, onPick: setHour },
        { label: COPY.minute, values: numbersFrom(0, Math.ceil(60 / step), step), picked: minute, onPick: setMinute },
      ]}
      onApply={apply}
    />
  );
}
