/*
 * Picks a date or time in the preview with a browser input inside the preview's dialog. The
 * current date fills the input, and the answer is joined with the part that was not asked for into
 * a new date.
 */
import type { DateTimePicker } from './contracts';
import { openDialog } from './preview/dialog';

const twoDigits = (number: number) => String(number).padStart(2, '0');
/**
 * Built from local parts, because toISOString gives the UTC day, which can be the day before or
 * after.
 */
const dayOf = (date: Date) =>
  `${String(date.getFullYear()).padStart(4, '0')}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
const timeOf = (date: Date) => `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;

/** The browser's own input, and what it holds once accepted. */
async function choose(
  title: string,
  settings: { type: string; value: string; min?: string; max?: string },
): Promise<string | null> {
  const input = Object.assign(document.createElement('input'), settings);
  input.setAttribute('aria-label', title);
  const { answer } = openDialog({ title, body: input, buttons: ['Cancel', 'OK'] });
  // Only OK with a filled input inside its limits counts; the rest gives null.
  return (await answer) === 1 && input.value && input.validity.valid ? input.value : null;
}

export const dateTimePicker: DateTimePicker = {
  async pickDate(current, { earliest, latest } = {}) {
    const min = earliest ? dayOf(earliest) : '';
    const max = latest ? dayOf(latest) : '';
    const day = await choose('Select date', { type: 'date', min, max, value: dayOf(current) });
    // Text without a zone is read as local time: 2024-05-03 chosen at 09:05:30 gives
    // 2024-05-03T09:05, without the seconds.
    return day ? new Date(`${day}T${timeOf(current)}`) : null;
  },
  async pickTime(current) {
    const time = await choose('Select time', { type: 'time', value: timeOf(current) });
    return time ? new Date(`${dayOf(current)}T${time}`) : null;
  },
};
