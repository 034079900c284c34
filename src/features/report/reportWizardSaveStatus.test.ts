/*
 * Table test of the texts for a draft's save state, one row for each branch in the order the
 * function checks them. Expected times go through `formatDayAndClock` too, so the rows check which
 * date is chosen and not how it is written.
 */
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { formatDayAndClock } from './formatClock';
import { getReportWizardSaveStatus } from './reportWizardSaveStatus';

const noon = new Date(2026, 2, 5, 12, 0);
const evening = new Date(2026, 2, 5, 21, 7);
const draft: ReportDraft = { id: 'd1', createdAt: noon, updatedAt: noon };
/**
 * An invalid Date is still an object, so `??` keeps it instead of turning to `updatedAt`.
 */
const never = new Date(Number.NaN);

test.each([
  [
    'an error wins over everything',
    { error: 'Failed to save draft', isSaving: true },
    'Save failed',
    'Failed to save draft',
  ],
  ['no draft yet', { isSaving: true }, 'Loading draft', 'Progress appears after the draft loads.'],
  ['saving', { draft, isSaving: true, lastSaved: noon }, 'Saving locally', 'Saving this draft on the device.'],
  [
    'saved on this screen',
    { draft, lastSaved: evening },
    'Saved on this device',
    `Last saved ${formatDayAndClock(evening)}`,
  ],
  ['saved before', { draft }, 'Saved on this device', `Last saved ${formatDayAndClock(noon)}`],
  ['at no valid time', { draft, lastSaved: never }, 'Saved on this device', 'Draft saves on this device.'],
])('%s', (_, state, label, detail) => {
  expect(getReportWizardSaveStatus(state)).toMatchObject({ label, detail });
});
