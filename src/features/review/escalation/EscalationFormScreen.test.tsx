/*
 * Plays the escalation form through on a pretended phone: typing, saving, leaving, going on to the
 * review and coming back. Most cases store a report first, act on the screen as a person would,
 * and then compare what is stored with what is shown. Three things are kept apart throughout: what
 * is merely typed, what was saved as the report's details, and what was wished or agreed to for a
 * partner. A configuration answered by a replaced fetch decides which partners are offered.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { pretendAppState } from 'tests/phone/appState';
import { renderReport } from 'tests/renderReport';
import { restart } from 'tests/restart';
import { refreshRemoteRuntimeConfig } from '~/core/config/runtimeConfig';
import { runQuickExitClear } from '~/core/quickExitClearers';
import { fingerprintReport, isCoveredByConsent } from '~/features/drafts/record/consentedReport';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { DRAFT_COPY } from '~/i18n/draftsCopy';

beforeEach(restart);
// Gives back fetch and getDraft, which several cases replace.
afterEach(() => jest.restoreAllMocks());

/**
 * Needs no alias, so the form is in order from the start and leads on to the review without more
 * typing.
 */
const HEAVY: ReportDraft['escalationData'] = { redactionLevel: 'heavy', contactPreference: 'none', alias: '' };
const save = (escalationData?: ReportDraft['escalationData']) =>
  draftStorage.saveDraft({
    id: 'd1',
    incidentDescription: 'He followed Mary Wanjiku.',
    patterns: ['stalking'],
    escalationData,
  });
/**
 * Waits for the control to appear. Radios and switches have to be named as such, or a button is
 * looked for.
 */
const press = async (name: string | RegExp, role = 'button') =>
  fireEvent.press(await screen.findByRole(role, { name }));
/**
 * The overrides replace whole top-level entries: a case that passes its own features loses
 * partnerCallback unless it names it again.
 */
async function offerPartner(others = {}) {
  const configuration = {
    features: { caseSubmission: true, partnerRouting: true, partnerCallback: true },
    partnerConsentVersions: {
      partner_follow_up: 'partner-follow-up.ke-coast-dorva.v3',
      partner_callback: 'partner-callback.ke-coast-dorva.v1',
    },
    ...others,
  };
  // A new response for each call, as a body can be read only once.
  jest.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json(configuration));
  await act(() => refreshRemoteRuntimeConfig());
}
/**
 * Reads storage and not the screen. The cast hides a missing report, so this is for cases where
 * "d1" exists.
 */
const stored = async () => (await draftStorage.getDraft('d1')) as ReportDraft;

test('what is chosen shows at once in the preview, and leads on only when it is in order', async () => {
  await save();
  const container = await renderReport('EscalationForm', { draftId: 'd1' });
  await press('None redaction', 'radio');
  // The warning about names in small letters belongs to heavy redaction, so its coming and going
  // shows that the choice took effect without saving.
  expect(screen.queryByText(/names in small letters may remain/)).toBeNull();
  await press('Heavy redaction', 'radio');
  expect(screen.getByText(/names in small letters may remain/)).toBeTruthy();
  // Too short for a plate such as KDD 123A. The preview still opens with it; only going on is
  // stopped.
  await fireEvent.changeText(await screen.findByLabelText('Vehicle plate'), 'KD 12');
  await press('Preview report');
  expect(await screen.findAllByText('He followed [redacted name].')).not.toHaveLength(0);
  expect(screen.getByText('Stalking')).toBeTruthy();
  await press('Close report preview');

  await press('Review consent');
  expect(await screen.findAllByText('Plate format looks off (e.g., KDD 123A).')).not.toHaveLength(0);
  // No step was stored, so the wrong plate held back the whole move and not just the change of
  // screen.
  expect((await stored()).selectedPathway).toBeUndefined();

  // Typing alone removes the error. Further down the plate is stored as "kdd 123a": the spaces
  // around it go, the small letters stay.
  await fireEvent.changeText(screen.getByLabelText('Vehicle plate'), ' kdd 123a ');
  expect(screen.queryAllByText('Plate format looks off (e.g., KDD 123A).')).toEqual([]);
  // Contact by alias brings up the button that opens the alias dialog.
  await press(/^In-app messages/, 'radio');
  await press('Change');
  await fireEvent.changeText(await screen.findByLabelText('Alias'), 'Rose');
  await press('Save');
  await screen.findByText('Alias: Rose');
  await press('Review consent');
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('ConsentGate'));
  // The operator was never touched and is stored as an empty string, not left out.
  expect(await stored()).toMatchObject({
    selectedPathway: 'escalate',
    currentStep: 'ConsentGate',
    escalationData: {
      redactionLevel: 'heavy',
      vehiclePlate: 'kdd 123a',
      saccoOperator: '',
      contactPreference: 'alias',
      alias: 'Rose',
    },
  });
});

test.each<[string, () => void]>([
  ['the app is hidden', runQuickExitClear],
  ['the app is left', pretendAppState.leave],
])('what was typed is kept when %s, and counts for nothing until it is saved', async (_, leave) => {
  // Stored with details, so that it can be seen below that typing leaves them alone.
  await save(HEAVY);
  await renderReport('EscalationForm', { draftId: 'd1' });
  const plate = await screen.findByLabelText('Vehicle plate');
  const before = await stored();
  // Leaving an untouched form must write nothing; the whole report is compared, its time of change
  // included.
  leave();
  pretendAppState.comeBack();
  expect(await stored()).toEqual(before);
  await fireEvent.changeText(plate, 'KDD 123A');
  await press('None redaction', 'radio');
  leave();
  // Typed values are kept as text in a field of their own. The saved details and the current step
  // stay as they were, so nothing unsaved can pass for the report's content.
  await waitFor(async () => expect((await stored()).unsavedEscalation).toContain('KDD 123A'));
  expect((await stored()).escalationData).toEqual(HEAVY);
  expect((await stored()).currentStep).toBe(before.currentStep);

  // A new form has no memory of the old one, so the plate can only come from storage.
  await screen.unmount();
  await renderReport('EscalationForm', { draftId: 'd1' });
  expect(await screen.findByDisplayValue('KDD 123A')).toBeTruthy();
  await press('Save draft');
  await screen.findByText('Draft saved');
  expect(await stored()).toMatchObject({ escalationData: { redactionLevel: 'none', vehiclePlate: 'KDD 123A' } });
  // Saving moves the values into the details and clears the kept copy, which would otherwise cover
  // them at the next opening.
  expect((await stored()).unsavedEscalation).toBeUndefined();
});

test('going back says that what was tried goes, and drops all of it', async () => {
  await save(HEAVY);
  const container = await renderReport('EscalationForm', { draftId: 'd1' });
  // One change is enough for the question to come up on the way back.
  await press('None redaction', 'radio');
  await press('Back');
  await press('Stay');
  expect(container.getCurrentRoute()?.name).toBe('EscalationForm');
  await press('Back');
  await press('Leave');
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('ConsentGate'));
  // Waited for separately, since the screen can change before the kept copy is gone.
  await waitFor(async () => expect((await stored()).unsavedEscalation).toBeUndefined());
  expect((await stored()).escalationData).toEqual(HEAVY);
  // Nothing was saved, so nothing may say it was.
  expect(screen.queryByText(DRAFT_COPY.savedTitle)).toBeNull();
});

// Each row prepares the form differently before the first save. The save has to become the new
// point of comparison in all of them, including the partner's part.
test.each<[string, () => Promise<unknown>]>([
  ['no partner was picked', () => press('None redaction', 'radio')],
  [
    'a partner was stored who takes none here',
    () => {
      // Written behind the open form, for a partner the configuration doesn't offer. The form must
      // not take that difference for a change by the person.
      const partnerSharing = { partnerStableId: 'omvera', requested: false };
      return act(() => draftStorage.updateExistingDraft('d1', () => ({ partnerSharing })));
    },
  ],
  ['the report is shared', () => press(/^Also share with DORVA/, 'switch')],
  [
    'a call is wanted',
    async () => {
      // The sharing is switched on first, then the call that belongs to it, then the number that
      // belongs to the call.
      await press(/^Also share with DORVA/, 'switch');
      await press(/call me back/, 'switch');
      await fireEvent.changeText(await screen.findByLabelText(/number/), '0712345678');
    },
  ],
])('going back after saving asks nothing when %s, and asks about what was changed since', async (_, choose) => {
  await offerPartner();
  await save(HEAVY);
  const container = await renderReport('EscalationForm', { draftId: 'd1' });
  await choose();
  await press('Save draft');
  await screen.findByText('Draft saved');
  // The one change since the save, and so the reason for the question that follows.
  await press('Light redaction', 'radio');
  await press('Back');
  await press('Stay');
  await press('Save draft');
  await waitFor(async () => expect((await stored()).escalationData?.redactionLevel).toBe('light'));
  await press('Back');
  // Arriving without pressing "Leave" proves that no question stood in the way after the second
  // save.
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('ConsentGate'));
});

// The form stays open beneath the review with its switch still on. If it kept to that, the next
// step forward would undo the refusal.
test('a "no" on the review reaches the form below it', async () => {
  await offerPartner();
  await save(HEAVY);
  const container = await renderReport('EscalationForm', { draftId: 'd1' });
  await press(/^Also share with DORVA/, 'switch');
  await press('Review consent');
  await press("Don't share with DORVA");
  await waitFor(async () => expect((await stored()).partnerSharing?.requested).toBe(false));
  await press('Change escalation details');
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('EscalationForm'));
  // The form has taken over the stored "no".
  expect(await screen.findByRole('switch', { name: /^Also share with DORVA/, checked: false })).toBeTruthy();
  // Going on stores the form once more, and that must not bring the sharing back.
  await press('Review consent');
  await screen.findByText('Choose what happens next');
  expect((await stored()).partnerSharing?.requested).toBe(false);
});

// The report holds a wish for OMVERA, number included, while only DORVA is offered.
test('what one partner was to get is no wish for another, and stays stored until the other is switched on', async () => {
  await offerPartner();
  await save(HEAVY);
  const callback = { requested: true, phoneNumber: '+254712345678' };
  const partnerSharing = { partnerStableId: 'omvera', requested: true, callback };
  await draftStorage.saveDraft({ id: 'd1', partnerSharing });
  await renderReport('EscalationForm', { draftId: 'd1' });
  await screen.findByRole('switch', { name: /^Also share with DORVA/, checked: false });
  await press('Review consent');
  await screen.findByText(/^Sharing with OMVERA is not available right now/);
  // Going on with the switch off leaves the other partner's wish whole; the review says that it
  // can't be met now.
  expect(await stored()).toMatchObject({ selectedPathway: 'escalate', partnerSharing });
  await press('Change escalation details');
  await press(/^Also share with DORVA/, 'switch');
  await screen.findByRole('switch', { name: /^Also share with DORVA/, checked: true });
  // The number was meant for OMVERA. DORVA starts without a call, and the exact comparison below
  // shows that none is stored either.
  expect(screen.getByRole('switch', { name: /call me back/, checked: false })).toBeTruthy();
  await press('Save draft');
  await screen.findByText('Draft saved');
  expect((await stored()).partnerSharing).toEqual({ partnerStableId: 'ke-coast-dorva', requested: true });
});

// Both partners are offered at first. The one picked then disappears while the form is open, and
// the form has to fall back on the other.
test('a partner that comes in the place of the one picked shows what is stored for it', async () => {
  const version = { followUpVersion: 'partner-follow-up.omvera.v1', pathways: ['escalate'] };
  const partnerProviders = [{ stableId: 'omvera', displayName: 'OMVERA', ...version }];
  await offerPartner({ partnerProviders });
  await save(HEAVY);
  const partnerSharing = { partnerStableId: 'omvera', requested: true };
  await draftStorage.saveDraft({ id: 'd1', partnerSharing });
  await renderReport('EscalationForm', { draftId: 'd1' });
  await press('DORVA', 'radio');
  // Nothing is stored for DORVA, so its switch is off although OMVERA's wish is on.
  await screen.findByRole('switch', { name: /^Also share with DORVA/, checked: false });
  // Without partner routing DORVA goes, while the listed provider stays.
  await offerPartner({ features: { caseSubmission: true, partnerRouting: false }, partnerProviders });
  await screen.findByRole('switch', { name: /^Also share with OMVERA/, checked: true });
  await press('Save draft');
  await screen.findByText('Draft saved');
  // Neither the pick nor DORVA's empty switch has touched what was stored for OMVERA.
  expect((await stored()).partnerSharing).toEqual(partnerSharing);
});

// What counts is the difference from the stored report, not that something was tapped. A question
// would keep the route from changing.
test('a switch that is turned on and off again has changed nothing', async () => {
  await offerPartner();
  await save(HEAVY);
  const container = await renderReport('EscalationForm', { draftId: 'd1' });
  await press(/^Also share with DORVA/, 'switch');
  await press(/^Also share with DORVA/, 'switch');
  await press('Back');
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('ConsentGate'));
});

test('a form that comes back while the phone can’t read its report holds nothing older against the "no"', async () => {
  await offerPartner();
  await save(HEAVY);
  await renderReport('EscalationForm', { draftId: 'd1' });
  await press(/^Also share with DORVA/, 'switch');
  await press('Review consent');
  await screen.findByText('Choose what happens next');
  // Bound before the method is replaced, so the test can still see what is stored while the app's
  // reads fail.
  const getDraft = draftStorage.getDraft.bind(draftStorage);
  const reading = jest.spyOn(draftStorage, 'getDraft').mockRejectedValue(new Error('busy'));
  const partnerSharing = { partnerStableId: 'ke-coast-dorva', requested: false };
  // Stands for a "no" that is stored while the form beneath can't read it.
  await act(() => draftStorage.updateExistingDraft('d1', () => ({ partnerSharing })));
  await press('Change escalation details');
  await screen.findByText('This report did not open');
  // The old switch, still on, must not be shown in place of a report that can't be read.
  expect(screen.queryByRole('switch', { name: /^Also share with DORVA/ })).toBeNull();
  // The button can still be pressed, but must store nothing from the form's older values.
  await press('Review consent');
  expect((await getDraft('d1'))?.partnerSharing).toEqual(partnerSharing);
  // Once reading works again the form shows the stored "no".
  reading.mockRestore();
  expect(await screen.findByRole('switch', { name: /^Also share with DORVA/, checked: false })).toBeTruthy();
});

test('the preview tells of a call as it is chosen on the form', async () => {
  await offerPartner();
  await save(HEAVY);
  await renderReport('EscalationForm', { draftId: 'd1' });
  await press(/^Also share with DORVA/, 'switch');
  // Each round taps the same switch: the first turns the call on, the second turns it off, and the
  // preview follows without a save.
  for (const told of ['Follow-up call requested', 'No follow-up contact requested']) {
    await press(/call me back/, 'switch');
    await press('Preview report');
    await screen.findByText(told);
    await press('Close report preview');
  }
});

// Withdrawing doesn't wait for a save button: a report that is ready to go could be sent with the
// old wish before that.
test('what is switched off counts at once, for a report that waits to be sent, too', async () => {
  await offerPartner();
  await save(HEAVY);
  const followUpConsent = { version: 'v', textId: 't', agreedAt: '' };
  const callback = { requested: true, phoneNumber: '+254712345678' };
  const partnerSharing = { partnerStableId: 'ke-coast-dorva', requested: true, followUpConsent, callback };
  await draftStorage.saveDraft({ id: 'd1', partnerSharing, currentStep: 'completed' });
  // The flag lets a completed report open for changes.
  await renderReport('EscalationForm', { draftId: 'd1', editCompleted: true });
  await press(/call me back/, 'switch');
  // The call alone goes. The agreement to share stays, as it covers something else.
  const { callback: _, ...withoutCall } = partnerSharing;
  await waitFor(async () => expect((await stored()).partnerSharing).toEqual(withoutCall));
  expect(await screen.findByRole('switch', { name: /call me back/, checked: false })).toBeTruthy();
  await press(/^Also share with DORVA/, 'switch');
  // The exact comparison shows that the agreement goes together with the sharing.
  await waitFor(async () =>
    expect((await stored()).partnerSharing).toEqual({ partnerStableId: 'ke-coast-dorva', requested: false }),
  );
  // The report stays completed, so switching off doesn't turn it back into a draft.
  expect((await stored()).currentStep).toBe('completed');
});

test('a report that its partner refused is confirmed anew once the partner is switched off', async () => {
  await offerPartner();
  await save(HEAVY);
  // The partner's refusal is on record, and the report waits for the person to decide again.
  const outcome = { status: 'needs_confirmation', reason: 'partner_not_accepting', at: '' } as const;
  const callback = { requested: true, phoneNumber: '+254712345678' };
  const partnerSharing = { partnerStableId: 'ke-coast-dorva', requested: true, callback, outcome };
  const agreed = await draftStorage.saveDraft({ id: 'd1', partnerSharing, currentStep: 'completed' });
  // Needs a second save: the fingerprint is taken from the report as storage returned it.
  await draftStorage.saveDraft({ id: 'd1', consentedReport: fingerprintReport(agreed) });
  await renderReport('EscalationForm', { draftId: 'd1', editCompleted: true });
  // Without a call it still waits for an answer about the partner, and says so.
  await press(/call me back/, 'switch');
  await waitFor(async () => expect((await stored()).partnerSharing?.callback).toBeUndefined());
  // Dropping the call asks less than was agreed to, so the agreement still covers the report.
  expect(isCoveredByConsent(await stored())).toBe(true);
  await press(/^Also share with DORVA/, 'switch');
  await waitFor(async () => expect((await stored()).partnerSharing).toMatchObject({ requested: false }));
  // With the partner off the agreement no longer covers it, which is what makes a new confirmation
  // necessary.
  expect(isCoveredByConsent(await stored())).toBe(false);
});

test('what a partner got stays on record when an open form is saved after the sending', async () => {
  await offerPartner();
  await save(HEAVY);
  await renderReport('EscalationForm', { draftId: 'd1' });
  await press(/^Also share with DORVA/, 'switch');
  // The record id marks an agreement that has been recorded for the partner.
  const followUpConsent = { version: 'v', textId: 't', agreedAt: '', recordId: '11111111-2222-4333-8444-555555555555' };
  const partnerSharing = { partnerStableId: 'ke-coast-dorva', requested: true, followUpConsent };
  // Written past the open form, as a sending in the meantime would. The form still knows only the
  // plain wish from the switch.
  await draftStorage.saveDraft({ id: 'd1', caseId: 'c1', partnerSharing });
  await press('Save draft');
  await screen.findByText('Draft saved');
  // Saving must not replace the recorded agreement with the form's shorter version, or the trace
  // of what the partner got would be lost.
  expect((await stored()).partnerSharing).toEqual(partnerSharing);
});

test('a report that did not open can’t be saved over, and is asked for again', async () => {
  await save(HEAVY);
  const getDraft = draftStorage.getDraft.bind(draftStorage);
  // Lets the test break and mend reading while the screen stays open.
  let isBroken = true;
  jest.spyOn(draftStorage, 'getDraft').mockImplementation(async (id) => {
    if (isBroken) throw new Error('busy');
    return getDraft(id);
  });
  await renderReport('EscalationForm', { draftId: 'd1' });
  await screen.findByText('This report did not open');
  // With no report read there are only default values to save, and those would overwrite the real
  // ones.
  expect(screen.queryByRole('button', { name: 'Save draft' })).toBeNull();
  await press('Review consent');
  // Mended before the comparison, because stored() reads through the same replaced method.
  isBroken = false;
  expect((await stored()).escalationData).toEqual(HEAVY);

  await press('Try again');
  // Heavy comes from storage, so the form was filled anew and not left at its defaults.
  expect(await screen.findByRole('radio', { name: 'Heavy redaction', checked: true })).toBeTruthy();
});

test('whoever goes on to the review hears nothing of a draft: what stood in the form is what is reviewed', async () => {
  await save(HEAVY);
  await renderReport('EscalationForm', { draftId: 'd1' });
  await press('None redaction', 'radio');
  // Makes sure that a kept copy exists before going on; without it there would be no draft to
  // announce.
  await waitFor(async () => expect((await stored()).unsavedEscalation).toBeDefined());
  // Slows the writes, so that a late one finishes when the review is already open.
  phone.delay('database.run', 100);
  await press('Review consent');
  await screen.findByText('Choose what happens next');
  // The 300 ms outlast the delay set above, so a message from a late write would have appeared by
  // now.
  await act(async () => new Promise((resolve) => setTimeout(resolve, 300)));
  expect(screen.queryByText(DRAFT_COPY.savedTitle)).toBeNull();
});
