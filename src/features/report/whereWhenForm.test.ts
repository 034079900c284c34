import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { buildLocationPatch, buildTimePatch, readPlaceForm, readTimeForm } from './whereWhenForm';

const at = new Date(2026, 2, 5);
/**
 * Fills in the required fields, so a case names only the ones it is about.
 */
const draft = (fields: Partial<ReportDraft>): ReportDraft => ({ id: 'd1', createdAt: at, updatedAt: at, ...fields });
const coordinates = { latitude: -1.28, longitude: 36.82 };

test.each<[string, ReportDraft['location'], string, ReportDraft['location']]>([
  ['nothing yet', undefined, 'general', { description: 'General area only', type: 'general_area' }],
  [
    'a kind of place',
    { description: 'General area only', type: 'online' },
    'general',
    { description: 'General area only', type: 'online' },
  ],
  ['a name in blanks', { description: ' Route 111 ' }, 'general', { description: 'Route 111', type: 'general_area' }],
  ['typed words', { address: 'Outside a shop ' }, 'manual', { address: 'Outside a shop' }],
  ['a position', { address: 'Moi Avenue', coordinates }, 'current', { address: 'Moi Avenue', coordinates }],
  [
    'a hidden recording without a place',
    { address: 'Location not available' },
    'general',
    { description: 'General area only', type: 'general_area' },
  ],
  ['a position without an address', { address: 'Current device location', coordinates }, 'current', { coordinates }],
  ['a hidden recording with one', { address: 'Location captured', coordinates }, 'current', { coordinates }],
])('the place of %s', (_, location, mode, written) => {
  const form = readPlaceForm(draft({ location }));
  expect(form.locationMode).toBe(mode);
  expect(buildLocationPatch(form)).toEqual({ location: written });
});

test('a moment comes back as it was remembered, an unsure one stays unsure', () => {
  const datetime = { date: '2026-03-05', time: '21:07', accuracy: 'estimated' } as const;
  // The draft has no `answered` list, yet all three come back below, so `answeredIn` has to derive
  // them from the stored moment.
  const form = readTimeForm(draft({ datetime, isOngoing: true }));
  expect(form).toMatchObject({ timeAccuracy: 'unsure', duration: 'ongoing' });
  expect(form && buildTimePatch(form, null)).toEqual({
    datetime,
    duration: 'ongoing',
    isOngoing: true,
    answered: ['accuracy', 'date', 'time'],
  });
  // Clearing the duration must also switch `isOngoing` off, or the next reading would make it
  // 'ongoing' again.
  expect(form && buildTimePatch({ ...form, duration: '' }, null)).toEqual({
    datetime,
    duration: undefined,
    isOngoing: false,
    answered: ['accuracy', 'date', 'time'],
  });
});

// No moment, half a moment and a date that can't be parsed. The cast is needed because the second
// lacks a field.
test.each([undefined, { date: '2026-03-05' }, { date: 'yesterday', time: '21:07' }])('%p is no moment', (datetime) => {
  expect(readTimeForm(draft({ datetime: datetime as ReportDraft['datetime'] }))).toBeNull();
});
